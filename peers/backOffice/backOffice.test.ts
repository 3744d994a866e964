/*
 * Runs the back office behind a real HTTP server and talks to it as a terminal does, through
 * `download` and `upload`. The tests share one server and one wholesaler, with a reset before
 * each. Many of them read the wholesaler's rows directly, either to work out what a reply must
 * hold or to see what was booked. Those that ask for changes first make a download and pass its
 * `serverTime` on as the date of the next.
 */
import { createServer, type Server } from 'node:http';
import type { AddressInfo } from 'node:net';
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest';
import { DEMO_PASSWORD } from '../../src/base/settings';
import { DB_TABLES } from '../../src/store/import/dataSets';
import { createWholesaler } from './data/wholesaler';
import { type BackOffice, createBackOffice } from './index';

/**
 * With a `template`, the rows are arrays of values and the template names their columns by
 * position.
 */
type Reply = { status: number; serverTime: string; template?: string[]; data: unknown[] };

const wholesaler = createWholesaler({ items: 4000, customers: 100 });
let office: BackOffice;
let server: Server;
let host: string;

beforeAll(async () => {
  office = createBackOffice({ wholesaler });
  server = createServer(office.handle);
  // Port 0 lets the system pick a free port, which can be read only once the server listens.
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
  host = `127.0.0.1:${(server.address() as AddressInfo).port}`;
});
afterAll(() => server.close());
// Without this, the user disabled in the first test would stay locked out in the following ones.
beforeEach(() => office.reset());

async function post(path: string, body: unknown) {
  const response = await fetch(`http://${host}${path}`, {
    method: 'POST',
    body: JSON.stringify(body),
  });
  return response.json();
}

/**
 * A function, because `host` is known only after the server has started. It serves as the tenant
 * too: another `cloudUri` is refused.
 */
const identity = () => ({ kullanici_adi: 'demo', parola: DEMO_PASSWORD, cloudUri: host });

/**
 * The early date asks for all rows, as it lies before the opening of the books. `more` is spread
 * last, so a test can replace any field, even the password.
 */
async function download(veri_tipi: number, more: object = {}): Promise<Reply> {
  const dto = { ...identity(), veri_tipi, sayfa_no: 0, son_veri_tarihi: '1900-01-01', ...more };
  const { d } = await post('/pelmorapi.asmx/pelmor_veri_indir', { veri_indir_dto: dto });
  return JSON.parse(d);
}

/**
 * The list travels as JSON text within the JSON body, and the reply's `d` is parsed a second time
 * in the same way.
 */
async function upload(veri_tipi: number, list: unknown[], more: object = {}) {
  const dto = { ...identity(), veri_tipi, veri_icerigi: JSON.stringify(list), ...more };
  const { d } = await post('/pelmorapi.asmx/pelmor_veri_gonder_v2', { veri_gonder_dto: dto });
  return JSON.parse(d);
}

test('lets in who gives user, password and tenant, and no disabled user', async () => {
  expect(await download(-1)).toMatchObject({ status: 1, data: [{ kullanici_adi: 'demo' }] });
  expect((await download(-1, { parola: 'x' })).status).toBe(0);
  expect((await download(DB_TABLES.DOVIZ, { cloudUri: 'elsewhere' })).status).toBe(0);
  office.change({ change: 'user', set: { durum: 0 } });
  expect((await download(DB_TABLES.DOVIZ)).status).toBe(0);
});

// The item is deleted once the first page is out. If the second page were cut from the shortened
// list, the later prices would move up by the rows that left, and some would never be sent. The
// books therefore replace the list instead of changing it.
test('pages bring every price once, also when one is deleted meanwhile', async () => {
  const ids: unknown[] = [];
  const [first] = wholesaler.rows('STOKLAR');
  for (let sayfa_no = 0, full = true; full; sayfa_no++) {
    const { data, template } = await download(DB_TABLES.STOK_SATIS_FIYAT_LISTELERI, { sayfa_no });
    ids.push(...data.map((row) => (row as unknown[])[template?.indexOf('id') ?? -1]));
    // A page of fewer than 5000 rows is the last: 16005 prices come as three full pages and one of
    // 1005.
    full = data.length >= 5000;
    office.change({ change: 'delete-item', stok_kodu: String(first?.stok_kodu) });
  }
  // One of them is of no use to anybody.
  expect(ids.length).toBe(16_005);
  // A set drops repeated ids, so equal sizes mean that none came twice. A missing `id` column
  // would fail here as well, with every value undefined.
  expect(new Set(ids).size).toBe(ids.length);
});

