/*
 * Tests documents that start from orders, from choosing the orders through storing, editing and
 * deleting to upload and print. They run against a real test database, while dialogs, navigation
 * and the back office are mocked. The usual path is: `serverHas` sets the order rows,
 * `selectOrders` the chosen orders, `begin` starts a document from both, and `complete` stores it.
 * The selection, the open document and the user's rights are shared module state, so `beforeEach`
 * sets them up again and a test changes them before it calls `begin`.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { getlocalstorage, setlocalstorage } from '../base/storage';
import type { BaseDocument } from '../document/document';
import { stock } from '../document/fixture';
import type { StokItem } from '../document/types';
import { SUBE_SIPARIS_ONAY_DURUM } from '../domain/enums';
import { askida_fatura_getir } from '../domain/suspendedInvoice';
import { glbPelmorUser, layOver } from '../domain/user';
import { type HeaderField, newHeader } from '../entry/header';
import { type HeaderEdit, headerChanges, storedHeader } from '../entry/header/edit';
import { backupOf, keepBackup } from '../flow/draftBackup';
import { reopen } from '../flow/edit';
import { closeDocument, openDocument } from '../flow/editor';
import { begin, complete, type Fields, OF_BRANCH, OF_CUSTOMER } from '../flow/fixture';
import type { Kind } from '../flow/kind';
import { lineRights } from '../flow/lines/documentLine';
import { islem_siparis_sec, type OrderPage } from '../flow/orders/orderPage';
import { selectOrders, siparis_obj } from '../flow/orders/selection';
import { deleteDocument } from '../flow/remove';
import { newDocument } from '../flow/start';
import { storeHeader } from '../flow/store';
import { outputText } from '../print/job';
import { branchOrderRecord, plannedTransferRecord } from '../print/record/builders';
import { readPrinted } from '../print/record/stored';
import { testprint } from '../print/template/escPos';
import { notedClock } from '../store/clock';
import { db } from '../store/databases';
import { GUNLUK_OZET } from '../store/documents/dailySummary';
import { evrak_getir } from '../store/documents/documents';
import { gonderilecek_evraklari_getir2 } from '../store/documents/sendQueue';
import { loadCachedData } from '../store/referenceCache';
import { online_sube_siparis_detaylar } from '../sync/online/orderLines';
import type { BranchOrder, OnlineOrder } from '../sync/online/orders';
import { postToBackOffice } from '../sync/request';
import { ask, askConfirm, askToKeep, showAlert } from '../ui/dialogs';
import { navigate } from '../ui/screen';
import { plannedReceipt, supplierOrders } from './purchasing/plannedReceipt';
import { purchaseOrder } from './purchasing/purchaseOrder';
import { unplannedReceipt } from './purchasing/unplannedReceipt';
import { callQuotations, customerOrder } from './sales/customerOrder';
import { ordersToSell, plannedSale } from './sales/plannedSale';
import { branchOrder } from './warehouse/branchOrder';
import { delivery, ordersToConfirm } from './warehouse/delivery';
import { setUpWarehouses } from './warehouse/fixture';
import { pickingDesign, pickingRecord } from './warehouse/pickingList';
import { plannedTransfer } from './warehouse/plannedTransfer';

// The work runs at once, without the waiting cover.
vi.mock('../ui/waiting', () => ({ covered: (work: () => unknown) => work() }));
// Confirmations are answered with yes unless a test says otherwise. `ask` and `askToKeep` give
// undefined until a test sets an answer.
vi.mock('../ui/dialogs', () => ({
  ask: vi.fn(),
  showAlert: vi.fn(),
  askConfirm: vi.fn(async () => true),
  askToKeep: vi.fn(),
}));
// Keeps the rest of the module real and replaces just `onHidden`, so no listener is set on a page.
vi.mock('../platform/tab', async (original) => ({ ...(await original()), onHidden: vi.fn() }));
vi.mock('../ui/screen', () => ({ navigate: vi.fn() }));
vi.mock('../sync/request', async (original) => ({
  ...(await original<object>()),
  postToBackOffice: vi.fn(),
}));

/** Ten boxes of twelve at 100, four of them delivered, but for the positions that are given. */
const row = (given: Record<number, unknown> = {}) =>
  Object.assign(
    [7, 0, 'S1', 'Su', 2, 'ADET', 1, 'KOLİ', -12, '', 0, '', 0, '10', '4', 55, 100, 1],
    given,
  );
/**
 * Positions beyond 17 lengthen the array. The gaps, such as 20 to 29, become null when the rows
 * are turned into JSON. Position 18 is the currency, 19 its rate, and 43 says whether a discount
 * is allowed.
 */
const tradeRow = (given: Record<number, unknown> = {}) =>
  row({ 18: 1, 19: 1, 30: 4, 43: 1, ...given });
/**
 * The answer stays in place for every later request until it is set again, so several starts in
 * one test read the same rows.
 */
