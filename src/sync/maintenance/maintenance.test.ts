import { beforeEach, expect, test, vi } from 'vitest';
import { openTestOffice } from '../../../peers/backOffice/testOffice';
import { formatYYYYMMDD } from '../../base/dates';
import { getlocalstorage } from '../../base/storage';
import { RENUMBERED } from '../../domain/backups';
import { ENTEGRASYON_TIP, LCK_FLG, O_EVRAK_TIPI } from '../../domain/enums';
import { storedAs } from '../../domain/storedKinds';
import { askida_fatura_getir, writtenInvoice } from '../../domain/suspendedInvoice';
import { layOver } from '../../domain/user';
import type { Bytes, PublicFile } from '../../platform/publicFiles';
import {
  appendDeskRecord,
  dropDeskRecords,
  takeDeskRecords,
  vehicleLocks,
} from '../../store/airport';
import type { Snapshot } from '../../store/backups/backupJobs';
import { takeSnapshot } from '../../store/backups/backups';
import { joined, storeChanges } from '../../store/changes';
import { db, openDatabases } from '../../store/databases';
import { noteClosing, openClosings } from '../../store/documents/closings';
import { COLLISION_KEY, nextNumber, usedNumber } from '../../store/documents/counters';
import {
  changedSummary,
  type DlReport,
  entriesOfDay,
  gunlukOzetEkle,
  VERI_TIPI,
} from '../../store/documents/dailySummary';
import {
  evrak_getir,
  evrak_sil,
  openInEditor,
  saveDocument,
} from '../../store/documents/documents';
import { backupLabelPrintDoc, getLabelPrintDoc } from '../../store/documents/labelQueueBackup';
import {
  notePayment,
  openPayments,
  paymentBooked,
  paymentVoided,
} from '../../store/documents/paymentJournal';
import type { StorableEvrak } from '../../store/documents/row';
import {
  evrak_red_isaretle,
  gonderilecek_evraklari_getir,
  unansweredTypes,
} from '../../store/documents/sendQueue';
import { DB_TABLES } from '../../store/import/dataSets';
import { wipePelmorData } from '../../store/import/wipe';
import { recentActivity } from '../../store/inspection';
import { openMemoryStore } from '../../store/memoryStore';
import { enqueue, queued, settle } from '../../store/queues/queue';
import { masterTables } from '../../store/schema/masterSchema';
import { NEVER, setUpDatabases } from '../../store/schema/setUp';
import { insertBarcode } from '../../store/stock/barcodes';
import type { CardRecord } from '../../store/stock/cardRecord';
import { findCards } from '../../store/stock/cardSearch';
import { addStockCard } from '../../store/stock/cards';
import { sinceKey } from '../download/checkpoint';
import { downloadData } from '../download/download';
import { keptNotice } from '../online/terminalNotices';
import { backupsAmong, restoreBackup, TransferRunning } from './backups';
import { resetSinceDates, wipeDownloadedData } from './masterData';

vi.mock('../../platform/files', () => ({ downloadFiles: async () => {} }));
vi.mock('../../platform/secrets', () => ({ writeSecret: async () => {} }));

const { office, signIn } = await openTestOffice();
const download = () => downloadData({ veri_tipleri: [], storeTime: true, starter: 'user' });

async function openTerminal(entegrasyon_tipi: number): Promise<void> {
  office.change({ change: 'user', set: { entegrasyon_tipi } });
  layOver({ entegrasyon_tipi });
  await openMemoryStore();
  expect((await download()).failure).toBe('');
}

beforeEach(() => {
  office.reset();
  signIn();
});

const TABLES = [...Object.keys(masterTables).filter((it) => it !== 'LOG'), 'doc', 'doc2'];
async function everything() {
  const results = await db.batch(TABLES.map((it) => ({ sql: `SELECT * FROM ${it}` })));
  const sorted = (n: number) => results[n]?.rows.map((row) => JSON.stringify(row)).sort();
  return Object.fromEntries(TABLES.map((table, n) => [table, sorted(n)]));
}

