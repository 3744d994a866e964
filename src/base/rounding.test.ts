/*
 * Checks that halves round away from zero and that binary remainders don't tip a result.
 */
import { expect, test } from 'vitest';
import { exact, roundTo, roundToKurus } from './rounding';

test.each([
  [1.005, 2, 1.01],
  [-1.005, 2, -1.01],
  [-2.5, 0, -3],
  [11.75 * 1.18, 2, 13.87],
  [-11.75 * 1.18, 2, -13.87],
  [-0.001, 2, 0],
  [1e-7, 2, 0],
  [1.5e21, 2, 1.5e21],
  [1 / 3, 12, 0.333333333333],
])('%d to %d places is %d', (value, places, expected) => {
  expect(roundTo(value, places)).toBe(expected);
});

// Rounding 0.16499984 straight to two places would give 0.16; six places first make it 0.165, then
// 0.17.
test('a calculation gives the decimal number that it stands for', () => {
  expect([exact(2.3 - 2.1), exact(0.1 + 0.2 - 0.3)]).toEqual([0.2, 0]);
  // 0.165 TL, at a rate of 41.8537
  expect(roundToKurus(-0.0039423 * 41.8537)).toBe(-0.17);
});