const serverHas = (...data: unknown[][]) =>
  vi.mocked(postToBackOffice).mockResolvedValue(JSON.stringify({ status: 1, data }));

// The order matters: the editor is closed and the warehouses are set up before the customers and
// addresses go in, and the cached data is loaded after those inserts. A test that changes rights
// or orders does so on top of this.
beforeEach(async () => {
  // Electronic numbers bear the year.
  vi.setSystemTime('2026-06-01 12:00');
  // Forgets the calls but keeps the answers, so `askConfirm` goes on saying yes.
  vi.clearAllMocks();
  vi.stubGlobal('navigator', { onLine: true });
  closeDocument();
  await setUpWarehouses({
    belgeno_zorunlu: 0,
    yetki_risklimiti: 0,
    is_efatura: 0,
    is_eirsaliye: 0,
    fatura_kesilmeyecek_cariler: '',
  });
  await db.run(
    `INSERT INTO DEPOLAR (id, depo_kodu, depo_adi, tipi) VALUES (9, '9', 'Nakliye', 15)`,
  );
  await db.run(`INSERT INTO CARI_HESAPLAR (id, cari_kodu, cari_adi, doviz_id, bakiye, risklimiti, is_efatura)
    VALUES (1, 'C1', 'Bakkal', 1, 900, 1000, 1), (2, 'C2', 'Market', 1, 0, 0, 0)`);
  await db.run(
    `INSERT INTO CARI_HESAP_ADRESLERI (id, cari_kodu, adres_no, adres) VALUES (5, 'C1', 3, 'Çarşı')`,
  );
  await loadCachedData();
  selectOrders(OF_CUSTOMER);
  serverHas(tradeRow());
});

/**
 * Puts stock and balance into one string, sorted as text, such as '1=76 8=24 C1=900': 76 pieces in
 * warehouse 1, 24 in warehouse 8 and a balance of 900. Warehouses with nothing in them are left
 * out, so goods that went back leave no trace.
 */
const figures = async () =>
  (
    await db.rows<{ figure: string }>(
      `SELECT depo_kodu || '=' || CAST(miktar AS INT) AS figure FROM STOK_MIKTAR WHERE miktar <> 0
       UNION SELECT 'C1=' || CAST(bakiye AS INT) FROM CARI_HESAPLAR WHERE id = 1 ORDER BY 1`,
    )
  )
    .map(({ figure }) => figure)
    .join(' ');
/**
 * The state after `beforeEach`: 100 pieces in warehouse 1 and the balance with which C1 was
 * inserted.
 */
const UNTOUCHED = '1=100 C1=900';

/** Stores a document with two boxes. */
async function store<D extends BaseDocument>(kind: Kind<D>, fields: Fields = {}): Promise<number> {
  // A document from orders already has lines, and its first one is given 2 boxes. One that starts
  // empty gets a line of its own with a factor of 12. Either way 24 pieces are moved, which lets
  // one table of figures serve both.
  const document = await begin(kind, fields);
  const [ordered] = document.draft.stok_listesi;
  if (ordered) await document.draft.satirMiktarDegistir(ordered, 2);
  else await document.draft.satirEkle(stock({ tmp_birim_pntr: 2, tmp_katsayi: 12 }), 2);
  return complete(document);
}
const stored = async (id: number) => (await evrak_getir(id))?.evrak ?? {};

// The second address gives a wrong lookup something to find. With one address alone, the right one
// could turn up by chance.
test('an order from quotations goes to the address that was chosen before they were called', async () => {
  await db.run(
    `INSERT INTO CARI_HESAP_ADRESLERI (id, cari_kodu, adres_no, adres) VALUES (2, 'C1', 1, 'Depo')`,
  );
  const form = await newHeader(customerOrder.start.layout, { cari_kodu: 'C1', adres_no: 3 });
  callQuotations(form, OF_CUSTOMER);
  expect(await newDocument(customerOrder, form)).toMatchObject({ evrak: { cari_adres: 'Çarşı' } });
});

// Two boxes of 12 are 24 pieces, so warehouse 1 goes to 124 or 76. Their price is 2 x 100 plus 18%
// tax, 236, so the balance goes to 664 or 1136. A dispatch note moves the goods but not the
// balance, and an order moves neither.
test.each<[name: string, Kind<BaseDocument>, Fields, figures: string]>([
  ['purchase order', purchaseOrder, {}, UNTOUCHED],
  ['receipt', unplannedReceipt, {}, '1=124 C1=664'],
  ['receipt by dispatch note', unplannedReceipt, { evrak_turu: '1' }, '1=124 C1=900'],
  ['return', unplannedReceipt, { normal_iade: '1' }, '1=76 C1=1136'],
  ['planned receipt', plannedReceipt, {}, '1=124 C1=664'],
  ['planned sale', plannedSale, {}, '1=76 C1=1136'],
  ['branch order', branchOrder, { depoid_hedef: '4' }, UNTOUCHED],
  ['planned transfer', plannedTransfer, {}, '1=76 8=24 C1=900'],
  ['planned transfer in transit', plannedTransfer, { depoid_nakliye: '9' }, '1=76 9=24 C1=900'],
])('what a %s moves, its delete takes back', async (_, kind, fields, moved) => {
  // `beforeEach` has chosen a customer's orders; the transfer needs those of a branch.
  if (kind === plannedTransfer) selectOrders(OF_BRANCH);
  const id = await store(kind, fields);
  expect(await figures()).toBe(moved);
  await deleteDocument(kind, id);
  expect(await figures()).toBe(UNTOUCHED);
  // The summary of the day must lose its entry too, not just the stock and the balance.
  expect(getlocalstorage(GUNLUK_OZET)).not.toContain('veriTipi');
});