const sell = (sira: number) =>
  db.batch([
    { sql: "INSERT INTO doc2 (evrakUUID, evrakDetay) VALUES (?, '{}')", args: [`sale-${sira}`] },
    ...joined([
      usedNumber('seri_satis', { seri: 'FAT', sira }),
      usedNumber(COLLISION_KEY, { seri: 'CKSN', sira }),
    ]).statements,
  ]);

test.each([
  ['STOKLAR', ENTEGRASYON_TIP.KX4],
  ['STOKLAR_Guid', ENTEGRASYON_TIP.MIKROV16],
])('a wipe of %s spares unsent rows, and a download brings the rest back', async (items, tip) => {
  await openTerminal(tip);
  const { stok_kodu = '' } = (await db.row<{ stok_kodu: string }>(`SELECT * FROM ${items}`)) ?? {};
  await insertBarcode(db, { barkod: 'NEW', stok_kodu, birim_adi: 'ADET', tip: 0 });
  const { cari_kodu = '' } = (await db.row('SELECT cari_kodu FROM CARI_HESAPLAR')) ?? {};
  await db.run(
    `INSERT INTO doc2 (evrakTipi, evrakAktarimDurum, evrakCariKodu, cariHareket) VALUES (?, 0, ?, -11)`,
    [O_EVRAK_TIPI.TAHSILAT, cari_kodu],
  );
  await db.run('UPDATE CARI_HESAPLAR SET bakiye = bakiye - 11 WHERE cari_kodu = ?', [cari_kodu]);
  const before = await everything();
  expect(before[items]).not.toEqual([]);
  // The next download begins with the items all the same: what names them needs them.
  office.misbehave([{ kind: 'drop', veri_tipi: DB_TABLES.STOK_SATIS_FIYAT_LISTELERI }]);
  expect((await download()).complete).toBe(false);

  await wipeDownloadedData();
  expect(await everything()).toMatchObject({
    [items]: [],
    // What he owes by now is known here alone.
    CARI_HESAPLAR: [expect.stringContaining(`"${cari_kodu}"`)],
    [items.replace('STOKLAR', 'BARKOD_TANIMLARI')]: [expect.stringContaining('"NEW"')],
    KASA_TANIMLARI: before.KASA_TANIMLARI,
    doc2: before.doc2,
  });
  expect(getlocalstorage('son_veri_tarihi')).toBe(NEVER);
  expect(getlocalstorage(sinceKey(DB_TABLES.KASA_TANIMLARI))).not.toBe(NEVER);

  await download();
  expect(await everything()).toEqual(before);
});

test('an item that is made after a wipe is still there after the next download', async () => {
  await openTerminal(ENTEGRASYON_TIP.MIKROV16);
  await wipeDownloadedData();
  const incir = { stok_kodu: 'INCIR', stok_adi: 'KURU INCIR' };
  await addStockCard({ ...incir, birim1_adi: 'ADET', fiyat: 3 } as CardRecord);
  await download();
  expect(await findCards({ text: 'incir', targets: ['stok_kodu'] }, 0, 20)).toEqual([incir]);
});

test('a reset of the dates is logged, and the log shows one month', async () => {
  await openTerminal(ENTEGRASYON_TIP.KX4);
  await db.run(`INSERT INTO LOG (log_tipi, log_tarihi) VALUES ('OLD', '2020-01-01 00:00:00')`);
  await resetSinceDates();
  expect(getlocalstorage(sinceKey(DB_TABLES.KASA_TANIMLARI))).toBe(NEVER);
  const logged = async () => (await recentActivity()).map((it) => it.log_tipi);
  await expect.poll(logged).toContain('SON_VERI_TARIH_SIFIRLA');
  expect(await logged()).not.toContain('OLD');
});

const file = (bytes: Bytes, name = ''): PublicFile => ({ name, read: async () => bytes });
const restore = (master: Bytes, documents?: Bytes, mayReplace = async () => true) =>
  restoreBackup({ master: file(master), documents: documents && file(documents) }, mayReplace);

