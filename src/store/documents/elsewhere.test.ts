/*
 * Checks that what waits in a second document file reaches the open one completely and only once,
 * and that such a file is found in the first place. The first two tests attach `other` beside the
 * open store, fill both with rows whose ids or keys clash, run `merge` in one transaction and then
 * read the open file. The third switches between two tenants and asks `documentsElsewhere` what
 * the one left behind still holds. An attached file has to be brought to the document schema
 * before rows can go into it.
 */
import { expect, test } from 'vitest';
import { storedAs } from '../../domain/storedKinds';
import { storeChanges } from '../changes';
import { db, openDatabases } from '../databases';
import { openMemoryStore } from '../memoryStore';
import { EDITS } from '../queues/edits';
import { docEntities } from '../schema/documentSchema';
import { bringUpToDate } from '../schema/migrate';
import { setUpDatabases } from '../schema/setUp';
import { nextNumber, usedNumber } from './counters';
import { saveDocument } from './documents';
import { documentsElsewhere, merge, noteOwner } from './elsewhere';
import { getLabelPrintDoc } from './labelQueueBackup';

test('what waits in another file of the company moves over whole, and nothing stays behind', async () => {
  await openMemoryStore();
  await db.attach('other', 'other.db');
  await bringUpToDate(db, 'other', docEntities);
  // Takes id 1 in the open file. The waiting document has id 1 too, so `merge` must add the
  // highest id found here: 1 + 1 = 2.
  await saveDocument(storedAs.TEKLIF, { seri_no: 'A', sira_no: 1 });
  const newCustomer = { id: -1, cari_kodu: 'YENI' };
  const edit = { table: 'CARI_HESAPLAR', where: { cari_kodu: 'C' }, set: { eposta: 'c@d' } };
  // Each key becomes a row of `doc`. The list of new customers is joined with the open file's own,
  // while the rows under `gonderilmemis_kayitlar` have to return to the tables they are named
  // after.
  const values = {
    yeni_cari_karti: [newCustomer],
    guncelleme_cari_karti: [{ cari_kodu: 'C', [EDITS]: [edit] }],
    seri_cakisan: { seri: 'CKSN', sira: 7 },
    gonderilmemis_kayitlar: {
      CARI_HESAPLAR: [newCustomer],
      NAKLIYE_STOKLAR: [{ id: 7, nakliye_durumu: 1 }],
      LOG: [{ id: 1, log_tipi: 'EVRAK_KAYIT_ARACY' }],
    },
  };
  // What the first download under this address has brought.
  await db.run('INSERT INTO NAKLIYE_STOKLAR (id, nakliye_durumu) VALUES (7, 0)');
  // Shares its id with the waiting log row but records another event, so both must be there at the
  // end.
  await db.run(`INSERT INTO LOG (id, log_tipi) VALUES (1, 'VERI_INDIR_BASLA')`);
  // This balance lacks the waiting sale: 100 plus its `cariHareket` of 450 must give 550.
  await db.run(`INSERT INTO CARI_HESAPLAR (id, cari_kodu, bakiye) VALUES (5, 'C', 100)`);
  for (const [key, value] of Object.entries(values)) {
    await db.run('INSERT INTO other.doc VALUES (?, ?)', [key, JSON.stringify(value)]);
  }
  await db.run(`INSERT INTO doc VALUES ('yeni_cari_karti', '[{"cari_kodu":"OWN"}]')`);
  await db.run(
    `INSERT INTO other.doc2 (id, evrakUUID, evrakTipi, evrakAktarimDurum, evrakDetay, evrakCariKodu, cariHareket)
                VALUES (1, 'u', 'SATIŞ', 0, ?, 'C', 450)`,
    [
      JSON.stringify({
        normal_iade: 0,
        depoid: 4,
        stok_listesi: [{ stok_kodu: 'S', miktar: 2, birim_katsayi: 6 }],
      }),
    ],
  );
  // The sale takes 2 packs of 6 units from warehouse 4, so 20 - 12 leaves 8.
  await db.run(`INSERT INTO STOK_MIKTAR (stokkodu, depo_kodu, miktar) VALUES ('S', '4', 20)`);
  // Numbered, sent and kept no longer.
  await db.run(
    `INSERT INTO other.doc2 (evrakTipi, evrakSeri1, evrakSira1, evrakAktarimDurum) VALUES ('SATIŞ', 'FAT', 41, 2)`,
  );
  // With the row gone, only the file's memory of used numbers still knows FAT 41. If that were not
  // moved as well, the counter would not go on at 42.
  await db.run('DELETE FROM other.doc2 WHERE evrakSira1 = 41');
  await db.run(`INSERT INTO other.depo_sayim_yedekler (id, icerik) VALUES (1, '{}')`);
  // `yedek_id` names its backup by number and must be shifted by the same amount as the backup's
  // id, or the join below finds nothing. The open file has no backups, so the shift is 0 here.
  await db.run(`INSERT INTO other.depo_sayim_yedek_satirlari (id, yedek_id) VALUES (1, 1)`);

  await db.transaction((tx) => merge(tx, 'other'));

  expect(await db.rows('SELECT id, evrakUUID FROM doc2 ORDER BY id')).toMatchObject([
    { id: 1 },
    { id: 2, evrakUUID: 'u' },
  ]);
  expect(
    await db.rows(`SELECT y.id FROM depo_sayim_yedekler y
                   JOIN depo_sayim_yedek_satirlari s ON s.yedek_id = y.id`),
  ).toHaveLength(1);
  const waiting = await db.row(`SELECT _value FROM doc WHERE _id = 'yeni_cari_karti'`);
  // The arriving entries come before the open file's own.
  expect(JSON.parse(String(waiting?._value))).toMatchObject([newCustomer, { cari_kodu: 'OWN' }]);
  expect(await db.rows('SELECT * FROM CARI_HESAPLAR ORDER BY id')).toMatchObject([
    { cari_kodu: 'YENI' },
    { cari_kodu: 'C', bakiye: 550, eposta: 'c@d' },
  ]);
  expect(await db.rows('SELECT nakliye_durumu FROM NAKLIYE_STOKLAR')).toEqual([
    { nakliye_durumu: 1 },
  ]);
  expect(await db.rows('SELECT miktar FROM STOK_MIKTAR')).toEqual([{ miktar: 8 }]);
  expect(await db.rows('SELECT id FROM LOG')).toHaveLength(2);
  expect(await nextNumber('seri_cakisan')).toEqual({ seri: 'CKSN', sira: 8 });
  expect(await nextNumber('seri_satis')).toEqual({ seri: 'FAT', sira: 42 });
  const left = await db.rows(
    `SELECT 1 FROM other.doc2 UNION ALL SELECT 1 FROM other.doc
     UNION ALL SELECT 1 FROM other.kullanilan_numaralar`,
  );
  // `documentsElsewhere` lists a file as long as one of these tables has a row, so a leftover
  // would offer the same file again.
  expect(left).toEqual([]);
});

