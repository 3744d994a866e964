/*
 * Checks that column names are paired with values by position.
 */
import { expect, test } from 'vitest';
import { debug_decompress } from './rows';

test('rows sent as lists become records', () => {
  expect(debug_decompress(['id', 'ad'], [[1, 'a']])).toEqual([{ id: 1, ad: 'a' }]);
});
