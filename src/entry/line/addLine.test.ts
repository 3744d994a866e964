/*
 * Tests popupHandler, which gets a stock found by its barcode and either adds a line to the open
 * document or opens a popup whose ekle adds it. Documents, prices and stock are real and come from
 * a store in memory; dialogs and popups are mocked and leave their traces in the shared object
 * screen. A test opens a document, scans, perhaps changes the popup's form and adds, then reads
 * the lines and alerts. The document opened last receives the scans, so the order of open and scan
 * matters. The store is filled once, so whoever changes a quantity in it must put it back.
 */
import { afterEach, beforeAll, beforeEach, describe, expect, test, vi } from 'vitest';
import type { BaseDocument } from '../../document/document';
import { header, rules, setUpUser } from '../../document/fixture';
import { setOpenDocument } from '../../document/open';
import { documentOptions } from '../../document/options';
import type { PriceRow } from '../../document/prices';
import type { DocumentRules } from '../../document/rules';
import { SaleDocument } from '../../document/sale';
import type { CariKosullari, EvrakGirdisi, StokItem } from '../../document/types';
import { SATIR_TIP } from '../../domain/enums';
import { followCards, onCardsRecoded } from '../../store/cards/following';
import { db } from '../../store/databases';
import { openMemoryStore } from '../../store/memoryStore';
import { loadCachedData } from '../../store/referenceCache';
import { barkoddan_stok_getir } from '../../store/stock/stockSearch';
import { popupHandler } from './addLine';
import type { AddPopup } from './addPopup';
import type { EntryStock, SatirAlanlari } from './lineEntry';
import type { StokFormu } from './lineForm';
import type { LinePopup } from './linePopup';

/**
 * Hoisted because vitest moves the vi.mock calls above the imports, and their factories need this
 * object by then.
 */
const screen = vi.hoisted(() => ({
  alerts: [] as string[],
  /** What the next dialogs are answered with. */
  confirms: true,
  typed: '',
  popup: undefined as LinePopup | undefined,
  inView: undefined as AddPopup | undefined,
}));
vi.mock('../../ui/dialogs', () => ({
  // Every alert is kept in the order it was shown, so a test can compare the whole list and
  // thereby also prove that nothing else was said.
  showAlert: async (text: string) => void screen.alerts.push(text),
  // Database errors go into the same list as the alerts: an expected empty list rules them out
  // too.
  dbErrorHandler: async ({ message }: Error) => void screen.alerts.push(message),
  // The question is recorded like an alert and answered with screen.confirms.
  askConfirm: async (text: string) => {
    screen.alerts.push(text);
    return screen.confirms;
  },
  createWarningVibration: () => {},
}));
vi.mock('../../ui/askValues', () => ({ askValues: async () => [screen.typed] }));
// No popup is in view unless a test puts one into screen.inView, and waiting to be uncovered ends
// at once.
vi.mock('./addPopup', () => ({
  addPopupInView: () => screen.inView,
  whenUncovered: async () => {},
}));
vi.mock('./linePopup', () => ({
  // Keeps the popup instead of showing it. It stays in screen.popup after an add, so a test can go
  // on with the same form.
  createPopup: async (_: BaseDocument, popup: LinePopup) => {
    screen.popup = popup;
  },
}));

const BARCODES = {
  su: '8690001',
  koli: '8690012',
  kg: '8690002',
  gomlek: '8690003',
  bos: '8690004',
  kasa: '8690015',
};

beforeAll(async () => {
  await openMemoryStore();
  // Each key is a table with its columns, just as INSERT INTO takes it. SU's second unit has the
  // factor -12, which makes a box of 12 pieces, while KUM's 0.001 makes a gram a thousandth of a
  // kilogram. Some rows are broken on purpose: GBP has no rate, BOZUK a null price, KDVSIZ no VAT,
  // and BOS no price row at all.
  const rows: Record<string, readonly (readonly (string | number | null)[])[]> = {
    'DOVIZ (id, kur_no, sembol, carpan, ana_doviz)': [
      [1, 1, 'TL', 1, 1],
      [2, 2, 'USD', 40, 0],
      [3, 3, 'GBP', null, 0],
    ],
    'DEPOLAR (id, depo_kodu, tipi)': [[1, '5', 0]],
    'FIYAT_TANIMLARI (id, adi, default_fiyat)': [
      [1, 'TOPTAN', 'true'],
      [2, 'ÖZEL', 'false'],
    ],
    'STOK_BIRIMLERI (id, birim_adi)': [
      [1, 'ADET'],
      [2, 'KOLİ'],
      [3, 'KG'],
      [4, 'koli '],
      [5, 'PALET'],
      [6, ''],
      [7, 'KUTU'],
    ],
    'STOK_RENK_TANIMLARI (id, renk_kodu, renk_kirilim_1, renk_kirilim_2)': [
      [1, 'R', 'BEYAZ', 'SİYAH'],
    ],
    'STOK_BEDEN_TANIMLARI (id, beden_kodu, beden_kirilim_1)': [[1, 'B', 'M']],
    [`STOKLAR (id, stok_kodu, stok_adi, doviz_kur_no, toptan_kdv, perakende_kdv,
      birim1_adi, birim1_katsayi, birim2_adi, birim2_katsayi, stok_renk_kodu, stok_beden_kodu,
      stok_cins_id)`]: [
      [1, 'SU', 'Su', 1, 4, 3, 'ADET', 1, 'KOLİ', -12, '', '', 0],
      [2, 'KUM', 'Kum', 1, 4, 3, 'KG', 1, 'GRAM', 0.001, '', '', 0],
      [3, 'GOMLEK', 'Gömlek', 1, 4, 3, 'ADET', 1, 'KUTU', 6, 'R', 'B', 0],
      [4, 'BOS', null, 1, 4, 3, 'ADET', 1, '', 0, '', '', 0],
      [5, 'BIRIMSIZ', 'Birimsiz', 1, 4, 3, '', 0, '', 0, '', '', 0],
      [6, 'KASA', 'Kasa', 1, 4, 3, 'ADET', 1, '', 0, '', '', -5],
      [7, 'KDVSIZ', 'Vergisiz', 1, null, '', 'ADET', 1, '', 0, '', '', 0],
      [8, 'BOZUK', 'Fiyatı bozuk', 1, 4, 3, 'ADET', 1, '', 0, '', '', 0],
      [9, 'KURSUZ', 'Kuru bozuk', 3, 4, 3, 'ADET', 1, '', 0, '', '', 0],
      [10, 'ADSIZ', '', 1, 4, 3, '', 1, 'KOLİ', -12, '', '', 0],
      [11, 'ONLUK', '', 1, 4, 3, '', 1, 'ADET', -10, '', '', 0],
    ],
    'BARKOD_TANIMLARI (id, bar_kodu, stok_kodu, birim, renk, beden)': [
      [1, BARCODES.su, 'SU', 1, 0, 0],
      [2, '8690011', 'SU', 2, 0, 0],
      [3, BARCODES.koli, 'SU', 2, 0, 0],
      [4, BARCODES.kg, 'KUM', 3, 0, 0],
      [14, '8690020', 'GOMLEK', 1, 1, 1],
      [5, BARCODES.gomlek, 'GOMLEK', 1, 2, 1],
      [15, '8690022', 'GOMLEK', 7, 1, 1],
      [16, '8690021', 'GOMLEK', 7, 2, 1],
      [6, BARCODES.bos, 'BOS', 1, 0, 0],
      [7, '8690005', 'BIRIMSIZ', 1, 0, 0],
      [8, '8690013', 'SU', 4, 0, 0],
      [9, '8690014', 'SU', 5, 0, 0],
      [10, BARCODES.kasa, 'KASA', 1, 0, 0],
      [11, '8690018', 'SU', 6, 0, 0],
      [12, '8690016', 'KDVSIZ', 1, 0, 0],
      [13, '8690017', 'BOZUK', 1, 0, 0],
      [17, '8690019', 'KURSUZ', 1, 0, 0],
      [18, '8690023', 'ADSIZ', 1, 0, 0],
      [19, '8690024', 'ONLUK', 1, 0, 0],
    ],
    'STOK_SATIS_FIYAT_LISTELERI (id, stok_kodu, sira_no, depo_kodu, doviz_kur_no, fiyat, kdv_dahil)':
      [
        [1, 'SU', 1, '5', 1, 10, 0],
        [2, 'SU', 2, '5', 1, 8, 0],
        [3, 'SU', 1, '5', 2, 0.3, 0],
        [4, 'KUM', 1, '5', 1, 12.5, 0],
        [5, 'GOMLEK', 1, '5', 1, 118, 1],
        [6, 'KASA', 1, '5', 1, 120, 0],
        [7, 'KDVSIZ', 1, '5', 1, 10, 0],
        [8, 'BOZUK', 1, '5', 1, null, 0],
        [9, 'KURSUZ', 1, '5', 3, 10, 0],
        [10, 'ADSIZ', 1, '5', 1, 10, 0],
        [11, 'ONLUK', 1, '5', 1, 10, 0],
      ],
    'stok_miktar (stokkodu, depo_kodu, miktar, rezerve_miktar)': [['SU', '5', 30, 4]],
  };
  for (const [into, values] of Object.entries(rows)) {
    for (const row of values) {
      await db.run(`INSERT INTO ${into} VALUES (${row.map(() => '?').join()})`, row);
    }
  }
  // Comes after the inserts, so that the cached reference data can include these rows.
  await loadCachedData();
});