test('of two files, neither labels nor new addresses hide each other, and no document doubles', async () => {
  await openMemoryStore();
  await db.attach('other', 'other.db');
  await bringUpToDate(db, 'other', docEntities);
  // Both files have given the id -1 to a new address of their own. The one that arrives must get
  // another id instead of being dropped or replacing the first.
  const address = { id: -1, adres_no: 2, dl_pending: 0 };
  await db.run(
    `INSERT INTO CARI_HESAP_ADRESLERI (id, adres_no, dl_pending, cari_kodu) VALUES (-1, 2, 0, 'A')`,
  );
  await db.run('INSERT INTO other.doc VALUES (?, ?)', [
    'gonderilmemis_kayitlar',
    JSON.stringify({ CARI_HESAP_ADRESLERI: [{ ...address, cari_kodu: 'B' }] }),
  ]);
  const sale = JSON.stringify({ stok_listesi: [] });
  // `documents` is the schema of the open file. The same `evrakUUID` in both stands for one
  // document, whose second copy `merge` deletes before it counts moves or copies rows.
  for (const file of ['documents', 'other']) {
    await db.run(
      `INSERT INTO ${file}.doc2 (evrakUUID, evrakTipi, evrakAktarimDurum, evrakDetay) VALUES ('u', 'SATIŞ', 0, ?)`,
      [sale],
    );
    // The count has to be above 0, since `getLabelPrintDoc` leaves out labels with no copies to
    // print.
    await db.run(`INSERT INTO ${file}.etiket_kuyruk_yedek (icerik) VALUES (?)`, [
      JSON.stringify([{ uuid: file, data: '', count: 1 }]),
    ]);
  }

  await db.transaction((tx) => merge(tx, 'other'));

  expect(await db.rows('SELECT evrakUUID FROM doc2')).toEqual([{ evrakUUID: 'u' }]);
  // Only the newest queue row is read, so both labels appear only if the two lists were joined
  // into it, own labels first.
  expect((await getLabelPrintDoc())?.map(({ uuid }) => uuid)).toEqual(['documents', 'other']);
  expect(await db.rows('SELECT id, cari_kodu FROM CARI_HESAP_ADRESLERI ORDER BY id')).toEqual([
    { id: -2, cari_kodu: 'B' },
    { id: -1, cari_kodu: 'A' },
  ]);
});

