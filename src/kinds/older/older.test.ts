/*
 * Runs the older screens' logic against a database filled anew for each test. It covers prices
 * that switch with the kind of payment, the record that scripts read, the stock cards and the
 * merging of counted lines. The expected numbers follow from the rows in MASTER, so a change there
 * moves them.
 */
import { beforeEach, expect, test } from 'vitest';
import { type CollectedEvrak, CollectedSaleDocument } from '../../document/collectedSale';
import { BaseDocument } from '../../document/document';
import { cash, header, rules, stock } from '../../document/fixture';
import { setOpenDocument } from '../../document/open';
import { MODUL_TIP } from '../../domain/enums';
import { layOver } from '../../domain/user';
import { db } from '../../store/databases';
import { loadCachedData } from '../../store/referenceCache';
import { stoklari_listele } from '../../store/stock/stockSearch';
import { setUpWarehouses } from '../warehouse/fixture';
import { stoklari_yenile } from './cardModes';
import { baseQuantity, setBaseQuantity, stokeklepopup_deposayim_ok } from './countedLines';
import { glb_satis } from './operations';
import { PaymentPrices } from './paymentPrices';

const [CASH, CHEQUE, CARD] = [0, 1, 19];

/**
 * List 1 is the default and belongs to no payment kind. The card list has sira 1 and so goes
 * before the cash list with 2; no list is for cheques. S2 has no cash price, S3 has no price at
 * all, and a KOLİ of S1 is 12 pieces.
 */
const MASTER = `
  INSERT INTO FIYAT_TANIMLARI (id, sira, fiyat_tanim_eslestirme, default_fiyat)
    VALUES (1, 3, NULL, 'true'), (2, 2, ${CASH}, 'false'), (3, 1, ${CARD}, 'false');
  INSERT INTO STOKLAR (id, stok_kodu, stok_adi, toptan_kdv, doviz_kur_no, birim1_adi, birim1_katsayi, birim2_adi, birim2_katsayi)
    VALUES (1, 'S1', 'A', 4, 1, 'ADET', 1, 'KOLİ', -12), (2, 'S2', 'B', 4, 1, 'ADET', 1, '', 0), (3, 'S3', 'C', 4, 1, 'ADET', 1, '', 0);
  INSERT INTO STOK_SATIS_FIYAT_LISTELERI (stok_kodu, sira_no, fiyat, kdv_dahil, depo_kodu, doviz_kur_no)
    VALUES ('S1', 1, 100, 'false', '1', 1), ('S1', 2, 90, 'false', '1', 1), ('S1', 3, 129.8, 'true', '1', 1),
           ('S2', 1, 10, 'false', '1', 1), ('S2', 3, 11, 'false', '1', 1)`;

beforeEach(async () => {
  // Sets merging on again for each test, as the last one switches it off.
  await setUpWarehouses({ aynikodlu_deposayim: 0 });
  for (const sql of MASTER.split(';')) await db.run(sql);
  // Must follow the inserts, because the payment prices take their lists from this cache.
  await loadCachedData();
});

/**
 * The price table is built after the lines are added, since it covers just the lines present at
 * that moment.
 */
async function saleOf(...lines: Parameters<typeof stock>[0][]) {
  const sale = new CollectedSaleDocument<CollectedEvrak>(
    { ...header({ depoid: '1' }), islem_listesi: [] },
    rules(),
    { cari: { cari_kodu: 'C1', fiyat_liste_no: 1 } },
  );
  for (const line of lines) await sale.satirEkle(stock(line), 1);
  const prices = new PaymentPrices(sale);
  await prices.debug_butun_fiyat_kirilimlarini_getir();
  return { sale, prices, shown: () => sale.stok_listesi.map(({ fiyat }) => fiyat) };
}