/**
 * The rights a test starts with. A test that needs others passes all of these again with its own
 * laid over them.
 */
const rights = {
  yetki_fiyat_degistirme: 1,
  yetki_sadece_barkodla_stok: 0,
  yetki_iskonto_gozuksun: 1,
  yetki_stok_fliste_degistir: 1,
  sip_stokekler_planli_satis: 0,
};

beforeEach(() => {
  setUpUser(rights);
  // Changed in place, since the mocks hold on to this very object. screen.typed is not reset, so a
  // test that is asked for a quantity sets it itself.
  Object.assign(screen, { alerts: [], confirms: true, popup: undefined, inView: undefined });
});

/**
 * Makes a sale and opens it: evrak goes into its header, cari into the customer's terms,
 * particular into the rules. Options given in particular replace the whole set built here rather
 * than being merged with it.
 */
function open(
  evrak: Partial<EvrakGirdisi> = {},
  cari: Partial<CariKosullari> = {},
  particular: Partial<DocumentRules> = {},
): BaseDocument {
  const options = documentOptions({
    depoMiktarKontrol: 'depo_miktarkontrol_satis',
    depoMiktarGoster: 'yetki_depomiktar_satis',
    rezerveGoster: true,
    ayniKodlu: 'aynikodlu_satis',
  });
  const sale = rules({ options, switchesPriceList: true, takesBack: true, ...particular });
  const document = new SaleDocument(header(evrak), sale, {
    cari: { cari_kodu: 'C1', fiyat_liste_no: 1, ...cari },
  });
  // popupHandler is not told which document is meant; it works on the one that is open.
  setOpenDocument(document);
  return document;
}

/**
 * Throws for an unknown barcode, so that a wrong test row fails here and not as a line that never
 * came.
 */
async function find(barkod: string): Promise<EntryStock> {
  const found = await barkoddan_stok_getir({ barkod, dovizi_olmayanlar_da_gelsin: true });
  if (!found?.stok) throw new Error(`${barkod} was not found`);
  return found.stok;
}

/**
 * Scans as the app does: with a quantity the line is added at once if nothing has to be asked,
 * without one the popup opens. With prompt, the quantity is asked for and screen.typed is the
 * answer.
 */
const scan = async (barkod: string, miktar?: number, prompt = false): Promise<void> =>
  popupHandler({ ...(await find(barkod)), miktar }, barkod, prompt);

/**
 * Throws when no popup has opened, so a test that relies on one fails with a clear message.
 */
function popupForm(): LinePopup['form'] {
  if (!screen.popup) throw new Error('No popup has opened');
  return screen.popup.form;
}

/** Fills fields of the popup and presses its button. */
async function add(fields: Partial<SatirAlanlari> = {}): Promise<boolean | undefined> {
  // Assigned directly, past birimDegistir and fiyatYaz. A test in which unit or price must have
  // their consequences calls those first. Numbers are text with a decimal comma, as typed.
  Object.assign(popupForm(), fields);
  return screen.popup?.ekle();
}

/**
 * Also checks that there is exactly one line, so a scan that wrongly started a second one fails
 * here.
 */
const lineOf = (document: BaseDocument): StokItem => {
  expect(document.stok_listesi).toHaveLength(1);
  return document.stok_listesi[0] as StokItem;
};

test('a scan with a quantity adds at once: unit, price, colour and size of its barcode', async () => {
  const document = open();
  await scan(BARCODES.koli, 2);
  // The list has 10 for a piece and the box holds 12, hence 120. The tax number 4 is the card's
  // toptan_kdv.
  expect(lineOf(document)).toMatchObject({
    miktar: 2,
    birimadi: 'KOLİ',
    birim_id: 2,
    birim_katsayi: 12,
    fiyat: 120,
    fiyat_liste_no: 1,
    vergi_id: 4,
    barkod: BARCODES.koli,
    depodaki_miktar: 30,
    satir_tip: SATIR_TIP.NORMAL,
  });
  // The same barcode again raises the quantity of its line, 2 + 1 = 3, rather than adding another
  // line.
  await scan(BARCODES.koli, 1);
  expect(lineOf(document).miktar).toBe(3);
  expect(screen.popup).toBeUndefined();

  // With ticaret_turu 1 the card's perakende_kdv counts, and a list price that includes VAT stays
  // 118. The colour SİYAH and size M come from the numbers 2 and 1 in the barcode's row.
  const retail = open({ ticaret_turu: 1 });
  await scan(BARCODES.gomlek, 1);
  expect(lineOf(retail)).toMatchObject({
    fiyat: 118,
    vergi_id: 3,
    renk_label: 'SİYAH',
    beden_label: 'M',
    renk_id: 2,
    beden_id: 1,
  });
});

