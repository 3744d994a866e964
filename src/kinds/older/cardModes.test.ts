import { beforeEach, expect, test, vi } from 'vitest';
import { header, rules, setUpUser, sources } from '../../document/fixture';
import { SaleDocument } from '../../document/sale';
import { withinStock } from './cardModes';

vi.mock('../../ui/dialogs', () => ({ askConfirm: async () => true }));

beforeEach(() => setUpUser({ depo_miktarkontrol_satis: 2 }));

test.each([
  ['sold', 0, 2],
  ['taken back', 1, 5],
])(
  'above what the warehouse holds nothing is sold, but taken back: %s',
  (_, normal_iade, taken) => {
    const document = new SaleDocument(header({ normal_iade }), rules(), {}, sources());
    expect(withinStock(document, 3, () => 5)(2)).toBe(taken);
  },
);
