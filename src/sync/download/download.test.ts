/*
 * Runs the download against a simulated back office that listens on a local port, with a store in
 * memory. Before each test the office, the user and the store are set up afresh; the wholesaler's
 * data are created once, so tests that replace a whole table put it back when they finish. A test
 * steers the server with `office.change` for new data and `office.misbehave` for bad replies,
 * starts downloads through the `download` helper, and then compares tables, since-dates and the
 * resume marker with what the wholesaler holds. Failure texts and forced sign-outs are gathered in
 * `said`.
 */
import { createServer, type Server } from 'node:http';
import type { AddressInfo } from 'node:net';
import { afterAll, beforeAll, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { type BackOffice, createBackOffice } from '../../../peers/backOffice';
import { createWholesaler } from '../../../peers/backOffice/data/wholesaler';
import { DEMO_PASSWORD } from '../../base/settings';
import { getlocalstorage, setlocalstorage } from '../../base/storage';
import { ENTEGRASYON_TIP } from '../../domain/enums';
import { storedAs } from '../../domain/storedKinds';
import { glbPelmorUser, layOver, userText, vergi_bilgileri } from '../../domain/user';
import { contradictedTime } from '../../store/clock';
import { db } from '../../store/databases';
import { saveDocument } from '../../store/documents/documents';
import { evrak_aktarim_isaretle } from '../../store/documents/sendQueue';
import { DB_TABLES } from '../../store/import/dataSets';
import { openMemoryStore } from '../../store/memoryStore';
import { cachedData, loadCachedData } from '../../store/referenceCache';
import { dbEntities, type MasterTable, masterTables } from '../../store/schema/masterSchema';
import { setUpDatabases } from '../../store/schema/setUp';
import { insertBarcode } from '../../store/stock/barcodes';
import type { CardRecord } from '../../store/stock/cardRecord';
import { addStockCard } from '../../store/stock/cards';
import { barkoddan_stok_getir } from '../../store/stock/stockSearch';
import { sinceKey } from './checkpoint';
import { downloadCurrencies } from './currencies';
import {
  downloadData,
  downloadState,
  isFirstDownloadDue,
  lacksFirstData,
  onDownloadState,
} from './download';

/**
 * Vitest moves `vi.mock` calls above the imports, so what their factories use has to be hoisted as
 * well.
 */
const said = vi.hoisted(() => ({ failures: [] as string[], kicked: 0 }));
const downloadFiles = vi.hoisted(() => vi.fn(async () => {}));
vi.mock('../../platform/files', () => ({ downloadFiles }));
vi.mock('../../platform/secrets', () => ({
  writeSecret: async () => {},
  readSecret: async () => undefined,
}));
// Counts the sign-outs and leaves the user signed in, so a test can let the server refuse several
// times in a row.
vi.mock('../account/account', () => ({
  kickPelmorUser: async () => {
    said.kicked++;
  },
}));

/**
 * The tests rely on these sizes: 100 customers are expected by number, and 1500 items give more
 * prices than fit on one page.
 */
const wholesaler = createWholesaler({ items: 1500, customers: 100 });
let office: BackOffice;
let server: Server;
let host: string;

beforeAll(async () => {
  vi.stubGlobal('navigator', { onLine: true });
  office = createBackOffice({ wholesaler });
  server = createServer(office.handle);
  // On a busy machine the next request may come later than a connection stays open.
  server.keepAliveTimeout = 0;
  // Port 0 lets the system choose a free one, so the address can be read only once the server
  // listens.
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
  host = `127.0.0.1:${(server.address() as AddressInfo).port}`;
});
afterAll(() => server.close());

beforeEach(async () => {
  office.reset();
  said.failures = [];
  said.kicked = 0;
  layOver({
    kullanici_adi: 'demo',
    parola: DEMO_PASSWORD,
    yerel_sunucu_adresi: host,
    uzak_sunucu_adresi: host,
    entegrasyon_tipi: ENTEGRASYON_TIP.KX4,
    bekleyen_evrak_uyari: 0,
  });
  await openMemoryStore();
  // Has to follow the opening of the store, because stored values are rows in it. '1' says that
  // the first complete download is still to come; a complete download of all sets turns it into
  // '0'.
  setlocalstorage('firstProcess', '1');
});

/**
 * An empty list stands for all sets. A question to the user is answered with no, so a download
 * that would have to ask does not go on. Failure texts are collected only if there is one: a
 * sign-out ends a download without any.
 */
async function download(veri_tipleri: number[], storeTime: boolean, anew = false) {
  const confirm = async () => false;
  const result = await downloadData({ veri_tipleri, storeTime, anew, starter: 'user', confirm });
  if (result.failure) said.failures.push(result.failure);
  return result.complete;
}

/**
 * `count(*)` yields a row for an empty table too, so that gives 0 and not undefined.
 */
const count = async (table: string) =>
  (await db.row<{ n: number }>(`SELECT count(*) AS n FROM ${table}`))?.n;
/**
 * Taken while the file is loaded, before a test deletes items or multiplies the prices.
 */
const PRICES = wholesaler.rows('STOK_SATIS_FIYAT_LISTELERI').length;

test('a first download brings everything, and the next one only what has changed', async () => {
  expect(await download([], true)).toBe(true);
  expect(said.failures).toEqual([]);
  expect(await count('STOK_SATIS_FIYAT_LISTELERI')).toBe(PRICES);
  // A page holds 5000 rows, so this makes sure that the prices take more than one and that paging
  // is tested at all.
  expect(PRICES).toBeGreaterThan(5000);
  expect(await count('CARI_HESAPLAR')).toBe(100);
  expect(userText('tam_adi')).not.toBe('');
  expect(await count('KODYONETIMI')).toBeGreaterThan(10);
  expect(downloadFiles).toHaveBeenCalledWith('Korvend/MEDIA', ['/icon.svg']);
  expect(getlocalstorage('firstProcess')).toBe('0');
  expect(getlocalstorage('son_veri_tarihi')).not.toMatch(/^1900/);

  const [gone, cheaper] = wholesaler.rows('STOKLAR').map((row) => String(row.stok_kodu));
  office.change({ change: 'delete-item', stok_kodu: gone as string });
  office.change({ change: 'price', stok_kodu: cheaper as string, fiyat: 1.25 });
  expect(await download([], true)).toBe(true);
  expect(await db.rows('SELECT 1 FROM STOKLAR WHERE stok_kodu = ?', [gone as string])).toEqual([]);
  // The prices of a deleted item have to go with it, though the server was only told to delete the
  // item.
  expect(
    await db.rows('SELECT 1 FROM STOK_SATIS_FIYAT_LISTELERI WHERE stok_kodu = ?', [gone as string]),
  ).toEqual([]);
  expect(
    await db.rows(
      'SELECT stok_kodu FROM STOK_SATIS_FIYAT_LISTELERI WHERE fiyat = 1.25 AND stok_kodu = ?',
      [cheaper as string],
    ),
  ).toHaveLength(1);
});

test('after a lost connection the next download goes on with the page that was missing', async () => {
  const prices = DB_TABLES.STOK_SATIS_FIYAT_LISTELERI;
  // Lets one page of the prices through and drops the connection at the next.
  office.misbehave([{ kind: 'drop', veri_tipi: prices, after: 1 }]);
  expect(await download([], true)).toBe(false);
  expect(said.failures).toHaveLength(1);
  expect(downloadState.running).toBe(false);
  // One page has arrived, and still the table is empty: the pages of a set that comes whole are
  // collected elsewhere until the last one is there.
  expect(await count('STOK_SATIS_FIYAT_LISTELERI')).toBe(0);
  expect(getlocalstorage('firstProcess')).toBe('1');

  // A download of single sets in between harms nothing.
  expect(await download([DB_TABLES.SATIS_SARTLARI], false)).toBe(true);
  expect(getlocalstorage('firstProcess')).toBe('1');

  // What is gone meanwhile moves rows up into the page that has come already.
  const [item] = wholesaler.rows('STOKLAR');
  office.change({ change: 'delete-item', stok_kodu: String(item?.stok_kodu) });
  // Counted after the deletion, because the resumed set must match what the server holds now. The
  // marker was left at page 1, and `resume` goes back to max(0, 1 - 1) = 0, so the rows that have
  // moved up from page 1 into page 0 are not lost.
  const left = wholesaler.rows('STOK_SATIS_FIYAT_LISTELERI').length;
  expect(left).toBeLessThan(PRICES);

  // It comes first but for the cards that it names, and those before it follow.
  office.misbehave([{ kind: 'drop', veri_tipi: DB_TABLES.BARKOD_TANIMLARI }]);
  expect(await download([], true)).toBe(false);
  // The prices are complete although this download failed as well, since it broke off only at a
  // set that came after them.
  expect(await count('STOK_SATIS_FIYAT_LISTELERI')).toBe(left);
  expect(await download([], true)).toBe(true);
  // The value from `NO_RESUME`: after a complete round there is no place left to go on from.
  expect(getlocalstorage('veri_indir_hata_indx')).toBe('-1');
});

const PRICE_SET = DB_TABLES.STOK_SATIS_FIYAT_LISTELERI;
/**
 * Sorted, because the comparison with the wholesaler's rows depends on the order, and those are in
 * the order of their ids.
 */
const prices = () => db.rows('SELECT id, fiyat FROM STOK_SATIS_FIYAT_LISTELERI ORDER BY id');
/** One of them comes so that nobody can read it. */
const serverPrices = () =>
  wholesaler
    .rows('STOK_SATIS_FIYAT_LISTELERI')
    .map(({ id, fiyat }) => ({ id, fiyat: id === 1218 ? null : fiyat }));
/** Changes a price on the last page. */
function changePrice(fiyat: number): void {
  // With the change on the last page, the pages before it come as last time and are passed over at
  // first. The set is right only if they still end up in the table along with the last one.
  const stok_kodu = String(wholesaler.rows('STOK_SATIS_FIYAT_LISTELERI').at(-1)?.stok_kodu);
  office.change({ change: 'price', stok_kodu, fiyat });
}

test('a set that comes as last time is not written, unless its table was changed here', async () => {
  // Only the date is faked. Real timers have to go on, as the requests to the local server depend
  // on them.
  vi.useFakeTimers({ toFake: ['Date'] });
  onTestFinished(() => void vi.useRealTimers());
  await download([], true);
  const written = async (sets: number[], anew: boolean) => {
    // SQLite counts here the rows that were inserted, updated or deleted since the connection was
    // opened, so the difference between two readings is what one download has written.
    const changes = async () => Number((await db.row('SELECT total_changes() AS n'))?.n);
    // Moves the clock on by two seconds, so that the since-date of this download differs from the
    // one before.
    vi.advanceTimersByTime(2000);
    const before = await changes();
    expect(await download(sets, true, anew)).toBe(true);
    return (await changes()) - before;
  };
  // Not measured: rows from the second of the first download may come once more. The round after
  // it is the quiet one.
  await written([], false);
  const since = getlocalstorage(sinceKey(DB_TABLES.SATIS_SARTLARI));
  // The since-dates and markers are rows too.
  expect(await written([], false)).toBeLessThan(200);
  // The date moves on even though the rows were not written, or the same span would be asked for
  // again and again.
  expect(getlocalstorage(sinceKey(DB_TABLES.SATIS_SARTLARI))).not.toBe(since);

  // The first complete request for the set gives the next one something to be compared with, so
  // only the second is held to the limit.
  await written([PRICE_SET], true);
  expect(await written([PRICE_SET], true)).toBeLessThan(20);
  // Three changes on the device and one at the server. After the first three the server sends the
  // same pages as before, so equal replies alone must not keep the set from being stored.
  for (const change of [
    () => db.run('UPDATE STOK_SATIS_FIYAT_LISTELERI SET fiyat = 0 WHERE id = 1'),
    () => db.run('DELETE FROM STOK_SATIS_FIYAT_LISTELERI'),
    () => db.run('INSERT INTO STOK_SATIS_FIYAT_LISTELERI (id) VALUES (999999)'),
    () => changePrice(1.25),
  ]) {
    await change();
    await written([PRICE_SET], true);
    expect(await prices()).toEqual(serverPrices());
  }
});

/** Three times as many prices, on several pages. */
function triplePrices() {
  // The copies get ids of their own: row 5 comes again as 1000005 and 2000005. As there are more
  // than 5000 prices, three times as many are more than 15000 and need at least four pages, so a
  // drop after three pages still hits the set.
  const all = wholesaler.rows('STOK_SATIS_FIYAT_LISTELERI');
  const more = [1, 2].flatMap((n) => all.map((row) => ({ ...row, id: Number(row.id) + n * 1e6 })));
  wholesaler.replace('STOK_SATIS_FIYAT_LISTELERI', [...all, ...more]);
  onTestFinished(() => wholesaler.replace('STOK_SATIS_FIYAT_LISTELERI', all));
}

test('a set that is downloaded alone after it was interrupted is not resumed any more', async () => {
  triplePrices();
  office.misbehave([{ kind: 'drop', veri_tipi: PRICE_SET, after: 3 }]);
  expect(await download([], true)).toBe(false);
  // Gives the set a new since-date, which no longer equals the one noted with the marker. `resume`
  // compares the two and then begins at the first page.
  expect(await download([PRICE_SET], false)).toBe(true);
  // From the new date on the set is just a few changed rows on page 0. Resumed at page 3 - 1 = 2,
  // it would pass over this price.
  changePrice(7654.25);
  expect(await download([], true)).toBe(true);
  const changed = 'SELECT 1 FROM STOK_SATIS_FIYAT_LISTELERI WHERE fiyat = 7654.25';
  expect(await db.rows(changed)).not.toEqual([]);
});

test.each([
  ['a first price list', false],
  ['a round of new prices', true],
])('on a weak connection %s comes as soon while items change', async (_, hasOldOnes) => {
  triplePrices();
  if (hasOldOnes) {
    await download([], true);
    // A price that the downloads don't reach keeps the 1 and shows up in the final comparison.
    await db.run('UPDATE STOK_SATIS_FIYAT_LISTELERI SET fiyat = 1');
    // An old date, but not the start date: the set is asked for as changes, and since the server
    // has changed its prices later than that, they come on several pages as well.
    setlocalstorage(sinceKey(PRICE_SET), '2000-01-01');
  }
  const stok_kodu = String(wholesaler.rows('STOKLAR')[0]?.stok_kodu);
  const tries: boolean[] = [];
  // Two pages get through on each try, and a resumed set begins with a repeat of the last one:
  // pages 0 and 1, then 1 and 2, then 2 and 3. The third try therefore ends it.
  while (tries.length < 3) {
    office.misbehave([{ kind: 'drop', veri_tipi: PRICE_SET, after: 2 }]);
    tries.push(await download([], true));
    // Changes a card between the tries, so that items have to come as well. This must not send the
    // prices back to their first page.
    office.change({ change: 'row', table: 'STOKLAR', row: { stok_kodu, kisa_adi: 'YENI' } });
  }
  expect(tries).toEqual([false, false, true]);
  expect(await prices()).toEqual(serverPrices());
});

test('a new customer can be sold to, and a new item sold, though the rest breaks off again', async () => {
  await download([], true);
  const brokenOff = async () => {
    office.misbehave([{ kind: 'drop', veri_tipi: DB_TABLES.STOK_SON_MALIYET_FIYATLARI }]);
    expect(await download([], true)).toBe(false);
  };
  // Leaves the marker at the cost prices, where the next download is going to break off again.
  await brokenOff();
  office.change({ change: 'item', stok_kodu: 'S1', stok_adi: 'INCIR', fiyat: 3 });
  office.change({ change: 'newCustomer', cari_kodu: 'N1', cari_adi: 'AD' });
  const row = { cari_kodu: 'N1', adres_no: 1, adres: 'BIR' };
  office.change({ change: 'row', table: 'CARI_HESAP_ADRESLERI', row });
  await brokenOff();
  const sets = [
    "SELECT 1 FROM STOK_SATIS_FIYAT_LISTELERI WHERE stok_kodu = 'S1'",
    "SELECT 1 FROM CARI_HESAP_ADRESLERI WHERE cari_kodu = 'N1'",
  ];
  // Both rows belong to sets that name a card. They have to be here although the download that
  // brought them did not end well.
  for (const rows of sets) expect(await db.rows(rows)).toHaveLength(1);
});

test('a price list that is asked for anew comes once, though items have changed', async () => {
  await download([], true);
  // With this date the items have changes to bring, which come ahead of the prices because those
  // name them.
  setlocalstorage(sinceKey(DB_TABLES.STOKLAR), '2000-01-01');
  // The spy passes the calls on to the real `fetch` and just records them.
  const requests = vi.spyOn(globalThis, 'fetch');
  onTestFinished(() => requests.mockRestore());
  expect(await download([PRICE_SET], true, true)).toBe(true);
  const asked = requests.mock.calls.map(([, request]) => String(request?.body));
  // The comma belongs to the search, so that a number does not match a longer one that begins with
  // it. One request per page is expected: 5001 to 10000 prices make two.
  expect(asked.filter((it) => it.includes(`"veri_tipi":${PRICE_SET},`))).toHaveLength(
    Math.ceil(PRICES / 5000),
  );
});

test('a set that is resumed among unchanged pages and changes later on is stored whole', async () => {
  triplePrices();
  await download([], true);
  const all = wholesaler.rows('STOK_SATIS_FIYAT_LISTELERI');
  // Without its last row only the last page differs from the previous download. Those before it
  // come as last time and are not stored.
  wholesaler.replace('STOK_SATIS_FIYAT_LISTELERI', all.slice(0, -1));
  office.misbehave([{ kind: 'drop', veri_tipi: PRICE_SET, after: 3 }]);
  expect(await download([], true, true)).toBe(false);
  // Pages 0 to 2 are done, so the marker names 2 + 1 = 3. It also notes that they were passed
  // over.
  expect(getlocalstorage('veri_indir_hata_sayfa')).toBe('3');

  office.misbehave([]);
  // Resumed at page 2, the set turns out to differ on its last page. The pages that were passed
  // over before the break have to get into the table too, not just those read since.
  expect(await download([], true)).toBe(true);
  expect(await prices()).toEqual(serverPrices());
});

/** Takes from each table, and from what is collected for it, a column that this version has added to it. */
async function takeNewColumns() {
  const tables = await db.rows<{ name: string }>(
    `SELECT name FROM master.sqlite_schema WHERE type = 'table'`,
  );
  for (const { name } of tables) {
    // Tables that collect downloaded rows have the columns of the table they are meant for, which
    // is found by its name here.
    const table =
      name === 'incoming_full' ? 'STOK_SATIS_FIYAT_LISTELERI' : name.replace('next_', '');
    // SQLite refuses to drop a column that an index uses, so these are left out of the choice.
    const indexed = dbEntities.indexes.flatMap((it) => (it.table === table ? it.columns : []));
    const columns = Object.keys(masterTables[table as MasterTable] ?? {});
    // Takes the last column that can go. The first one is spared, and so is `id`; a table that is
    // not among `masterTables` has no candidates and stays as it is.
    const added = columns.slice(1).findLast((it) => it !== 'id' && !indexed.includes(it));
    if (added) await db.run(`ALTER TABLE master.${name} DROP COLUMN ${added}`);
  }
}

test.each([
  { what: 'a first download' },
  { what: 'a change of the accounting system', next: ENTEGRASYON_TIP.MIKROV15 },
])('$what that broke off before an update ends with the first try after it', async ({ next }) => {
  triplePrices();
  // As a build without these columns notes it.
  setlocalstorage('sema_master', 'earlier');
  // A complete download under the old system comes first, so the one that breaks off afterwards
  // collects data for the next system beside those in use.
  if (next) {
    await download([], true);
    office.change({ change: 'user', set: { entegrasyon_tipi: next } as never });
  }
  office.misbehave([{ kind: 'drop', veri_tipi: PRICE_SET, after: 3 }]);
  expect(await download([], true)).toBe(false);

  // Makes the store look as an earlier version left it; the setup that follows has to add the
  // columns again. The marker carries the mark of the schema it was written under, and `resume`
  // does not go on with a set if that differs from the present one.
  await takeNewColumns();
  await setUpDatabases();
  office.misbehave([]);
  expect(await download([], true)).toBe(true);
  // One try has to bring everything: all items, and the prices three times over.
  expect([await count('STOKLAR'), await count('STOK_SATIS_FIYAT_LISTELERI')]).toEqual([
    wholesaler.rows('STOKLAR').length,
    3 * PRICES,
  ]);
});

test('what an older version has read is asked for again', async () => {
  await download([], true);
  const since = () => getlocalstorage(sinceKey(DB_TABLES.STOKLAR));
  // A setup that finds nothing to change keeps the date.
  await setUpDatabases();
  expect(since()).not.toBe('');
  await db.run('PRAGMA master.user_version = 225');
  await setUpDatabases();
  // An emptied date makes `sinceOf` return the start date, so the set comes complete with the next
  // download.
  expect(since()).toBe('');
});

test('the user is told once of a value that can not be read', async () => {
  const again = () =>
    downloadData({ veri_tipleri: [DB_TABLES.DOVIZ], storeTime: false, starter: 'user' });
  // A row with a currency number that none of the currencies has. It was not downloaded, and is
  // reported all the same once the currencies arrive.
  await db.run(`INSERT INTO SATIS_SARTLARI (id, stok_kodu, doviz_kur_no) VALUES (1, 'A', 77)`);
  const { unread } = await again();
  expect(unread).toContain('DOVIZ GBP, carpan: -');
  expect(unread).toContain('SATIS SARTLARI A, doviz_kur_no: 77');
  // Both values are still unreadable, but the user has been told of them.
  expect((await again()).unread).toBe('');
});

test('a server that takes no notice of the page number is not asked for ever', async () => {
  for (const anew of [false, true]) {
    // The server sends its first page again when asked for later ones. The download has to notice
    // the repetition, and to count the set as complete.
    office.misbehave([{ kind: 'first-page', veri_tipi: PRICE_SET, times: 2 }]);
    expect(await download([PRICE_SET], false, anew)).toBe(true);
    // Exactly one page: the repeated rows have not been added a second time. In the second round
    // the same page is in the table already when it is asked for anew.
    expect(await count('STOK_SATIS_FIYAT_LISTELERI')).toBe(5000);
  }
});

test('a set that could not be stored is not left behind when the connection breaks later', async () => {
  // Imitates a full device for one table: each insert there fails, while the other sets can be
  // stored. A temporary trigger may watch a table of an attached database.
  await db.run(
    `CREATE TEMP TRIGGER full BEFORE INSERT ON master.DOVIZ
     BEGIN SELECT RAISE(ABORT, 'disk full'); END`,
  );
  office.misbehave([{ kind: 'fail', veri_tipi: DB_TABLES.ROTA_TANIMLARI }]);
  vi.spyOn(console, 'error').mockReturnValueOnce();
  expect(await download([], true)).toBe(false);
  await db.run('DROP TRIGGER full');
  // The currencies still have the start date, because they were not stored. `firstPlace` takes the
  // first set that is either marked or has to come whole, so the download begins no later than
  // with them, even if the marker names a later set.
  expect(await download([], true)).toBe(true);
  expect(await count('DOVIZ')).toBeGreaterThan(0);
});

test('a device without room for its first data says so, and asks for them again', async () => {
  setlocalstorage('firstProcess', 1);
  const pages = await db.row<{ page_count: number }>('PRAGMA master.page_count');
  // Limits the database to 20 pages more than it has now. SQLite then reports it as full in the
  // middle of the first download.
  await db.run(`PRAGMA master.max_page_count = ${Number(pages?.page_count) + 20}`);
  vi.spyOn(console, 'error').mockReturnValue();
  // Called without the helper, because the whole result is looked at here.
  const full = await downloadData({ veri_tipleri: [], storeTime: true, starter: 'user' });
  expect(full).toMatchObject({ complete: false, failure: expect.stringContaining('boş yer') });
  expect(lacksFirstData()).toBe(true);
  // The user works meanwhile, so the next figures are none of a new device.
  expect(isFirstDownloadDue()).toBe(false);
  await db.run('PRAGMA master.max_page_count = 1000000');
  expect(await download([], true)).toBe(true);
  expect(lacksFirstData()).toBe(false);
  expect(await count('STOKLAR')).toBe(wholesaler.rows('STOKLAR').length);
});

test('a device without room for the cards that come ahead of a set says so too', async () => {
  await download([], true);
  const cards = wholesaler.rows('STOKLAR');
  onTestFinished(() => wholesaler.replace('STOKLAR', cards));
  // 2500 characters for each of the 1500 cards, about 3.75 million together, which don't fit into
  // the space that is left.
  const kisa_adi = 'Uzun '.repeat(500);
  wholesaler.replace(
    'STOKLAR',
    cards.map((card) => ({ ...card, kisa_adi })),
  );
  // Sets the items back, so their long cards have to be fetched before the prices that were asked
  // for.
  setlocalstorage(sinceKey(DB_TABLES.STOKLAR), '2000-01-01');
  const pages = await db.row<{ page_count: number }>('PRAGMA master.page_count');
  // From here on the database must not grow by a single page.
  await db.run(`PRAGMA master.max_page_count = ${pages?.page_count}`);
  vi.spyOn(console, 'error').mockReturnValueOnce();
  const { failure } = await downloadData({
    veri_tipleri: [PRICE_SET],
    storeTime: false,
    starter: 'user',
  });
  // Only prices were requested, but the lack of space that the cards ran into has to reach the
  // user as well.
  expect(failure).toContain('boş yer');
});

test('a clock is judged by what the server has said, and by nothing that was left out', async () => {
  onTestFinished(() => void vi.useRealTimers());
  await download([], true);
  office.change({ change: 'forbidden', veri_tipleri: [DB_TABLES.kampanya] });
  // Without fake timers this changes the date alone. The clock now runs 40 days ahead.
  vi.setSystemTime(Date.now() + 40 * 86_400_000);
  expect(await download([DB_TABLES.kampanya], true)).toBe(true);
  // `noteReply` passes on a server time only if the reply has one, so a set that was refused must
  // not count as a statement about the clock.
  expect(contradictedTime()).toBeUndefined();
});

test('after an interrupted download the next one also brings what has changed before the break', async () => {
  await download([], true);
  office.misbehave([{ kind: 'drop', veri_tipi: PRICE_SET }]);
  expect(await download([], true)).toBe(false);
  // Changes what had come before the break. The next download begins at the prices and still has
  // to come round to this.
  office.change({ change: 'user', set: { yetki_satis: 0 } as never });
  expect(await download([], true)).toBe(true);
  expect(userText('yetki_satis')).toBe('0');
});

test('what a download from the beginning did not reach comes from the beginning with the next', async () => {
  await download([], true);
  // Marks the prices here. The server has not changed its own since, so a request for changes
  // alone would leave these as they are.
  await db.run('UPDATE STOK_SATIS_FIYAT_LISTELERI SET fiyat = 1');
  office.misbehave([{ kind: 'drop', veri_tipi: PRICE_SET }]);
  // A download of chosen sets leaves no marker. That the prices are still wanted complete has to
  // be kept in their since-date, which stands at the start date until they arrive.
  expect(await download([DB_TABLES.STOKLAR, PRICE_SET], true, true)).toBe(false);
  expect(await download([], true)).toBe(true);
  expect(await prices()).toEqual(serverPrices());
});

test.each([
  ['right away', undefined],
  ['after the connection has broken before the balances', DB_TABLES.CARI_HESAP_TEMINATLARI],
])('customers whose set failed get balances and limits with their rows: %s', async (_, broken) => {
  const figures = () => db.rows('SELECT cari_kodu, bakiye, risklimiti FROM CARI_HESAPLAR');
  // As from a server that sends them with their own set alone.
  await db.run(
    `CREATE TEMP TRIGGER bare AFTER INSERT ON master.CARI_HESAPLAR
     BEGIN UPDATE CARI_HESAPLAR SET bakiye = 0, risklimiti = 0 WHERE id = NEW.id; END`,
  );
  await download([], true);
  const before = await figures();
  // Makes sure that there are limits to lose; with zeros throughout, the comparison at the end
  // would prove nothing.
  expect(before.some(({ risklimiti }) => Number(risklimiti) > 0)).toBe(true);

  await db.run('DELETE FROM CARI_HESAPLAR');
  // Without a since-date the customers have to come complete, and the trigger below then keeps
  // them from being stored.
  setlocalstorage(sinceKey(DB_TABLES.CARI_HESAPLAR), '');
  await db.run(
    `CREATE TEMP TRIGGER full BEFORE INSERT ON master.CARI_HESAPLAR
     BEGIN SELECT RAISE(ABORT, 'disk full'); END`,
  );
  if (broken) office.misbehave([{ kind: 'drop', veri_tipi: broken }]);
  vi.spyOn(console, 'error').mockReturnValueOnce();
  expect(await download([], true)).toBe(false);
  await db.run('DROP TRIGGER full');
  // The customers' date is still 1900-01-01, which is earlier than the server's time, so
  // `sinceAfter` notes that date for their figures too. Otherwise the figures would count as
  // known, and the customers would come back without them.
  expect(await download([], true)).toBe(true);
  expect(await figures()).toEqual(before);
});

test('after a sign-in a customer owes what the server says and what waits here has moved', async () => {
  const { cari_kodu, bakiye } = wholesaler.rows('CARI_HESAPLAR')[0] ?? {};
  // Two documents are still to be sent, with -10 and 2.5. The third, with 99, has another state
  // and must not be counted.
  await db.run(
    `INSERT INTO doc2 (evrakTipi, evrakCariKodu, evrakAktarimDurum, cariHareket, evrakDetay)
     VALUES ('TAHSİLAT', ?1, 0, -10, '{}'), ('SATIŞ', ?1, 0, 2.5, '{}'), ('SATIŞ', ?1, 2, 99, '{}')`,
    [String(cari_kodu)],
  );
  await download([], true);
  const owed = 'SELECT bakiye FROM CARI_HESAPLAR WHERE cari_kodu = ?';
  // -10 + 2.5 = -7.5 on top of the server's balance. Rounding to two places removes what binary
  // fractions leave over.
  expect(await db.row(owed, [String(cari_kodu)])).toEqual({
    bakiye: Number((Number(bakiye) - 7.5).toFixed(2)),
  });
});

test('replies without rows leave a filled table as it is, until one tells that it is empty', async () => {
  await download([], true);
  const counts = () => Promise.all(['STOKLAR', 'SATIS_SARTLARI'].map(count));
  const before = await counts();
  const sets = [DB_TABLES.STOKLAR, DB_TABLES.SATIS_SARTLARI];
  // Replies that report success but bring no rows, two for each set. They could be mistaken for an
  // empty table.
  office.misbehave(sets.map((veri_tipi) => ({ kind: 'status', status: 1, veri_tipi, times: 2 })));
  // Two rounds, one for each of the prepared replies. Whether these downloads count as complete is
  // left open here.
  for (const _ of sets) await download(sets, true);
  expect(await counts()).toEqual(before);

  const terms = wholesaler.rows('SATIS_SARTLARI');
  wholesaler.replace('SATIS_SARTLARI', []);
  onTestFinished(() => wholesaler.replace('SATIS_SARTLARI', terms));
  // Now the reply says that the table is empty, and the terms go, while the items stay.
  expect(await download(sets, true)).toBe(true);
  expect(await counts()).toEqual([before[0], 0]);
});

test('a company that changes its accounting system gets its customers with the new ids', async () => {
  // The join drops customers whose currency id is unknown, so a mix of the old and the new
  // system's ids would show as fewer currencies.
  const currencies = () =>
    db.rows(`SELECT DISTINCT c.doviz_id FROM CARI_HESAPLAR c JOIN DOVIZ d ON d.id = c.doviz_id`);
  await download([], true);
  const before = await currencies();
  const set = { entegrasyon_tipi: ENTEGRASYON_TIP.MIKROV15 };
  office.change({ change: 'user', set: set as never });
  expect(await download([], true)).toBe(true);
  const after = await currencies();
  expect(after).toHaveLength(before.length);
  expect(after).not.toEqual(before);
});

test('a set that cannot be stored keeps its rows and its date, and the others follow', async () => {
  await download([], true);
  const rows = await count('SATIS_SARTLARI');
  // New rows replace the old ones, so a refused deletion is enough to make the storing fail.
  await db.run(
    `CREATE TEMP TRIGGER full BEFORE DELETE ON master.SATIS_SARTLARI
     BEGIN SELECT RAISE(ABORT, 'disk full'); END`,
  );
  // A set that comes as last time is not written. This change makes sure that it is, and that the
  // trigger fires.
  await db.run('UPDATE SATIS_SARTLARI SET fiyat = 1');
  // A value that no download writes, so it is plain afterwards whether the date was touched.
  setlocalstorage(sinceKey(DB_TABLES.SATIS_SARTLARI), 'before');
  const sets = [DB_TABLES.SATIS_SARTLARI, DB_TABLES.terazi_barkod];
  vi.spyOn(console, 'error').mockReturnValueOnce();
  expect(await download(sets, true)).toBe(false);
  expect(said.failures[0]).toContain('SATIS SARTLARI');
  expect(said.failures[0]).not.toContain('TERAZI');
  expect(await count('SATIS_SARTLARI')).toBe(rows);
  expect(getlocalstorage(sinceKey(DB_TABLES.SATIS_SARTLARI))).toBe('before');
});

test('what was made here and not sent survives, what the server has by now goes', async () => {
  await download([], true);
  // Rows made on the device have negative ids. An address tells by `dl_pending` whether it was
  // sent; a customer is still waiting if the list in `doc` names him. In each table one row has to
  // stay and the other to go.
  await db.batch([
    {
      sql: `INSERT INTO CARI_HESAP_ADRESLERI (id, cari_kodu, dl_pending)
            VALUES (-1, 'new', 0), (-2, 'sent', 1)`,
    },
    {
      sql: `INSERT INTO CARI_HESAPLAR (id, cari_kodu) VALUES (-1, 'waiting'), (-2, 'sent')`,
    },
    {
      sql: 'INSERT INTO doc (_id, _value) VALUES (?, ?)',
      args: ['yeni_cari_karti', JSON.stringify([{ cari_kodu: 'waiting' }])],
    },
  ]);
  const made = async () => [
    ...(await db.rows('SELECT cari_kodu FROM CARI_HESAP_ADRESLERI WHERE id < 0')),
    ...(await db.rows('SELECT cari_kodu FROM CARI_HESAPLAR WHERE id < 0')),
  ];
  const sets = [DB_TABLES.CARI_HESAPLAR, DB_TABLES.CARI_HESAP_ADRESLERI];
  for (const anew of [false, true]) {
    expect(await download(sets, true, anew)).toBe(true);
    expect(await made()).toEqual([{ cari_kodu: 'new' }, { cari_kodu: 'waiting' }]);
    // 100 customers from the server and the one who is still waiting. The second round, which
    // replaces the table, must come to the same.
    expect(await count('CARI_HESAPLAR')).toBe(101);
  }
});

test("today's visits, confirmed transfers and what unsent invoices have moved stay", async () => {
  await download([], true);
  const [visit, other] = await db.rows<{ id: number }>('SELECT id FROM ROTA_TANIMLARI LIMIT 2');
  const [transfer] = await db.rows<{ id: number }>('SELECT id FROM NAKLIYE_STOKLAR LIMIT 1');
  // Picks a customer whose limit is at most 8000 above his balance. The unsent invoice of 9000
  // below then puts him at least 1000 over it.
  const [debtor] = await db.rows<{ cari_kodu: string; bakiye: number }>(
    'SELECT cari_kodu, bakiye FROM CARI_HESAPLAR WHERE risklimiti BETWEEN 1 AND bakiye + 8000',
  );
  const { cari_kodu = '', bakiye = 0 } = debtor ?? {};
  // Dates one visit today and the other three days back. Only today's has to outlive the download.
  const stamp = 'UPDATE ROTA_TANIMLARI SET last_update = date(?, ?) WHERE id = ?';
  await db.run(stamp, ['now', 'localtime', visit?.id ?? 0]);
  await db.run(stamp, ['now', '-3 days', other?.id ?? 0]);
  await db.run('UPDATE NAKLIYE_STOKLAR SET nakliye_durumu = 1 WHERE id = ?', [transfer?.id ?? 0]);
  await db.run(
    `INSERT INTO doc2 (evrakTipi, evrakCariKodu, evrakAktarimDurum, cariHareket) VALUES ('SATIŞ', ?, 0, 9000)`,
    [cari_kodu],
  );
  // Far too high on purpose: the amount has to be worked out again from the new balance and the
  // limit.
  const suspended = { cari_kodu, acikta_kalan_meblag: 90_000 };
  setlocalstorage('askida_fatura', JSON.stringify(suspended));
  expect(await download([12, 19, 20, 25], true, true)).toBe(true);
  expect(await db.rows('SELECT id FROM ROTA_TANIMLARI WHERE last_update IS NOT NULL')).toEqual([
    visit,
  ]);
  expect(await db.rows('SELECT id FROM NAKLIYE_STOKLAR WHERE nakliye_durumu = 1')).toEqual([
    transfer,
  ]);
  const owed = 'SELECT bakiye, risklimiti FROM CARI_HESAPLAR WHERE cari_kodu = ?';
  const { risklimiti = 0, ...now } =
    (await db.row<{ bakiye: number; risklimiti: number }>(owed, [cari_kodu])) ?? {};
  expect(now).toEqual({ bakiye: bakiye + 9000 });
  const left = JSON.parse(getlocalstorage('askida_fatura') || '{}');
  expect(left.acikta_kalan_meblag).toBeCloseTo(bakiye + 9000 - risklimiti);

  // He pays the office, and with that the invoice that is suspended here.
  const row = { cari_kodu, bakiye: -9000 };
  // The server now says -9000, and with the unsent 9000 he owes 0. That is within his limit of at
  // least 1, so the suspended invoice is released.
  office.change({ change: 'row', table: 'CARI_HESAPLAR', row });
  expect(await download([19], true)).toBe(true);
  expect(getlocalstorage('askida_fatura')).toBe('');
});

test.each([
  ['', '0'],
  [' after a new sign-in', '1'],
])('a user who is sent other customers from now on gets everything anew%s', async (_, isFirst) => {
  await download([], true);
  // The server doesn't know this row. It disappears only if the whole table is replaced, and not
  // by changes alone.
  await db.run(`INSERT INTO CARI_HESAPLAR (id, cari_kodu) VALUES (999999, 'no longer mine')`);
  office.change({ change: 'forbidden', veri_tipleri: [DB_TABLES.kampanya] });
  office.change({ change: 'user', set: { cari_filtresi: 'P01' } as never });
  setlocalstorage('firstProcess', isFirst);
  // Only the user's own set is requested. The changed filter in it has to bring the others along,
  // even with one of them forbidden.
  expect(await download([DB_TABLES.KULLANICI_YETKILERI], false)).toBe(true);
  expect(await count('CARI_HESAPLAR')).toBe(100);
  // A set that has nothing to do with customers, as proof that really everything came.
  expect(await count('SIRKET_FILES')).toBe(1);
});

test('under one integration the twins are filled, and deletions reach them', async () => {
  office.change({
    change: 'user',
    set: { entegrasyon_tipi: ENTEGRASYON_TIP.MIKROV16 } as never,
  });
  expect(await download([], true)).toBe(true);
  // With this integration the rows go to the tables ending in `_Guid`, and the plain ones stay
  // empty.
  expect(await count('STOKLAR')).toBe(0);
  const items = await count('STOKLAR_Guid');
  expect(items).toBeGreaterThan(1400);
  const stok_kodu = String(wholesaler.rows('STOKLAR')[5]?.stok_kodu);
  office.change({ change: 'delete-item', stok_kodu });
  expect(await download([21], false)).toBe(true);
  expect(await count('STOKLAR_Guid')).toBe((items ?? 0) - 1);
  const left = 'SELECT 1 FROM BARKOD_TANIMLARI_Guid WHERE stok_kodu = ?';
  expect(await db.rows(left, [stok_kodu])).toEqual([]);
});

test('another accounting system takes over at once, when all its data are there', async () => {
  await download([], true);
  // The unit is remembered by its name, since its id is going to change with the accounting
  // system.
  const unit = wholesaler.rows('STOK_BIRIMLERI')[0]?.birim_adi as string;
  const known = String(wholesaler.rows('STOKLAR')[0]?.stok_kodu);
  const barcode = { barkod: 'B-YENI', stok_kodu: known, birim_adi: unit, katsayi: 1, tip: 0 };
  await loadCachedData();
  expect(await db.transaction((tx) => insertBarcode(tx, barcode))).toBeUndefined();
  const card = {
    stok_kodu: 'YENI',
    stok_adi: 'Yeni',
    birim1_adi: unit,
    perakende_kdv: '3',
    toptan_kdv: '3',
  };
  expect(await addStockCard(card as CardRecord)).toBeUndefined();
  // Three signs of which system is in use: a barcode made here finds its item, customers have
  // currencies that the cache knows, and the user has this type. If old and new data were mixed,
  // fewer than 100 customers would be counted.
  const found = async () => {
    const barkod = await barkoddan_stok_getir({ barkod: 'B-YENI' });
    const customer = await db.row<{ n: number }>(
      `SELECT count(*) AS n FROM CARI_HESAPLAR WHERE doviz_id IN
         (SELECT value ->> 'id' FROM json_each(?))`,
      [JSON.stringify(cachedData.DOVIZ)],
    );
    return [barkod?.stok?.stok_kodu, customer?.n, glbPelmorUser.entegrasyon_tipi];
  };
  const before = await found();
  expect(before).toEqual([known, 100, ENTEGRASYON_TIP.KX4]);
  const dollar = cachedData.DOVIZ.find(({ sembol }) => sembol === 'USD');
  // The sale refers to its currency in two ways: by id in the head and in the payment, by `kur_no`
  // in the line. Only the ids have to be translated when the system changes.
  const sale = {
    doviz_id: dollar?.id,
    depoid: '4',
    stok_listesi: [
      {
        ...{ stok_kodu: known, miktar: 1, birim_katsayi: 1 },
        ...{ vergi_id: 3, doviz_cinsi: dollar?.kur_no },
      },
    ],
    islem_listesi: [{ meblag: 1, doviz_cinsi: String(dollar?.id) }],
  };
  await saveDocument(storedAs.SATIS, sale);

  const rate = vergi_bilgileri[3];
  // In the new system the old rate of tax 3 belongs to tax 7, while 3 has become 99. Whatever
  // refers to 3 here has to refer to 7 afterwards; keeping the number would change the rate.
  const vergi_bilgileri_next = JSON.stringify([
    { id: 3, kdv_oran: 99 },
    { id: 7, kdv_oran: rate },
  ]);
  const next = {
    entegrasyon_tipi: ENTEGRASYON_TIP.MIKROV16,
    vergi_bilgileri: vergi_bilgileri_next,
  };
  office.change({ change: 'user', set: next as never });
  office.misbehave([{ kind: 'drop', veri_tipi: DB_TABLES.DOVIZ, times: 2 }]);
  // Also single sets and the rates don't get among the old data.
  expect(await download([DB_TABLES.CARI_HESAPLAR], false)).toBe(false);
  // Until the new data are complete, the user goes on working with the old ones as if nothing had
  // happened.
  expect(await found()).toEqual(before);
  expect(await download([], true)).toBe(false);
  await downloadCurrencies();
  expect(await found()).toEqual(before);

  const requests = vi.spyOn(globalThis, 'fetch');
  expect(await download([], true)).toBe(true);
  expect(await found()).toEqual([known, 100, ENTEGRASYON_TIP.MIKROV16]);
  expect(await count('STOKLAR')).toBe(0);
  // What had come before the connection was lost isn't asked for again.
  const asked = requests.mock.calls.map(([, request]) => String(request?.body));
  expect(asked.filter((it) => it.includes(`"veri_tipi":${DB_TABLES.STOKLAR},`))).toEqual([]);
  // The barcode that waits to be sent must name the unit by its new id. The join finds it only
  // then.
  const ids = await db.rows(
    `SELECT 1 FROM doc, json_each(_value) q JOIN STOK_BIRIMLERI_Guid u ON u.id = q.value ->> 'bar_birim_pntr'
     WHERE birim_adi = ?`,
    [unit],
  );
  expect(ids).toHaveLength(1);
  const vat = `SELECT s.perakende_kdv AS here, q.value ->> 'perakende_kdv' AS sent
    FROM STOKLAR_Guid s, doc, json_each(_value) q
    WHERE s.stok_kodu = 'YENI' AND q.value ->> 'stok_kodu' = 'YENI'`;
  // The card in the table and its copy that is still to be sent have both moved from tax 3 to tax
  // 7.
  expect(await db.rows(vat)).toEqual([{ here: 7, sent: '7' }]);
  const { id } = cachedData.DOVIZ.find(({ kur_no }) => kur_no === dollar?.kur_no) ?? {};
  expect(id).not.toBe(dollar?.id);
  const waits = await db.row<{ evrakDetay: string }>('SELECT evrakDetay FROM doc2');
  expect(JSON.parse(waits?.evrakDetay ?? '')).toMatchObject({
    doviz_id: id,
    stok_listesi: [{ vergi_id: 7, doviz_cinsi: dollar?.kur_no }],
    islem_listesi: [{ meblag: 1, doviz_cinsi: id }],
  });
  vi.restoreAllMocks();
  // An ordinary download has to work on the tables of the new system as well.
  expect(await download([], true)).toBe(true);
});

test('downloaded figures keep what the documents on the device have done', async () => {
  vi.useFakeTimers({ toFake: ['Date'] });
  onTestFinished(() => void vi.useRealTimers());
  await download([], true);
  const cari_kodu = String(wholesaler.rows('CARI_HESAPLAR')[0]?.cari_kodu);
  const [{ stokkodu = '', depo_kodu = '' } = {}, other] = wholesaler.rows('stok_miktar');
  const figures = () =>
    db.row(
      `SELECT bakiye, miktar FROM CARI_HESAPLAR, stok_miktar
       WHERE cari_kodu = ? AND stokkodu = ? AND depo_kodu = ?`,
      [cari_kodu, String(stokkodu), String(depo_kodu)],
    );
  const office_says = (miktar: number) =>
    office.change({ change: 'row', table: 'stok_miktar', row: { stokkodu, depo_kodu, miktar } });
  const SETS = [DB_TABLES.stok_miktar, DB_TABLES.CARI_HESAP_TEMINATLARI];
  const later = (anew = false) => {
    // What has changed in the second of a download comes with the next one too.
    vi.advanceTimersByTime(2000);
    return download(SETS, true, anew);
  };
  const sell = (cari: string, miktar: number) => {
    // Each piece moves the balance by 1, as `cariHareket` gets the quantity. The second line sells
    // 0 of another item, which must not be held back for it.
    const line = { stok_kodu: stokkodu, miktar, birim_katsayi: 1 };
    const nothing = { ...line, stok_kodu: other?.stokkodu, miktar: 0 };
    const evrak = { normal_iade: 0, depoid: depo_kodu, stok_listesi: [line, nothing] };
    // The stock is lowered at once and the document is left waiting, as after a sale on the
    // device.
    return db.batch([
      {
        sql: 'UPDATE stok_miktar SET miktar = miktar - ? WHERE stokkodu = ?',
        args: [miktar, String(stokkodu)],
      },
      {
        sql: `INSERT INTO doc2 (evrakTipi, evrakCariKodu, evrakAktarimDurum, cariHareket, evrakDetay)
              VALUES ('SATIŞ', ?, 0, ?, ?)`,
        args: [cari, miktar, JSON.stringify(evrak)],
      },
    ]);
  };
  office.change({ change: 'row', table: 'CARI_HESAPLAR', row: { cari_kodu, bakiye: 77 } });
  office_says(7);
  await later();

  // Of 7 in the vehicle 5 are sold: the server doesn't know yet, and 1 more was found there.
  await sell(cari_kodu, 5);
  office_says(8);
  office.change({ change: 'row', table: 'CARI_HESAPLAR', row: { cari_kodu, bakiye: 88 } });
  // 88 + 5 = 93 owed and 8 - 5 = 3 in stock. Repeated downloads must not apply the waiting sale a
  // second time.
  for (const anew of [false, true, false]) {
    await later(anew);
    expect(await figures()).toEqual({ bakiye: 93, miktar: 3 });
  }

  // No answer comes to its upload. Whether the server's figure has it already, nobody can say.
  office.misbehave([{ kind: 'drop', method: 'pelmor_veri_gonder_v2', times: 99 }]);
  await db.run('UPDATE doc2 SET evrakAktarimDurum = 1');
  const row = { ...other, depo_kodu, miktar: 50 };
  office.change({ change: 'row', table: 'stok_miktar', row });
  // The sale of 5 may or may not be in the server's figure. 3 is what 8 leaves with the sale
  // booked, and is taken as it is; 58 is lowered to 53; 2 is taken as it is again.
  for (const [theirs, miktar] of [
    [3, 3],
    // Meanwhile others load the vehicle, and take from it.
    [58, 53],
    [2, 2],
  ] as const) {
    office_says(theirs);
    for (const anew of [false, true]) {
      await later(anew);
      expect(await figures()).toEqual({ bakiye: 93, miktar });
    }
  }

  expect(
    await db.row('SELECT miktar FROM stok_miktar WHERE stokkodu = ? AND depo_kodu = ?', [
      String(other?.stokkodu),
      String(depo_kodu),
    ]),
    'a line of 0 holds nothing back',
  ).toEqual({ miktar: 50 });

  // The server has booked it, and still says nothing of it.
  office.change({ change: 'row', table: 'CARI_HESAPLAR', row: { cari_kodu, bakiye: 93 } });
  for (const anew of [false, true]) {
    await later(anew);
    expect(await figures()).toEqual({ bakiye: 93, miktar: 2 });
  }

  // Once it has been accepted, all that was passed over comes again.
  await db.run('DELETE FROM doc2');
  // With nothing unsent, `clearDoubt` sets the since-date back to where the doubtful figures
  // began, so that they are requested again.
  await later();
  expect(await figures()).toEqual({ bakiye: 93, miktar: 2 });

  // One that is accepted between the server's answer and its storing is in neither.
  await sell(cari_kodu, 1);
  office_says(9);
  const sold = await db.row<{ id: number }>('SELECT id FROM doc2');
  // Ends the subscription at the first hit, so the sale is accepted just once, however often
  // progress is published.
  const once = new AbortController();
  const accept = ({ text }: { text: string }) => {
    // Waits for the progress text of the storing step: by then the answer with 9 has been read,
    // but is not in the table yet.
    if (!text.includes('kaydediliyor')) return;
    once.abort();
    vi.advanceTimersByTime(1000);
    office_says(8);
    void evrak_aktarim_isaretle([Number(sold?.id)], true);
  };
  onDownloadState.subscribe(accept, once.signal);
  await later();
  // Stored as read, the answer would give 9, for the sale no longer waits here. `begin` notes how
  // much had been accepted when the set was asked for, which lets such a case be recognised.
  expect(await figures()).toMatchObject({ miktar: 8 });
});

test('a user whom the server no longer takes is signed out', async () => {
  // It may refuse the first question, or any page that follows.
  for (const veri_tipi of [-2, DB_TABLES.DOVIZ]) {
    office.misbehave([{ kind: 'status', status: 0, veri_tipi }]);
    expect(await download([DB_TABLES.DOVIZ], false)).toBe(false);
  }
  // Two refusals, two sign-outs, and no failure text, because the sign-out takes its place.
  expect(said).toEqual({ failures: [], kicked: 2 });
});

test.each([DB_TABLES.DOVIZ, DB_TABLES.KULLANICI_YETKILERI])(
  'a download that a sign-out overtakes notes nothing for the next user: %s',
  async (veri_tipi) => {
    office.misbehave([{ kind: 'slow', ms: 100, veri_tipi }]);
    const running = download([veri_tipi], true);
    // Half of the server's delay: the request is on its way, and the user is gone before the reply
    // arrives.
    await new Promise((resolve) => setTimeout(resolve, 50));
    layOver({ kullanici_adi: '' });
    expect(await running).toBe(false);
    // `checkUser` stops the download before anything is written, so the next user doesn't inherit
    // a since-date.
    expect(getlocalstorage(sinceKey(veri_tipi))).toBe('');
    // A late reply with the user's data must not sign him in again either.
    expect(userText('kullanici_adi')).toBe('');
  },
);

test('waiting documents hold a download back as the user is set up', async () => {
  // Documents are waiting at the server, though none of this user's own.
  office.change({ change: 'waiting', kullanici: false, herhangi: true });
  for (const [policy, starts] of [
    [1, true],
    [3, false],
    [4, false],
  ] as const) {
    glbPelmorUser.bekleyen_evrak_uyari = policy;
    expect(await download([DB_TABLES.DOVIZ], false)).toBe(starts);
  }
  // Both 3 and 4 hold the download back, but just one leaves a text: 3 refuses with a message,
  // while 4 asks, and the helper's answer is no.
  expect(said.failures).toHaveLength(1);
});

test('a second download does not start while one runs', async () => {
  // Not awaited, so that it is still running when the second one is tried.
  const first = download([DB_TABLES.DOVIZ], false);
  expect(await download([DB_TABLES.DOVIZ], false)).toBe(false);
  expect(await first).toBe(true);
});

test('progress is published while the user waits: not during a question, nor for a periodic download', async () => {
  await download([], true);
  const shown: boolean[] = [];
  // Records changes only. As nothing is shown at first, a run without progress leaves the list
  // empty.
  const note = () => {
    const isShown = downloadState.progress !== undefined;
    if (isShown !== (shown.at(-1) ?? false)) shown.push(isShown);
  };
  onDownloadState.subscribe(note);
  onTestFinished(() => onDownloadState.unsubscribe(note));
  const request = { veri_tipleri: [DB_TABLES.DOVIZ], storeTime: false };
  await downloadData({ ...request, starter: 'periodic' });
  expect(shown).toEqual([]);

  office.change({ change: 'waiting', kullanici: false, herhangi: true });
  glbPelmorUser.bekleyen_evrak_uyari = 4;
  const { complete } = await downloadData({
    ...request,
    starter: 'user',
    confirm: async () => true,
  });
  expect(complete).toBe(true);
  // Shown while the server is asked, hidden for the question, shown again during the download and
  // hidden at its end.
  expect(shown).toEqual([true, false, true, false]);
});
