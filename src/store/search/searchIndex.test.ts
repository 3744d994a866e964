/*
 * Checks that an item search finds the right cards however the rows arrived, and whether it went
 * through the trigram index or read the table. Pages are fed in through the `readPage` and
 * `storePage` jobs, and `apples` then turns a search into one string: the route taken and the
 * codes in listed order. A download staged as 'incoming' leaves no index until
 * `rebuildSearchIndex` has run, while one without a stage keeps the index, so the order of these
 * calls decides which route is expected.
 */
import { beforeEach, expect, test } from 'vitest';
import { ENTEGRASYON_TIP } from '../../domain/enums';
import { glbPelmorUser } from '../../domain/user';
import { db } from '../databases';
import { DB_TABLES } from '../import/dataSets';
import type { PageJob } from '../import/import';
import { wipePelmorData } from '../import/wipe';
import { openMemoryStore } from '../memoryStore';
import { setUpDatabases } from '../schema/setUp';
import { stoklari_listele } from '../stock/stockSearch';
import { rebuildSearchIndex, reindex } from './searchIndex';

beforeEach(async () => {
  await openMemoryStore();
  glbPelmorUser.entegrasyon_tipi = ENTEGRASYON_TIP.KX4;
});

const DELETED_ROWS = 21;
const DELETED_ITEM = 13;

async function download(veri_tipi: number, data: unknown[], stage?: PageJob['stage']) {
  // The reply is JSON inside JSON: `d` holds the inner document as a string, so it is encoded
  // twice.
  const d = JSON.stringify({ status: 1, serverTime: '', data });
  const reply = new TextEncoder().encode(JSON.stringify({ d }));
  const { id } = await db.job('readPage', { reply: reply.buffer, veri_tipi });
  const table = veri_tipi === DELETED_ROWS ? '' : 'STOKLAR';
  const job = { id, veri_tipi, table, page: 0, last: true, twins: false };
  await db.job('storePage', { ...job, ...(stage && { stage }), statements: [] });
}

const currency = () => db.run('INSERT OR IGNORE INTO DOVIZ (id, kur_no, carpan) VALUES (1, 1, 1)');
const item = (id: number, stok_kodu: string, stok_adi: string) => ({
  id,
  stok_kodu,
  stok_adi,
  doviz_kur_no: 1,
});

/** Whoever reads the table also finds an item that nobody has told the index of. */
async function apples(): Promise<string> {
  // This row is added without `reindex`, so an index has neither its trigrams nor a note of it.
  // Only a query that folds the names itself can return '?'.
  await db.run(
    `INSERT INTO STOKLAR (id, stok_kodu, stok_adi, doviz_kur_no) VALUES (0, '?', 'elma', 1)`,
  );
  const rows = await stoklari_listele({ arama_text: 'elma', arama_filtre_tipi: 1 });
  // Left in place, the row would get into the next index built, and an answer from that index
  // would then read as 'table'.
  await db.run('DELETE FROM STOKLAR WHERE id = 0');
  const codes = rows.map((row) => row.stok_kodu);
  return `${codes.includes('?') ? 'table' : 'index'}: ${codes.filter((it) => it !== '?').join(' ')}`;
}

test('a search finds what the table holds, whatever way its rows have changed', async () => {
  await currency();
  const { STOKLAR } = DB_TABLES;
  await download(STOKLAR, [item(1, 'A', 'Elma'), item(2, 'B', 'Ayva')], 'incoming');
  expect(await apples()).toBe('table: A');
  await rebuildSearchIndex();
  expect(await apples()).toBe('index: A');

  const changed = [item(2, 'B', 'Elma Amasya'), item(3, 'C', 'Ekşi Elma')];
  // Only the keys become capitals, as the pattern needs a colon after the closing quote. Fields
  // must be recognised in either case.
  const capitals = JSON.parse(
    JSON.stringify(changed).replace(/"\w+":/g, (name) => name.toUpperCase()),
  );
  await download(STOKLAR, capitals);
  // The whole match comes first, then the others by name: Elma (A), Ekşi Elma (C), Elma Amasya
  // (B).
  expect(await apples()).toBe('index: A C B');
  // An item that the back office has made anew: same code, another id.
  await download(STOKLAR, [item(4, 'C', 'Kiraz')]);
  // A note holds the code and not the id, so C is read under its new id, where its name no longer
  // matches.
  expect(await apples()).toBe('index: A B');
  await download(DELETED_ROWS, [[0, DELETED_ITEM, 1]]);
  expect(await apples()).toBe('index: B');

  const sql = `INSERT INTO STOKLAR (id, stok_kodu, stok_adi, doviz_kur_no) VALUES (-1, 'N', 'ELMA', 1)`;
  // The note belongs in the transaction of the insert. Without it N would stay as invisible to the
  // index as the '?' row.
  await db.transaction(async (tx) => {
    await tx.run(sql);
    await reindex(tx, 'STOKLAR', 'N');
  });
  expect(await apples()).toBe('index: N B');

  await download(STOKLAR, [item(1, 'Z', 'Elma')], 'incoming');
  expect(await apples()).toBe('table: Z');
});