test('a later download brings what changed and what is gone', async () => {
  const { serverTime } = await download(DB_TABLES.STOKLAR);
  const [gone = '', cheaper = ''] = wholesaler.rows('STOKLAR').map((row) => String(row.stok_kodu));
  office.change({ change: 'delete-item', stok_kodu: gone });
  office.change({ change: 'price', stok_kodu: cheaper, fiyat: 1.5 });
  const since = { son_veri_tarihi: serverTime };
  // Empty, because a new price is a change in the price table and not in the item, and a deleted
  // item is reported by the download below.
  expect((await download(DB_TABLES.STOKLAR, since)).data).toEqual([]);
  expect((await download(DB_TABLES.STOK_SATIS_FIYAT_LISTELERI, since)).data).toMatchObject([
    { stok_kodu: cheaper, fiyat: 1.5, kdv_dahil: 'false' },
  ]);
  // 13 is the code for a deleted item. Its prices and barcodes vanish with it without entries of
  // their own, hence the single row.
  expect((await download(21, since)).data).toEqual([[1, 13, 1]]);
});

// The first sending is booked before its reply is dropped, so the terminal has to send again. The
// same `uuid` then counts as a second arrival, and the changed `aktarim_durum` doesn't make it an
// altered document. The balance rises once by 101, the line's 100 and its tax of 1. Booked twice,
// it would rise by 202.
test('books a document once when the reply to the first sending was lost', async () => {
  const [item] = wholesaler.rows('STOKLAR');
  const [customer] = wholesaler.rows('CARI_HESAPLAR');
  const before = Number(customer?.bakiye);
  const sale = {
    pelmor_evrak_id: 7,
    uuid: 'a',
    cari_kodu: customer?.cari_kodu,
    depoid: '4',
    ticaret_turu: '0',
    evrak_turu: '0',
    normal_iade: '0',
    stok_listesi: [
      {
        stok_kodu: item?.stok_kodu,
        miktar: 2,
        birim_katsayi: 1,
        satir_fiyati: 100,
        vergi_tutar: 1,
      },
    ],
  };
  const wrong = { ...sale, pelmor_evrak_id: 8, uuid: 'b', cari_kodu: 'nobody' };
  office.misbehave([{ method: 'pelmor_veri_gonder_v2', kind: 'drop-after' }]);
  await expect(upload(17, [sale, wrong])).rejects.toThrow();
  const again = { ...sale, aktarim_durum: 1 };
  // The refused document is named by its `pelmor_evrak_id`, and doesn't keep the one beside it
  // from being accepted.
  expect(await upload(17, [again, wrong])).toEqual({ status: 1, errorList: [8] });
  expect(office.received()).toMatchObject([{ uuid: 'a', arrivals: 2, altered: false }]);
  expect(wholesaler.rows('CARI_HESAPLAR')[0]?.bakiye).toBeCloseTo(before + 101);
});

/**
 * Has to be the first row of `CARI_HESAPLAR`, whose balance the test of the receipts reads by
 * position.
 */
const CUSTOMER = '120.01.00001';
const ITEM = '010100001';
const receipt = (...islem_listesi: object[]) => ({ cari_kodu: CUSTOMER, islem_listesi });
const cash = { cinsi: 0, kasa: 'NK01', meblag: '100.50', kur_carpani: 1 };
/**
 * Five units of twelve, so 60 base units leave warehouse 1 and arrive in vehicle 4.
 */
const load = {
  islem_tipi: 1,
  depoid_kaynak: '1',
  depoid_hedef: '4',
  stok_listesi: [{ stok_kodu: ITEM, miktar: 5, birim_katsayi: 12 }],
};

// A collection lowers what the customer owes and a payment out raises it, hence the signs. The
// entries add up to 100.50 * 1 + 10 * 30 + 50 = 450.50, where the card has no rate and counts at
// 1.
test.each([
  { what: 'a collection', step: 19, sign: -1, series: 'seri_tahsilat', seri_no: 'TAH' },
  { what: 'a payment out', step: 20, sign: 1, series: 'seri_tediye', seri_no: 'TED' },
])('$what comes back in the balance, each entry at its rate', async (kind) => {
  const { serverTime } = await download(DB_TABLES.CARI_HESAP_TEMINATLARI);
  const before = Number(wholesaler.rows('CARI_HESAPLAR')[0]?.bakiye);
  const dollars = { ...cash, kasa: 'NK02', meblag: '10', kur_carpani: 30 };
  const card = { cinsi: 19, kasa: 'KK01', meblag: 50 };
  const header = { uuid: 'a', seri_no: kind.seri_no, sira_no: '900' };
  await upload(kind.step, [{ ...header, ...receipt(cash, dollars, card) }]);

  const { data } = await download(DB_TABLES.CARI_HESAP_TEMINATLARI, {
    son_veri_tarihi: serverTime,
  });
  expect(data).toMatchObject([
    { where: { cari_kodu: CUSTOMER }, set: { bakiye: expect.closeTo(before + kind.sign * 450.5) } },
  ]);
  // The number of the receipt, sent as text, comes back as a number in the user's own series.
  const user = await download(DB_TABLES.KULLANICI_YETKILERI);
  expect(user.data).toMatchObject([{ [`${kind.series}1`]: 900 }]);
});