const read = async (file: Blob): Promise<Bytes> => new Uint8Array(await file.arrayBuffer());
const readBoth = async ({ master, documents }: Snapshot) => ({
  master: await read(master),
  documents: await read(documents),
});
const backUp = async () => readBoth(await takeSnapshot());

test('only the user’s own backups are listed, each with its document file', () => {
  layOver({ kod_eki: 'T1' });
  const names = ['KorvendT1', 'KorvendT12', 'KorvendT1_2', 'doc_T1', 'doc_T12'];
  const files = names.map((it) => file(new Uint8Array(), `${it}_20260305140709.db`));
  expect(backupsAmong(files)).toEqual([{ master: files[0], documents: files[3] }]);
});

test('a restore brings the rows back, resets the dates and keeps the larger counters', async () => {
  await openTerminal(ENTEGRASYON_TIP.KX4);
  await sell(500);
  const { KODYONETIMI, doc, bitenler, ...saved } = await everything();
  const { master, documents } = await backUp();
  await sell(600);
  await db.run('DELETE FROM STOKLAR');

  await restore(master, documents);
  expect(await everything()).toMatchObject(saved);
  expect(getlocalstorage(sinceKey(DB_TABLES.STOKLAR))).toBe(NEVER);
  expect((await nextNumber('seri_satis')).sira).toBe(601);
  expect((await nextNumber(COLLISION_KEY)).sira).toBe(601);

  // On another device it is the backup's counter that is ahead.
  await openTerminal(ENTEGRASYON_TIP.KX4);
  await restore(master);
  expect((await nextNumber('seri_satis')).sira).toBe(501);
  expect(await db.rows('SELECT * FROM doc2')).toEqual([]);
});

test('an electronic invoice is not numbered again on another device that restores a backup', async () => {
  const sellElectronically = async () => {
    const evrak: StorableEvrak = { seri_kaynak: 'seri_earsiv', numara_onerildi: true };
    await saveDocument(storedAs.SATIS, evrak);
    // It is sent, and kept no longer.
    await db.run('UPDATE doc2 SET evrakAktarimDurum = 2');
    await db.run('DELETE FROM doc2');
    return [evrak.sira_no, Number(evrak.belge_no?.slice(-9))];
  };
  await openTerminal(ENTEGRASYON_TIP.KX4);
  const [sira = 0, belge = 0] = (await sellElectronically()).map(Number);
  const { master, documents } = await backUp();
  await openTerminal(ENTEGRASYON_TIP.KX4);
  await restore(master, documents);
  expect(await sellElectronically()).toEqual([sira + 1, belge + 1]);
});

test('a backup holds nothing of what was deleted before it', async () => {
  await openTerminal(ENTEGRASYON_TIP.KX4);
  const holds = async (text: string) =>
    Object.values(await backUp()).map((file) => Buffer.from(file).includes(text));
  const name = 'BASKASININ MUSTERISI';
  await db.run('UPDATE CARI_HESAPLAR SET cari_adi = ?', [name]);
  await db.run('INSERT INTO doc (_id, _value) VALUES (1, ?)', [name]);
  expect(await holds(name)).toEqual([true, true]);
  await db.run('DELETE FROM doc WHERE _id = 1');
  await wipePelmorData();
  expect(await holds(name)).toEqual([false, false]);
});

test('a file gives back the room of what was deleted, once that is most of it', async () => {
  await openTerminal(ENTEGRASYON_TIP.KX4);
  const pages = async () => (await db.row('PRAGMA documents.page_count'))?.page_count as number;
  await db.run('INSERT INTO doc VALUES (?, zeroblob(8000000)), (?, zeroblob(3000000))', ['a', 'b']);
  await db.run("DELETE FROM doc WHERE _id = 'b'");
  const full = await pages();
  await db.job('compactFiles');
  expect(await pages()).toBe(full);
  await db.run("DELETE FROM doc WHERE _id = 'a'");
  await db.job('compactFiles');
  expect(await pages()).toBeLessThan(200);
});