test('what an older version has left is replaced', async () => {
  await currency();
  await download(DB_TABLES.STOKLAR, [item(1, 'A', 'Elma')], 'incoming');
  await db.batch([
    {
      sql: `CREATE VIRTUAL TABLE master.STOKLAR_ARAMA USING fts5(stok_kodu, stok_adi, sira UNINDEXED,
              tokenize = 'trigram case_sensitive 1', detail = none, columnsize = 0)`,
    },
    { sql: `INSERT INTO master.STOKLAR_ARAMA (rowid, stok_adi) VALUES (1, 'ELMA')` },
    { sql: 'PRAGMA master.user_version = 228' },
  ]);
  await setUpDatabases();
  // The pattern also catches the tables that FTS5 keeps beside a virtual one, so none of those may
  // remain either.
  const left = `SELECT name FROM master.sqlite_schema WHERE name LIKE '%ARAMA%'`;
  expect([await apples(), await db.rows(left)]).toEqual(['table: A', []]);
  await rebuildSearchIndex();
  expect(await apples()).toBe('index: A');
});

test('an index is built anew when many rows have changed, but not for those that came as they were', async () => {
  await currency();
  const rows = Array.from({ length: 1200 }, (_, i) => item(i + 1, `S${i}`, `Armut ${i}`));
  await download(DB_TABLES.STOKLAR, rows);
  await rebuildSearchIndex();
  // Changed cards are noted in rows below 0, so this counts the notes made since the index was
  // built.
  const known = async () =>
    (await db.row('SELECT count(*) AS count FROM master.STOKLAR_ADA_GORE WHERE rowid < 0'))?.count;
  await download(DB_TABLES.STOKLAR, rows);
  expect(await known()).toBe(0);
  await download(
    DB_TABLES.STOKLAR,
    rows.map((row) => ({ ...row, stok_adi: row.id === 7 ? 'Elma' : `Ayva ${row.id}` })),
  );
  // Codes count from 0 and ids from 1, so id 7 is S6. All 1200 names differ now, which makes 1200
  // notes, and the search still goes through the index.
  expect([await known(), await apples()]).toEqual([1200, 'index: S6']);
  // 1200 notes are more than `MOST_CHANGED` (500), so the build doesn't return early, and the new
  // index starts without notes.
  await rebuildSearchIndex();
  expect([await known(), await apples()]).toEqual([0, 'index: S6']);
});

test('rows that change while the index is built are in it, and a sign-out leaves nothing', async () => {
  await currency();
  const rows = Array.from({ length: 1200 }, (_, i) => item(i + 1, `S${i}`, `Armut ${i}`));
  await download(DB_TABLES.STOKLAR, rows, 'incoming');
  // Not awaited, so that the next download can overlap the build. Changes are noted in the
  // unfinished index too, and the notes survive its renaming.
  const built = rebuildSearchIndex();
  await download(DB_TABLES.STOKLAR, [item(1, 'S0', 'Elma'), item(9999, 'S9999', 'Elma')]);
  await built;
  expect(await apples()).toBe('index: S0 S9999');

  await wipePelmorData();
  await setUpDatabases();
  // Nothing follows the colon: the probe row is found, but no item from before the wipe.
  expect(await apples()).toBe('table: ');
  await download(DB_TABLES.STOKLAR, [item(1, 'Y', 'Elma')], 'incoming');
  await rebuildSearchIndex();
  expect(await apples()).toBe('index: Y');
});
