/*
 * Checks small helpers, each by itself: rounding and number texts, dates, search texts, Base64,
 * payment kinds, a publish channel, document lines and backup names. Tables of inputs and results
 * cover the edges, such as halves, signs, exponents and empty texts. The channel test is the one
 * with an order of steps, as its subscribers change the list while it is being served.
 */
import { expect, test, vi } from 'vitest';
import { yedek_isminden_zaman_al } from './backups';
import {
  formatTimeString,
  formatTurkishDateString,
  formatTurkishDateTimeString,
  formatTurkishDateTimeString2,
  formatYYYYMMDDTIME,
  readDate,
} from './dates';
import { toKasaTipi, toOdemeCinsi } from './enums';
import { makePubSubContext } from './events';
import { stok_ekli_mi } from './evrak';
import { formatNumeric, isNumeric, numericFaults, sliceDecimal, toDecimal } from './numbers';
import { debug_decompress } from './rows';
import { base64Decode, base64Encode, fold, replaceAll, titleCase } from './text';
import { layOver } from './user';

// Halves go up, towards plus infinity: -2.5 becomes -2, not -3. 1.005 has to give 1.01 although
// 1.005 * 100 is 100.49999999999999 in binary.
test.each([
  [1.005, 2, 1.01],
  [2.675, 2, 2.68],
  [-1.005, 2, -1],
  [-2.5, 0, -2],
  [-0.125, 2, -0.12],
  [1e-7, 2, 0],
  [1.5e21, 2, 1.5e21],
])('toDecimal(%d, %d) is %d', (value, places, expected) => {
  expect(toDecimal(value, places)).toBeCloseTo(expected, 12);
});

// Cuts towards zero and never rounds: -0.999 becomes -0.99. A text comes back as a text, a number
// as a number, and missing decimals are not filled up.
test.each([
  [1.239, 2, 1.23],
  [8.29, 2, 8.29],
  [-0.999, 2, -0.99],
  [1.5e-7, 2, 0],
  [1234, 2, 1234],
  ['1.239', 2, '1.23'],
  ['1.2', 0, '1'],
  ['12', 2, '12'],
])('sliceDecimal(%j, %d) is %j', (value, points, expected) => {
  expect(sliceDecimal(value as number, points)).toBe(expected);
});

// Here halves go away from zero, so -0.125 is written as -0,13 where toDecimal gives -0.12. For
// the number 1234.5, 0 places still write two decimals, while the text '1,234.5' is not padded.
test.each([
  [1234.5, 0, '1.234,50'],
  [1234.5, 3, '1.234,500'],
  [-1234.5, 2, '-1.234,50'],
  [1.005, 2, '1,01'],
  [-0.125, 2, '-0,13'],
  [-0.001, 2, '-0,00'],
  ['1,234.5', 2, '1.234,5'],
])('formatNumeric(%j, %d) is %s', (value, places, expected) => {
  expect(formatNumeric(value, places)).toBe(expected);
});

test('only whole decimal numbers are numeric', () => {
  expect([' 12 ', '-1.5e3', '.5', 0].every(isNumeric)).toBe(true);
  // A decimal comma, hexadecimal digits and 1e999, which overflows to Infinity, are refused like
  // an empty text.
  expect(
    ['', ' ', '12abc', '0x10', '1,5', 'Infinity', '1e999', null, Number.NaN].some(isNumeric),
  ).toBe(false);
});

// Faults add up: an empty text fails on two counts, 0 and negative numbers on one.
test.each([
  ['', 2],
  ['0', 1],
  ['-5', 1],
  ['abc', 1],
  ['3', 0],
])('the number typed as %j has %d faults', (value, count) => {
  expect(numericFaults('Miktar', value)).toHaveLength(count);
});