// The first line has 2.3 - 2.1 = 0.2 open, free of floating point noise, and the second has 10 -
// 12 = -2, since too much was delivered. S1 takes its stock of 100 from the device, while the
// unknown S'2 keeps the 55 of the server. Discounts are closed on the first line, which has terms
// of 5% that this user may not change, and on the third, where position 43 is 0.
test('order lines keep what is open, their terms, and the quantity that the device knows', async () => {
  layOver({ yetki_sart_iskonto_degistirme: 0 });
  serverHas(
    tradeRow({ 13: '2.3', 14: '2.1', 40: 5 }),
    tradeRow({ 2: "S'2", 4: 0, 14: 12, 18: 77, 33: null }),
    tradeRow({ 43: 0 }),
  );
  // The currency is given as text and must come out as the number 1. `begin` is given C2, yet the
  // document must belong to C1, whose orders were chosen.
  selectOrders({ ...OF_CUSTOMER, doviz_id: '1' });
  const { draft } = await begin(plannedSale, { belge_tarihi: '' }, 'C2');
  expect(draft.stok_listesi).toMatchObject([
    {
      sip_miktar: 0.2,
      birimadi: 'KOLİ',
      birim_katsayi: 12,
      depodaki_miktar: 100,
      iskonto_oran8: 5,
      iskonto_yapilamaz: true,
      sip_sira_no: [1, 2],
    },
    {
      sip_miktar: -2,
      birimadi: '',
      birim_katsayi: 1,
      depodaki_miktar: 55,
      doviz_sembol: 'TL',
      barkod: '',
      iskonto_yapilamaz: false,
    },
    { miktar: 0, iskonto_yapilamaz: true },
  ]);
  expect(draft.evrak).toMatchObject({
    cari_kodu: 'C1',
    cari_adres_id: 5,
    cari_adres: 'Çarşı',
    belge_tarihi: '2023-01-01 00:00:00',
    doviz_id: 1,
  });
});

// Currency 7 is not on the device, so its rate of 35 has to come from the row: 10 x 35 + 10 = 360,
// and with 18% tax 424.8.
test('a line in a currency that is new to the device keeps its rate', async () => {
  serverHas(tradeRow({ 4: 1, 16: 10, 18: 7, 19: 35 }), tradeRow({ 4: 1, 16: 10 }));
  const { draft } = await begin(plannedSale);
  for (const line of [...draft.stok_listesi]) await draft.satirMiktarDegistir(line, 1);
  expect(draft.total).toBe(424.8);
});

// The line ordered at 0 may be given a price, the one ordered at 100 may not, although the user
// has the right. This must survive storing and reopening, so it cannot be judged by the current
// price, which is 90 by then. Without the right neither line is open. The mark that remembers it
// stays on the device and is not uploaded.
test.each<Kind<BaseDocument>>([plannedSale, plannedReceipt])(
  'what was ordered without a price can be given one, and corrected, in a $stored.tip',
  async (kind) => {
    layOver({ yetki_fiyat_degistirme: 1 });
    serverHas(tradeRow({ 16: 0 }), tradeRow());
    const begun = await begin(kind);
    const offered = ({ draft }: typeof begun) =>
      draft.stok_listesi.map((line) => lineRights(line, draft).price);
    for (const line of begun.draft.stok_listesi) await begun.draft.satirMiktarDegistir(line, 1);
    // A line still at zero stops the document from completing. The same document is then corrected
    // and completed below.
    await expect(complete(begun)).rejects.toThrow('Sıfır Fiyatlı');
    expect(offered(begun), 'what the order has stays').toEqual([true, false]);
    begun.draft.satirFiyatDegistir(begun.draft.stok_listesi[0] as StokItem, 90);

    const id = await complete(begun);
    expect(offered(await reopen(kind, id))).toEqual([true, false]);
    layOver({ yetki_fiyat_degistirme: 0 });
    expect(offered(await reopen(kind, id))).toEqual([false, false]);
    const [sent] = await gonderilecek_evraklari_getir2(kind.stored.tip);
    expect(sent?.stok_listesi).toMatchObject([{ fiyat: 90 }, { fiyat: 100 }]);
    expect(JSON.stringify(sent)).not.toContain('fiyatsiz');
  },
);

