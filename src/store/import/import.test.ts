/*
 * Sends made-up server replies through the two database jobs of an import and then queries what
 * the tables hold. The `store` helper has `readPage` parse a reply and `storePage` write it, the
 * two being joined by the page id. A database in memory is opened before each test, so within a
 * test later pages meet the rows of earlier ones, and their order matters. Values that can't be
 * used are expected in OKUNAMAYAN_KAYITLAR, which `unread` reads.
 */
import { beforeEach, expect, test } from 'vitest';
import type { Statement } from '../../platform/database';
import { db } from '../databases';
import { openMemoryStore } from '../memoryStore';
import { ALL, DB_TABLES, type Stage } from './dataSets';

// Vitest runs a function returned from `beforeEach` as a cleanup; `void` makes sure that nothing
// is returned.
beforeEach(async () => void (await openMemoryStore()));

/**
 * The job takes the bytes of a reply, not its text, so its decoding is tested too.
 */
const read = (veri_tipi: number, text: string) =>
  db.job('readPage', { reply: new TextEncoder().encode(text).buffer, veri_tipi });

/**
 * Stores one page as a download would. Without options it is the first and last page of its set
 * and goes in without a stage. Returns what `readPage` told of it, such as status and count.
 */
async function store(
  veri_tipi: number,
  table: string,
  data: unknown,
  {
    template,
    statements = [],
    stage,
    ...place
  }: {
    template?: string[];
    statements?: Statement[];
    stage?: Stage;
    page?: number;
    last?: boolean;
  } = {},
) {
  // The server's reply is JSON within JSON: the text made here becomes the string `d` of an outer
  // object. A template that is undefined drops out of it.
  const d = JSON.stringify({ status: 1, serverTime: 'now', data, template });
  const page = await read(veri_tipi, JSON.stringify({ d }));
  const { id } = page;
  // Rows that name this user are later expected in exactly this spelling, so the spelling test
  // depends on both values.
  const user = { kullanici_adi: 'ayşe', plasiyer_kodu: 'P1' };
  // `place` is spread behind the defaults for `page` and `last`, so that it can override them.
  const job = { id, veri_tipi, table, page: 0, last: true, ...place, twins: false, user };
  await db.job('storePage', { ...job, statements, ...(stage && { stage }) });
  return page;
}

test('rows come as records or as lists, and only known columns get into the table', async () => {
  const { FIYAT_TANIMLARI } = DB_TABLES;
  const records = [
    { id: 1, ADI: "O'nun", default_fiyat: true, 'kod) VALUES (1); --': 1 },
    { id: 2, kod: 7, formul: { a: 1 } },
  ];
  expect(await store(FIYAT_TANIMLARI, 'FIYAT_TANIMLARI', records)).toMatchObject({
    status: 1,
    count: 2,
    serverTime: 'now',
  });
  // The template gives a list its column names by position. It has two for three values, so 'more'
  // goes nowhere.
  await store(FIYAT_TANIMLARI, 'FIYAT_TANIMLARI', [[3, 1.5, 'more']], {
    template: ['id', 'adi'],
  });
  // A record goes by its own keys even if a template comes along: in the template's order, 4 would
  // end up in `adi`.
  await store(FIYAT_TANIMLARI, 'FIYAT_TANIMLARI', [{ id: 4, adi: 'record' }], {
    template: ['adi', 'id'],
  });
  // `ADI` finds its column whatever its case, while the key that contains SQL matches none and is
  // dropped with its value. Types follow the column: 1.5 becomes the text '1.5', true becomes
  // 'true', and an object becomes JSON.
  expect(await db.rows('SELECT id, adi, kod, default_fiyat, formul FROM FIYAT_TANIMLARI')).toEqual([
    { id: 1, adi: "O'nun", kod: null, default_fiyat: 'true', formul: null },
    { id: 2, adi: null, kod: 7, default_fiyat: null, formul: '{"a":1}' },
    { id: 3, adi: '1.5', kod: null, default_fiyat: null, formul: null },
    { id: 4, adi: 'record', kod: null, default_fiyat: null, formul: null },
  ]);
});

