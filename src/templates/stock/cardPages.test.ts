import { expect, test, vi } from 'vitest';
import { onCardsRecoded } from '../../store/cards/following';
import { glb_barkod_tanit } from './cardPages';

vi.mock('../../ui/screen', () => ({ navigate: vi.fn() }));

test('the barcode page comes back with its item, whatever code that has got meanwhile', () => {
  glb_barkod_tanit.give({ stok_kodu: 'S1', barkod: '869' });
  const recodings = [{ from: 'S1', to: 'S2' }];
  onCardsRecoded.publish({ register: 'items', recodings, values: {} });
  expect(glb_barkod_tanit.take()).toEqual({ stok_kodu: 'S2', barkod: '869' });
});
