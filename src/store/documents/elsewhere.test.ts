import { expect, test } from 'vitest';
import { storedAs } from '../../domain/storedKinds';
import { db } from '../databases';
import { openMemoryStore } from '../memoryStore';
import { docEntities } from '../schema/documentSchema';
import { bringUpToDate } from '../schema/migrate';
import { nextNumber } from './counters';
import { saveDocument } from './documents';
import { merge } from './elsewhere';

test('what waits in another file of the company moves over whole, and nothing stays behind', async () => {
  await openMemoryStore();
  await db.attach('other', 'other.db');
  await bringUpToDate(db, 'other', docEntities);
  await saveDocument(storedAs.TEKLIF, { seri_no: 'A', sira_no: 1 });
  const newCustomer = { id: -1, cari_kodu: 'YENI' };
  const values = {
    yeni_cari_karti: [newCustomer],
    seri_cakisan: { seri: 'CKSN', sira: 7 },
    gonderilmemis_kayitlar: { CARI_HESAPLAR: [newCustomer] },
  };
  for (const [key, value] of Object.entries(values)) {
    await db.run('INSERT INTO other.doc VALUES (?, ?)', [key, JSON.stringify(value)]);
  }
  await db.run(`INSERT INTO doc VALUES ('yeni_cari_karti', '[{"cari_kodu":"OWN"}]')`);
  await db.run(`INSERT INTO other.doc2 (id, evrakUUID, evrakTipi, evrakAktarimDurum, evrakDetay)
                VALUES (1, 'u', 'TEKLİF', 0, '{}')`);
  await db.run(`INSERT INTO other.depo_sayim_yedekler (id, icerik, evrakId) VALUES (1, '{}', 1)`);
  await db.run(`INSERT INTO other.depo_sayim_yedek_satirlari (id, yedek_id) VALUES (1, 1)`);

  await db.transaction((tx) => merge(tx, 'other'));

  expect(await db.rows('SELECT id, evrakUUID FROM doc2 ORDER BY id')).toMatchObject([
    { id: 1 },
    { id: 2, evrakUUID: 'u' },
  ]);
  expect(
    await db.rows(`SELECT evrakId FROM depo_sayim_yedekler y
                   JOIN depo_sayim_yedek_satirlari s ON s.yedek_id = y.id`),
  ).toEqual([{ evrakId: 2 }]);
  const waiting = await db.row(`SELECT _value FROM doc WHERE _id = 'yeni_cari_karti'`);
  expect(JSON.parse(String(waiting?._value))).toMatchObject([newCustomer, { cari_kodu: 'OWN' }]);
  expect(await db.rows('SELECT cari_kodu FROM CARI_HESAPLAR')).toEqual([{ cari_kodu: 'YENI' }]);
  expect(await nextNumber('seri_cakisan')).toEqual({ seri: 'CKSN', sira: 8 });
  const left = await db.rows('SELECT 1 FROM other.doc2 UNION ALL SELECT 1 FROM other.doc');
  expect(left).toEqual([]);
});
