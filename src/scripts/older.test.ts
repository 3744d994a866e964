/*
 * Tests the operations of the older screens against a real document and a database filled anew
 * before each test; only the two dialogs are replaced. Most cases build a collected sale with
 * saleFrom, load its prices, announce or cancel payments and compare the line prices. The others
 * cover discounts, the match of payments and total, containers, the record that scripts see, cards
 * without a price and counted lines.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { type CollectedEvrak, CollectedSaleDocument } from '../document/collectedSale';
import { BaseDocument } from '../document/document';
import { cash, header, rules, stock } from '../document/fixture';
import { setOpenDocument } from '../document/open';
import { SaleDocument } from '../document/sale';
import type { PreparedStock, StokItem } from '../document/types';
import { MODUL_TIP } from '../domain/enums';
import { layOver } from '../domain/user';
import { stoklari_yenile } from '../kinds/older/cardModes';
import {
  baseQuantity,
  setBaseQuantity,
  stokeklepopup_deposayim_ok,
} from '../kinds/older/countedLines';
import { satis_iskontodegistir, satis_stokfiyatdegistir } from '../kinds/older/lineDialogs';
import { pricesOf } from '../kinds/older/paymentPrices';
import { setUpWarehouses } from '../kinds/warehouse/fixture';
import { db } from '../store/databases';
import { loadCachedData } from '../store/referenceCache';
import { stoklari_listele } from '../store/stock/stockSearch';
import { askValues } from '../ui/askValues';
import { showAlert } from '../ui/dialogs';
import {
  depozito_iade_cagir,
  depozito_stok_ekle,
  glb_satis,
  hesaplaSatirKalanTutar,
  tahsilat_fatura_uyumlu_mu,
  tahsilatlisatisyekunhesapla,
} from './older';

vi.mock('../ui/askValues', () => ({ askValues: vi.fn() }));
vi.mock('../ui/dialogs', () => ({ showAlert: vi.fn() }));

/**
 * Only cash and card have a price definition of their own in MASTER; a cheque has none and so gets
 * the default one.
 */
const [CASH, CHEQUE, CARD] = [0, 1, 19];

/**
 * Definition 1 is the default, 2 is for cash and 3 for card, and each id is also the sira_no of
 * its price list. The lowest sira wins, so card goes before cash. S1 costs 100, 90 in cash and
 * 129.8 with tax by card, which is 110 without the 18% tax. S2 has no cash price and S3 no price
 * at all. The factor -12 makes a KOLİ twelve pieces.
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
  await setUpWarehouses({ aynikodlu_deposayim: 0 });
  // Runs one statement at a time, so no text inside MASTER may contain a semicolon. The cached
  // data is loaded after this, or it would lack these rows.
  for (const sql of MASTER.split(';')) await db.run(sql);
  await loadCachedData();
});

/**
 * The usual case: a new sale to a customer with price list 1.
 */
const saleOf = (line: Partial<PreparedStock>, ...lines: Partial<PreparedStock>[]) =>
  saleFrom(1, line, ...lines);

async function saleFrom(
  fiyat_liste_no: number,
  line: Partial<PreparedStock> & { isStored?: boolean },
  ...lines: Partial<PreparedStock>[]
) {
  // isStored describes the sale and not the line, so it is taken out before the rest goes to
  // stock().
  const { isStored = false, ...first } = line;
  const sale = new CollectedSaleDocument<CollectedEvrak>(
    { ...header({ depoid: '1' }), islem_listesi: [] },
    rules(),
    { cari: { cari_kodu: 'C1', fiyat_liste_no }, isStored },
  );
  // Added one after another, so the lines stand in the order of the arguments and the expected
  // prices can be read by position.
  for (const each of [first, ...lines]) await sale.satirEkle(stock(each), 1);
  const prices = pricesOf(sale);
  // The prices per payment kind have to be loaded before a test switches between them.
  await prices.debug_butun_fiyat_kirilimlarini_getir();
  return { sale, prices, shown: () => sale.stok_listesi.map(({ fiyat }) => fiyat) };
}

test('prices follow the paid kind of the highest priority, and fall back as payments go', async () => {
  const { sale, prices, shown } = await saleOf({}, { stok_kodu: 'S2', tmp_girilen_fiyat: 10 });
  const pay = (cinsi: number) => {
    // The kind is announced before its payment joins the list; takeLast removes the payment first
    // and cancels its kind afterwards. The tests keep to this order.
    prices.debug_stoklari_guncelle(cinsi);
    sale.islem_listesi.push({ ...cash(1), cinsi });
    return shown();
  };
  const takeLast = () => {
    // Kinds start at 0, so -1 stands for no payment when the list is empty.
    prices.kasa_hareket_vazgec(sale.islem_listesi.pop()?.cinsi ?? -1);
    return shown();
  };
  expect(pay(CHEQUE)).toEqual([100, 10]);
  // S2 has no row in list 2 and keeps its 10, while S1 goes down to 90.
  expect(pay(CASH)).toEqual([90, 10]);
  // Card has sira 1 and beats the cash already paid: 129.8 / 1.18 = 110.
  expect(pay(CARD)).toEqual([110, 11]);
  // (110 + 11) × 1.18 = 142.78.
  expect(sale.total).toBe(142.78);
  expect(pay(CASH)).toEqual([110, 11]);
  // The second cash payment is gone, but the card payment still decides.
  expect(takeLast()).toEqual([110, 11]);
  // Without the card the first cash payment counts again, and S2 returns from 11 to 10.
  expect(takeLast()).toEqual([90, 10]);
  expect(takeLast()).toEqual([100, 10]);
});

