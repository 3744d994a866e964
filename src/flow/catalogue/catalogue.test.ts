/*
 * Checks how the catalogue's cards, the variant picker and the basket turn quantities into
 * document lines. The tests use real documents and a store in memory; just the dialogs are
 * replaced, so that alerts can be read and confirmations answered. Tests about prices or colours
 * fill the store first and then load the cached reference data, while the others work on the
 * prepared stocks `piece` and `box`. Quantities are changed by functions from the old value to the
 * new one, as the steppers do it.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { BaseDocument } from '../../document/document';
import { header, rules, setUpUser, sources, stock } from '../../document/fixture';
import type { DocumentOptions } from '../../document/options';
import { transferPrices } from '../../document/prices';
import { SaleDocument } from '../../document/sale';
import type { EvrakGirdisi, PreparedStock, StokItem } from '../../document/types';
import { SATIR_TIP } from '../../domain/enums';
import { db } from '../../store/databases';
import { openMemoryStore } from '../../store/memoryStore';
import { loadCachedData } from '../../store/referenceCache';
import type { StockBarcode } from '../../store/stock/stockFigures';
import { type Card, cardPages } from './cards';
import { changeLine, sepetMiktarDegistir, stokMiktarDegistir } from './quantities';
import { variantsOf } from './variants';

/**
 * `vi.mock` is moved above the imports, so the state its factory uses has to be hoisted as well.
 */
const screen = vi.hoisted(() => ({ alerts: [] as string[], confirms: true }));
vi.mock('../../ui/dialogs', () => ({
  showAlert: async (text: string) => void screen.alerts.push(text),
  askConfirm: async () => screen.confirms,
  dbErrorHandler: () => {},
}));

const sale = (options: Partial<DocumentOptions> = {}, evrak: Partial<EvrakGirdisi> = {}) =>
  new SaleDocument(header(evrak), rules({ options }), {}, sources());
const quantities = ({ stok_listesi }: BaseDocument) => stok_listesi.map(({ miktar }) => miktar);
/**
 * A change to a fixed quantity, whatever the old one was.
 */
const to = (miktar: number) => () => miktar;

/**
 * Both are the same stock and share the 25 in the warehouse; a box takes 12 of them.
 */
const piece = stock({ depodaki_miktar: 25 });
const box = { ...piece, tmp_birim: 'KOLİ', tmp_birim_pntr: 2, tmp_katsayi: 12 };

/**
 * A key is the table with its columns, as it goes straight into the INSERT, and a row must have
 * its values in that order. The cached data is loaded last, when the rows are there.
 */
async function storeWith(tables: Record<string, (string | number)[][]>): Promise<void> {
  await openMemoryStore();
  for (const [table, rows] of Object.entries(tables)) {
    for (const row of rows)
      await db.run(`INSERT INTO ${table} VALUES (${row.map(() => '?')})`, row);
  }
  await loadCachedData();
}

beforeEach(() => {
  // The mocked dialogs hold on to this object, so its fields are replaced and not the object
  // itself.
  Object.assign(screen, { alerts: [], confirms: true });
  setUpUser();
});

test('pages follow each other, and a card has its named units at their own prices', async () => {
  // S10 to S32: equally long codes, so that their order as text is that of the numbers. They fill
  // one page of 20 and leave 3 for the next.
  const codes = Array.from({ length: 23 }, (_, n) => `S${n + 10}`);
  await storeWith({
    'DOVIZ (id, kur_no, sembol, carpan, ana_doviz)': [[1, 1, 'TL', 1, 1]],
    'FIYAT_TANIMLARI (id, adi, default_fiyat)': [[1, 'TOPTAN', 'true']],
    [`STOKLAR (id, stok_kodu, toptan_kdv, perakende_kdv,
      birim1_adi, birim1_katsayi, birim2_adi, birim2_katsayi, birim3_adi, birim3_katsayi)`]:
      codes.map((code, id) => [id, code, 4, 5, 'KG', 1, 'GRAM', 0.001, 'KOLİ', -6]),
    'STOK_SATIS_FIYAT_LISTELERI (id, stok_kodu, sira_no, depo_kodu, doviz_kur_no, fiyat, kdv_dahil)':
      codes.map((code, id) => [id, code, 1, '5', 1, 10.004, 0]),
  });
  const load = cardPages(sale({}, { ticaret_turu: 1 }), {
    text: '',
    ana_grup_kodu: '',
    alt_grup_kodu: '',
  });
  // Without a text the second page is found by the last code of the first, S29. Asking for page 0
  // again must ignore the code remembered since then.
  const cards = [...(await load(0)), ...(await load(1))];
  expect(cards.map(({ stok_kodu }) => stok_kodu)).toEqual(codes);
  expect(await load(0), 'a refreshed list begins anew').toEqual(cards.slice(0, 20));
  // Unrounded, the last two prices would be 0.0120048 and 72.0288. The box is stored with a factor
  // of -6 and comes out with 6.
  expect(cards[0]?.birimler).toMatchObject([
    { tmp_birim_pntr: 1, tmp_katsayi: 1, tmp_girilen_fiyat: 12, vergi_pntr: 5 },
    // As a scan has them: 12.0048 is rounded before the unit's factor.
    { tmp_birim_pntr: 2, tmp_katsayi: 0.001, tmp_girilen_fiyat: 0.012 },
    { tmp_birim_pntr: 3, tmp_katsayi: 6, tmp_girilen_fiyat: 72 },
  ]);
});