test('a load comes back in the stock of warehouse and vehicle, in base units', async () => {
  const { serverTime } = await download(DB_TABLES.stok_miktar);
  // Reads the live rows, so `expected` must be worked out before the upload moves the stock.
  const held = (depo: string) =>
    Number(
      wholesaler.rows('stok_miktar').find((it) => it.stokkodu === ITEM && it.depo_kodu === depo)
        ?.miktar,
    );
  const expected = [
    { stokkodu: ITEM, depo_kodu: '1', miktar: held('1') - 60 },
    { stokkodu: ITEM, depo_kodu: '4', miktar: held('4') + 60 },
  ];
  await upload(15, [{ uuid: 'a', ...load }]);
  const { data } = await download(DB_TABLES.stok_miktar, { son_veri_tarihi: serverTime });
  expect(data).toMatchObject(expected);
});

// Each case departs in one point from a document that would be booked. One bad entry refuses the
// whole receipt, even beside a good one. The undefined target is left out by `JSON.stringify`, so
// the server gets no such field at all.
test.each([
  ['a receipt without entries', 19, receipt()],
  ['an entry without amount', 19, receipt(cash, { ...cash, meblag: '' })],
  ['an unknown cash box', 20, receipt({ ...cash, kasa: 'XX' })],
  ['a transfer without a target', 15, { ...load, islem_tipi: 3, depoid_hedef: undefined }],
  ['a transfer to its own source', 15, { ...load, islem_tipi: 3, depoid_hedef: '1' }],
  ['a load onto a branch', 15, { ...load, depoid_hedef: '2' }],
  ['an unload out of a warehouse', 15, { ...load, islem_tipi: 2 }],
])('sends back %s', async (_, step, evrak) => {
  const reply = await upload(step, [{ pelmor_evrak_id: 3, uuid: 'a', ...evrak }]);
  expect(reply).toEqual({ status: 1, errorList: [3] });
  expect(office.received()).toEqual([]);
});

test.each(['demo', 'mikro'])(
  "a box's new barcode of %s stays that of a box",
  async (kullanici_adi) => {
    const { data } = await download(DB_TABLES.STOK_BIRIMLERI, { kullanici_adi });
    // Takes the first value of the row that contains the box unit as its id. `Object.values`
    // serves for rows sent as arrays and as objects alike. That id goes back under the same user
    // and must be booked as unit 2.
    const [id] =
      data.map((row) => Object.values(row as object)).find((it) => it.includes('KOLİ')) ?? [];
    const bar_stok_kodu = wholesaler.rows('STOKLAR')[0]?.stok_kodu;
    const barcode = { bar_barkod: 'B', bar_stok_kodu, bar_tipi: 2, bar_birim_pntr: id };
    await upload(7, [barcode], { kullanici_adi });
    const booked = wholesaler.rows('BARKOD_TANIMLARI').find(({ bar_kodu }) => bar_kodu === 'B');
    expect(booked).toMatchObject({ birim: 2 });
  },
);

test('compresses a long reply', async () => {
  const dto = { ...identity(), veri_tipi: DB_TABLES.STOKLAR };
  // Calls `fetch` itself, since `post` gives no access to the headers. The length in the header is
  // that of the compressed body, while `text` returns it unpacked.
  const response = await fetch(`http://${host}/pelmorapi.asmx/pelmor_veri_indir`, {
    method: 'POST',
    body: JSON.stringify({ veri_indir_dto: dto }),
  });
  const sent = Number(response.headers.get('content-length'));
  expect(sent).toBeLessThan((await response.text()).length / 5);
});

// The line carries four discounts under names that go up to 7, and the reply has five columns for
// them. The test compares what is left of the price after all of them, 0.9 * 0.96 * 0.95 * 0.98 =
// 0.804384, so it doesn't matter which column holds which rate.
test('what is sold from a quotation costs what was quoted, though its rows have room for five discounts', async () => {
  const rates = { iskonto_oran1: 10, iskonto_oran5: 4, iskonto_oran7: 5, iskonto_oranAraToplam: 2 };
  const line = { stok_kodu: ITEM, miktar: 5, fiyat: 100, birim_katsayi: 1, ...rates };
  const quotation = { uuid: 'a', cari_kodu: CUSTOMER, depoid: '4', seri_no: 'TEK', sira_no: 900 };
  await upload(24, [{ ...quotation, evrak_tarihi: '2026-01-05', stok_listesi: [line] }]);
  const { d } = await post('/pelmorapi.asmx/online_teklif_detaylar', {
    ...identity(),
    seri_no: ['TEK'],
    sira_no: [900],
  });
  const [row] = JSON.parse(d).data;
  // Columns 20 to 24 are the five rates. Each is taken off what the one before has left, and a
  // rate of 0 changes nothing.
  const left = row.slice(20, 25).reduce((net: number, rate: number) => net * (1 - rate / 100), 1);
  expect(left).toBeCloseTo(0.9 * 0.96 * 0.95 * 0.98, 8);
});
