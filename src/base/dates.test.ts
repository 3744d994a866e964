/*
 * Checks that date texts survive reading and writing in local time, and that foreign notations
 * become sortable or are refused.
 */
import { expect, test } from 'vitest';
import {
  formatTimeString,
  formatTurkishDateString,
  formatTurkishDateTimeString,
  formatTurkishDateTimeString2,
  formatYYYYMMDDTIME,
  readDate,
  sortableDate,
} from './dates';

test('dates are written and read in local time', () => {
  const text = '2024-03-05 09:07:03';
  expect(formatYYYYMMDDTIME(readDate(text))).toBe(text);
  expect(formatYYYYMMDDTIME(readDate('2024-03-05'))).toBe('2024-03-05 00:00:00');
  expect(formatTurkishDateString(text)).toBe('05.03.2024');
  expect(formatTurkishDateTimeString(text)).toBe('05.03.2024 9:7');
  expect(formatTurkishDateTimeString2(text)).toBe('05.03.2024 09:07');
  // Month 0 would roll back into an earlier year; the month check turns it into an invalid date,
  // shown as empty.
  expect(['', 'yok', '0000-00-00'].map(formatTurkishDateString)).toEqual(['', '', '']);
  expect(['9:7', '09:07:03', ''].map(formatTimeString)).toEqual(['09:07', '09:07', '']);
});

// Day comes before month, so 1/2/2019 is 1 February. 31.02.2019 would roll into March and is
// therefore undefined.
test.each([
  ['2019-12-31T00:00:00', '2019-12-31T00:00:00'],
  ['31.12.2019', '2019-12-31'],
  ['1/2/2019 08:30:00', '2019-02-01 08:30:00'],
  ['2019/12/31', '2019-12-31'],
  ['20191231', '2019-12-31'],
  ['2019-1-5', '2019-01-05'],
  ['31.02.2019', undefined],
  ['yok', undefined],
])('the date %j of another system sorts as %j', (text, sortable) => {
  expect(sortableDate(text)).toBe(sortable);
});