test('prices follow the paid kind of the highest priority, and fall back as payments go', async () => {
  const { sale, prices, shown } = await saleOf({}, { stok_kodu: 'S2', tmp_girilen_fiyat: 10 });
  const pay = (cinsi: number) => {
    // Prices are switched before the entry is in the list: the kind being paid is found by its
    // code, not by an existing entry.
    prices.debug_stoklari_guncelle(cinsi);
    sale.islem_listesi.push({ ...cash(1), cinsi });
    return shown();
  };
  const takeLast = () => {
    // The entry has to be gone first, as prices stay while one of its kind is still in the list.
    prices.kasa_hareket_vazgec(sale.islem_listesi.pop()?.cinsi ?? -1);
    return shown();
  };
  expect(pay(CHEQUE)).toEqual([100, 10]);
  // S1 takes its cash price of 90; S2 has none and keeps 10.
  expect(pay(CASH)).toEqual([90, 10]);
  // S1's card price of 129.8 includes VAT: 129.8 / 1.18 = 110. The total below is (110 + 11) ×
  // 1.18 = 142.78.
  expect(pay(CARD)).toEqual([110, 11]);
  expect(sale.total).toBe(142.78);
  // Card is still paid and has the higher priority, so a second cash entry changes nothing, and
  // neither does cancelling it.
  expect(pay(CASH)).toEqual([110, 11]);
  expect(takeLast()).toEqual([110, 11]);
  // With the card gone the cash prices return, and S2 falls back to its own 10. Once cash goes
  // too, the cheque has no list and both lines get their first prices back.
  expect(takeLast()).toEqual([90, 10]);
  expect(takeLast()).toEqual([100, 10]);
});

// List number 0 marks the typed price and keeps that line out of the table. The other line is a
// case of 12, so the cash price gives 90 × 12 = 1080.
test('a typed price stays, and a case costs what its pieces do', async () => {
  const { prices, shown } = await saleOf(
    { tmp_girilen_fiyat: 77, fiyat_liste_no: 0 },
    { tmp_girilen_fiyat: 1200, tmp_birim_pntr: 2, tmp_katsayi: 12 },
  );
  prices.debug_stoklari_guncelle(CASH);
  expect(shown()).toEqual([77, 1080]);
});

test('scripts find the open sale in its older record, and an empty one afterwards', async () => {
  const { sale } = await saleOf({});
  setOpenDocument(sale);
  // The spread copies the record as it is at this moment, so each comparison sees the document
  // open just then.
  expect({ ...glb_satis }).toEqual(sale.evrak);
  setOpenDocument(undefined);
  expect({ ...glb_satis }).toMatchObject({ stok_listesi: [] });
});

// S3 has no price row: it is left out for a sale and listed with 0 for a branch order.
test.each([
  [MODUL_TIP.SATIS, [100, 10]],
  [MODUL_TIP.SUBE_SIPARIS, [100, 10, 0]],
])('only a branch order has cards without a price: kind %i', async (modul_tip, expected) => {
  const document = new BaseDocument(header({ modul_tip, depoid: '1' }), rules());
  const listing = { text: '', target: '1', ana_grup_kodu: '', alt_grup_kodu: '' } as const;
  const cards = await stoklari_yenile(document, listing, 0);
  expect(cards.map(({ birimler }) => birimler[0]?.tmp_girilen_fiyat)).toEqual(expected);
});

test('counted lines merge by unit and barcode, move to the end, and lose no piece', async () => {
  const document = new BaseDocument(header({ depoid: '1' }), rules());
  const [stok] = await stoklari_listele({});
  const count = async (miktar: number, birim: string, barkod = '') => {
    if (stok) await stokeklepopup_deposayim_ok(document, stok, { miktar, birim, barkod });
    return document.stok_listesi.map(baseQuantity);
  };
  expect(await count(2, 'KOLİ')).toEqual([24]);
  // Leaves 1 piece on a line kept in cases, so its own quantity is 1/12. The next case must bring
  // it to exactly 13.
  for (const line of document.stok_listesi) setBaseQuantity(document, line, 1);
  await count(5, 'ADET');
  await count(7, 'ADET', '869');
  // 12 + 1 = 13 pieces, moved behind the two ADET lines, which stay apart because their barcodes
  // differ.
  expect(await count(1, 'KOLİ')).toEqual([5, 7, 13]);
  layOver({ aynikodlu_deposayim: 1 });
  // With aynikodlu_deposayim at 1 no earlier line is looked for, so the case becomes a line of its
  // own with 12.
  expect(await count(1, 'KOLİ')).toEqual([5, 7, 13, 12]);
});
