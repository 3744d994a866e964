/*
 * Pins down the text helpers at their edges by literal inputs and results: folding, replacing,
 * casing, Base64 and e-mail addresses.
 */
import { expect, test } from 'vitest';
import { base64Decode, base64Encode, fold, isEmail, replaceAll, titleCase } from './text';

test('typed and stored texts fold to the same', () => {
  const plain = 'CGIOSUAIIU CGIOSUAIIU 5';
  expect(fold('ÇĞİÖŞÜÂIÎÛ çğiöşüâıîû 5')).toBe(plain);
  expect(fold('cgiosuaiiu CGIOSUAIIU 5')).toBe(plain);
  // Lowercasing turns İ into an i and U+0307; fold drops that dot, so no stray mark stays behind
  // the I.
  expect(fold('KOLİ İP'.toLowerCase())).toBe('KOLI IP');
});

test('replaceAll takes keys literally, in one pass, the first listed first', () => {
  expect(replaceAll('A.b a.B ab', { 'a.b': '$&ab', ab: 'X' })).toBe('$&ab $&ab X');
  expect(replaceAll('abc', { ab: '1', abc: '2' })).toBe('1c');
  expect(replaceAll('abc', {})).toBe('abc');
});

test('titleCase follows no language', () => {
  expect(['IĞDIR', 'istanbul', ''].map(titleCase)).toEqual(['Iğdir', 'Istanbul', '']);
});

test('Base64 is wrapped at 76 symbols and read whatever stands between them', () => {
  // 57 bytes fill one line of 76 symbols without a break; the 58th opens a second line of 4.
  const bytes = '\u00ff'.repeat(58);
  expect(base64Encode(bytes.slice(1))).toHaveLength(76);
  expect(
    base64Encode(bytes)
      .split('\n')
      .map((line) => line.length),
  ).toEqual([76, 4]);
  expect(base64Decode(` ${base64Encode(bytes)}=\r\n`)).toBe(bytes);
  // Three symbols hold two bytes; the fifth symbol of QUJDR holds none and is dropped.
  expect(['QUI', 'QUJDR', ''].map(base64Decode)).toEqual(['AB', 'ABC', '']);
});

test('e-mail addresses', () => {
  const good = ['a.b@c-d.com.tr', '"a b"@c.de', 'ç@[10.0.0.1]'];
  const bad = ['a..b@c.de', 'a b@c.de', 'a@c.d', 'a@c.de ', '@c.de'];
  expect([...good, ...bad].filter(isEmail)).toEqual(good);
});
