/*
 * Runs bringUpToDate against two in-memory databases, `master` and `documents`, opened anew before
 * each test. Several tests first bring a database to the current schema, write rows as older data
 * had them, set `user_version` back and migrate again, so that upgrades meant for lower versions
 * run. Others write old tables by hand, or use a small declaration of their own, to check what is
 * added, rolled back or left alone. The last goes through setUpDatabases, where a stored mark
 * counts besides the version.
 */
import { beforeEach, expect, test } from 'vitest';
import { setlocalstorage } from '../../base/storage';
import { O_EVRAK_TIPI as TIP } from '../../domain/enums';
import { openMemoryDatabase } from '../../platform/database/memory';
import { db, openDatabases } from '../databases';
import { OUTCOME } from '../documents/row';
import { openMemoryStore } from '../memoryStore';
import { type Declaration, markOf } from './declaration';
import { docEntities } from './documentSchema';
import { dbEntities } from './masterSchema';
import { bringUpToDate } from './migrate';
import { setUpDatabases } from './setUp';

const openEmpty = async () => openDatabases(await openMemoryDatabase(), 'test');
beforeEach(openEmpty);

const version = (schema: string) => db.row(`PRAGMA ${schema}.user_version`);
/**
 * Snapshots a schema for comparison by value. Table names are lowered because an older file may
 * spell them otherwise, and columns are sorted because ADD COLUMN puts new ones last. Declared
 * types are left out, so an old column without a type passes, but NOT NULL, defaults and keys
 * count. Indexes that SQLite makes by itself have NULL as `sql`, which `sql > ''` filters out.
 */
const state = async (schema: string) => ({
  columns: await db.rows(
    `SELECT lower(t.name) AS tableName, c.name, c."notnull", c.dflt_value, c.pk
     FROM ${schema}.sqlite_schema t JOIN pragma_table_info(t.name, '${schema}') c
     WHERE t.name NOT LIKE 'sqlite_%' ORDER BY 1, 2`,
  ),
  indexes: await db.rows(
    `SELECT name FROM ${schema}.sqlite_schema WHERE type = 'index' AND sql > '' ORDER BY 1`,
  ),
  version: await version(schema),
});

test('an older file ends up like a new one and keeps its rows', async () => {
  await bringUpToDate(db, 'master', dbEntities);
  await bringUpToDate(db, 'documents', docEntities);
  const fresh = [await state('master'), await state('documents')];
  for (const [n, { tables, indexes }] of [dbEntities, docEntities].entries()) {
    // Without these counts the comparison at the end could succeed on two empty snapshots.
    expect(fresh[n]?.columns).toHaveLength(Object.values(tables).flatMap(Object.keys).length);
    expect(fresh[n]?.indexes).toHaveLength(indexes.length);
  }

  await openEmpty();
  // `Stoklar` differs from the declared name in case only, and 'A' stands in it twice, so both
  // name folding and the clearing of duplicates are put to work. `doc2` has no `id`, which sends
  // it through rebuildTable; its index goes with the old table and has to come back.
  await db.batch(
    [
      'CREATE TABLE master.Stoklar (id INTEGER PRIMARY KEY, stok_kodu)',
      `INSERT INTO Stoklar VALUES (1, 'A'), (2, 'A'), (3, 'B'), (4, NULL), (5, NULL)`,
      'CREATE TABLE master.SATIS_SARTLARI (id INTEGER PRIMARY KEY, stok_kodu)',
      `INSERT INTO SATIS_SARTLARI VALUES (1, 'A')`,
      // What a full disk left behind: a table that lacks its own key.
      'CREATE TABLE documents.doc2 (evrakUUID TEXT, lckFlg INTEGER, eski TEXT)',
      'CREATE INDEX documents.IX_UUID ON doc2 (evrakUUID)',
      `INSERT INTO doc2 VALUES ('u1', 2, 'x'), ('u2', NULL, 'y')`,
    ].map((sql) => ({ sql })),
  );
  await bringUpToDate(db, 'master', dbEntities);
  await bringUpToDate(db, 'documents', docEntities);

  // Of rows 1 and 2, both 'A', the one with the higher rowid stays. The two NULL codes are no
  // duplicates to a unique index, so 4 and 5 both remain.
  expect(await db.rows('SELECT id, stok_kodu, dl_pending FROM STOKLAR')).toEqual([
    { id: 2, stok_kodu: 'A', dl_pending: 0 },
    { id: 3, stok_kodu: 'B', dl_pending: 0 },
    { id: 4, stok_kodu: null, dl_pending: 0 },
    { id: 5, stok_kodu: null, dl_pending: 0 },
  ]);
  // The ids are the old rowids, the NULL in `lckFlg` has become the default 0, and `eski`, which
  // isn't declared, has kept its values.
  expect(await db.rows('SELECT id, evrakUUID, lckFlg, eski FROM doc2')).toEqual([
    { id: 1, evrakUUID: 'u1', lckFlg: 2, eski: 'x' },
    { id: 2, evrakUUID: 'u2', lckFlg: 0, eski: 'y' },
  ]);
  // A new file has no `eski`, so it has to go before the snapshots can be equal.
  await db.run('ALTER TABLE doc2 DROP COLUMN eski');
  expect([await state('master'), await state('documents')]).toEqual(fresh);
});