test.each([
  ['a customer without a price list', 0, {}, 100],
  ['a price from a list that is nobody’s', 1, { fiyat_liste_no: 4, tmp_girilen_fiyat: 95 }, 95],
  [
    'a sale that was stored at the cash price',
    1,
    { isStored: true, fiyat_liste_no: 2, tmp_girilen_fiyat: 90 },
    100,
  ],
])('a cancelled cash payment leaves no cash price: %s', async (_, list, line, before) => {
  // In the third case the line already starts at the cash price of 90. Going back to the starting
  // price would keep it, so the default 100 is expected, whereas the typed 95 of the second case
  // does come back.
  const { prices, shown } = await saleFrom(list, line);
  prices.debug_stoklari_guncelle(CASH);
  expect(shown()).toEqual([90]);
  prices.kasa_hareket_vazgec(CASH);
  expect(shown()).toEqual([before]);
});

test('a sale that was stored at the cash price and is paid by cheque now costs what it does by cheque', async () => {
  const { prices, shown } = await saleFrom(1, {
    isStored: true,
    fiyat_liste_no: 2,
    tmp_girilen_fiyat: 90,
  });
  // A cheque has no price of its own, so list 1 replaces the stored 90 with 100.
  prices.debug_stoklari_guncelle(CHEQUE);
  expect(shown()).toEqual([100]);
});

test.each([false, true])(
  'the company’s own order of prices holds until somebody pays, stored: %s',
  async (isStored) => {
    layOver({ satis_fiyat_oncelik_tercih: '[3]' });
    // beforeEach filled the cache before this setting was laid over, so it is loaded once more.
    await loadCachedData();
    const { prices, shown } = await saleFrom(1, {
      isStored,
      fiyat_liste_no: 3,
      tmp_girilen_fiyat: 110,
    });
    expect(shown()).toEqual([110]);
    prices.debug_stoklari_guncelle(CASH);
    expect(shown()).toEqual([90]);
    // The cash was only announced and never entered in islem_listesi. Loading the prices again
    // therefore finds nobody has paid, and list 3 with its 110 holds once more.
    await prices.debug_butun_fiyat_kirilimlarini_getir();
    expect(shown()).toEqual([110]);
  },
);

test('a price for cash that can not be read gives way to no other', async () => {
  // The row stays but its price is empty. That gives 0, unlike a missing row, which leaves the
  // line at the price it had.
  await db.run('UPDATE STOK_SATIS_FIYAT_LISTELERI SET fiyat = NULL WHERE sira_no = 2');
  const { sale, prices, shown } = await saleOf({});
  prices.debug_stoklari_guncelle(CASH);
  expect(shown()).toEqual([0]);
  expect(sale.tahsilat_yapilabilir_mi()).toContain('Fiyatı girilmemiş');
  prices.kasa_hareket_vazgec(CASH);
  expect(shown()).toEqual([100]);
});

test('a typed price stays, and a case costs what its pieces do', async () => {
  const { prices, shown } = await saleOf(
    { tmp_girilen_fiyat: 77, fiyat_liste_no: 0 },
    { tmp_girilen_fiyat: 1200, tmp_birim_pntr: 2, tmp_katsayi: 12 },
  );
  // The first line has list 0 and a typed 77, which no payment changes. The second is sold by the
  // case of twelve: 12 × 100 = 1200 becomes 12 × 90 = 1080 in cash.
  prices.debug_stoklari_guncelle(CASH);
  expect(shown()).toEqual([77, 1080]);
});

test.each([
  ['100', 90],
  ['0', 90],
  ['-12', 12],
])('only another price ends the switching: %s typed', async (typed, inCash) => {
  // Typing 100 repeats the current price and 0 is not taken, so cash still switches to 90. -12 is
  // taken as 12, differs from 100 and stays, even after the prices are loaded again.
  const { sale, prices, shown } = await saleOf({});
  // Asked again, the user cancels.
  vi.mocked(askValues).mockResolvedValue(undefined).mockResolvedValueOnce([typed]);
  await satis_stokfiyatdegistir(sale, sale.stok_listesi[0] as StokItem);
  await prices.debug_butun_fiyat_kirilimlarini_getir();
  prices.debug_stoklari_guncelle(CASH);
  expect(shown()).toEqual([inCash]);
});

