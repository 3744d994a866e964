/*
 * Checks which lines a filter text finds, and that a result keeps the place of each line and the
 * text as typed.
 */
import { expect, test } from 'vitest';
import { stockFilter } from './stockFilter';

const LINES = [
  { stok_kodu: 'A', stok_adi: 'Çay (yeşil)', barkod: 'abc' },
  { stok_kodu: 'B', stok_adi: 'şeker 125', barkod: '' },
  { stok_kodu: 'C', stok_adi: 'Tuz', barkod: '8690' },
];

// '1.5' finds 'şeker 125' because the dot is a pattern character. '(yeş' is no valid pattern and
// is searched literally. 'abc' finds nothing, since the text is folded and the barcode is not.
test.each([
  ['cay', 'A'],
  ['ŞEK|tuz', 'BC'],
  ['1.5', 'B'],
  ['\\d', 'BC'],
  ['(yeş', 'A'],
  ['abc', ''],
  ['  ', 'ABC'],
])('%s finds %s', (text, codes) => {
  const { filtered_stok_listesi } = stockFilter.doFilter(LINES, text);
  expect(filtered_stok_listesi.map(({ stok_kodu }) => stok_kodu).join('')).toBe(codes);
});

test('a result leads back to the places of its lines, and the text is kept as typed', () => {
  expect(stockFilter.doFilter(LINES, ' tuz ')).toMatchObject({
    filtered_stok_listesi: [{ stok_idx: 2 }],
    total: 3,
    filtered_total: 1,
  });
  expect(stockFilter.getLatestFilterText()).toBe(' tuz ');
  stockFilter.clearFilter();
  expect(stockFilter.getLatestFilterText()).toBe('');
});