// Each case holds the document type, its total, what differs in the header, and the movement
// expected. The total is taken as it stands: 100 gives 100, not 4000, although the header's rate
// is 40.
test.each([
  ['a sale of 100 dollars', TIP.SATIS, 100, {}, 100],
  ['a dispatch note', TIP.PLANLI_SATIS, 100, { evrak_turu: '1' }, 0],
  ['a return', TIP.SATIS, 100, { normal_iade: '1' }, -100],
  ['a purchase', TIP.PLANSIZ_MALKABUL, 100, { evrak_turu: 0 }, -100],
  ['a collection', TIP.TAHSILAT, 300, {}, -300],
  ['a payment out', TIP.TEDIYE, 5, {}, 5],
  ['an order', TIP.FIRMA_SIPARIS, 100, {}, 0],
])('%s from before the balance was kept in lira', async (_, tip, yekun, more, moved) => {
  await bringUpToDate(db, 'documents', docEntities);
  const header = { evrak_turu: '0', normal_iade: '0', doviz_kuru: 40, ...more };
  // Worth 2 * 40 + 5 = 85, as an entry without `kur_carpani` counts at 1.
  const islem_listesi = [{ meblag: '2', kur_carpani: 40 }, { meblag: '5' }];
  const insert = 'INSERT INTO doc2 (evrakTipi, evrakDetay, ozelAlan1, evrakAktarimDurum)';
  await db.run(`${insert} VALUES (?, ?, ?, 0)`, [tip, JSON.stringify(header), yekun]);
  await db.run(`${insert} VALUES (?, ?, ?, 0)`, [
    TIP.TAHSILATLI_SATIS,
    JSON.stringify({ satis: header, tahsilat: { islem_listesi } }),
    yekun,
  ]);
  // Puts the file back to 204, so upgrades with a greater `below` run over the rows just written.
  await db.run('PRAGMA documents.user_version = 204');
  await bringUpToDate(db, 'documents', docEntities);
  const rows = await db.rows<{ cariHareket: number }>('SELECT cariHareket FROM doc2 ORDER BY id');
  expect(rows[0]?.cariHareket).toBe(moved);
  // The second document has the same header with a payment of 85: 100 - 85 = 15 for the sale, -100
  // - 85 = -185 for the return. In the other cases `moved` belongs to another type and can't be
  // compared.
  if (tip === TIP.SATIS) expect(rows[1]?.cariHareket).toBe(moved - 85);
});