test('a changed customer takes the place of the old one and keeps what was not sent', async () => {
  await db.run(
    `INSERT INTO CARI_HESAPLAR (id, cari_kodu, cari_adi, bakiye, risklimiti)
     VALUES (1, 'A', 'old', 50, 100), (2, 'B', 'old', 60, 100), (4, 'D', 'old', 80, 100)`,
  );
  // Customer A comes under id 9 instead of 1 and is matched by code; the last row comes with code
  // E instead of D and is matched by id 4. Neither brings a balance or a risk limit, so both must
  // keep theirs.
  const rows = [
    { id: 9, cari_kodu: 'A', cari_adi: 'old', eposta: 'new' },
    // Known by its id, in whatever spelling it comes.
    { id: 2, cari_kodu: 'b ', cari_adi: 'new' },
    { id: 3, cari_kodu: 'C', cari_adi: 'new', bakiye: 70 },
    { id: 4, cari_kodu: 'E', cari_adi: 'another code' },
  ];
  await store(DB_TABLES.CARI_HESAPLAR, 'CARI_HESAPLAR', rows);
  // C had no earlier row to take anything from, so its missing risk limit becomes 0, while its
  // balance is the 70 that was sent.
  expect(
    await db.rows(
      'SELECT id, cari_kodu, cari_adi, bakiye, risklimiti FROM CARI_HESAPLAR ORDER BY cari_kodu',
    ),
  ).toEqual([
    { id: 9, cari_kodu: 'A', cari_adi: 'old', bakiye: 50, risklimiti: 100 },
    { id: 2, cari_kodu: 'B', cari_adi: 'new', bakiye: 60, risklimiti: 100 },
    { id: 3, cari_kodu: 'C', cari_adi: 'new', bakiye: 70, risklimiti: 0 },
    { id: 4, cari_kodu: 'E', cari_adi: 'another code', bakiye: 80, risklimiti: 100 },
  ]);
});

test.each([
  ['DOVIZ', 'kur_no'],
  ['DEPOLAR', 'depo_kodu'],
] as const)(
  'where ids are texts, a row of %s keeps its place, and one entered anew replaces it',
  async (set, code) => {
    const table = `${set}_Guid`;
    const row = (id: string, value: number) => ({ id, [code]: value });
    await store(DB_TABLES[set], table, [row('z', 1), row('y', 2), row('x', 3)]);
    // z is sent again unchanged. a brings code 2, which y had, under a new id, so y must go. x
    // isn't mentioned and stays, because a page is merged into these tables.
    await store(DB_TABLES[set], table, [row('z', 1), row('a', 2)]);
    // The order of the rowids shows the places: z still comes first, though it was sent again, and
    // a comes last instead of taking the place of y.
    expect(await db.rows(`SELECT id FROM ${table} ORDER BY rowid`)).toEqual([
      { id: 'z' },
      { id: 'x' },
      { id: 'a' },
    ]);
  },
);

test('of a page that fails nothing is stored, and an unreadable one is no success', async () => {
  const statements = [{ sql: 'no statement' }];
  const rows = [{ id: 1, plaka: '34 A 1' }];
  // The row itself is good. It is the extra statement that fails, and it must take the row with
  // it.
  await expect(store(DB_TABLES.PLAKALAR, 'PLAKALAR', rows, { statements })).rejects.toThrow();
  expect(await db.rows('SELECT * FROM PLAKALAR')).toEqual([]);
  // The outer JSON can be read, but the text in `d` ends after its brace. NaN equals no number, so
  // no comparison with 1 can take this for success.
  expect((await read(DB_TABLES.DOVIZ, '{"d":"{"}')).status).toBeNaN();
});