test('what a popup adds is the item that was seen, though the office has given it another code', async () => {
  const document = open();
  await scan(BARCODES.su);
  // As every popup does that adds an item.
  followCards(() => screen.popup?.stok, new AbortController().signal);
  // The code changes while the popup is open. No price row bears YENI, so the 10 can only be the
  // price that was read when SU was scanned.
  onCardsRecoded.publish({
    register: 'items',
    recodings: [{ from: 'SU', to: 'YENI' }],
    values: {},
  });
  expect(await add({ miktar: '2' })).toBe(true);
  expect(lineOf(document)).toMatchObject({ stok_kodu: 'YENI', fiyat: 10 });
});

test("prices are in the terms of the document's own customer", async () => {
  // List 2 has 8 for a piece of SU where list 1 has 10. The discounts stay in their own places:
  // the second remains 0 between 10 and 5.
  const document = open({}, { fiyat_liste_no: 2, cari_iskonto_oran1: 10, cari_iskonto_oran3: 5 });
  await scan(BARCODES.su, 1);
  expect(lineOf(document)).toMatchObject({ fiyat: 8, fiyat_liste_no: 2, iskonto_oran1: 10 });
  expect(lineOf(document)).toMatchObject({ iskonto_oran2: 0, iskonto_oran3: 5 });

  // Who may not see discounts gets the price that they leave.
  setUpUser({ ...rights, yetki_iskonto_gozuksun: 0 });
  // The 118 includes 18 percent VAT, so the net price is 100, and 100 * 0.9 * 0.9 = 81. The line
  // itself shows no discount.
  const hidden = open({}, { cari_iskonto_oran1: 10, cari_iskonto_oran3: 10 });
  await scan(BARCODES.gomlek, 1);
  expect(lineOf(hidden)).toMatchObject({ fiyat: 81, iskonto_oran1: 0, iskonto_oran3: 0 });
  // A container is given back for what it cost.
  const containers = open({}, { cari_iskonto_oran1: 10 });
  await scan(BARCODES.kasa, 1);
  expect(lineOf(containers)).toMatchObject({ fiyat: 120 });
});

test("a box's barcode sells a box however its unit is written, and nothing when the card lacks it", async () => {
  const document = open();
  // This barcode's unit is written 'koli ', in small letters and with a space at the end, and
  // still finds the card's KOLİ.
  await scan('8690013', 1);
  expect(lineOf(document)).toMatchObject({ birimadi: 'KOLİ', birim_katsayi: 12, fiyat: 120 });
  // PALET is on no unit of SU's card, so the scan gives an alert and the popup offers the two
  // units that the card has.
  await scan('8690014', 1);
  expect(screen.alerts).toEqual([expect.stringContaining('Barkodun birimi stok kartında yok')]);
  expect(document.stok_listesi).toHaveLength(1);
  expect(popupForm().birimler).toEqual(['ADET', 'KOLİ']);
});

test('a piece is one piece, also of a card that names only its box, and not itself', async () => {
  const document = open();
  // The card has an empty first unit and a box of 12. A barcode in ADET must take the factor 1 and
  // not the 12.
  await scan('8690023', 1);
  expect(screen.alerts).toEqual([]);
  expect(lineOf(document)).toMatchObject({ stok_adi: 'ADSIZ', birimadi: 'ADET', birim_katsayi: 1 });
  // Here the card names ADET as its second unit with the factor -10, so that name wins and the
  // factor is 10.
  await scan('8690024', 1);
  expect(document.stok_listesi[1], 'a card that does name it').toMatchObject({ birim_katsayi: 10 });
});

test('an item whose VAT rate is unknown is not sold', async () => {
  const document = open();
  // The rate is text that is no number. Without a rate the tax of the line can't be reckoned, so
  // the scan adds nothing.
  setUpUser({ ...rights, vergi_bilgileri: [{ id: 4, kdv_oran: 'yok' }] });
  await scan(BARCODES.su, 1);
  expect(screen.alerts).toEqual([expect.stringContaining('KDV oranı bilinmiyor')]);
  expect(document.stok_listesi).toEqual([]);
  // The same rate as text with a comma is read: 18 percent of 10 is 1.8.
  setUpUser({ ...rights, vergi_bilgileri: [{ id: 4, kdv_oran: '18,00' }] });
  await scan(BARCODES.su, 1);
  expect(lineOf(document).vergi_tutar).toBeCloseTo(1.8);
  // The card has null for one trade type and an empty text for the other; neither may pass for a
  // rate of 0.
  for (const ticaret_turu of [0, 1]) {
    const other = open({ ticaret_turu });
    await scan('8690016', 1);
    expect(other.stok_listesi).toEqual([]);
  }
});

test.each<[string, string, Partial<CariKosullari>]>([
  ['a price', '8690017', {}],
  ["the customer's discount", BARCODES.su, { cari_iskonto_oran1: 120 }],
  ["the customer's discount", BARCODES.su, { cari_iskonto_oran2: 'yüz' as never }],
])('%s that can not be read is asked for, also where 0 is allowed', async (_, barkod, cari) => {
  // Zero prices are allowed here, which shows that an unreadable price is not treated as a price
  // of 0.
  const document = open({}, cari, { options: { sifir_fiyat_girebilir: true } });
  await scan(barkod, 1);
  expect(screen.alerts).toEqual([expect.stringContaining('fiyatı okunamadı')]);
  // The popup shows 0,00, but nobody has entered that, so adding is refused until a price is
  // typed, even if it is 0.
  expect(popupForm().fiyat).toBe('0,00');
  expect(await add()).toBe(false);
  expect(document.stok_listesi).toEqual([]);
  popupForm().fiyatYaz('0');
  expect(await add()).toBe(true);
  await scan(barkod, 1);
  const lira = { sembol: 'TL', doviz_cinsi: 1, doviz_kuru: 1 };
  popupForm().fiyatSec('7', lira);
  // Choosing the currency prices the line anew and so brings the unreadable price back in place of
  // the 7; the next add must fail until a price is chosen again.
  await (popupForm() as StokFormu).dovizDegistir('1');
  expect(await add()).toBe(false);
  popupForm().fiyatSec('7', lira);
  expect(await add()).toBe(true);
  expect(document.stok_listesi.map(({ fiyat }) => fiyat)).toEqual([0, 7]);
});

test.each([true, false])(
  'goods that are only counted or moved need no price that can be read: %s',
  async (sifir_fiyat_girebilir) => {
    // With isUnpaid the null price is let through without a word, whether or not the option allows
    // a price of 0.
    const document = open({}, {}, { options: { sifir_fiyat_girebilir }, isUnpaid: true });
    await scan('8690017', 1);
    expect([screen.alerts, lineOf(document).miktar]).toEqual([[], 1]);
    // The price is in GBP, which has no rate. The line then takes 0 in lira at the rate 1, so that
    // nothing is left to convert.
    await scan('8690019', 1);
    expect(document.stok_listesi[1]).toMatchObject({ fiyat: 0, doviz_sembol: 'TL', doviz_kuru: 1 });
  },
);