// The barcode arrives as '8691 ' with a blank. Unless it is trimmed, it does not match the
// definition on the device, and size 3 is lost.
test('blanks behind the barcode of a branch order hide no size', async () => {
  selectOrders(OF_BRANCH);
  await db.run(`INSERT INTO STOKLAR (id, stok_kodu, stok_beden_kodu) VALUES (1, 'S1', 'B')`);
  await db.run(
    `INSERT INTO BARKOD_TANIMLARI (id, bar_kodu, stok_kodu, beden) VALUES (1, '8691', 'S1', 3)`,
  );
  serverHas(row({ 19: '8691 ' }));
  expect((await begin(plannedTransfer)).draft.stok_listesi).toMatchObject([
    { barkod: '8691', beden_id: 3 },
  ]);
});

// The sender sees what is still open: 10 - 4 = 6 and 10 - 0 = 10, while the row with 10 of 10
// drops out. The receiver sees what was shipped: 4, 10 and 0 of 10. A row whose quantity is
// unreadable is dropped at both ends. A tax rate of 18 becomes tax 4, and the unknown rate of 3
// becomes 0.
test('the two ends of a branch order read the same rows differently', async () => {
  selectOrders(OF_BRANCH);
  serverHas(
    row({ 20: 18 }),
    row({ 14: 10, 20: 3 }),
    row({ 13: 'x', 14: 0 }),
    row({ 14: 0, 20: 3 }),
  );
  expect((await begin(plannedTransfer)).draft.stok_listesi).toMatchObject([
    { sip_miktar: 6, vergi_id: '4' },
    { sip_miktar: 10, vergi_id: 0 },
  ]);
  const { draft } = await begin(delivery);
  expect(draft.evrak).toMatchObject({ seri_no: 'XXXXXXA', sira_no: 1, depoid_nakliye: -1 });
  expect(draft.stok_listesi.map((it) => [it.asil_sip_miktar, it.sip_miktar])).toEqual([
    [10, 4],
    [10, 10],
    [10, 0],
  ]);
});

// With 0 of 10 shipped the delivery can still be completed, and the answer to `ask` is stored with
// it. With 0 ordered there is nothing left to answer, and the start is refused.
test('a branch has the last word on an order of which nothing was shipped, but not on a cancelled one', async () => {
  selectOrders(OF_BRANCH);
  serverHas(row({ 14: 0, 20: 18 }));
  vi.mocked(ask).mockResolvedValueOnce(SUBE_SIPARIS_ONAY_DURUM.SEVK_BEKLIYOR);
  const id = await complete(await begin(delivery));
  expect(await stored(id)).toMatchObject({
    dsevk_siparis_kontrol_flg: SUBE_SIPARIS_ONAY_DURUM.SEVK_BEKLIYOR,
    stok_listesi: [{ miktar: 0 }],
  });
  serverHas(row({ 13: 0, 14: 0, 20: 18 }));
  await expect(begin(delivery)).rejects.toThrow('artık açık değil');
});

// A missing name gives way to the stock code. The price is 0 whether the row holds text or -5, and
// the open quantity is still read as 10 - 4 = 6.
test('goods reach a branch under their code and for nothing, whatever else of them is unreadable', async () => {
  selectOrders(OF_BRANCH);
  serverHas(row({ 3: null, 15: '?', 16: 'sorunuz', 17: '?', 20: '?' }), row({ 16: -5 }));
  const lines = [
    { stok_adi: 'S1', fiyat: 0, sip_miktar: 6 },
    { stok_adi: 'Su', fiyat: 0 },
  ];
  expect((await begin(plannedTransfer)).draft.stok_listesi).toMatchObject(lines);
});

// Position 0 tells the two rows apart, as they are otherwise of the same stock. The stock has no
// size code, and this must come out as an empty string, not as null.
test('a delivery is only what was entered, also of a line that was deleted, whatever it costs', async () => {
  selectOrders(OF_BRANCH);
  await db.run(`INSERT INTO STOKLAR (id, stok_kodu, stok_beden_kodu) VALUES (1, 'S1', NULL)`);
  layOver({ miktarkontrol_planli_deposevk: 2 });
  serverHas(row({ 14: 10, 16: 0, 20: 18 }), row({ 0: 8, 14: 10, 20: 18 }));
  const { draft } = await begin(delivery);
  const [line] = draft.stok_listesi as [StokItem];
  expect(line).toMatchObject({ renk_kodu: '', beden_kodu: '', depodaki_miktar: 100 });
  expect(draft.options.sifir_fiyat_girebilir).toBe(true);
  const check = { satir: line, depodaki_miktar: 0, is_butun_siparisler: true };
  // 120 pieces, though their source holds 100.
  expect(await draft.stokDurumKontrol({ ...check, eklenecek_ana_birim_miktar: 120 })).toMatchObject(
    { status: true },
  );
  // The line is filled with 10 and then deleted. It stays in the list at 0, so the order still
  // shows that something is missing.
  await draft.sipMiktarKarsila(line, 10);
  draft.satirSil(line);
  expect(draft.stok_listesi.map(({ miktar }) => miktar)).toEqual([0, 0]);
  expect(draft.eksikSiparisSatirVarMi()).toBe(true);
});