// Each case has a set, the members sent and those expected in the table. With a comma in a number,
// the point separates thousands: '1.250,50' is 1250.5. Without one it is the decimal point:
// '12.50' is 12.5. How a yes or no is stored depends on the column, as text in some and as 1 in
// others.
test.each<[keyof typeof DB_TABLES, Record<string, unknown>, Record<string, unknown>]>([
  ['DOVIZ', { carpan: '41,85' }, { carpan: 41.85 }],
  ['DOVIZ', { carpan: null, ana_doviz: 'True' }, { carpan: 1, ana_doviz: 1 }],
  ['STOKLAR', { birim2_adi: 'KOLİ', birim2_katsayi: '-12,0' }, { birim2_katsayi: -12 }],
  [
    'STOKLAR',
    { iskonto_yapilamaz: 1, sto_pasif_fl: 'False' },
    { iskonto_yapilamaz: 'true', sto_pasif_fl: 'false' },
  ],
  [
    'STOK_SATIS_FIYAT_LISTELERI',
    { fiyat: '1.250,50', kdv_dahil: 'True' },
    { fiyat: 1250.5, kdv_dahil: 'true' },
  ],
  ['STOK_SATIS_FIYAT_LISTELERI', { fiyat: '12.50', kdv_dahil: 1 }, { fiyat: 12.5, kdv_dahil: 1 }],
  ['STOK_SATIS_FIYAT_LISTELERI', { fiyat: 10, kdv_dahil: 'Evet' }, { kdv_dahil: 'true' }],
  ['STOK_SATIS_FIYAT_LISTELERI', { fiyat: 10, kdv_dahil: 'H' }, { kdv_dahil: 'false' }],
  ['STOK_DEPO_DETAYLARI', { satisdursun: 'Evet', stok_aktif: 'true' }, { satisdursun: 1 }],
  ['FIYAT_TANIMLARI', { default_fiyat: 1 }, { default_fiyat: 'true' }],
  [
    'SATIS_SARTLARI',
    { bitis_tarih: '31.12.2019', isk1: '10,5' },
    { bitis_tarih: '2019-12-31', isk1: 10.5 },
  ],
  [
    'SATIS_SARTLARI',
    { bitis_tarih: '2019-12-31T00:00:00' },
    { bitis_tarih: '2019-12-31T00:00:00' },
  ],
  ['CARI_HESAPLAR', { risklimiti: '100000,00' }, { risklimiti: 100000 }],
])('%s: %j is stored as %j', async (table, row, stored) => {
  await store(DB_TABLES[table], table, [{ id: 7, ...row }]);
  expect(await db.row(`SELECT * FROM ${table}`)).toMatchObject(stored);
  // A value that was converted must not be reported as unreadable as well.
  expect(await db.rows('SELECT * FROM OKUNAMAYAN_KAYITLAR')).toEqual([]);
});

const unread = () => db.rows('SELECT kayit, alan, deger FROM OKUNAMAYAN_KAYITLAR ORDER BY rowid');

// `alan` names the one member that `bad` spoils. A value can be readable and still out of range,
// such as a price of -5 or a discount of 120.
test.each<[keyof typeof DB_TABLES, string, Record<string, unknown>]>([
  ['STOK_SATIS_FIYAT_LISTELERI', 'fiyat', { fiyat: 'yok' }],
  ['STOK_SATIS_FIYAT_LISTELERI', 'fiyat', { fiyat: -5 }],
  ['STOK_SATIS_FIYAT_LISTELERI', 'kdv_dahil', { kdv_dahil: 'belki' }],
  ['SATIS_SARTLARI', 'isk1', { isk1: 120 }],
  ['SATIS_SARTLARI', 'bitis_tarih', { bitis_tarih: 'süresiz' }],
  ['SATINALMA_SARTLARI', 'fiyat', { fiyat: 'yok' }],
  ['STOK_SON_MALIYET_FIYATLARI', 'fiyat', { fiyat: 'yok' }],
])('%s: an unreadable %s leaves no price, and not the old one either', async (table, alan, bad) => {
  // One row serves all of these tables, as columns that a table lacks are ignored.
  const row = { id: 1, stok_kodu: 'A', fiyat: 10, kdv_dahil: 0, bitis_tarih: '2030-01-01' };
  await store(DB_TABLES[table], table, [row]);
  await store(DB_TABLES[table], table, [{ ...row, ...bad }]);
  // The price is emptied even if the tax flag, the discount or the end date is what can't be read:
  // 10 would be charged on wrong terms. The row itself stays, so that the old price doesn't live
  // on.
  expect(await db.rows(`SELECT id, fiyat FROM ${table}`)).toEqual([{ id: 1, fiyat: null }]);
  expect(await unread()).toEqual([{ kayit: 'A', alan, deger: String(bad[alan]) }]);
});