test('half a kuruş is rounded up, though 11.75 * 1.18 is 13.864999999999998', async () => {
  const document = open({ ticaret_turu: 1 });
  const row = { fiyat: 11.75, kdv_dahil: 0, sembol: 'TL', doviz_cinsi: 1, doviz_kuru: 1 };
  // Puts a price into this document without the lists, to get a product that binary fractions
  // can't hold exactly.
  vi.spyOn(document, 'fiyatGetir').mockResolvedValue(row);
  // Rates can also be an object from tax number to percentage; elsewhere they are given as a list
  // of rows. The retail number 3 has the 18.
  setUpUser({ ...rights, vergi_bilgileri: { 3: 18, 4: 0 } });
  await scan(BARCODES.su, 1);
  // The exact product is 13.865. Rounding the slightly smaller binary value to two digits would
  // give 13.86.
  expect(lineOf(document).fiyat).toBe(13.87);
});

test("a price of a script's own is in lira when it names no currency", async () => {
  const document = open();
  vi.spyOn(document, 'fiyatGetir').mockResolvedValue({ fiyat: 7 } as PriceRow);
  await scan(BARCODES.su, 2);
  expect(lineOf(document)).toMatchObject({ fiyat: 7, doviz_sembol: 'TL', doviz_kuru: 1 });
  // 2 * 7 = 14, and with 18 percent VAT 16.52.
  expect(document.payable).toBe(16.52);
});

test.each([
  [{}, 'Sıfır Fiyatlı Giriş Yapılamaz!'],
  [{ miktar: '' }, 'Miktar numerik bir değer olmalı'],
  [{ miktar: '0' }, 'Miktar boş geçilemez!'],
  [{ miktar: '-1' }, 'Miktar boş geçilemez!'],
])('without a price the popup asks, and refuses %j', async (fields, message) => {
  const document = open();
  // BOS has no price row, so the first case, which changes no field, is refused for its price
  // alone. The other cases show that the quantity is checked before the price.
  await scan(BARCODES.bos);
  expect(await add(fields)).toBe(false);
  expect(screen.alerts).toEqual([message]);
  expect(document.stok_listesi).toEqual([]);
  // The quantity 1,5 is fine now, but an empty price is no price either.
  expect(await add({ miktar: '1,5', fiyat: '' })).toBe(false);
  // A price has no sign.
  popupForm().fiyatYaz('-7,25');
  // The quantity 1,5 is still in the form from the attempt that was refused.
  expect(await add()).toBe(true);
  // The card's name is null, so the line is called by its code. A typed price belongs to no list,
  // hence the list number 0.
  expect(lineOf(document)).toMatchObject({
    stok_adi: 'BOS',
    miktar: 1.5,
    fiyat: 7.25,
    fiyat_liste_no: 0,
  });
});

test('a price follows the unit and comes back as it was, to the last digit', async () => {
  const document = open();
  await scan(BARCODES.kg);
  const form = popupForm();
  expect(form.fiyat).toBe('12,50');
  // 12.50 * 0.001 = 0.0125, which the popup shows as 0,01. No barcode of KUM is in grams, so the
  // form loses the one that was scanned.
  form.birimDegistir('GRAM');
  expect(form).toMatchObject({ fiyat: '0,01', barkod: '' });
  await add({ miktar: '1000' });
  // A kilogram costs the same in grams.
  expect(lineOf(document)).toMatchObject({ fiyat: 0.0125, fiyat_liste_no: 1, satir_fiyati: 12.5 });
  // Reckoned back from the shown 0,01 the kilogram would cost 10,00; the exact price has to be
  // kept beside the text.
  form.birimDegistir('KG');
  expect(form.fiyat).toBe('12,50');
});

// The shirt has barcodes in both units for the colours 1 and 2. Another unit must lead to the
// barcode of the same colour and size, not simply to the first one in that unit.
test.each([
  ['from a box to pieces', '8690021', 'ADET', BARCODES.gomlek],
  ['from a piece to boxes', BARCODES.gomlek, 'KUTU', '8690021'],
])(
  'what was scanned keeps its colour and size in another unit: %s',
  async (_, scanned, birimadi, barkod) => {
    const document = open();
    await scan(scanned);
    popupForm().birimDegistir(birimadi);
    await add({ miktar: '1' });
    expect(lineOf(document)).toMatchObject({ birimadi, barkod, renk_id: 2, beden_id: 1 });
  },
);

test('a price taken from the analysis is that of a base unit, whatever is sold', async () => {
  const document = open();
  await scan(BARCODES.koli);
  // 0.25 for a piece is 3,00 for a box of 12. The currency comes with the price, and the list
  // number becomes 0.
  popupForm().fiyatSec('0.25', { sembol: 'USD', doviz_cinsi: 2, doviz_kuru: 40 });
  expect(popupForm().fiyat).toBe('3,00');
  await add();
  expect(lineOf(document)).toMatchObject({ fiyat: 3, fiyat_liste_no: 0, doviz_sembol: 'USD' });
});

test('a line in another unit than the one that was scanned does not bear its barcode', async () => {
  const document = open();
  await scan(BARCODES.kg);
  popupForm().birimDegistir('GRAM');
  expect(await add({ miktar: '500' })).toBe(true);
  expect(lineOf(document)).toMatchObject({ birimadi: 'GRAM', barkod: '' });
});

test('another currency or price list prices the line anew; a late price changes nothing typed', async () => {
  const document = open();
  await scan(BARCODES.koli);
  const form = popupForm() as StokFormu;
  // List 1 has 0.3 USD for a piece, so 3,60 for the box of 12.
  await form.dovizDegistir('2');
  expect(form.fiyat).toBe('3,60');
  // List 2 has no price in USD, so nothing remains of the old price and the line can't be added.
  await form.fiyatTanimiDegistir('2');
  expect(form.fiyat).toBe('0,00');
  expect(await add()).toBe(false);

  // Deliberately not awaited: the 4 is typed while the price is still being read, and the answer
  // must not overwrite it.
  const late = form.fiyatTanimiDegistir('1');
  form.fiyatYaz('4');
  await late;
  await add({ aciklama: 'soğuk' });
  expect(lineOf(document)).toMatchObject({ fiyat: 4, fiyat_liste_no: 0, doviz_sembol: 'USD' });
  expect(lineOf(document)).toMatchObject({ doviz_kuru: 40, aciklama: 'soğuk' });

  // Who may not choose a list stays in the customer's, as far as it has the currency.
  setUpUser({ ...rights, yetki_stok_fliste_degistir: 0 });
  // List 2 has no USD, so the price comes from the default list 1, 0,30. Back in lira, list 2
  // counts again with its 8,00.
  open({}, { fiyat_liste_no: 2 });
  await scan(BARCODES.su);
  const own = popupForm() as StokFormu;
  await own.dovizDegistir('2');
  expect(own.fiyat).toBe('0,30');
  await own.dovizDegistir('1');
  expect(own.fiyat).toBe('8,00');

  // A list that there is not is no choice: the default one counts.
  open({}, { fiyat_liste_no: 99 });
  await scan(BARCODES.su);
  const unlisted = popupForm() as StokFormu;
  // List 99 finds nothing at first; only once the currency is chosen does the default list step in
  // with 10,00.
  expect(unlisted.fiyat).toBe('0,00');
  await unlisted.dovizDegistir('1');
  expect(unlisted.fiyat).toBe('10,00');
});