// Each case breaks one condition after the common setup: the connection, the selection, the user's
// warehouse, the currency, or the document number.
test.each<[said: string, () => unknown]>([
  ['Internet bağlantınız yok', () => vi.stubGlobal('navigator', { onLine: false })],
  ['tekrar seçiniz', () => selectOrders(undefined)],
  ['tekrar seçiniz', () => db.run('DELETE FROM KULLANICI_DEPO WHERE depo_kodu = 1')],
  ['Döviz tanımıyla', () => selectOrders({ ...OF_CUSTOMER, doviz_id: 9 })],
  ['Belge No Boş', () => layOver({ belgeno_zorunlu: 1 })],
])('a start from orders is refused: %s', async (said, arrange) => {
  await arrange();
  await expect(begin(plannedReceipt)).rejects.toThrow(said);
  // The refusal must come before the request, so that no lines are fetched for a document that
  // cannot start.
  expect(postToBackOffice).not.toHaveBeenCalled();
});

// Warehouse 8 is the target of the orders, so it cannot be their source. Warehouse 9 may be the
// source, but not the transit warehouse of the same transfer. The header popup must hold to this
// as well: with 9 as the source, the one transit choice left is -1, which stands for none.
test('no goods are shipped to the warehouse that they come from, nor through it', async () => {
  const there = 'Hedef Depo Kaynak Depodan Farklı';
  selectOrders({ ...OF_BRANCH, depoid_kaynak: '8' });
  await expect(begin(plannedTransfer)).rejects.toThrow(there);
  await db.run(`INSERT INTO KULLANICI_DEPO (kullanici_adi, depo_kodu, tip) VALUES ('rep', 9, 0)`);
  selectOrders({ ...OF_BRANCH, depoid_kaynak: '9' });
  await expect(begin(plannedTransfer, { depoid_nakliye: '9' })).rejects.toThrow(there);
  const id = await store(plannedTransfer);
  const { evrak } = (await reopen(plannedTransfer, id)).draft;
  const header = plannedTransfer.headerEdit as Omit<HeaderEdit, 'evrak' | 'kaydet'>;
  const { options } = await storedHeader({ ...header, evrak, kaydet: async () => true });
  expect(options.depoid_nakliye?.map(({ value }) => value)).toEqual(['-1']);
});

// The failed request has to do both: tell the user, and reject, so that no caller goes on with an
// empty document.
test('without its lines no document is started', async () => {
  vi.mocked(postToBackOffice).mockRejectedValue(new Error('dropped'));
  await expect(begin(plannedReceipt)).rejects.toThrow();
  expect(showAlert).toHaveBeenCalledWith(expect.stringContaining('bağlantı kurulamıyor'), 'Bilgi');
});

const order = (given: Partial<OnlineOrder> = {}): OnlineOrder => ({
  ...OF_CUSTOMER,
  seri_no: 'B',
  sira_no: '2',
  tarih: '2026-03-05',
  ticaret_turu: 0,
  sorumluluk_merkezi: '',
  ...given,
});
/**
 * Continues from an order page with the ticked orders, using a fresh filter header of that page.
 */
const goOn = async (page: OrderPage<OnlineOrder>, ...ticked: OnlineOrder[]) =>
  islem_siparis_sec(page, ticked, await newHeader(page.layout));

// Suppliers' orders must agree in customer and currency terms but may differ in trade type; orders
// to sell may differ in their rate factor but not in trade type. A currency given as '1' equals
// the number 1. Where two things differ, a single message appears, as in the second case, which
// names the customer.
test.each<[OrderPage<OnlineOrder>, Partial<OnlineOrder>, said?: string]>([
  [supplierOrders, { kur_carpani: 1.05 }, 'Farklı döviz'],
  [supplierOrders, { cari_kodu: 'C2', doviz_id: 2 }, 'Farklı carilere'],
  [supplierOrders, { ticaret_turu: 1 }],
  [supplierOrders, { doviz_id: '1' }],
  [ordersToSell, { kur_carpani: 1.05 }],
  [ordersToSell, { cari_kodu: 'C2', ticaret_turu: 1 }, 'Farklı ticaret'],
])('orders are combined by the rules of their page: %#', async (page, other, said) => {
  await goOn(page, order(), order(other));
  expect(vi.mocked(showAlert).mock.calls).toEqual(said ? [[expect.stringContaining(said)]] : []);
  // Refused orders lead nowhere, and accepted ones open exactly one page.
  expect(navigate).toHaveBeenCalledTimes(said ? 0 : 1);
});