test('a currency loses the rate that can not be read, and a customer nothing but that value', async () => {
  const dollar = { id: 2, kur_no: 2, sembol: 'USD', carpan: 40 };
  await store(DB_TABLES.DOVIZ, 'DOVIZ', [dollar]);
  await store(DB_TABLES.DOVIZ, 'DOVIZ', [{ ...dollar, carpan: 'yok' }]);
  // Null is the mark of an unreadable rate. A rate that is sent as null is stored as 1 instead.
  expect(await db.row('SELECT sembol, carpan FROM DOVIZ')).toEqual({ sembol: 'USD', carpan: null });
  const customer = { id: 1, cari_kodu: 'M', cari_adi: 'eski', risklimiti: 500 };
  await store(DB_TABLES.CARI_HESAPLAR, 'CARI_HESAPLAR', [customer]);
  const bad = { cari_adi: 'yeni', risklimiti: 'çok', cari_iskonto_oran1: '120,0' };
  await store(DB_TABLES.CARI_HESAPLAR, 'CARI_HESAPLAR', [{ ...customer, ...bad }]);
  // The unreadable limit leaves the 500 from before, and the new name is taken over all the same.
  // The discount is kept as the text that came, though it is over 100.
  expect(
    await db.row('SELECT cari_adi, risklimiti, cari_iskonto_oran1 FROM CARI_HESAPLAR'),
  ).toEqual({ cari_adi: 'yeni', risklimiti: 500, cari_iskonto_oran1: '120,0' });
});

test('a row that can not be used is kept out and named until it comes in order', async () => {
  const { STOK_SATIS_FIYAT_LISTELERI: prices } = DB_TABLES;
  const storePrices = (...rows: object[]) => store(prices, 'STOK_SATIS_FIYAT_LISTELERI', rows);
  await storePrices(
    { id: 1, stok_kodu: 'A', fiyat: 10 },
    { id: 2, stok_kodu: 'B', fiyat: 'yok' },
    { id: 'x', stok_kodu: 'C', fiyat: 7 },
    { id: null, stok_kodu: 'D', fiyat: 7 },
  );
  // B has a usable id and is stored without its price. The ids 'x' and null can't be used in this
  // table, so C and D are left out.
  expect(await db.rows('SELECT id FROM STOK_SATIS_FIYAT_LISTELERI')).toEqual([
    { id: 1 },
    { id: 2 },
  ]);
  const [b, c, d] = [
    { kayit: 'B', alan: 'fiyat', deger: 'yok' },
    { kayit: 'C', alan: 'id', deger: 'x' },
    { kayit: 'D', alan: 'id', deger: '' },
  ];
  expect(await unread()).toEqual([c, b, d]);
  // Another price of the same item mends nothing.
  await storePrices({ id: 3, stok_kodu: 'B', fiyat: 7 }, { id: 4, stok_kodu: 'C', fiyat: 7 });
  // B's entry belongs to row 2, which still has no price, so row 3 doesn't clear it. C had no row
  // at all, and one with a usable id has now come.
  expect(await unread()).toEqual([b, d]);
  await storePrices({ id: 2, stok_kodu: 'B', fiyat: 7 });
  expect(await unread()).toEqual([d]);

  // A card only loses the unit.
  await store(DB_TABLES.STOKLAR, 'STOKLAR', [{ id: 1, stok_kodu: 'A', birim2_adi: 'KOLİ' }]);
  expect(await db.rows('SELECT stok_kodu FROM STOKLAR')).toEqual([{ stok_kodu: 'A' }]);
  // A second unit is named but its factor is missing, which is reported with an empty value. D is
  // still listed, since no row of it has come since.
  expect(await unread()).toEqual([d, { kayit: 'A', alan: 'birim2_katsayi', deger: '' }]);
});