test('a paid sale without a total does not count as its payment alone', async () => {
  await bringUpToDate(db, 'documents', docEntities);
  // The insert gives `ozelAlan1` no value. Subtracting the payment from nothing would give -236,
  // where 0 is expected.
  const detail = { satis: { evrak_turu: '0' }, tahsilat: { islem_listesi: [{ meblag: '236' }] } };
  await db.run('INSERT INTO doc2 (evrakTipi, evrakDetay, evrakAktarimDurum) VALUES (?, ?, 0)', [
    TIP.TAHSILATLI_SATIS,
    JSON.stringify(detail),
  ]);
  await db.run('PRAGMA documents.user_version = 204');
  await bringUpToDate(db, 'documents', docEntities);
  expect(await db.row('SELECT cariHareket FROM doc2')).toEqual({ cariHareket: 0 });
});

test('what an older file says of refused and unanswered documents keeps its meaning', async () => {
  await bringUpToDate(db, 'documents', docEntities);
  // The rows get ids 1 to 6 in this order, which the check relies on. 0, 1 and 2 stand for
  // outcomes; 3 and 7 become UNANSWERED, with the old number moved to `denemeSirasi`. Having 3 as
  // well as 7 pins the border right after 2.
  await db.run('INSERT INTO doc2 (reddedildi) VALUES (NULL), (0), (1), (2), (7), (3)');
  await db.run('PRAGMA documents.user_version = 209');
  await bringUpToDate(db, 'documents', docEntities);
  const { CORRECTED, REFUSED, FAILED, UNANSWERED } = OUTCOME;
  const rows = await db.rows('SELECT reddedildi, denemeSirasi FROM doc2 ORDER BY id');
  expect(rows.map((row) => Object.values(row))).toEqual([
    [null, null],
    [CORRECTED, null],
    [REFUSED, null],
    [FAILED, null],
    [UNANSWERED, 7],
    [UNANSWERED, 3],
  ]);
});

test('of the cards that an older file has noted, those made here are not gone', async () => {
  await bringUpToDate(db, 'master', dbEntities);
  // The version isn't set back here. An equal version without `isComplete` still reaches the
  // upgrades, and one with `where` runs whenever its table was there at the start.
  await db.batch(
    [
      'CREATE TABLE master.KODSUZ_KARTLAR (tablo TEXT, id TEXT)',
      "INSERT INTO KODSUZ_KARTLAR VALUES ('STOKLAR_Guid', 'A-1')",
      "INSERT INTO SILINEN_KARTLAR VALUES ('STOKLAR', '-1', 'S1', ''), ('STOKLAR', '7', 'S2', '')",
      // The office has rebuilt its database since.
      "INSERT INTO SILINEN_KARTLAR VALUES ('STOKLAR', '', 'S3', '')",
    ].map((sql) => ({ sql })),
  );
  await bringUpToDate(db, 'master', dbEntities);
  // The note with id '-1' is gone, while the empty id stays: it must not pass for a negative
  // number. 'A-1' has come over from KODSUZ_KARTLAR, its table name cut to STOKLAR. As join()
  // writes NULL and '' alike, the check doesn't tell them apart.
  const rows = await db.rows('SELECT * FROM SILINEN_KARTLAR ORDER BY id');
  expect(rows.map((row) => Object.values(row).join())).toEqual([
    'STOKLAR,,S3,',
    'STOKLAR,7,S2,',
    'STOKLAR,A-1,,',
  ]);
});