test('a branch without a name goes by its number', async () => {
  serverHas(['A', 1, '/Date(1772658000000)/', 8, null]);
  const answer = await ordersToConfirm.search(await newHeader(ordersToConfirm.layout));
  expect(answer).toMatchObject({ rows: [{ depo_no: 8, depo_adi: '8' }] });
});

// The serial and number identify an order, not its date. If it were kept twice, its lines could be
// asked for twice.
test('an order that is listed under two dates is delivered once', async () => {
  await goOn(supplierOrders, order(), order({ tarih: '2026-03-04' }));
  expect(siparis_obj).toMatchObject({ siparis_seri_no: ['B'], siparis_sira_no: ['2'] });
});

// The server leaves out both names. The customer's comes from the device, and the line goes by its
// stock code S1, as its row has no name either.
test('names that the server leaves out are those of the device, and only 1 stands for wholesale', async () => {
  serverHas(['A', 1, '/Date(0)/', 'C1', null, '12 345 678', '', 1, 1]);
  const filter = await newHeader(ordersToSell.layout);
  const found = await ordersToSell.search(filter);
  const orders = found.outcome === 'found' ? found.rows : [];
  expect(orders).toMatchObject([{ cari_kodu: 'C1', ticaret_turu: 1 }]);
  await islem_siparis_sec(ordersToSell, orders, filter);
  serverHas(tradeRow({ 3: null }));
  const { draft } = await begin(plannedSale);
  expect(draft.evrak).toMatchObject({ cari_adi: 'Bakkal', stok_listesi: [{ stok_adi: 'S1' }] });
});

// The noted time lies in December while the clock stands at June 1, so the user is asked whether
// to go on. One no stops the start; the next attempt gets the standing yes and opens the delivery.
test('who has lost the right to confirm deliveries, or has a wrong clock, begins none', async () => {
  const arrived = { ...order(), depo_no: 8, depo_adi: 'Şube' } as unknown as BranchOrder;
  const confirm = async () =>
    islem_siparis_sec(ordersToConfirm, [arrived], await newHeader(ordersToConfirm.layout));
  layOver({ yetki_deposevk_teslim: 0 });
  await confirm();
  expect(showAlert).toHaveBeenCalledWith(expect.stringContaining('yetkiniz'));
  expect(openDocument).toBeUndefined();
  layOver({ yetki_deposevk_teslim: 1 });
  serverHas(row({ 20: 18 }));
  for (const [key, value] of Object.entries(notedClock('2026-12-27'))) setlocalstorage(key, value);
  vi.mocked(askConfirm).mockResolvedValueOnce(false);
  await confirm();
  expect(openDocument).toBeUndefined();
  await confirm();
  expect(openDocument?.kind).toBe(delivery);
});

// Without the right to edit, the stored document is not opened. With it, the same order opens that
// document instead of starting a second one.
test('an order of an unsent document leads to that document, unless it can no longer be changed', async () => {
  const id = await store(plannedSale);
  await goOn(ordersToSell, order());
  expect(openDocument, 'without the right to edit').toBeUndefined();

  Object.assign(glbPelmorUser, { yetki_evrak_duzenleme: 1, yetki_yazdirilan_evrak_kilitle: 1 });
  await goOn(ordersToSell, order());
  expect(openDocument?.id).toBe(id);
  closeDocument();

  // The changes build on each other: a transfer under way, then a printed document that is locked,
  // then one with a sale number, and last an empty sale number, which still blocks. In each state
  // the user must be told, not asked.
  for (const change of [
    'evrakAktarimDurum = 1',
    `evrakAktarimDurum = 0, evrakDetay = json_set(evrakDetay, '$.yazdir', json('true'))`,
    `evrakDetay = json_set(evrakDetay, '$.yazdir', json('false'), '$.pavopay_sale_number', 'P1')`,
    `evrakDetay = json_set(evrakDetay, '$.pavopay_sale_number', '')`,
  ]) {
    vi.clearAllMocks();
    await db.run(`UPDATE doc2 SET ${change}`);
    await goOn(ordersToSell, order());
    expect(askConfirm).not.toHaveBeenCalled();
    expect(showAlert).toHaveBeenCalledWith(expect.stringContaining('önce sunucuya'));
  }

  vi.mocked(navigate).mockClear();
  // Another serial is another order, and state 2 no longer holds the order back. Both lead to the
  // start page, which makes two calls in all.
  await goOn(ordersToSell, order({ seri_no: 'A' }));
  await db.run('UPDATE doc2 SET evrakAktarimDurum = 2');
  await goOn(ordersToSell, order());
  expect(vi.mocked(navigate).mock.calls.flat()).toEqual([
    plannedSale.pages.start,
    plannedSale.pages.start,
  ]);
});

