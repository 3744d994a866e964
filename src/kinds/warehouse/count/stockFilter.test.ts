import { expect, test } from 'vitest';
import { doFilter } from './stockFilter';

const LINES = [
  { stok_kodu: 'A', stok_adi: 'Çay (yeşil)', barkod: 'abc' },
  { stok_kodu: 'B', stok_adi: 'şeker 125', barkod: '' },
  { stok_kodu: 'C', stok_adi: 'Tuz', barkod: '8690' },
];

test.each([
  ['cay', 'A'],
  ['ŞEK|tuz', 'BC'],
  ['1.5', 'B'],
  ['\\d', 'BC'],
  ['(yeş', 'A'],
  ['abc', ''],
  ['  ', 'ABC'],
])('%s finds %s', (text, codes) => {
  expect(
    doFilter(LINES, text)
      .map(({ stok_kodu }) => stok_kodu)
      .join(''),
  ).toBe(codes);
});
