/*
 * Signs out of a filled in-memory store, sets it up again and looks at what is left. Each test
 * starts from the same rows, of which some exist only on the device and others came from the
 * server or were sent. What must survive is gone from the tables after the wipe and comes back
 * with setUpDatabases.
 */
import { beforeEach, expect, test } from 'vitest';
import { getlocalstorage, setlocalstorage } from '../../base/storage';
import { db } from '../databases';
import { openMemoryStore } from '../memoryStore';
import { setUpDatabases } from '../schema/setUp';
import { wipePelmorData } from './wipe';

const addresses = () =>
  db.rows('SELECT id, adres, konumx, dl_pending FROM CARI_HESAP_ADRESLERI ORDER BY id DESC');

/** Also in what the tables no longer show. */
const fileHolds = async (text: string) =>
  (
    await db.rows(`SELECT 1 FROM sqlite_dbpage('master') WHERE instr(data, CAST(? AS BLOB))`, [
      text,
    ])
  ).length > 0;

beforeEach(async () => {
  await openMemoryStore();
  setlocalstorage('firstProcess', '0');
  setlocalstorage('askida_fatura', '{"acikta_kalan_meblag":50}');
  // Of these only -1 and -3 are unsent: 4 has an id above 0, and -2 has dl_pending 1.
  await db.run(
    `INSERT INTO CARI_HESAP_ADRESLERI (id, adres, konumx, dl_pending)
     VALUES (4, 'server', 0, 0), (-1, 'first', 41.25, 0), (-2, 'sent', 0, 1), (-3, 'last', 0, 0)`,
  );
  await db.run(`INSERT INTO KODYONETIMI (kod, sira) VALUES ('seri_satis', '12')`);
  await db.run(`INSERT INTO doc2 (evrakUUID) VALUES ('u1')`);
  // Both ids are below 0, so the id alone doesn't decide: only the barcode that the list in doc
  // names is expected back.
  await db.run(`INSERT INTO BARKOD_TANIMLARI (id, bar_kodu) VALUES (-1, 'waiting'), (-2, 'sent')`);
  await db.run(
    `INSERT INTO doc VALUES ('hafiza_yeni_barkod_listesi', '[{"bar_barkod":"waiting"}]'),
       ('hafiza_depo_sevk_teslim_listesi', '[{"id":"7"}]')`,
  );
  await db.run('INSERT INTO NAKLIYE_STOKLAR (id, nakliye_durumu) VALUES (7, 1), (8, 0)');
  await db.run(`INSERT INTO LOG (log_tipi) VALUES ('EVRAK_KAYIT_ARACY'), ('GIRIS')`);
});

test('a sign-out leaves documents and unsent rows, and the next sign-in has them', async () => {
  await wipePelmorData();
  expect(await addresses()).toEqual([]);
  expect(await db.rows('SELECT * FROM KODYONETIMI')).toEqual([]);
  expect(await db.rows('SELECT * FROM storage')).toEqual([]);
  expect(getlocalstorage('firstProcess')).toBe('');
  expect(getlocalstorage('askida_fatura')).toBe('');

  await setUpDatabases();
  expect(getlocalstorage('askida_fatura')).toBe('{"acikta_kalan_meblag":50}');
  const unsent = [
    { id: -1, adres: 'first', konumx: 41.25, dl_pending: 0 },
    { id: -3, adres: 'last', konumx: 0, dl_pending: 0 },
  ];
  expect(await addresses()).toEqual(unsent);
  expect(await db.rows('SELECT bar_kodu FROM BARKOD_TANIMLARI')).toEqual([{ bar_kodu: 'waiting' }]);
  expect(await db.rows('SELECT id, nakliye_durumu FROM NAKLIYE_STOKLAR')).toEqual([
    { id: 7, nakliye_durumu: 1 },
  ]);
  expect(await db.rows('SELECT log_tipi FROM LOG')).toEqual([{ log_tipi: 'EVRAK_KAYIT_ARACY' }]);
  expect(await db.rows('SELECT evrakUUID FROM doc2')).toEqual([{ evrakUUID: 'u1' }]);
  expect(getlocalstorage('son_veri_tarihi')).toBe('1900-01-01 00:00:01');

  // A second set-up must neither double the returned rows nor drop them.
  await setUpDatabases();
  expect(await addresses()).toEqual(unsent);
});

test('rows that a failed wipe leaves never reach the next user', async () => {
  // The trigger fires for each deleted row, so it needs the KODYONETIMI row from beforeEach. It
  // stops the wipe in its second transaction, when the storage is already empty.
  await db.run(
    `CREATE TEMP TRIGGER full BEFORE DELETE ON master.KODYONETIMI
     BEGIN SELECT RAISE(ABORT, 'disk full'); END`,
  );
  await db.run(`INSERT INTO KASA_TANIMLARI (id, kasa_adi) VALUES (1, 'of the last user')`);
  await expect(wipePelmorData()).rejects.toThrow('disk full');
  // Otherwise the set-up would fail at the same table.
  await db.run('DROP TRIGGER full');
  expect(await fileHolds('of the last user')).toBe(true);

  await setUpDatabases();
  expect(await db.rows('SELECT * FROM KODYONETIMI')).toEqual([]);
  expect((await addresses()).map(({ id }) => id)).toEqual([-1, -3]);
  expect(await fileHolds('of the last user')).toBe(false);
});

test('signing out again before the data was set up keeps the unsent addresses', async () => {
  await wipePelmorData();
  // The first wipe has cleared dbok, so this one skips keepSurvivors, which would find the tables
  // already empty.
  await wipePelmorData();
  await setUpDatabases();
  expect(await addresses()).toHaveLength(2);
});
