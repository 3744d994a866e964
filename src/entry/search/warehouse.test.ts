/*
 * Checks that two kinds of document go by the source warehouse, and two by the other, when the
 * header has both.
 */
import { expect, test } from 'vitest';
import { MODUL_TIP } from '../../domain/storedKinds';
import { searchedWarehouse } from './warehouse';

test.each([
  ['SATIS', '1'],
  ['PLANLI_DEPO_SEVK', '1'],
  ['DEPO_SEVK', '2'],
  ['SUBE_SIPARIS', '2'],
] as const)('the stock list of %s goes by warehouse %s', (kind, warehouse) => {
  const evrak = { modul_tip: MODUL_TIP[kind], depoid: '1', depoid_kaynak: '2' };
  expect(searchedWarehouse(evrak)).toBe(warehouse);
});