test('the discount dialog leaves the rates after the third, and the older sums end at the fifth', async () => {
  const { sale } = await saleOf({ tmp_iskonto2: 30, tmp_iskonto4: 50, tmp_iskonto6: 20 });
  vi.mocked(askValues).mockResolvedValue(['10', '', '']);
  await satis_iskontodegistir(sale, sale.stok_listesi[0] as StokItem);
  // The dialog sets the first rate to 10 and clears the second and third, while the 50 and the 20
  // stay: 100 × 0.9 × 0.5 × 0.8 = 36, and 18% of that is 6.48.
  expect(sale.dip_toplam).toMatchObject({ ara_toplam: 36, kdv: 6.48 });
  // Without the sixth rate the line comes to 100 × 0.9 × 0.5 = 45; with the 6.48 of tax that makes
  // 51.48.
  expect(tahsilatlisatisyekunhesapla(sale.evrak)).toBe(51.48);
  sale.araToplamIskontoUygula(10);
  // The 10% on the subtotal is taken from the same 45, which leaves 40.5.
  expect(hesaplaSatirKalanTutar(sale.stok_listesi, 0)).toBe(40.5);
});

test.each([
  [[], 1, /^Tahsilat satırı/],
  [[100], 0, /tamamını tahsil/],
  [[118], 0, /tamamını tahsil/],
  [[100, 20], 0, /uyumsuzluk/],
  [[100, 18.3], 0, /^$/],
  [[100], 1, /^$/],
])('118.30 paid with %j, free collection %i', async (amounts, isFree, said) => {
  // 100.254237 × 1.18 gives 118.30 once rounded to kuruş. The row with 118 shows that the missing
  // 0.30 is still noticed.
  const { sale } = await saleOf({ tmp_girilen_fiyat: 100.254237 });
  // Payments have their kuruş where prices have no decimals.
  layOver({ yetki_tsat_tahsilat_serbest: isFree, ondalik_basamak_fiyat: 0 });
  sale.islem_listesi.push(...amounts.map(cash));
  setOpenDocument(sale);
  expect(tahsilat_fatura_uyumlu_mu()).toMatch(said);
});

test('a script adds the containers of a line, and takes one back by the barcode of its item', async () => {
  await db.run(
    "INSERT INTO BARKOD_TANIMLARI (bar_kodu, stok_kodu) VALUES ('11', 'S1'), ('22', 'S2')",
  );
  await db.run(
    "INSERT INTO STOK_DEPOZITO (id, ana_stok_kodu, depozito_barkod, ana_depozito) VALUES (1, 'S1', 22, 1)",
  );
  const sale = new SaleDocument(header({ depoid: '1' }), rules());
  const redraw = vi.fn();
  // The container functions work on the open document, so the sale has to be opened before they
  // are called.
  setOpenDocument(sale);
  await sale.satirEkle(stock(), 12);
  await depozito_stok_ekle(sale.stok_listesi, 0, redraw);
  await depozito_iade_cagir(sale.stok_listesi, '11', redraw);
  await depozito_iade_cagir(sale.stok_listesi, '22', redraw);
  expect(sale.stok_listesi).toMatchObject([
    { stok_kodu: 'S2', satir_tip: 10, miktar: 12, fiyat: 10 },
    { stok_kodu: 'S1', depozito_miktar: 1 },
    { stok_kodu: 'S2', satir_tip: 11, miktar: -1 },
  ]);
  // Once for the added containers and once for the one return that succeeds; the other barcode
  // leads to the alert without a redraw.
  expect(redraw).toHaveBeenCalledTimes(2);
  expect(showAlert).toHaveBeenLastCalledWith('Girilen barkoda ait depozito stoku bulunamadı!');
});

test('scripts find the open sale in its older record, and an empty one afterwards', async () => {
  const { sale } = await saleOf({});
  setOpenDocument(sale);
  // The spread copies what the face lists as its own keys, so this also covers its ownKeys and
  // descriptor traps.
  expect({ ...glb_satis }).toEqual(sale.evrak);
  setOpenDocument(undefined);
  expect({ ...glb_satis }).toMatchObject({ stok_listesi: [] });
});

test.each([
  [MODUL_TIP.SATIS, [100, 10]],
  [MODUL_TIP.SUBE_SIPARIS, [100, 10, 0]],
])('only a branch order has cards without a price: kind %i', async (modul_tip, expected) => {
  const document = new BaseDocument(header({ modul_tip, depoid: '1' }), rules());
  const listing = { text: '', target: '1', ana_grup_kodu: '', alt_grup_kodu: '' } as const;
  // S3 has no price row: a branch order lists it with 0, a sale leaves it out.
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
  // Sets the line of cases to a single piece, a twelfth of a case, to show that merging keeps such
  // a remainder.
  for (const line of document.stok_listesi) setBaseQuantity(document, line, 1);
  await count(5, 'ADET');
  await count(7, 'ADET', '869');
  // The 12 pieces join the 1 already counted in cases, and the 13 move behind the later lines. The
  // 7 stay apart from the 5 because of their barcode.
  expect(await count(1, 'KOLİ')).toEqual([5, 7, 13]);
  // With this setting lines of the same item no longer merge, so the next case becomes a line of
  // its own with 12.
  layOver({ aynikodlu_deposayim: 1 });
  expect(await count(1, 'KOLİ')).toEqual([5, 7, 13, 12]);
});
