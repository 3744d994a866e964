/*
 * Checks the mapping between payment kinds and cash-box kinds in both directions.
 */
import { expect, test } from 'vitest';
import { toKasaTipi, toOdemeCinsi } from './enums';

test('payment and cash-box kinds meet through their names', () => {
  // Cash box 101 is 'Kredi Kartı', which is payment kind 19.
  expect([toOdemeCinsi(101), toOdemeCinsi('3'), toOdemeCinsi(5)]).toEqual([19, 1, null]);
  expect([toKasaTipi('19'), toKasaTipi(-2), toKasaTipi(5)]).toEqual([101, undefined, null]);
});