test('each unit has its line, all units share the warehouse, and 0 removes a line', async () => {
  const document = sale({ depo_miktar_kontrol_tip: 2 });
  // Two boxes are 24 pieces, so one more piece just fits into 25. The second would make 26: it is
  // refused with an alert, and the line stays at 1.
  await stokMiktarDegistir(document, box, to(2));
  await stokMiktarDegistir(document, piece, to(1));
  await stokMiktarDegistir(document, piece, to(2));
  expect(quantities(document)).toEqual([2, 1]);
  expect(screen.alerts).toEqual(['Satış Miktarı Eldeki Miktardan Fazla Olamaz!']);
  await stokMiktarDegistir(document, box, to(0));
  expect(quantities(document)).toEqual([1]);
});

test('a card leaves the containers of other items alone', async () => {
  const document = sale();
  await document.satirEkle({ ...piece, satir_tip: SATIR_TIP.DEPOZITO }, 4);
  // The card has to start from 0. If it counted the container line of the same stock, that line
  // would go from 4 to 5 and no second one would appear.
  await stokMiktarDegistir(document, piece, (now) => now + 1);
  expect(quantities(document)).toEqual([4, 1]);
});

test('a container on a card of its own is sold as one, beside those that come along', async () => {
  await storeWith({
    'DOVIZ (id, kur_no, sembol, carpan, ana_doviz)': [[1, 1, 'TL', 1, 1]],
    'FIYAT_TANIMLARI (id, adi, default_fiyat)': [[1, 'TOPTAN', 'true']],
    'STOKLAR (id, stok_kodu, stok_cins_id, toptan_kdv, birim1_adi, birim1_katsayi)': [
      [1, 'KASA', -5, 4, 'ADET', 1],
    ],
    'STOK_SATIS_FIYAT_LISTELERI (id, stok_kodu, sira_no, depo_kodu, doviz_kur_no, fiyat, kdv_dahil)':
      [[1, 'KASA', 1, '5', 1, 10, 0]],
  });
  const document = sale();
  const [card] = await cardPages(document, { text: '', ana_grup_kodu: '', alt_grup_kodu: '' })(0);
  const [crate] = (card as Card).birimler as [PreparedStock];
  // The second step must find the line of the first, although that line is a deposit.
  for (const _ of [1, 2]) await stokMiktarDegistir(document, crate, (now) => now + 1);
  expect(document.stok_listesi).toMatchObject([
    { miktar: 2, stok_cins_id: -5, satir_tip: SATIR_TIP.DEPOZITO },
  ]);
  // Lines of other documents have no kind.
  const quotation = new BaseDocument(header(), rules(), {}, sources());
  // If the line without a kind were not recognised, the second change would add another one and
  // give 5 and 3.
  for (const miktar of [5, 3]) await stokMiktarDegistir(quotation, crate, to(miktar));
  expect(quantities(quotation)).toEqual([3]);

  // An agreement that can't be read: the list price doesn't count in its place.
  await db.run(`INSERT INTO SATIS_SARTLARI
    (id, stok_kodu, cari_kodu, depo_kodu, doviz_kur_no, basla_tarih, bitis_tarih)
    VALUES (1, 'KASA', 'C1', '5', 1, '0001-01-01', '9999-12-31')`);
  // The document must take no line at all, and say why in a single alert.
  const agreed = sale({}, { cari_kodu: 'C1' });
  const [unread] = await cardPages(agreed, { text: '', ana_grup_kodu: '', alt_grup_kodu: '' })(0);
  await stokMiktarDegistir(agreed, (unread as Card).birimler[0] as PreparedStock, to(1));
  expect(agreed.stok_listesi).toEqual([]);
  expect(screen.alerts).toEqual([expect.stringContaining('fiyatı okunamadı')]);
  // An order between warehouses carries the customer of an earlier sale along.
  const order = new BaseDocument(
    header(),
    rules({ prices: transferPrices('5', '6') }),
    {},
    sources(),
  );
  // The agreement for C1 is still in the store, yet the list price of 10 has to come through.
  const [listed] = await cardPages(order, { text: '', ana_grup_kodu: '', alt_grup_kodu: '' })(0);
  expect(listed?.birimler[0]?.tmp_girilen_fiyat).toBe(10);
});