test('goods that come back count below 0', async () => {
  const document = open();
  await scan(BARCODES.su);
  // The user enters 3; ticking iade is what turns it into -3 on the line.
  await add({ miktar: '3', iade: true });
  expect(lineOf(document)).toMatchObject({ miktar: -3, satir_tip: SATIR_TIP.IADE });
});

test('a very large quantity has to be confirmed', async () => {
  const document = open();
  await scan(BARCODES.su);
  // Every question is answered with no, so the last add can succeed only if none was asked.
  screen.confirms = false;
  expect(await add({ miktar: '2345678' })).toBe(false);
  expect(screen.alerts).toEqual(["'2345678' olan miktar girişini onaylıyor musunuz?"]);
  // What counts is the length as typed: 0001234 is asked about though it is only 1234, while
  // 234567,891 has six digits before the comma and passes.
  expect(await add({ miktar: '0001234' })).toBe(false);
  expect(await add({ miktar: '234567,891' })).toBe(true);
  expect(lineOf(document).miktar).toBe(234567.891);
});

describe('unloading a vehicle', () => {
  // Quantities are locked here, so a line has to take everything the vehicle holds of the stock.
  const ALL = { isUnloading: true, locksQuantities: true };
  // Sets how much of SU the vehicle holds, in pieces.
  const holds = (miktar: number) =>
    db.run(`UPDATE stok_miktar SET miktar = ? WHERE stokkodu = 'SU'`, [miktar]);
  // The quantity after this document: what was there plus the document's effect on stock, which is
  // kept under the warehouse and item code as JSON. Zero means that all was taken and not a crumb
  // more.
  const left = (document: BaseDocument, had: number) =>
    had + (document.effects().stock.get(JSON.stringify(['5', 'SU'])) ?? 0);
  // Back to the 30 that beforeAll has stored, as later tests reckon with it.
  afterEach(() => holds(30));

  test.each([
    ['in pieces', 30, 'ADET', '30'],
    ['in boxes', 30, 'KOLİ', '2,5'],
    ['in boxes that are not full', 116, 'KOLİ', '9,6667'],
    ['of 6.9 kg', 6.9, 'ADET', '6,9'],
  ])('takes all that it holds, once: %s', async (_name, had, birim, miktar) => {
    // Quantities are set to no decimals, and still 2,5 boxes must be proposed, as 30 pieces are no
    // whole number of boxes.
    setUpUser({ ...rights, ondalik_basamak_miktar: 0, aynikodlu_satis: 1 });
    await holds(had);
    const document = open({}, {}, ALL);
    // A box was scanned, but the popup starts in pieces, the unit in which the stock is kept.
    await scan(BARCODES.koli);
    expect(popupForm()).toMatchObject({ birim: 'ADET' });
    popupForm().birimDegistir(birim);
    expect(popupForm().miktar).toBe(miktar);
    expect(await add()).toBe(true);
    // 116 / 12 is shown as 9,6667, and 9.6667 * 12 would be 116.0004. The effect on stock must
    // still be exactly 116.
    expect(left(document, had)).toBe(0);

    // Also where it would be a line of its own.
    lineOf(document).fiyat = 1;
    await scan(BARCODES.su, 1);
    expect(lineOf(document).birimadi).toBe(birim);
    expect(screen.alerts).toEqual([expect.stringContaining('Daha Fazla Stok Ekleyemezsiniz!')]);
  });

  test('a quick scan takes all of it too, and what an edit has deleted can be taken again', async () => {
    const first = open({}, {}, ALL);
    // The 1 that was scanned is ignored: the line takes all 30, in pieces and not in boxes.
    await scan(BARCODES.koli, 1);
    expect(lineOf(first)).toMatchObject({ miktar: 30, birimadi: 'ADET' });

    // It is stored, and 5 more have come onto the vehicle since.
    await holds(5);
    const edited = new SaleDocument(first.evrak, first.rules as never, { isStored: true });
    setOpenDocument(edited);
    // The stored document had taken 30, which the delete makes available again; with the 5 in the
    // store that is 35.
    edited.satirSil(lineOf(edited));
    await scan(BARCODES.su);
    expect(popupForm().miktar).toBe('35');
    expect(await add()).toBe(true);
  });

  test('colours and sizes come off one by one where their quantities can be changed', async () => {
    const document = open({}, {}, { isUnloading: true });
    // Takes one colour through the popup and returns the quantity that was proposed, or false if
    // the add was refused. The barcodes are made up, so they are put on the stock and the form by
    // hand.
    const take = async (bar_kodu: string, miktar: string) => {
      await popupHandler({ ...(await find(BARCODES.su)), renk_kodu: 'R', bar_kodu }, bar_kodu);
      const proposed = popupForm().miktar;
      Object.assign(popupForm(), { miktar, barkod: bar_kodu });
      return (await add()) && proposed;
    };
    // The second proposal is what the first left over: 30 - 10 = 20.
    expect([await take('white', '10'), await take('black', '20')]).toEqual(['30', '20']);
    expect(document.stok_listesi).toMatchObject([{ barkod: 'white' }, { barkod: 'black' }]);
    // One that came off already; and another, where a scan takes all that there is.
    for (const [bar_kodu, yetki_sadece_barkodla_stok] of [
      ['black', 0],
      ['red', 1],
    ] as const) {
      setUpUser({ ...rights, yetki_sadece_barkodla_stok });
      await popupHandler({ ...(await find(BARCODES.su)), renk_kodu: 'R', bar_kodu }, bar_kodu);
      // Taken off the list, so that each round checks its own alert and not that of the round
      // before.
      expect(screen.alerts.pop()).toContain('Daha Fazla Stok Ekleyemezsiniz!');
    }
  });

  test('what it has none of is refused', async () => {
    await holds(0);
    setUpUser({ ...rights, yetki_sadece_barkodla_stok: 1 });
    const document = open({}, {}, { isUnloading: true });
    // Both ways are tried, the popup and the quick scan; neither may add a line at 0.
    await scan(BARCODES.su);
    await scan(BARCODES.su, 1);
    expect(screen.alerts[0]).toBe('Araçta bu stoktan kalmamış!');
    expect(document.stok_listesi).toEqual([]);
  });
});

test('a quick scan on an unloading whose quantities may be changed counts in the unit of its barcode', async () => {
  const document = open({}, {}, { isUnloading: true });
  // Differs from the locked case above, where the same scan takes all 30 pieces: here it is 1 box
  // of 12.
  await scan(BARCODES.koli, 1);
  expect(lineOf(document)).toMatchObject({ miktar: 1, birimadi: 'KOLİ', birim_katsayi: 12 });
});

test('a stock that was not scanned is priced elsewhere by a barcode of its unit', async () => {
  const barcodePrice = vi.fn(async () => 5);
  open({}, {}, { barcodePrice });
  // The barcode is removed, as if the stock had been picked from a list. Two barcodes of SU are in
  // boxes, 8690011 and 8690012, and the first of them is asked for.
  await popupHandler({ ...(await find(BARCODES.koli)), bar_kodu: undefined });
  expect(barcodePrice).toHaveBeenCalledExactlyOnceWith('8690011');
});