test('a row without an id keeps its place when others come', async () => {
  const { SATIS_SARTLARI, STOKLAR } = DB_TABLES;
  // The ids null and 'x' would keep a row out of the price lists. Here all five must be stored,
  // and the prices 0 to 4 tell them apart.
  const agreements = [1, null, 'x', 2, 3].map((id, n) => ({ id, stok_kodu: `S${n}`, fiyat: n }));
  await store(SATIS_SARTLARI, 'SATIS_SARTLARI', agreements);
  expect(await db.rows('SELECT fiyat FROM SATIS_SARTLARI ORDER BY fiyat')).toEqual(
    agreements.map(({ fiyat }) => ({ fiyat })),
  );
  await store(STOKLAR, 'STOKLAR', [{ id: 1, stok_kodu: 'A' }, { stok_kodu: 'B' }]);
  // B comes without an id both times and must be there once afterwards, with A from the first page
  // still beside it.
  await store(STOKLAR, 'STOKLAR', [{ id: 2, stok_kodu: 'C' }, { stok_kodu: 'B' }]);
  expect(await db.rows('SELECT stok_kodu FROM STOKLAR ORDER BY stok_kodu')).toEqual(
    ['A', 'B', 'C'].map((stok_kodu) => ({ stok_kodu })),
  );
});

test.each([undefined, 'incoming'] as const)(
  'after a rebuild no page gives a waiting sale to another item, into %s',
  async (stage) => {
    // Numbers the items upwards from `from`: items(2, 'A', 'B') gives A id 2 and B id 3.
    const items = (from: number, ...codes: string[]) =>
      codes.map((stok_kodu, n) => ({ id: from + n, stok_kodu, stok_adi: `AD ${stok_kodu}` }));
    const page = (rows: object[], place: { page: number; last: boolean }) =>
      store(DB_TABLES.STOKLAR, 'STOKLAR', rows, { ...place, ...(stage && { stage }) });
    await page(items(1, 'A', 'B', 'C', 'D'), { page: 0, last: true });
    // A document that waits to be sent and names its items by code only.
    const evrak = JSON.stringify({ stok_listesi: ['C', 'D'].map((stok_kodu) => ({ stok_kodu })) });
    await db.run('INSERT INTO doc2 (evrakAktarimDurum, evrakDetay) VALUES (0, ?)', [evrak]);
    // The office has deleted D, and the last page has only new items.
    await page(items(2, 'A', 'B'), { page: 0, last: false });
    await page(items(1, 'C'), { page: 1, last: false });
    // Id 4 was D's and is now E's. Were that taken for a new code of the same item, the waiting
    // document would sell E instead of D, so its text must stay as it was.
    await page(items(4, 'E', 'F'), { page: 2, last: true });
    expect(await db.row('SELECT evrakDetay FROM doc2')).toEqual({ evrakDetay: evrak });
  },
);

