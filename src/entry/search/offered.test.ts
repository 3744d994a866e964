/*
 * Checks when `offeredTo` limits a document's stock search to what is in hand.
 */
import { expect, test } from 'vitest';
import { BaseDocument } from '../../document/document';
import { header, rules, setUpUser, sources } from '../../document/fixture';
import { offeredTo } from './offered';

test.each([
  ['a sale', 0, { offersStockInHand: true }, true],
  ['a return', 1, { offersStockInHand: true }, false],
  ['an order', 0, {}, false],
  ['the unloading of a vehicle', 0, { isUnloading: true }, true],
])('whether %s is offered only what the warehouse has', async (_, normal_iade, own, expected) => {
  // The user's setting is on in each row, so only the header and the rules decide. The unloading
  // row lacks `offersStockInHand`, so its true comes from `isUnloading` alone.
  setUpUser({ miktari_olan_stoklar_listelensin: 1 });
  const document = new BaseDocument(header({ normal_iade }), rules(own), {}, sources());
  const { miktari_olanlar_listelensin } = await offeredTo(document);
  expect(miktari_olanlar_listelensin).toBe(expected);
});