test('dates are written and read in local time', () => {
  const text = '2024-03-05 09:07:03';
  expect(formatYYYYMMDDTIME(readDate(text))).toBe(text);
  // JavaScript's own parser takes a bare date as UTC; here it has to be midnight in local time.
  expect(formatYYYYMMDDTIME(readDate('2024-03-05'))).toBe('2024-03-05 00:00:00');
  expect(formatTurkishDateString(text)).toBe('05.03.2024');
  expect(formatTurkishDateTimeString(text)).toBe('05.03.2024 9:7');
  expect(formatTurkishDateTimeString2(text)).toBe('05.03.2024 09:07');
  expect(['', 'yok', '0000-00-00'].map(formatTurkishDateString)).toEqual(['', '', '']);
  expect(['9:7', '09:07:03', ''].map(formatTimeString)).toEqual(['09:07', '09:07', '']);
});

test('typed and stored texts fold to the same', () => {
  const plain = 'CGIOSUAIIU CGIOSUAIIU 5';
  expect(fold('ÇĞİÖŞÜÂIÎÛ çğiöşüâıîû 5')).toBe(plain);
  expect(fold('cgiosuaiiu CGIOSUAIIU 5')).toBe(plain);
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
  const bytes = '\u00ff'.repeat(58);
  expect(base64Encode(bytes.slice(1))).toHaveLength(76);
  expect(
    base64Encode(bytes)
      .split('\n')
      .map((line) => line.length),
  ).toEqual([76, 4]);
  expect(base64Decode(` ${base64Encode(bytes)}=\r\n`)).toBe(bytes);
  expect(['QUI', 'QUJDR', ''].map(base64Decode)).toEqual(['AB', 'ABC', '']);
});

// A kind without a counterpart gives null, but -2 gives undefined, and toEqual tells the two
// apart.
test('payment and cash-box kinds meet through their names', () => {
  expect([toOdemeCinsi(101), toOdemeCinsi('3'), toOdemeCinsi(5)]).toEqual([19, 1, null]);
  expect([toKasaTipi('19'), toKasaTipi(-2), toKasaTipi(5)]).toEqual([101, undefined, null]);
});

test('a channel reaches everybody, whoever leaves, joins again or fails meanwhile', () => {
  const channel = makePubSubContext<number>();
  const heard: string[] = [];
  const log = vi.spyOn(console, 'error').mockReturnValue();
  // Joins again while the channel is publishing. It must not be served a second time in the same
  // round, or the round would never end.
  const rejoins = () => {
    heard.push('rejoins');
    channel.unsubscribe(rejoins);
    channel.subscribe(rejoins);
  };
  // Throws after leaving: the error goes to the console once, and the subscriber behind it is
  // still served.
  const leaves = () => {
    heard.push('leaves');
    channel.unsubscribe(leaves);
    throw new Error('expected by the test');
  };
  channel.subscribe(rejoins);
  channel.subscribe(leaves);
  const last = (_: undefined, payload: number) => void heard.push(`last ${payload}`);
  channel.subscribe(last);
  // Subscribing the same function twice counts once, so 'last 7' is heard a single time.
  channel.subscribe(last);
  channel.publish(undefined, 7);
  expect(heard).toEqual(['rejoins', 'leaves', 'last 7']);
  expect(log).toHaveBeenCalledOnce();
  log.mockRestore();

  // Drops the other subscribers: rejoins was still on the channel, yet after this just 'last 8' is
  // heard.
  channel.singleSubscribe(last);
  channel.publish(undefined, 8);
  expect(heard.slice(3)).toEqual(['last 8']);
});

test('a deposit line does not make its stock a line', () => {
  const lines = [{ stok_kodu: 'A', depozito: 1 }, { stok_kodu: 'B' }];
  expect([
    stok_ekli_mi(lines, 'A'),
    stok_ekli_mi(lines, 'B'),
    stok_ekli_mi(undefined, 'A'),
  ]).toEqual([false, true, false]);
});

test('rows sent as lists become records, backups are listed by their time', () => {
  expect(debug_decompress(['id', 'ad'], [[1, 'a']])).toEqual([{ id: 1, ad: 'a' }]);
  // The 07 set here also stands in the backup's name below, whose last 14 digits are read as year,
  // month, day and time.
  layOver({ kod_eki: '07' });
  expect(yedek_isminden_zaman_al('Korvend07_20241231235958.db')).toBe('31.12.2024 23:59:58');
});