test('what was begun with the payment terminal or the marketplace outlives a restore', async () => {
  await openTerminal(ENTEGRASYON_TIP.KX4);
  const pay = (uuid: string) =>
    notePayment(O_EVRAK_TIPI.SATIS, { uuid, purpose: 'invoice', amount: 1, evrak: { uuid } });
  const begun = async () => [
    (await openPayments(O_EVRAK_TIPI.SATIS)).map(({ uuid }) => uuid),
    (await db.rows<{ uuid: string }>('SELECT uuid FROM terminal_bildirimleri')).map(
      (it) => it.uuid,
    ),
    (await openClosings()).map(({ siparis }) => siparis),
    (await db.rows<{ lckFlg: number }>('SELECT lckFlg FROM doc2')).map((it) => it.lckFlg),
  ];
  const tell = (uuid: string) => keptNotice({ evrak: { uuid }, amount: 1, refund: false });
  await pay('settled');
  await db.batch([tell('settled')]);
  await sell(500);
  const { master, documents } = await backUp();
  await db.batch([
    { sql: 'DELETE FROM terminal_bildirimleri' },
    ...paymentBooked({ uuid: 'settled' }, { amount: 1 }),
    tell('new'),
  ]);
  await pay('new');
  await db.run('UPDATE doc2 SET lckFlg = ?', [LCK_FLG.PAVO_CANCEL_SALE_LCK]);
  await noteClosing({ siparis: 'new', tur: 'upload', evrak: {} });

  await restore(master, documents);
  expect(await begun()).toEqual([['new'], ['new'], ['new'], [LCK_FLG.PAVO_CANCEL_SALE_LCK]]);
  await restore(master);
  expect(await begun()).toEqual([['new'], ['new'], ['new'], [LCK_FLG.PAVO_CANCEL_SALE_LCK]]);

  // Another device takes over what its predecessor had begun.
  await openTerminal(ENTEGRASYON_TIP.KX4);
  await restore(master, documents);
  expect(await begun()).toEqual([['settled'], ['settled'], [], [0]]);
});

test('a sale that was voided since the backup comes back locked', async () => {
  await openTerminal(ENTEGRASYON_TIP.KX4);
  await sell(500);
  await sell(501);
  await db.batch(paymentBooked({ uuid: 'sale-500' }, { amount: 1 }));
  const { master, documents } = await backUp();
  await db.batch([paymentVoided('sale-500'), { sql: 'DELETE FROM doc2' }]);
  await restore(master, documents);
  expect(await db.rows('SELECT lckFlg FROM doc2 ORDER BY id')).toEqual([
    { lckFlg: LCK_FLG.PAVO_CANCEL_SALE_LCK },
    { lckFlg: 0 },
  ]);
});

test('of a backup comes back what nobody has sent since', async () => {
  await openTerminal(ENTEGRASYON_TIP.KX4);
  for (const uuid of ['sent', 'no answer', 'waits', 'sent and not kept', 'deleted']) {
    await db.run(
      `INSERT INTO doc2 (evrakUUID, evrakTipi, evrakAktarimDurum, evrakDetay) VALUES (?, ?, 0, '{}')`,
      [uuid, O_EVRAK_TIPI.SATIS],
    );
  }
  const backup = await backUp();
  await db.batch([
    { sql: 'UPDATE doc2 SET evrakAktarimDurum = 2 WHERE id = 1' },
    { sql: `UPDATE doc2 SET evrakAktarimDurum = 1, evrakDetay = '{"as":"sent"}' WHERE id = 2` },
    { sql: 'UPDATE doc2 SET evrakAktarimDurum = 1 WHERE id = 4' },
    { sql: 'DELETE FROM doc2 WHERE id > 3' },
  ]);
  await restore(backup.master, backup.documents);
  const queue = async () =>
    (await gonderilecek_evraklari_getir(O_EVRAK_TIPI.SATIS)).map(({ uuid, aktarim_durum, as }) => [
      uuid,
      aktarim_durum,
      as,
    ]);
  expect(await queue()).toEqual([
    ['waits', 0, undefined],
    ['deleted', 0, undefined],
    ['no answer', 1, 'sent'],
  ]);

  // Another device knows nothing: they can't be changed, and wait until their user sends them.
  await openTerminal(ENTEGRASYON_TIP.KX4);
  await restore(backup.master, backup.documents);
  await expect(openInEditor(1)).rejects.toMatchObject({ reason: 'taken' });
  expect(await evrak_getir(1)).toMatchObject({ wasRefused: false });
  expect(await unansweredTypes()).toEqual([]);
  expect((await queue()).map(([, durum]) => durum)).toEqual([1, 1, 1, 1, 1]);
});

