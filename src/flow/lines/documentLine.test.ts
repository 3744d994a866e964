/*
 * Checks two decisions about a line, on documents built from the fixture: whether lineRights
 * offers its price for change, and which look getDocBodyBg gives its row in an order.
 */
import { expect, test } from 'vitest';
import { BaseDocument } from '../../document/document';
import { header, rules, setUpUser, sources, stock } from '../../document/fixture';
import { SIPARISDISI_STOK_KONTROL_TIP } from '../../document/options';
import { lineRights } from './documentLine';
import { getDocBodyBg } from './lineList';

const { EKLE, EKLEME } = SIPARISDISI_STOK_KONTROL_TIP;

// The last two rows differ only in siparisdisi_stok_kontrol_tip, so that option alone takes the
// price away.
test.each([
  ['a user who may', 1, {}, true],
  ['a user who may not', 0, {}, false],
  ['prices that are hidden', 1, { fiyat_gosterilsin: false }, false],
  ['an order', 1, { is_siparis: true, siparisdisi_stok_kontrol_tip: EKLE }, true],
  [
    'an order that allows nothing else',
    1,
    { is_siparis: true, siparisdisi_stok_kontrol_tip: EKLEME },
    false,
  ],
])('whether a line offers its price for change: %s', async (_, right, options, expected) => {
  setUpUser({ yetki_fiyat_degistirme: right });
  const document = new BaseDocument(header(), rules({ options }), {}, sources());
  const line = await document.satirEkle(stock(), 1);
  expect(lineRights(line, document).price).toBe(expected);
});

// By its quantities the last row, 5 of 5, would be 'met'; it is 'beside' because isOrdered is
// asked before they are compared. 6 of 5 is 'beside' as more than was ordered.
test.each([
  [1, 0, 'short'],
  ['9B1C', 2, 'short'],
  ['9B1C', 5, 'met'],
  ['9B1C', 6, 'beside'],
  [0, 5, 'beside'],
])('a row for the order line %j with %d of 5 is %s', async (sip_id, miktar, look) => {
  setUpUser();
  const document = new BaseDocument(
    header(),
    rules({ options: { is_siparis: true } }),
    {},
    sources(),
  );
  const line = { ...(await document.satirEkle(stock(), miktar)), sip_id, sip_miktar: 5 };
  expect(getDocBodyBg(document, line, false)).toBe(look);
});