test.each([
  ['goes on with it', true, undefined],
  ['deletes it', false, plannedSale.pages.start],
  ['gives no answer', undefined, undefined],
])(
  'an order that was interrupted leads to what was picked of it: its picker %s',
  async (_, goesOn, page) => {
    const { draft } = await begin(plannedSale);
    // The page has ended: nothing closes this editor.
    const backup = backupOf(keepBackup(draft));
    backup?.opened({ tip: plannedSale.stored.tip });
    // Changed after the backup was opened, so the picked quantity is part of what the backup has
    // to bring back.
    await draft.satirMiktarDegistir(draft.stok_listesi[0] as StokItem, 2);
    // Waits until the backup is written. Otherwise `goOn` could look for it too early and find
    // nothing.
    await backup?.settledId();
    vi.mocked(askToKeep).mockResolvedValue(goesOn);
    await goOn(ordersToSell, order());
    // Going on restores the same total. Deleting opens nothing and leads to the start page, while
    // no answer neither opens a document nor changes the page.
    expect(openDocument?.draft.total).toBe(goesOn ? draft.total : undefined);
    if (!goesOn) expect(vi.mocked(navigate).mock.calls.flat()).toEqual(page ? [page] : []);
  },
);

/** Saves the header popup of a stored document with these fields changed. */
async function editHeader(kind: Kind, id: number, fields: Partial<Record<HeaderField, string>>) {
  // Follows the way of the popup without drawing it: reopen, fill the form, put the new values in,
  // and let the kind turn the differences into changes. A kind without a `changes` function would
  // store none.
  const document = await reopen(kind, id);
  const { evrak } = document.draft;
  if (!kind.headerEdit) throw new Error('It has no header popup');
  const form = await storedHeader({ ...kind.headerEdit, evrak, kaydet: async () => true });
  Object.assign(form.values, fields);
  await storeHeader(document, kind.headerEdit.changes?.(headerChanges(form), form, evrak) ?? {});
}

// The 24 pieces wait in warehouse 9 during transit and in 8 without it, and must not stand in
// both. The branch's name is not in the upload during transit, but returns with the direct way,
// and the date stays as it was entered.
test('another choice of transit takes the goods to another target, and back to the branch', async () => {
  selectOrders(OF_BRANCH);
  const id = await store(plannedTransfer, { evrak_tarihi: '2026-03-05' });
  await editHeader(plannedTransfer, id, { depoid_nakliye: '9' });
  expect(await figures()).toBe('1=76 9=24 C1=900');
  const [uploaded] = await gonderilecek_evraklari_getir2(plannedTransfer.stored.tip);
  expect(JSON.stringify(uploaded)).not.toContain('Şube');
  await editHeader(plannedTransfer, id, { depoid_nakliye: '-1' });
  expect(await figures()).toBe('1=76 8=24 C1=900');
  expect(await stored(id)).toMatchObject({
    depoid_hedef: 8,
    depoadi_hedef: 'Şube',
    evrak_tarihi: '2026-03-05 00:00:00',
  });
});

// The 24 pieces go back to warehouse 1 and leave 4 instead, which falls from 50 to 26. The balance
// stays at 1136, as the sale itself is the same. The customer is the one locked field.
test('a refused document can leave another warehouse, under another number', async () => {
  layOver({ yetki_sira_degisebilir: 0 });
  await db.run(`INSERT INTO STOK_MIKTAR (stokkodu, depo_kodu, miktar) VALUES ('S1', '4', 50)`);
  const id = await store(plannedSale);
  const { evrak } = (await reopen(plannedSale, id)).draft;
  const header = plannedSale.headerEdit as Omit<HeaderEdit, 'evrak' | 'kaydet'>;
  const edit = { ...header, evrak, corrects: true, kaydet: async () => true };
  const form = await storedHeader(edit);
  expect([...form.locked]).toEqual(['carisecim']);
  expect(form.values.carisecim).toBe('C1 Bakkal');
  form.values.depoid = '4';
  await storeHeader(await reopen(plannedSale, id), headerChanges(form, edit));
  expect(await figures()).toBe('1=100 4=26 C1=1136');
  expect(await stored(id)).toMatchObject({ depoid: '4', depoadi: 'Araç' });
});

