/*
 * Pins how scripts round and cut decimals: halves go up also below zero, numbers in exponent
 * notation keep their size, and a text is cut as a text.
 */
import { expect, test } from 'vitest';
import { sliceDecimal, toDecimal } from './decimals';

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
  // The cast only satisfies the overloads, which take no union; texts still arrive as texts.
  expect(sliceDecimal(value as number, points)).toBe(expected);
});