test('a document that goes on through a restore is not over by that', async () => {
  await openTerminal(ENTEGRASYON_TIP.KX4);
  await db.run("INSERT INTO doc2 (evrakUUID, evrakAktarimDurum, evrakDetay) VALUES ('a', 1, '{}')");
  const backup = await backUp();
  await restore(backup.master, backup.documents);
  // The server refuses it.
  await evrak_red_isaretle([1]);
  await restore(backup.master, backup.documents);
  expect(await db.rows('SELECT evrakUUID FROM doc2')).toEqual([{ evrakUUID: 'a' }]);
});

test('the suspended invoice and the day go and come with their documents', async () => {
  await openTerminal(ENTEGRASYON_TIP.KX4);
  const known = () => [
    askida_fatura_getir()?.uuid,
    entriesOfDay(formatYYYYMMDD(new Date())).map(({ uuid }) => uuid),
  ];
  const before = await backUp();
  const uuid = 'sale';
  const sold = { uuid, tarih: formatYYYYMMDD(new Date()), veriTipi: VERI_TIPI.SATIS, tutar: 500 };
  await storeChanges({
    statements: [
      {
        sql: "INSERT INTO doc2 (evrakUUID, evrakAktarimDurum, evrakDetay) VALUES (?, 0, '{}')",
        args: [uuid],
      },
    ],
    values: {
      ...changedSummary((entries) => gunlukOzetEkle(entries, sold as DlReport)),
      ...writtenInvoice({
        uuid,
        seri_no: 'A',
        sira_no: 1,
        cari_kodu: 'C',
        acikta_kalan_meblag: 399,
      }),
    },
  });
  const after = await backUp();
  await restore(before.master, before.documents);
  expect(known(), 'nobody owes it any more').toEqual([undefined, []]);

  await openTerminal(ENTEGRASYON_TIP.KX4);
  await restore(after.master, after.documents);
  expect(known(), 'on a new device').toEqual([uuid, [uuid]]);

  await db.run('UPDATE doc2 SET evrakAktarimDurum = 2');
  await restore(before.master, before.documents);
  expect(known(), 'the server has it').toEqual([uuid, [uuid]]);
});

test.each([
  ['unsent', 0, { acikta_kalan_meblag: 400, tahsil_edildi: false }],
  ['sent', 2, undefined],
])(
  'an invoice whose collection is %s owes what is left after a restore',
  async (_, durum, left) => {
    await openTerminal(ENTEGRASYON_TIP.KX4);
    const store = (uuid: string, moved: number, owed?: number) =>
      storeChanges({
        statements: [
          {
            sql: `INSERT INTO doc2 (evrakUUID, evrakAktarimDurum, evrakCariKodu, cariHareket, evrakDetay)
                VALUES (?, 0, 'C', ?, '{}')`,
            args: [uuid, moved],
          },
        ],
        values: writtenInvoice({
          ...{ uuid: 'sale', seri_no: 'A', sira_no: 1, cari_kodu: 'C' },
          ...{ acikta_kalan_meblag: owed ?? 0, tahsil_edildi: !owed },
        }),
      });
    await store('sale', 500, 400);
    const { master, documents } = await backUp();
    await db.run('UPDATE doc2 SET evrakAktarimDurum = 2');
    await store('collection', -400);
    await db.run("UPDATE doc2 SET evrakAktarimDurum = ? WHERE evrakUUID = 'collection'", [durum]);
    // As an upload does once all is sent.
    if (durum === 2) await storeChanges({ values: writtenInvoice() });
    await restore(master, documents);
    if (left) expect(askida_fatura_getir()).toMatchObject(left);
    else expect(askida_fatura_getir()).toBeUndefined();
  },
);