describe('order lines', () => {
  type Ordered = Partial<StokItem> & Pick<StokItem, 'sip_miktar'>;
  // Opens a document whose lines come from an order. Each has by default 0 picked, the price 10
  // and the unit ADET, and its sip_id is its place counted from 1; sip_miktar is what was ordered.
  // The second argument sets the user's rights and settings, which the options below look up by
  // name.
  const order = (lines: readonly Ordered[], given: Readonly<Record<string, unknown>> = {}) => {
    setUpUser({ ...rights, ...given });
    const options = documentOptions({
      depoMiktarKontrol: 'miktarkontrol_planli_satis',
      depoMiktarGoster: 'yetki_depomiktar_planli_satis',
      siparis: true,
      siparisAsim: 'sip_miktarasim_planli_satis',
      siparisDisi: 'sip_stokekler_planli_satis',
    });
    return open(
      {
        stok_listesi: lines.map((line, n) => ({
          ...({ stok_kodu: 'SU', birimadi: 'ADET', birim_id: 1, birim_katsayi: 1 } as StokItem),
          ...({ miktar: 0, fiyat: 10, barkod: '', depodaki_miktar: 30, doviz_kuru: 1 } as StokItem),
          vergi_id: 4,
          sip_id: n + 1,
          ...line,
        })),
      },
      {},
      { options, switchesPriceList: false },
    );
  };
  // The picked quantities in the order of the lines, which shows at a glance how a scan was spread
  // over them.
  const picked = ({ stok_listesi }: BaseDocument) => stok_listesi.map(({ miktar }) => miktar);

  test('are filled in the popup, those of one price together', async () => {
    const document = order([{ sip_miktar: 5 }, { sip_miktar: 3 }, { sip_miktar: 4, fiyat: 9 }]);
    await scan(BARCODES.su);
    // 5 + 3 = 8 are open at the price 10. The 4 at the price 9 are not proposed with them.
    expect(popupForm()).toMatchObject({ miktar: '8', fiyat: '10,00', birimler: ['ADET'] });
    // Refused although 12 are open altogether, because only 8 of them have the price in the popup.
    expect(await add({ miktar: '9' })).toBe(false);
    expect(screen.alerts).toEqual(['Siparişten fazla stok eklenemez!']);
    expect(await add({ miktar: '8' })).toBe(true);
    expect(picked(document)).toEqual([5, 3, 0]);
    // The line came without a barcode and takes over the one that filled it.
    expect(document.stok_listesi[0]?.barkod).toBe(BARCODES.su);
    // The lines at 10 are met by now, so this scan goes on to the one at 9.
    await scan(BARCODES.su, 4);
    expect(picked(document)).toEqual([5, 3, 4]);
    await scan(BARCODES.su, 1);
    expect(screen.alerts.at(-1)).toBe('Sipariş karşılandığı için daha fazla stok eklenemez!');
  });

  test('of two orders are filled together, but sizes by themselves', async () => {
    const plain = order([
      { sip_miktar: 5, barkod: BARCODES.su },
      { sip_miktar: 3, barkod: '' },
    ]);
    // No barcode is passed on, as when the item is picked by hand; the two lines count together
    // though only one bears a barcode.
    await popupHandler({ ...(await find(BARCODES.su)) });
    expect(popupForm().miktar).toBe('8');
    expect(await add()).toBe(true);
    expect(picked(plain)).toEqual([5, 3]);

    const size = { stok_kodu: 'GOMLEK', renk_kodu: 'R', beden_kodu: 'B' };
    const shirts = order([
      { ...size, sip_miktar: 5, barkod: '8691', beden_label: 'M' },
      { ...size, sip_miktar: 3, barkod: '8692', beden_label: 'L' },
    ]);
    // Had the two sizes been added up, the first popup would propose 8.
    for (const miktar of ['5', '3']) {
      await popupHandler({ ...(await find(BARCODES.gomlek)) });
      expect(popupForm().miktar).toBe(miktar);
      expect(await add()).toBe(true);
    }
    expect(picked(shirts)).toEqual([5, 3]);
  });

  test.each<[string, readonly Ordered[], Readonly<Record<string, unknown>>]>([
    ['at another price', [{ sip_miktar: 2 }, { sip_miktar: 3, fiyat: 9 }], { exceeds: 1 }],
    ['beside one delivered in excess', [{ sip_miktar: -2 }, { sip_miktar: 3 }], {}],
    ['beside one that costs nothing', [{ sip_miktar: 1, fiyat: 0 }, { sip_miktar: 3 }], {}],
  ])('are filled while one is open: %s', async (_, lines, { exceeds = 0 }) => {
    const document = order(lines, { sip_miktarasim_planli_satis: exceeds });
    // Meets the first line. Going over the order is allowed here, yet the popup must propose the 3
    // still open at the other price rather than more of the line that is met.
    if (exceeds) await scan(BARCODES.su, 2);
    await scan(BARCODES.su);
    expect(popupForm().miktar).toBe('3');
    expect(await add()).toBe(true);
    expect(picked(document)).toEqual([exceeds ? 2 : 0, 3]);
  });

  test('are filled again after a delete, also where others may be added', async () => {
    const document = order([{ sip_miktar: 5, fiyat: 9 }], { sip_stokekler_planli_satis: 1 });
    await scan(BARCODES.su, 2);
    document.satirSil(lineOf(document));
    await scan(BARCODES.su, 1);
    // The price 9 is the order's, whereas the list has 10: the scan went back to the order line
    // and did not start a line of its own.
    expect(lineOf(document)).toMatchObject({ sip_id: 1, miktar: 1, fiyat: 9 });
  });

  test('of a colour and size are filled by any of its barcodes', async () => {
    const shirt = { stok_kodu: 'GOMLEK', renk_kodu: 'R', beden_kodu: 'B', barkod: '8691' };
    const document = order([
      { ...shirt, sip_miktar: 5, renk_id: 2, beden_id: 2 },
      { ...shirt, sip_miktar: 3, renk_id: 2, beden_id: 1 },
      { ...shirt, sip_miktar: 1, renk_id: 2, beden_id: 1, barkod: BARCODES.gomlek },
    ]);
    // The line with exactly this barcode comes first, though it is the last one. When it is met,
    // the next scan fills the line of the same colour and size that bears another barcode.
    await scan(BARCODES.gomlek, 1);
    expect(picked(document)).toEqual([0, 0, 1]);
    await scan(BARCODES.gomlek, 1);
    expect(picked(document)).toEqual([0, 1, 1]);
  });

  test.each(['', '8691', BARCODES.gomlek])(
    'of one size are none of another, though both bear %j',
    async (barkod) => {
      const shirt = { stok_kodu: 'GOMLEK', renk_kodu: 'R', beden_kodu: 'B', barkod, renk_id: 2 };
      const document = order([
        { ...shirt, sip_miktar: 5, beden_id: 2 },
        { ...shirt, sip_miktar: 3, beden_id: 1 },
      ]);
      // Only 3 are open in the scanned size. The scan of 4 is refused whole: it neither fills the
      // 3 nor takes the rest from the other size, which has 5 open.
      await scan(BARCODES.gomlek, 4);
      expect(screen.alerts).toEqual(['Siparişten fazla stok eklenemez!']);
      expect(picked(document)).toEqual([0, 0]);
    },
  );

  test('have the same price when a server has sent it as text', async () => {
    // JSON.parse gives the text '10.00', which must count as the same price as the number 10 for
    // the two lines to be filled together.
    const document = order([{ sip_miktar: 5, fiyat: JSON.parse('"10.00"') }, { sip_miktar: 3 }]);
    await scan(BARCODES.su);
    expect(popupForm()).toMatchObject({ miktar: '8', fiyat: '10,00' });
    screen.confirms = false;
    // Seven characters, so the quantity is asked about and the no stops it. The plain 8 that
    // follows needs no question.
    expect(await add({ miktar: '0000008' })).toBe(false);
    expect(await add({ miktar: '8' })).toBe(true);
    expect(picked(document)).toEqual([5, 3]);
  });

  test('a barcode without a unit delivers no box unasked, and a price below 0 nothing', async () => {
    const box = { birimadi: 'KOLİ', birim_id: 2, birim_katsayi: 12 } as const;
    const document = order([{ ...box, sip_miktar: 5 }]);
    // The unit of this barcode has an empty name. The order waits for boxes, but one scan may not
    // silently become 12 pieces, so the popup opens with KOLİ for the user to decide.
    await scan('8690018', 1);
    expect(screen.alerts).toEqual([expect.stringContaining('Barkodun birimi')]);
    expect(picked(document)).toEqual([0]);
    expect(popupForm().birim).toBe('KOLİ');

    const paying = order([{ sip_miktar: 5, fiyat: -10 }]);
    // The typed 3 is within the 5 that are open, so only the price can be the reason for the
    // refusal.
    screen.typed = '3';
    await scan(BARCODES.su, 1, true);
    expect(screen.alerts.at(-1)).toContain('sıfırdan küçük');
    expect(picked(paying)).toEqual([0]);
  });

  test.each([
    ['another name for it', { birimadi: 'AD.' }, BARCODES.su],
    ['no unit', { birimadi: '', birim_id: 0 }, BARCODES.su],
    ['another name for a box', { birimadi: 'KUTU', birim_id: 2, birim_katsayi: 12 }, BARCODES.koli],
  ])("take a barcode by its unit's number and size where they have %s", async (_, unit, barkod) => {
    const document = order([{ ...unit, sip_miktar: 5 }]);
    await scan(barkod, 2);
    expect(picked(document)).toEqual([2]);
    // The barcode of the other size is tried as well and must leave the 2 as they are: a box may
    // not pass for a piece, nor a piece for a box.
    await scan(barkod === BARCODES.koli ? BARCODES.su : BARCODES.koli, 1);
    expect(picked(document)).toEqual([2]);
  });

  test.each([1, 0])('name the unit that is still open (going over them: %j)', async (exceeds) => {
    order([{ sip_miktar: 5 }], { sip_miktarasim_planli_satis: exceeds });
    // The box is scanned once while pieces are open and once after all 5 are there. Only the first
    // time is there a unit to name; the second time the order is met.
    for (const [barkod, miktar] of [
      [BARCODES.koli, 1],
      [BARCODES.su, 5],
      [BARCODES.koli, 1],
    ] as const)
      await scan(barkod, miktar);
    expect(screen.alerts).toEqual([
      'Siparişte bu stok başka birimde bekleniyor: ADET',
      'Sipariş karşılandığı için daha fazla stok eklenemez!',
    ]);
  });

  test('in another unit than the one that was scanned keep their own barcode', async () => {
    const document = order([
      { sip_miktar: 5, barkod: BARCODES.su },
      { sip_miktar: 2, birimadi: 'KOLİ', birim_id: 2, birim_katsayi: 12, fiyat: 110 },
    ]);
    // The box's barcode was scanned, but pieces are added; the line in pieces must not end up with
    // the barcode of a box.
    await scan(BARCODES.koli);
    popupForm().birimDegistir('ADET');
    expect(await add()).toBe(true);
    expect(document.stok_listesi[0]).toMatchObject({ miktar: 5, barkod: BARCODES.su });
  });

  test('another price is that of other order lines, or a line beside the order', async () => {
    // The popup shows 9,00, and who types that means it.
    const document = order([{ sip_miktar: 5 }, { sip_miktar: 4, fiyat: 9.004 }], {
      sip_stokekler_planli_satis: 1,
    });
    await scan(BARCODES.su);
    popupForm().fiyatYaz('9');
    await add({ miktar: '2' });
    expect(picked(document)).toEqual([0, 2]);
    // This would be shown as 9,00 too, and the line at 9.004 still has 2 open. It was typed more
    // exactly than that, so it is a price of its own and gets its own line.
    popupForm().fiyatYaz('8,996');
    await add({ miktar: '1' });
    expect(picked(document)).toEqual([0, 2, 1]);
    expect(document.stok_listesi[2]).toMatchObject({
      fiyat: 8.996,
      fiyat_liste_no: 0,
      vergi_id: 4,
    });
    // Fills the line at 10 first, so that the price typed next finds its order line already met.
    await scan(BARCODES.su, 5);
    await scan(BARCODES.su);
    popupForm().fiyatYaz('10');
    await add({ miktar: '1' });
    expect(picked(document), 'an order that is met gets no more').toEqual([5, 2, 1, 1]);
  });

  test.each([0, 1])(
    'take a price if they came without one (others may be added: %j)',
    async (others) => {
      const document = order(
        [
          { sip_miktar: 5, fiyat: 0 },
          { sip_miktar: 3, fiyat: 0 },
        ],
        {
          sip_stokekler_planli_satis: others,
        },
      );
      await scan(BARCODES.su);
      // The order lines have the price 0, and the list price of 10 is not quietly put in its
      // place.
      expect(await add()).toBe(false);
      for (const [fiyat, miktar] of [
        ['90', '7'],
        ['95', '1'],
      ] as const) {
        await scan(BARCODES.su);
        popupForm().fiyatYaz(fiyat);
        expect(await add({ miktar })).toBe(true);
      }
      // The 7 fill the first line and 2 of the second, the 1 completes it. The later price 95 then
      // holds for both lines, also for the one that was already full.
      expect(document.stok_listesi).toMatchObject([
        { miktar: 5, fiyat: 95 },
        { miktar: 3, fiyat: 95 },
      ]);
    },
  );

  test('without a price ask for one, in their currency, and keep the weight that was scanned', async () => {
    const usd = { doviz_sembol: 'USD', doviz_cinsi: 2, doviz_kuru: 40 };
    const sand = { stok_kodu: 'KUM', birimadi: 'KG', sip_miktar: 5, fiyat: 0, ...usd };
    const document = order([sand]);
    // A quantity alone would add at once, but the order has no price. The popup opens instead and
    // keeps the scanned 1.234.
    await scan(BARCODES.kg, 1.234);
    expect(popupForm()).toMatchObject({ miktar: '1,234', doviz: { sembol: 'USD' } });
    popupForm().fiyatYaz('150');
    expect(await add()).toBe(true);
    expect(lineOf(document)).toMatchObject({ miktar: 1.234, fiyat: 150, ...usd });
    // Cleared so that the next check can tell whether a new popup has opened. None should, because
    // the line has its price now.
    screen.popup = undefined;
    await scan(BARCODES.kg, 1);
    expect([lineOf(document).miktar, screen.popup]).toEqual([2.234, undefined]);

    // Who may not change prices could enter nothing in a popup, so none opens and the scan is
    // refused.
    const locked = order([sand], { yetki_fiyat_degistirme: 0 });
    await scan(BARCODES.kg, 1);
    expect([picked(locked), screen.popup]).toEqual([[0], undefined]);
    expect(screen.alerts).toEqual(['Sıfır Fiyatlı Giriş Yapılamaz!']);
  });

  test('name the colours and sizes that are still open, once one is met or was never ordered', async () => {
    const shirt = { stok_kodu: 'GOMLEK', renk_kodu: 'R', beden_kodu: 'B', beden_id: 1 };
    const white = { ...shirt, renk_id: 1, renk_label: 'BEYAZ', beden_label: 'M', sip_miktar: 1 };
    const document = order([white, { ...shirt, renk_id: 2, sip_miktar: 1 }]);
    // The first scan meets the black shirt; the second has nothing left to fill and names the
    // white one, size before colour.
    for (let scans = 0; scans < 2; scans++) await scan(BARCODES.gomlek, 1);
    await scan('8690020', 1);
    await scan(BARCODES.gomlek, 1);
    expect(picked(document)).toEqual([1, 1]);
    expect(screen.alerts).toEqual([
      'Siparişte bu stok başka renk veya bedende bekleniyor: M / BEYAZ',
      'Sipariş karşılandığı için daha fazla stok eklenemez!',
    ]);
  });

  test('in a foreign currency are changed in that, and taken only by a price in the same', async () => {
    const usd = { doviz_sembol: 'USD', doviz_cinsi: 2, doviz_kuru: 40 };
    const document = order([{ sip_miktar: 5, fiyat: 0.5, ...usd }], {
      sip_stokekler_planli_satis: 1,
    });
    await scan(BARCODES.su);
    // No currency is chosen, so 0,4 is in the order's USD. It differs from the order's 0.5 and
    // becomes a line of its own.
    popupForm().fiyatYaz('0,4');
    await add({ miktar: '1' });
    // The same figure as the order's price, but in lira: it must not fill the line in USD.
    popupForm().fiyatSec('0.50', { sembol: 'TL', doviz_cinsi: 1, doviz_kuru: 1 });
    await add({ miktar: '1' });
    expect(document.stok_listesi).toMatchObject([
      { miktar: 0 },
      { fiyat: 0.4, ...usd },
      { fiyat: 0.5, doviz_sembol: 'TL', doviz_kuru: 1 },
    ]);
  });

  test('in boxes take the price of a box from the analysis', async () => {
    order([{ birimadi: 'KOLİ', birim_id: 2, birim_katsayi: 12, sip_miktar: 5 }]);
    await scan(BARCODES.koli);
    // The analysis gives the price of a piece, and the order line counts in boxes of 12: 12 * 0.25
    // = 3,00.
    popupForm().fiyatSec('0.25', { sembol: 'TL', doviz_cinsi: 1, doviz_kuru: 1 });
    expect(popupForm().fiyat).toBe('3,00');
  });

  test('are exceeded one by one by who sees no quantity', async () => {
    const document = order([{ sip_miktar: 5, miktar: 5 }], {
      sip_miktarasim_planli_satis: 1,
      yetki_sadece_barkodla_stok: 1,
    });
    await scan(BARCODES.su);
    // No field is changed. The order is already met with 5, so the popup's own quantity of 1 makes
    // it 6.
    await add();
    expect(picked(document)).toEqual([6]);
  });

  test('refuse a stock that nobody ordered', async () => {
    const document = order([{ sip_miktar: 5 }]);
    // KUM is not in the order at all, and the setting for items beside the order is 0.
    await scan(BARCODES.kg, 1);
    expect(screen.alerts).toEqual(['Siparişten farklı stok eklenemez!']);
    expect(picked(document)).toEqual([0]);
  });

  test('ask for a quantity when told to; what is put back is at most what was picked', async () => {
    const document = order([{ sip_miktar: 5 }]);
    screen.typed = '3';
    // The typed 3 replaces the 1 that came with the scan.
    await scan(BARCODES.su, 1, true);
    expect(picked(document)).toEqual([3]);
    // Only 3 were picked, so taking back 7 stops at 0 instead of going to -4, and the user is
    // told.
    screen.typed = '-7';
    await scan(BARCODES.su, 1, true);
    expect(picked(document)).toEqual([0]);
    expect(screen.alerts).toEqual(['Toplanandan fazlası geri alınamaz. Miktar 0 oldu.']);
  });
});

