/*
 * Checks that a matching line counts only without a deposit mark, and that a missing list gives
 * false.
 */
import { expect, test } from 'vitest';
import { stok_ekli_mi } from './lines';

test('a deposit line does not make its stock a line', () => {
  const lines = [{ stok_kodu: 'A', depozito: 1 }, { stok_kodu: 'B' }];
  expect([
    stok_ekli_mi(lines, 'A'),
    stok_ekli_mi(lines, 'B'),
    stok_ekli_mi(undefined, 'A'),
  ]).toEqual([false, true, false]);
});