test('a step on an order is spread over its lines, up to what was ordered, and they stay at 0', async () => {
  const document = sale({ is_siparis: true, siparismiktar_kontrol_tip: 1 });
  // In another currency than the card.
  const ordered = { ...document._dbToStok(piece), sip_miktar: 3, doviz_cinsi: 2 };
  // Two order lines of 3 each allow 6 in all. 5 fills the first and puts 2 on the second; 7 is
  // refused as a whole, so nothing is topped up to 6.
  for (const sip_id of [1, 2]) document.stok_listesi.push({ ...ordered, sip_id });
  await stokMiktarDegistir(document, piece, to(5));
  await stokMiktarDegistir(document, piece, to(7));
  expect(quantities(document)).toEqual([3, 2]);
  expect(screen.alerts).toEqual(['Siparişten fazla stok eklenemez!']);
  await stokMiktarDegistir(document, piece, to(0));
  expect(quantities(document)).toEqual([0, 0]);
});

test('variants need a label and keep their own lines; an order offers only those it holds', async () => {
  await storeWith({
    'STOK_RENK_TANIMLARI (id, renk_kodu, renk_kirilim_1, renk_kirilim_2)': [[1, 'R', 'AK', 'KARA']],
  });
  // Only the colours 1 and 2 have a name in the store. The third has no label and must not be
  // offered, or the loop below would add a line of 3.
  const barcodes = [1, 2, 3].map((renk_id) => ({
    bar_kodu: `B${renk_id}`,
    birim: 1,
    birim_adi: 'ADET',
    renk_id,
    beden_id: 0,
  }));
  const shirt = { ...piece, renk_kodu: 'R' };
  const document = sale();
  const variants = variantsOf(document, shirt, barcodes);
  // Scanned while the picker is open.
  await document.satirEkle({ ...shirt, renk_id: 1, tmp_barkod: 'B1' }, 1);
  // The variants were made before the scan, so `line` must be looked up when it is read and not
  // when the list is built.
  expect(variants[0]?.line?.miktar).toBe(1);
  for (const { stok, line } of variants) {
    await changeLine(document, stok, line, to(Number(stok.renk_id)));
  }
  const [white] = variantsOf(document, shirt, barcodes);
  // The plain shirt is enough here, since the line that is passed decides what is changed.
  await changeLine(document, shirt, white?.line, to(0));
  expect(document.stok_listesi).toMatchObject([{ barkod: 'B2', renk_label: 'KARA', miktar: 2 }]);

  // The order may name no barcode, or that of another colour.
  for (const barkod of ['B2', '', 'B1']) {
    const [black] = document.stok_listesi as [StokItem];
    const order = sale({ is_siparis: true }, { stok_listesi: [{ ...black, barkod }] });
    // A colour may have several barcodes.
    const more = [...barcodes, { ...barcodes[1], bar_kodu: 'B4' } as StockBarcode];
    // The colour is offered once, although B2 and B4 both belong to it, and it is recognised
    // whatever barcode the order line carries.
    expect(variantsOf(order, shirt, more).map(({ stok }) => stok.renk_label)).toEqual(['KARA']);
  }
});

test('the basket checks only what grows, and asks before 0 deletes', async () => {
  const document = sale({ depo_miktar_kontrol_tip: 2 });
  // 40 is more than the 25 in the warehouse. Going down to 30 is allowed even so, while 31 would
  // be growth and is refused.
  const line = await document.satirEkle(piece, 40);
  await sepetMiktarDegistir(document, line, to(30));
  await sepetMiktarDegistir(document, line, to(31));
  // A declined question leaves the line at 30 rather than at 0.
  screen.confirms = false;
  await sepetMiktarDegistir(document, line, to(0));
  expect(quantities(document)).toEqual([30]);
  screen.confirms = true;
  await sepetMiktarDegistir(document, line, to(0));
  expect(quantities(document)).toEqual([]);
});