test('a document whose number was typed again meanwhile comes back under the next one', async () => {
  await openTerminal(ENTEGRASYON_TIP.KX4);
  const save = (uuid: string) =>
    saveDocument(storedAs.SATIS, { uuid, seri_no: 'FAT', sira_no: 7000 });
  const deleted = await save('deleted');
  const { master, documents } = await backUp();
  await evrak_sil(deleted);
  await save('again');
  await db.run("UPDATE doc2 SET evrakAktarimDurum = 2 WHERE evrakUUID = 'again'");
  await restore(master, documents);
  expect(
    await db.rows(
      "SELECT evrakUUID, evrakSira1, evrakDetay ->> 'sira_no' AS sira_no FROM doc2 ORDER BY evrakUUID",
    ),
  ).toMatchObject([{ evrakSira1: 7000 }, { evrakSira1: 7001, sira_no: 7001 }]);
  expect(getlocalstorage(RENUMBERED)).toBe('FAT 7000 → FAT 7001');
});

test('whoever restores a colleague’s backup keeps his own warehouse', async () => {
  await openTerminal(ENTEGRASYON_TIP.KX4);
  const warehouses = () => db.rows('SELECT * FROM KULLANICI_DEPO');
  const own = await warehouses();
  await db.run("UPDATE KULLANICI_DEPO SET kullanici_adi = 'colleague', depo_kodu = 99");
  const { master, documents } = await backUp();
  await openTerminal(ENTEGRASYON_TIP.KX4);
  await restore(master, documents);
  expect(await warehouses()).toEqual(own);
});

test('labels that were printed since the backup do not come out again', async () => {
  await openTerminal(ENTEGRASYON_TIP.KX4);
  const label = { uuid: 'l', data: '', count: 1, barkod: '', stok_adi: '', stok_kodu: '' };
  const items = [{ ...label, url: '', bluetoothAddr: '', depo: '' }];
  await backupLabelPrintDoc({ items, sadece_evrak: false });
  const { master, documents } = await backUp();
  await backupLabelPrintDoc({ items: [], sadece_evrak: false });
  await restore(master, documents);
  expect(await getLabelPrintDoc()).toBeUndefined();

  await openTerminal(ENTEGRASYON_TIP.KX4);
  await restore(master, documents);
  expect(await getLabelPrintDoc()).toHaveLength(1);
});

test('what the airport desk has sent since the backup does not go up again', async () => {
  await openTerminal(ENTEGRASYON_TIP.KX4);
  const lock = { cari_kodu: 'V1', cari_kilitli_flag: 1 };
  await db.transaction((tx) => enqueue(tx, vehicleLocks, lock));
  await appendDeskRecord('hires', { cari_kodu: 'V1' });
  await appendDeskRecord('hires', { cari_kodu: 'V2' });
  const { master, documents } = await backUp();
  const [sent, waits] = await takeDeskRecords('hires');
  await dropDeskRecords('hires', new Set([sent?.uuid]));
  await settle(vehicleLocks, [lock], []);
  await restore(master, documents);
  expect(await takeDeskRecords('hires')).toEqual([{ ...waits, aktarim_durum: 1 }]);
  expect(await queued(db, vehicleLocks)).toEqual([]);
});

