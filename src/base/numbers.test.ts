/*
 * Checks how numbers are shown, recognised and read, above all what a point or comma means in each
 * notation.
 */
import { expect, test } from 'vitest';
import { formatNumeric, fromField, isNumeric, readNumber } from './numbers';

// Places of 0 mean two. A text only has its marks swapped, so '1,234.5' keeps one decimal although
// two are asked for.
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
  expect(
    ['', ' ', '12abc', '0x10', '1,5', 'Infinity', '1e999', null, Number.NaN].some(isNumeric),
  ).toBe(false);
});

test.each([
  [' 7,5 ', '7.5'],
  ['1.250', '1.250'],
  ['1.250,50', '1250.50'],
  ['1.250.000', '1250000'],
  ['12.50,5', '12.50.5'],
])('a typed %s is read as %s', (typed, read) => {
  expect(fromField(typed)).toBe(read);
});

test.each([
  ['1.250', '1250'],
  ['12.50', '12.50'],
  ['0.125', '0.125'],
  ['1250.500', '1250.500'],
  ['1.250,5', '1250.5'],
])('as an amount of money, %s is read as %s', (typed, read) => {
  expect(fromField(typed, 2)).toBe(read);
  expect(fromField('1.250', 3)).toBe('1.250');
});

test.each([
  [12.5, 12.5],
  [' 12.50 ', 12.5],
  ['12,50', 12.5],
  ['1.250,50', 1250.5],
  ['1,250.50', 1250.5],
  ['1.250.000', 1_250_000],
  ['1.250', 1.25],
  [true, 1],
  [null, null],
  ['  ', null],
  ['12,5,1', undefined],
  ['yok', undefined],
  [Number.NaN, undefined],
  [{}, undefined],
])('%j of another system is read as %j', (value, number) => {
  expect(readNumber(value)).toBe(number);
});