// The user is given warehouse 8 as well, so its absence from the choices comes from its being the
// target and not from a missing right. Warehouse 4 holds none of the stock and goes to -24.
test('refused, a planned transfer can come from another warehouse, but not from its target', async () => {
  selectOrders(OF_BRANCH);
  await db.run(`INSERT INTO KULLANICI_DEPO (kullanici_adi, depo_kodu, tip) VALUES ('rep', 8, 0)`);
  const id = await store(plannedTransfer);
  const { evrak } = (await reopen(plannedTransfer, id)).draft;
  const header = plannedTransfer.headerEdit as Omit<HeaderEdit, 'evrak' | 'kaydet'>;
  const fields = [...(header.correctable ?? []), ...header.fields];
  const edit = { ...header, fields, evrak, corrects: true, kaydet: async () => true };
  const form = await storedHeader(edit);
  expect(form.options.depoid_kaynak?.map(({ value }) => value)).toEqual(['1', '4', '7']);
  form.values.depoid_kaynak = '4';
  const usual = headerChanges(form, edit);
  await storeHeader(
    await reopen(plannedTransfer, id),
    edit.changes?.(usual, form, edit.evrak) ?? {},
  );
  expect(await figures()).toBe('1=100 4=-24 8=24 C1=900');
});

// The receipt has already used number 57 as its document number, so the return skips to 58, though
// its own sequence number is 57.
test('a return goes out in an electronic series whose numbers never repeat; on paper it has none', async () => {
  layOver({ is_eirsaliye: 1 });
  setlocalstorage('seri_eirsaliye', JSON.stringify({ seri: 'IRS', sira: 56 }));
  const back = { normal_iade: '1', evrak_turu: '1' };
  await store(unplannedReceipt, { belge_no: 'IRS2026000000057' });
  expect(await stored(await store(unplannedReceipt, back))).toMatchObject({
    seri_no: 'IRS',
    sira_no: '57',
    belge_no: 'IRS2026000000058',
    edoc_type: 3,
    seri_kaynak: 'seri_eirsaliye',
  });
  // The setting 'C' is enough to cover customer C1. The return then goes on paper under another
  // serial, and the entered number X is not kept, even though a document number is required.
  layOver({ fatura_kesilmeyecek_cariler: 'C', belgeno_zorunlu: 1 });
  expect(await stored(await store(unplannedReceipt, { ...back, belge_no: 'X' }))).toMatchObject({
    seri_no: 'MKBPZ',
    belge_no: '',
    edoc_type: 0,
  });
});

// The sale adds 236 to a balance of 900, which makes 1136 against a limit of 1000, so 136 stays
// uncovered. The user confirms once, and deleting the sale lifts the suspension.
test('a planned sale above the risk limit is suspended until it is deleted', async () => {
  layOver({ yetki_risklimiti: 1 });
  const id = await store(plannedSale);
  expect(askConfirm).toHaveBeenCalledOnce();
  expect(askida_fatura_getir()).toMatchObject({ seri_no: 'SATP', acikta_kalan_meblag: 136 });
  await deleteDocument(plannedSale, id);
  expect(askida_fatura_getir()).toBeFalsy();
});

// The line comes to 2 x 100 = 200. Less the discount of 20 it is 180, and with 32.4 tax the total
// is 212.4. Both papers agree on that total and differ in the subtotal: 200 for the order, 180 for
// the transfer.
test('on paper the subtotal of a branch order stands before its discounts, that of a transfer after them', async () => {
  const line = {
    miktar: 2,
    fiyat: 100,
    doviz_sembol: 'TL',
    vergi_id: 4,
    iskonto1: 20,
    vergi_tutar: 32.4,
  };
  const evrak = readPrinted({ depoadi_kaynak: 'Merkez', aciklama: 'ACELE', stok_listesi: [line] });
  const totals = {
    totaldiscount: 20,
    tax18: '32.4 TL',
    taxtotal: '32.40 TL',
    invoicetotal: '212.4 TL',
  };
  expect(await plannedTransferRecord(evrak)).toMatchObject({
    ...totals,
    subtotal: '180 TL',
    depoadi: '',
  });
  // With the table gone the lookup of the warehouse fails. The paper must still be made, with the
  // name held in the document and an empty address.
  await db.run('DROP TABLE DEPOLAR');
  vi.spyOn(console, 'error').mockImplementationOnce(() => {});
  expect(await branchOrderRecord(evrak)).toMatchObject({
    ...totals,
    subtotal: '200 TL',
    depoadi: 'Merkez',
    docdesc: 'ACELE',
    address: '',
  });
});

// Boxes are summed with boxes: 10 - 4 = 6 and 10 - 9 = 1 make 7. The row in pieces is fully
// delivered and still listed, at 0. The `s` flag lets the pattern run across printed lines, and
// the expected text has no Turkish letters, as in KOLI and Sube.
test('the picking list sums each stock by unit, and names its orders below', async () => {
  serverHas(row(), row({ 4: 1, 14: 10 }), row({ 14: 9 }));
  const answer = await online_sube_siparis_detaylar(OF_BRANCH);
  const record = pickingRecord(OF_BRANCH, answer.outcome === 'found' ? answer.rows : []);
  expect(outputText(testprint(record, pickingDesign([order()])))).toMatch(
    /Merkez.*Sube.*Su\W.*7\.00.*KOLI.*Su\W.*0\.00.*ADET.*Seri Sira.*\[2026-03-05\]B - 2/s,
  );
});
