/*
 * Checks the conversion of totals to TL and their rounding.
 */
import { expect, test } from 'vitest';
import { payableInLira } from './money';

test.each([
  [100, 40, 4000],
  [100, '40.5', 4050],
  [1.005, 1, 1.01],
  [-1.005, 1, -1.01],
  [1.08, 48.3112, 52.18],
  [0.0039423, 41.8537, 0.17],
  [-0.004, 1, 0],
  [12.5, 0, 12.5],
  [12.5, undefined, 12.5],
])('%s at a rate of %s is %s TL', (yekun, doviz_kuru, expected) => {
  // toBe tells -0 from 0, so -0.004 has to come out as plain 0.
  expect(payableInLira(yekun, doviz_kuru)).toBe(expected);
});