test('a document that a restore keeps has moved the restored stock and balance too', async () => {
  await openTerminal(ENTEGRASYON_TIP.KX4);
  await db.run(`INSERT INTO CARI_HESAPLAR (id, cari_kodu, bakiye) VALUES (-9, 'C', 100)`);
  await db.run(`INSERT INTO STOK_MIKTAR (stokkodu, depo_kodu, miktar) VALUES ('S', '4', 20)`);
  const { master, documents } = await backUp();
  await db.run(
    `INSERT INTO doc2 (evrakUUID, evrakTipi, evrakAktarimDurum, evrakDetay, evrakCariKodu, cariHareket, lckFlg)
     VALUES ('void', ?, 0, ?, 'C', 50, ?)`,
    [
      O_EVRAK_TIPI.SATIS,
      JSON.stringify({
        normal_iade: 0,
        depoid: 4,
        stok_listesi: [{ stok_kodu: 'S', miktar: 3, birim_katsayi: 1 }],
      }),
      LCK_FLG.PAVO_CANCEL_SALE_LCK,
    ],
  );
  await restore(master, documents);
  expect(await db.row(`SELECT miktar FROM STOK_MIKTAR WHERE stokkodu = 'S'`)).toEqual({
    miktar: 17,
  });
  expect(await db.row(`SELECT bakiye FROM CARI_HESAPLAR WHERE cari_kodu = 'C'`)).toEqual({
    bakiye: 150,
  });
});

test('a backup of an older version is migrated, one of a newer version refused', async () => {
  await openTerminal(ENTEGRASYON_TIP.KX4);
  await sell(500);
  await db.run('ALTER TABLE doc2 DROP COLUMN lckFlg');
  await db.run('PRAGMA documents.user_version = 1');
  const older = await backUp();
  await db.run('PRAGMA documents.user_version = 9999');
  const newer = await backUp();
  await openMemoryStore();
  await expect(restore(newer.master, newer.documents)).rejects.toMatchObject({ reason: 'newer' });
  await restore(older.master, older.documents);
  expect(await db.rows('SELECT lckFlg FROM doc2')).toEqual([{ lckFlg: 0 }]);
});

test('another company’s backup is refused, one that names no company is not', async () => {
  layOver({ sirket_vkn: '' });
  await openMemoryStore();
  await sell(500);
  const other = await backUp();
  const unnamed = await readBoth(await db.job('takeSnapshot'));
  await openDatabases(db, 'another.example');
  await setUpDatabases();
  const own = await backUp();

  await expect(restore(other.master)).rejects.toMatchObject({ reason: 'foreign' });
  await expect(restore(own.master, other.documents)).rejects.toMatchObject({ reason: 'foreign' });
  expect(await db.rows('SELECT * FROM doc2')).toEqual([]);
  expect(await restore(unnamed.master, unnamed.documents)).toBe(true);

  // The same company is known by its tax number, under whichever address.
  layOver({ sirket_vkn: '1234567890' });
  const named = await backUp();
  await openDatabases(db, '10.0.0.5');
  await setUpDatabases();
  expect(await restore(named.master, named.documents)).toBe(true);
});

test('a restore that is refused or fails leaves everything as it was', async () => {
  await openTerminal(ENTEGRASYON_TIP.KX4);
  await sell(500);
  const { master, documents } = await backUp();
  await sell(600);
  const before = await everything();
  const since = getlocalstorage(sinceKey(DB_TABLES.STOKLAR));

  const unusable: [string, Bytes, Bytes][] = [
    ['empty', new Uint8Array(), documents],
    ['no database', new TextEncoder().encode('Merhaba '.repeat(999)), documents],
    ['cut off', master.slice(0, master.length / 2), documents],
    ['overwritten', master.slice().fill(7, 100_000, 200_000), documents],
    ['swapped', documents, master],
    ['documents cut off', master, documents.slice(0, -5000)],
  ];
  for (const [what, ...pair] of unusable) {
    await expect(restore(...pair), what).rejects.toMatchObject({ reason: 'damaged' });
  }
  expect(await restore(master, documents, async () => false)).toBe(false);
  await db.run(
    `CREATE TRIGGER documents.full BEFORE INSERT ON doc2 BEGIN SELECT RAISE(FAIL, 'full'); END`,
  );
  await expect(restore(master, documents)).rejects.toThrow('full');
  expect(await everything()).toEqual(before);
  expect(getlocalstorage(sinceKey(DB_TABLES.STOKLAR))).toBe(since);

  let running: Promise<unknown> | undefined;
  const duringDownload = restore(master, documents, async () => {
    running = download();
    return true;
  });
  await expect(duringDownload).rejects.toThrow(TransferRunning);
  await running;
});