describe('late answers', () => {
  test('a document that was left gets no line and no popup', async () => {
    // Looked up beforehand, so that both calls below start while the first document is still open.
    const stok = await find(BARCODES.su);
    const left = open();
    // Neither is awaited: the other document opens while they are still busy, one on its way to a
    // line and one to a popup.
    const adding = [popupHandler({ ...stok, miktar: 1 }), popupHandler(stok)];
    const other = open();
    await Promise.all(adding);
    expect([left.stok_listesi, other.stok_listesi, screen.popup]).toEqual([[], [], undefined]);
  });

  test('one popup at a time: an earlier scan waits for it, a later one is refused', async () => {
    const document = open();
    const closing = new AbortController();
    const refused: string[] = [];
    // A popup in view that has no since yet: a scan made now waits for it to close and is not
    // refused.
    screen.inView = {
      el: {} as HTMLElement,
      signal: closing.signal,
      refuseScan: (barkod) => refused.push(barkod),
    };
    await scan(BARCODES.su);
    // From this moment the popup counts as there, so the next scan came after it and is handed to
    // refuseScan.
    screen.inView.since = performance.now();
    await scan(BARCODES.kg);
    expect(refused).toEqual([BARCODES.kg]);
    // What needs no popup is added all the same.
    await scan(BARCODES.koli, 1);
    expect(lineOf(document).birimadi).toBe('KOLİ');

    expect(screen.popup).toBeUndefined();
    // Cleared before the abort, so that the waiting scan finds no popup in view when the signal
    // wakes it.
    screen.inView = undefined;
    closing.abort();
    await vi.waitFor(() => expect(popupForm().barkod).toBe(BARCODES.su));
  });

  test('a failed read is told', async () => {
    const document = open();
    // The error must not escape from popupHandler: the scan ends normally, the message is shown,
    // and no line without a price is left behind.
    vi.spyOn(document, 'fiyatGetir').mockRejectedValue(new Error('disk'));
    await scan(BARCODES.su, 1);
    expect(screen.alerts).toEqual(['disk']);
    expect(document.stok_listesi).toEqual([]);
  });
});