test.each([undefined, 'incoming'] as const)(
  'a barcode on two items leads to one that has a card, into %s',
  async (stage) => {
    // Used as the callback of `map`, so the ids are the positions 0, 1 and 2. X gets no card.
    const card = (stok_kodu: string, id: number) => ({ id, stok_kodu });
    await store(DB_TABLES.STOKLAR, 'STOKLAR', ['A', 'B', 'C'].map(card));
    const barcodes = async (...rows: [id: number, bar_kodu: string, stok_kodu: string][]) => {
      const records = rows.map(([id, bar_kodu, stok_kodu]) => ({ id, bar_kodu, stok_kodu }));
      await store(DB_TABLES.BARKOD_TANIMLARI, 'BARKOD_TANIMLARI', records, {
        ...(stage && { stage }),
      });
      const found = await db.rows<{ found: string }>(
        `SELECT bar_kodu || stok_kodu AS found FROM BARKOD_TANIMLARI ORDER BY bar_kodu`,
      );
      return found.map(({ found }) => found);
    };
    const first = await barcodes(
      [1, '1', 'A'],
      [2, '1', 'X'],
      [3, '2', 'X'],
      [4, '2', 'B'],
      [5, '3', 'A'],
      [6, '3', 'B'],
    );
    // Barcode 1 stays with A because X has no card, and 2 goes from X to B for the same reason.
    // Both items of 3 have cards, so the last row wins.
    expect(first).toEqual(['1A', '2B', '3B']);
    // The dispute is filed under the barcode, with the item that had it first and then the one
    // that took it.
    expect(await unread()).toEqual([{ kayit: '3', alan: 'stok_kodu', deger: 'A, B' }]);
    // Staged pages replace the table as a whole, so a later page would not meet the rows of the
    // first.
    if (stage) return;
    // Later on too; one that has moved is on one item only.
    expect(await barcodes([7, '1', 'X'], [4, '2', 'C'])).toEqual(['1A', '2C', '3B']);
    expect(await unread()).toHaveLength(1);
    // One that has moved by a new row: the old one is deleted.
    await store(DB_TABLES.SILINEN_KAYITLAR, '', [['', 15, 5]]);
    expect(await unread()).toEqual([]);
  },
);

