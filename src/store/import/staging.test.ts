/*
 * Checks how two pages of items, collected beside STOKLAR, take the table's place in a memory
 * store. Every test starts from 2000 rows named Elma, sends pages through the `readPage` and
 * `storePage` jobs, then looks at the table by SQL or by the card search. Page 0 must be stored
 * before page 1, which is marked as the last and brings the replacement.
 */
import { beforeEach, expect, test } from 'vitest';
import type { Statement } from '../../platform/database';
import { db } from '../databases';
import { openMemoryStore } from '../memoryStore';
import { dbEntities } from '../schema/masterSchema';
import { bringUpToDate } from '../schema/migrate';
import { findCards } from '../stock/cardSearch';
import { DB_TABLES } from './dataSets';

const ROWS = 1000;

/** Reads a page of items, and returns what stores it. */
async function pageOf(
  page: number,
  stok_adi: string,
  statements: Statement[] = [],
  idOf: (id: number) => unknown = Number,
) {
  // Ids run on across pages, 1 to 1000 and then 1001 to 2000, so the pages share no id or code.
  const data = Array.from({ length: ROWS }, (_, n) => page * ROWS + n + 1).map((id) => ({
    id: idOf(id),
    stok_kodu: `S${id}`,
    stok_adi,
  }));
  const reply = new TextEncoder().encode(
    JSON.stringify({ d: { status: 1, serverTime: '', data } }),
  );
  const veri_tipi = DB_TABLES.STOKLAR;
  const { id } = await db.job('readPage', { reply: reply.buffer, veri_tipi });
  const job = { id, veri_tipi, table: 'STOKLAR', page, last: page === 1, twins: false };
  // Storing is left to the caller, who can change the database first or watch it meanwhile.
  return () =>
    db.job('storePage', {
      ...job,
      stage: 'incoming',
      statements,
    });
}

async function replaceBy(name: string): Promise<void> {
  for (const page of [0, 1]) await (await pageOf(page, name))();
}

/**
 * Name and count in one value: a half-replaced table would show both names or another number than
 * 2000.
 */
const names = async () =>
  (await db.row('SELECT group_concat(DISTINCT stok_adi) || count(*) AS names FROM STOKLAR'))?.names;
const found = async (text: string) =>
  (await findCards({ text, targets: ['stok_adi'], withPassive: true }, 0, 5000)).length;

beforeEach(async () => {
  await openMemoryStore();
  await replaceBy('Elma');
});

test('reads are answered from the old rows while a page is stored; writes wait and outlive its failure', async () => {
  await (await pageOf(0, 'Armut'))();
  let isStoring = true;
  const store = await pageOf(1, 'Armut', [{ sql: 'no statement' }]);
  // Not awaited, so that the reads below run while the job is still busy.
  const failure = store().catch((error: Error) => {
    isStoring = false;
    return error.message;
  });
  // The array is evaluated in order: `isStoring` is looked at only after the read has been
  // answered.
  expect([await names(), isStoring]).toEqual(['Elma2000', true]);
  expect(await found('elma')).toBe(2000);

  const written = db.run(`INSERT INTO PLAKALAR (id) VALUES (1)`);
  expect(await db.rows('SELECT id FROM PLAKALAR')).toEqual([{ id: 1 }]);
  await written;
  expect(await failure).toContain('syntax error');
  expect([await names(), await found('elma')]).toEqual(['Elma2000', 2000]);
});

test('a replaced table has its indexes at once, with the unsent rows in them', async () => {
  // Neither page has the code N, so this row is found later only if the replacement carries it
  // over.
  await db.run(`INSERT INTO STOKLAR (id, stok_kodu, stok_adi) VALUES (-1, 'N', 'Ayva')`);
  await db.run(`INSERT INTO doc (_id, _value) VALUES ('yeni_stok_karti', '[{"stok_kodu":"N"}]')`);
  await replaceBy('Armut');
  await db.job('dropRetired');
  expect([await found('elma'), await found('armut'), await found('ayva')]).toEqual([0, 2000, 1]);

  // A later version finds them, and makes no second ones.
  await bringUpToDate(db, 'master', { ...dbEntities, user_version: dbEntities.user_version + 1 });
  // Indexes left on `retired` would count too, and make the number too high.
  const parts = await db.rows(
    `SELECT 1 FROM master.sqlite_schema
     WHERE type = 'index' AND tbl_name IN ('STOKLAR', 'retired')`,
  );
  expect(parts).toHaveLength(dbEntities.indexes.filter((it) => it.table === 'STOKLAR').length);
});

test.each([
  ['texts', String],
  ['missing', () => undefined],
])('items whose ids are %s are found too', async (_, idOf) => {
  // JSON leaves out a member that is undefined, so those rows come without any id.
  for (const page of [0, 1]) await (await pageOf(page, 'Armut', [], idOf))();
  expect(await found('armut')).toBe(2 * ROWS);
});

test('a set that was begun under another schema does not replace the table', async () => {
  await (await pageOf(0, 'Armut'))();
  // The staging table was laid out before this index, so the two layouts differ when the last page
  // compares them.
  await db.run('CREATE INDEX master.added ON STOKLAR (kisa_adi)');
  await expect((await pageOf(1, 'Armut'))()).rejects.toThrow('layout');
  expect(await names()).toBe('Elma2000');
});