test('an older file knows the numbers of the documents in it', async () => {
  await bringUpToDate(db, 'documents', docEntities);
  // The first document carries two numbers, EAR 7 and TAH 3 for its payment, besides its
  // `evrakBelgeNo`. The second has an empty second series, which must give no row, and an
  // `evrakBelgeNo` that isn't expected back for a purchase.
  await db.run(
    `INSERT INTO doc2 (evrakTipi, evrakSeri1, evrakSira1, evrakSeri2, evrakSira2, evrakBelgeNo) VALUES
       (?1, 'EAR', 7, 'TAH', 3, 'EAR2026000000009'), (?2, 'MKBPZ', 4, '', '', 'GIB2026000004567')`,
    [TIP.TAHSILATLI_SATIS, TIP.PLANSIZ_MALKABUL],
  );
  // Numbers also stand in JSON lists. The first entry has both a series and a `belge_no`; the next
  // has an empty one, which adds nothing.
  await db.run(
    `INSERT INTO doc (_id, _value) VALUES
       ('hafiza_firma_siparis_listesi', ?), ('hafiza_satisplanli_listesi', ?)`,
    [
      JSON.stringify([
        { seri_no: 'EAR', sira_no: '10', belge_no: 'EAR2026000000012' },
        { belge_no: '' },
      ]),
      JSON.stringify([{ seri_no: 'SATP', sira_no: '5' }]),
    ],
  );
  // With the table gone, the migration creates it empty, and an upgrade, which runs after the
  // tables, can fill it.
  await db.run('DROP TABLE kullanilan_numaralar');
  await db.run('PRAGMA documents.user_version = 208');
  await bringUpToDate(db, 'documents', docEntities);
  const rows = await db.rows('SELECT tur, seri, sira FROM kullanilan_numaralar ORDER BY sira, tur');
  // A `belge_no` is split after seven characters: EAR2026000000009 gives EAR2026 and 9. EAR 10
  // from the stored list appears under two kinds.
  expect(rows.map((row) => Object.values(row).join(' '))).toEqual([
    `${TIP.TAHSILAT} TAH 3`,
    `${TIP.PLANSIZ_MALKABUL} MKBPZ 4`,
    'seri_planli_satis SATP 5',
    `${TIP.TAHSILATLI_SATIS} EAR 7`,
    'belge_no EAR2026 9',
    'seri_earsiv EAR 10',
    'seri_efatura EAR 10',
    'belge_no EAR2026 12',
  ]);
});

/**
 * `n` and `s` refuse NULL and declare no default, so adding them to a table with rows needs the
 * values that withDefault supplies, 0 and ''.
 */
const small: Declaration = {
  user_version: 5,
  tables: { t: { id: 'INTEGER PRIMARY KEY', n: 'INTEGER NOT NULL', s: 'TEXT NOT NULL' } },
  indexes: [{ name: 'ix', table: 't', columns: ['n'], unique: false }],
};

test('interrupted work leaves nothing behind and can be repeated', async () => {
  await db.run('CREATE TABLE master.t (id INTEGER PRIMARY KEY)');
  await db.run('INSERT INTO t VALUES (7)');
  // Its column doesn't exist, so the run fails only after the columns of `t` and the index `ix`
  // have been added; both have to be rolled back.
  const broken = { name: 'ix2', table: 't', columns: ['nowhere'], unique: false };
  await expect(
    bringUpToDate(db, 'master', { ...small, indexes: [...small.indexes, broken] }),
  ).rejects.toThrow('nowhere');
  expect(await db.rows('SELECT * FROM t')).toEqual([{ id: 7 }]);
  expect(await version('master')).toEqual({ user_version: 0 });

  await bringUpToDate(db, 'master', small);
  expect(await db.rows('SELECT * FROM t')).toEqual([{ id: 7, n: 0, s: '' }]);
});

test('a file that is complete, or of a newer version, stays as it is', async () => {
  // 5 is the declared version and passed as complete; 6 is newer, so it is left alone even with
  // `isComplete` false. The empty column list shows that `t` wasn't created.
  for (const stored of [5, 6]) {
    await db.run(`PRAGMA master.user_version = ${stored}`);
    await bringUpToDate(db, 'master', small, stored === 5);
    expect((await state('master')).columns).toEqual([]);
    expect(await version('master')).toEqual({ user_version: stored });
  }
});

test('what was declared without a higher version is added all the same', async () => {
  await openMemoryStore();
  // The version stays at the declared one, so only the changed mark makes setUpDatabases look at
  // the tables again.
  await db.run('DROP TABLE PLAKALAR');
  // As a build without the table has left it.
  setlocalstorage('sema_master', markOf({ ...dbEntities, tables: {} }));
  await setUpDatabases();
  expect(await db.rows('SELECT * FROM PLAKALAR')).toEqual([]);
});
