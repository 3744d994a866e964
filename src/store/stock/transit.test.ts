/*
 * Runs the acceptance of goods in transit against an in-memory database that is filled anew before
 * each test. The tests read the waiting rows, hand them to deposevkteslim_onay and then check both
 * sides of its transaction: the list that is left and the queue of records. A row handed over is a
 * snapshot, which counts only while the table still agrees with it.
 */
import { beforeEach, expect, test } from 'vitest';
import { db } from '../databases';
import { openMemoryStore } from '../memoryStore';
import { queued } from '../queues/queue';
import { queues } from '../queues/queues';
import { deposevkteslim_onay, nakliye_stoklari_getir, type TransitRow } from './transit';

const teslim = {
  islem_tipi: 1,
  giris_depo_id: '2',
  nakliye_depo_id: '9',
  giris_depo_adi: 'Şube',
  nakliye_depo_adi: 'Nakliye',
};
const waiting = () => nakliye_stoklari_getir(teslim);

beforeEach(async () => {
  await openMemoryStore();
  await db.run(
    `INSERT INTO STOKLAR (id, stok_kodu, stok_adi, birim2_adi, birim2_katsayi) VALUES
     (1, 'S1', 'Su 6''lı', 'KOLİ', -12), (2, 'S2', ' ', '', 0)`,
  );
  // Only rows 1 and 2 may be listed: row 3 goes to warehouse 3, and row 4 has no stock card to
  // join. Row 1 points to unit 2, whose factor -12 is read as 12; pointer 0 of row 2 names no
  // unit.
  await db.run(`INSERT INTO NAKLIYE_STOKLAR (id, stok_kodu, birim_pntr, miktar, giris_depo_no, nakliye_depo_no, nakliye_durumu)
    VALUES (1, 'S1', 2, 24, 2, 9, 0), (2, 'S2', 0, 2.5, 2, 9, 0), (3, 'S1', 1, 1, 3, 9, 0), (4, 'GONE', 1, 1, 2, 9, 0)`);
});

test('a row is accepted once, in base units, and leaves the list', async () => {
  const rows = await waiting();
  expect(rows).toMatchObject([
    { birimadi: 'KOLİ', katsayi: 12 },
    { stok_adi: 'S2', birimadi: 'Adet', katsayi: 1 },
  ]);
  const [row] = rows as [TransitRow];
  expect(await deposevkteslim_onay(teslim, row)).toBe(true);
  expect(await deposevkteslim_onay(teslim, row)).toBe(false);
  expect(await waiting()).toMatchObject([{ id: 2 }]);
  // The quantity stays 24 base units and isn't turned into 2 KOLİ. The apostrophe of the name has
  // become a blank.
  expect(await queued(db, queues.transitDeliveries)).toMatchObject([
    { ...teslim, id: '1', stok_kodu: 'S1', stok_adi: 'Su 6 lı', miktar: '24' },
  ]);
});

test('what a download has changed is not accepted as it was seen before', async () => {
  const [row] = (await waiting()) as [TransitRow];
  // The snapshot still says 24, so the update that looks for id and quantity together finds no
  // row.
  await db.run('UPDATE NAKLIYE_STOKLAR SET miktar = 12 WHERE id = 1');
  expect(await deposevkteslim_onay(teslim, row)).toBe(false);
  expect(await queued(db, queues.transitDeliveries)).toEqual([]);
  const [anew] = (await waiting()) as [TransitRow];
  expect(await deposevkteslim_onay(teslim, anew)).toBe(true);
});

test('a row whose record cannot be queued still waits', async () => {
  // Queueing fails after the row was marked, so only the rollback can make it wait again.
  await db.run(`INSERT INTO doc (_id, _value) VALUES (?, 'unreadable')`, [
    queues.transitDeliveries.key,
  ]);
  for (const row of await waiting())
    await expect(deposevkteslim_onay(teslim, row)).rejects.toThrow();
  expect(await waiting()).toHaveLength(2);
});
