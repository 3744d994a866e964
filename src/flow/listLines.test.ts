/*
 * Checks that the total of a list row is rounded to two decimals, with TL when no symbol is
 * stored.
 */
import { expect, test } from 'vitest';
import { setUpUser } from '../document/fixture';
import { genelToplam, type ListRow } from './listLines';

test('a list tells what is to be paid, however many decimals prices have', () => {
  setUpUser({ ondalik_basamak_fiyat: 4 });
  const row = { yekun: 1421.9012, evrak: {} } as ListRow;
  expect(genelToplam.draw(row)).toMatchObject({ values: ['1421,90', 'TL'] });
});