test('whatever names an item or a customer gets the spelling of its card', async () => {
  // D4 and d4 are two cards that differ only in case, and C3 has a space at its end. İP and IP
  // differ only in the dot, which makes two letters in Turkish.
  const codes = ['A1', 'b2', 'C3 ', 'D4', 'd4', 'İÇECEK', 'İP', 'IP'];
  await store(
    DB_TABLES.STOKLAR,
    'STOKLAR',
    codes.map((stok_kodu, id) => ({ id, stok_kodu })),
  );
  await store(DB_TABLES.CARI_HESAPLAR, 'CARI_HESAPLAR', [{ id: 1, cari_kodu: 'M1' }]);
  // From the code as sent to the code as stored. A match in the same case comes first, so 'd4 '
  // finds d4 and not D4. ICECEK is written with the dotless letter, has no card and stays as it
  // is. An i with a combining dot counts as İ.
  const named = {
    A1: 'A1',
    'a1 ': 'A1',
    B2: 'b2',
    c3: 'C3 ',
    D4: 'D4',
    'd4 ': 'd4',
    none: 'none',
    'İÇECEK ': 'İÇECEK',
    içecek: 'İÇECEK',
    ICECEK: 'ICECEK',
    IP: 'IP',
    'İP ': 'İP',
    ip: 'İP',
    'i\u0307p': 'İP',
    ıp: 'IP',
  };
  // The ids follow the order of the keys, so that sorting by id lines the rows up with the values
  // of `named`.
  const rows = Object.keys(named).map((stok_kodu, id) => ({ id, stok_kodu, cari_kodu: 'm1' }));
  await store(DB_TABLES.SATIS_SARTLARI, 'SATIS_SARTLARI', rows);
  expect(await db.rows('SELECT stok_kodu, cari_kodu FROM SATIS_SARTLARI ORDER BY id')).toEqual(
    Object.values(named).map((stok_kodu) => ({ stok_kodu, cari_kodu: 'M1' })),
  );
  // A card that is spelled in another way from now on stays as it is known here.
  await store(DB_TABLES.STOKLAR, 'STOKLAR', [{ id: 0, stok_kodu: 'a1' }]);
  await store(DB_TABLES.CARI_HESAPLAR, 'CARI_HESAPLAR', [{ id: 1, cari_kodu: 'm1' }], {
    stage: 'incoming',
  });
  expect(await db.row('SELECT stok_kodu, cari_kodu FROM SATIS_SARTLARI WHERE id = 0')).toEqual({
    stok_kodu: 'A1',
    cari_kodu: 'M1',
  });
  // Taking over 'a1' would part the card from the agreements that already name A1.
  expect(await db.row('SELECT stok_kodu FROM STOKLAR WHERE id = 0')).toEqual({ stok_kodu: 'A1' });
  // The user's warehouses too, which therefore come behind all others.
  await store(DB_TABLES.DEPOLAR, 'DEPOLAR', [{ id: 1, depo_kodu: 'VAN' }]);
  await store(DB_TABLES.KULLANICI_DEPO, 'KULLANICI_DEPO', [
    { kullanici_adi: 'AYŞE ', depo_kodu: 'van ' },
  ]);
  expect(await db.row('SELECT kullanici_adi, depo_kodu FROM KULLANICI_DEPO')).toEqual({
    kullanici_adi: 'ayşe',
    depo_kodu: 'VAN',
  });
  // Compares places in the order of a full download. KULLANICI_DEPO has number 2 but must come
  // behind DEPOLAR with number 10, whose spelling it takes.
  const comesAfter = (set: number, cards: number) =>
    expect(ALL.indexOf(set)).toBeGreaterThan(ALL.indexOf(cards));
  comesAfter(DB_TABLES.KULLANICI_DEPO, DB_TABLES.DEPOLAR);
  comesAfter(DB_TABLES.KULLANICI_SORUMLULUKMERKEZI, DB_TABLES.SORUMLULUK_MERKEZLERI);
  // As his cash boxes, his responsibility centres and his projects do.
  await store(DB_TABLES.KASA_TANIMLARI, 'KASA_TANIMLARI', [{ id: 1, kasa_kodu: 'Nk1' }]);
  await store(DB_TABLES.KULLANICI_KASA_TANIMLARI, 'KULLANICI_KASA_TANIMLARI', [
    { kasa_kodu: 'NK1 ' },
  ]);
  expect(await db.row('SELECT kasa_kodu FROM KULLANICI_KASA_TANIMLARI')).toEqual({
    kasa_kodu: 'Nk1',
  });
  // A row that names the user gets his own.
  await store(
    DB_TABLES.CARI_HESAP_ADRESLERI,
    'CARI_HESAP_ADRESLERI',
    ['p1 ', '  ', 'P2'].map((plasiyer_kodu, id) => ({ id, plasiyer_kodu })),
  );
  // A code of blanks only becomes empty, and P2, which isn't this user's code, is left alone.
  expect(await db.rows('SELECT plasiyer_kodu FROM CARI_HESAP_ADRESLERI ORDER BY id')).toEqual(
    ['P1', '', 'P2'].map((plasiyer_kodu) => ({ plasiyer_kodu })),
  );
  await store(DB_TABLES.CARI_HESAP_TEMINATLARI, '', [
    { where: { cari_kodu: 'm1 ' }, set: { bakiye: '1.250,50', risklimiti: '100000,00' } },
    { where: { cari_kodu: 'M1' }, set: { bakiye: 'çok' } },
  ]);
  // The second entry is for the same customer, but its balance can't be read, so the 1250.5 of the
  // first one stands.
  expect(await db.row('SELECT bakiye, risklimiti FROM CARI_HESAPLAR')).toEqual({
    bakiye: 1250.5,
    risklimiti: 100000,
  });
});