test('a file is found for whatever waits in it, also without a document', async () => {
  const memory = await openMemoryStore();
  // Attached by name, the files outlast their connection.
  const attach = async (name: string, file: string) =>
    void (await memory.run(`ATTACH ? AS ${name}`, [file]));
  // Makes this tenant's file the open one. `noteOwner` and `documentsElsewhere` go by the file
  // that is open, so the order of these calls decides which one counts as elsewhere.
  const open = async (tenant: string) => {
    await openDatabases({ ...memory, attach }, tenant);
    await setUpDatabases();
  };
  await open('old.example');
  await noteOwner('old.example');
  await open('new.example');
  // The old file is noted but holds nothing, so it is not offered.
  expect(await documentsElsewhere()).toEqual([]);

  await open('old.example');
  // A used number is no waiting work, yet losing it could give the number out twice. The file is
  // therefore listed with 0 waiting.
  await storeChanges(usedNumber('seri_satis', { seri: 'FAT', sira: 7 }));
  await open('new.example');
  expect(await documentsElsewhere()).toMatchObject([{ adres: 'old.example', waiting: 0 }]);

  await open('old.example');
  // Entries are counted, not rows: the first list adds 2, and the one ending in `_gonderilen` adds
  // nothing.
  await db.run(
    `INSERT INTO doc VALUES ('yeni_cari_karti', '[{},{}]'), ('yeni_cari_karti_gonderilen', '[{}]')`,
  );
  await db.run(`INSERT INTO terminal_odemeleri (uuid) VALUES ('u')`);
  await db.run(`INSERT INTO depo_sayim_yedekler (icerik) VALUES ('{}')`);
  await db.run(`INSERT INTO pazaryeri_kapanislari (siparis) VALUES ('s')`);
  await db.run(`INSERT INTO terminal_bildirimleri (uuid) VALUES ('u')`);
  await db.run(`INSERT INTO etiket_kuyruk_yedek (icerik) VALUES ('[]')`);
  await open('new.example');
  // 2 new customers and one row each of payment, stock count backup, marketplace closing,
  // notification and label queue make 7. The label queue counts as a row, even with an empty list
  // in it.
  expect(await documentsElsewhere()).toMatchObject([{ adres: 'old.example', waiting: 7 }]);
});
