/*
 * Takes counts and consumption slips through the document flow and the database, to test how they
 * are stored, backed up and resumed. `started` gives a document with a first line, `written` waits
 * for its backup and returns the row's id, and `resumed` opens a document from such an id. Most
 * cases follow this path and then compare the draft, the backup rows and the stored document. The
 * tab and screen modules are mocked.
 */
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { removelocalstorage } from '../../../base/storage';
import type { DepoSayimDocument } from '../../../document/count';
import { stock } from '../../../document/fixture';
import { backupOf } from '../../../flow/draftBackup';
import { reopen } from '../../../flow/edit';
import { closeDocument, openEditor } from '../../../flow/editor';
import { begin, complete, type Fields } from '../../../flow/fixture';
import type { Kind, OpenDocument } from '../../../flow/kind';
import { db } from '../../../store/databases';
import { evrak_getir } from '../../../store/documents/documents';
import {
  backupEvrak,
  leaveBackup,
  listBackups,
  readBackup,
} from '../../../store/documents/draftBackups';
import { evraklari_getir } from '../../../store/documents/listing';
import { setUpWarehouses } from '../fixture';
import { consumption } from './consumption';
import { count } from './count';
import { resumable, resume } from './resume';

vi.mock('../../../platform/tab', async (original) => ({
  ...(await original()),
  onHidden: vi.fn(),
}));
vi.mock('../../../ui/screen', () => ({ navigate: vi.fn(), goBackTo: vi.fn() }));

type Open = OpenDocument<DepoSayimDocument>;

beforeEach(() => setUpWarehouses({ aynikodlu_deposayim: 0 }));

/**
 * Resolves to the line that was added, which the tests on prices and deletion go on to change.
 */
const add = ({ draft }: Open, stok_kodu: string, miktar = 1) =>
  draft.satirEkle(stock({ stok_kodu }), miktar);
/**
 * Waits until the queue of writes is empty, so what is read next is settled. A document without a
 * backup row gives 0.
 */
const written = async ({ draft }: Open) => (await backupOf(draft)?.settledId()) ?? 0;
/**
 * Going through JSON gives plain data, detached from the live document, to compare with what is
 * read back.
 */
const asStored = ({ draft }: Open): unknown => JSON.parse(JSON.stringify(draft.evrak));

/**
 * The line of three S1 gives the backup a first change to write.
 */
async function started(kind: Kind<DepoSayimDocument>, fields?: Fields): Promise<Open> {
  const document = await begin(kind, fields);
  await add(document, 'S1', 3);
  return document;
}

async function resumed(id: number): Promise<Open> {
  const document = await resume(id);
  if (!document) throw new Error('Unreadable');
  return document;
}

test('a count is stored with its counted lines, moves no stock, and proposes the next number', async () => {
  const document = await started(count, {
    sayim_evrak_no: '40',
    sayim_sira_no: '2',
    evrak_tarihi: '2026-03-05',
  });
  await add(document, 'S2', 0);
  await add(document, 'S3', -2);
  // The line with 0 is not stored, while the negative one is. The others keep their places in the
  // draft, so `stok_idx` goes from 0 to 2.
  expect((await evrak_getir(await complete(document)))?.evrak).toMatchObject({
    evrak_tarihi: '2026-03-05 00:00:00',
    belge_tarihi: '2026-03-05 00:00:00',
    depo_kodu: '1',
    depo_adi: 'Merkez',
    sayimbilgisi: '40 - 2.Sayım',
    sayim_tanim: 'PELMOR',
    stok_listesi: [
      { miktar: 3, stok_idx: 0 },
      { miktar: -2, stok_idx: 2 },
    ],
  });
  // The total is 3 - 2 = 1, over the two lines that were stored.
  expect(await evraklari_getir(count.stored.tip)).toMatchObject([{ yekun: 1, satir_sayisi: 2 }]);
  expect(await db.rows('SELECT miktar FROM STOK_MIKTAR')).toEqual([{ miktar: 100 }]);
  // One above the 40 that was just stored. The second `begin` expects 41 again after the
  // remembered number is removed, so the proposal must not depend on that entry.
  const next = { draft: { evrak: { sayim_evrak_no: '41' } } };
  expect(await begin(count)).toMatchObject(next);
  // As a sign-out does.
  removelocalstorage('hafiza_sayim_evrak_no');
  expect(await begin(count)).toMatchObject(next);
});

test.each([count, consumption])('midnight leaves the day of $stored.tip alone', async (kind) => {
  // Registered before the clock is changed, so real time returns even when an expectation fails.
  onTestFinished(() => void vi.useRealTimers());
  vi.setSystemTime('2026-12-31 23:40');
  const document = await started(kind);
  await openEditor(document);
  // The clock passes midnight with the editor open. Both dates must stay on 31 December, while
  // `evrak_saat` takes the time of completion, 00:20.
  vi.setSystemTime('2027-01-01 00:20');
  const { evrak } = (await evrak_getir(await complete(document))) ?? {};
  closeDocument();
  const day = '2026-12-31 00:00:00';
  expect(evrak).toMatchObject({ evrak_tarihi: day, belge_tarihi: day, evrak_saat: '00:20' });
});

// A number can also be too long: the one with 13 digits gets the same message as 0 and as text.
test.each<[Fields, string]>([
  [{ sayim_evrak_no: '' }, 'Sayım Evrak No Boş Geçilemez'],
  [{ sayim_evrak_no: '0' }, 'Sıra No Hatalı'],
  [{ sayim_evrak_no: 'x' }, 'Sıra No Hatalı'],
  [{ sayim_evrak_no: '8694821884899' }, 'Sıra No Hatalı'],
  [{ evrak_tarihi: '' }, 'Evrak Tarihi Boş Geçilemez'],
])('%o is refused', (fields, message) => expect(begin(count, fields)).rejects.toThrow(message));

test('the one backup follows every change, also those made while it is written', async () => {
  const document = await started(count);
  const { draft } = document;
  // Each entry changes the draft in another way: several lines at once, a price, a deletion, a
  // single line, and at last a whole write without any change.
  const changes = [
    () => Promise.all(['S2', 'S3', 'S1', 'S4'].map((code) => add(document, code))),
    async () => draft.satirFiyatDegistir(await add(document, 'S2'), 7),
    async () => {
      // S5 comes after S3, so deleting S3 moves S5 up one place. A backup that kept the old
      // positions would no longer equal the draft.
      const line = await add(document, 'S3');
      await add(document, 'S5');
      draft.satirSil(line);
    },
    () => add(document, 'S5'),
    () => backupOf(draft)?.writeWhole(),
  ];
  // Compared after each change and not just at the end, so a later whole write cannot hide a step
  // that was lost.
  for (const change of changes) {
    await change();
    expect(await readBackup(await written(document))).toEqual(asStored(document));
  }
  expect(await listBackups()).toMatchObject([{ sayim_tanim: 'PELMOR', depo_adi: 'Merkez' }]);
  // The last change was `writeWhole`, which must leave no separate lines behind.
  expect(await db.rows('SELECT 1 FROM depo_sayim_yedek_satirlari')).toEqual([]);
});

test('a scan writes its own line, not the document', async () => {
  const document = await started(count);
  // The first write has to be over before the spy is set, or S1 would turn up among its calls.
  await written(document);
  const write = vi.spyOn(db, 'writeAside');
  await add(document, 'S2');
  await written(document);
  // Collects the stock codes from all that was written. An S1 here would mean that the whole
  // document was written again.
  expect(JSON.stringify(write.mock.calls).match(/S\d/g)).toEqual(['S2']);
});

test('a write that fails is made up for by the next', async () => {
  const document = await started(count);
  await written(document);
  vi.spyOn(console, 'error').mockImplementationOnce(() => {});
  // Just one write fails. `written` still resolves after it, and the write for S3 then has to
  // bring S2 along.
  vi.spyOn(db, 'writeAside').mockRejectedValueOnce(new Error('full'));
  await add(document, 'S2');
  await written(document);
  await add(document, 'S3');
  expect(await readBackup(await written(document))).toEqual(asStored(document));
});

test('what is left while a download is stored is taken up again with its last lines', async () => {
  const document = await started(count);
  backupOf(document.draft)?.opened({ tip: count.stored.tip });
  await written(document);
  const { writeAside } = db;
  // Replaced by the promise's own `resolve`, so the test decides when the held write may go on.
  let stored = () => {};
  const download = new Promise<void>((resolve) => {
    stored = resolve;
  });
  vi.spyOn(db, 'writeAside').mockImplementationOnce(async (statements) => {
    await download;
    return writeAside(statements);
  });
  await add(document, 'S2');
  // Gives the write for S2 a turn to start, so that S3 is added while it is held up.
  await Promise.resolve();
  await add(document, 'S3');
  backupOf(document.draft)?.closed();
  // The write is released after `resumable` has been called. The list must therefore wait for it,
  // or it would miss the last lines.
  setTimeout(stored, 50);

  const [backup] = await resumable();
  // S1 from the start, S2 from the held write and S3 from after it.
  expect((await resumed(backup?.id ?? 0)).draft.stok_listesi).toHaveLength(3);
});

test('a backup goes when its count is stored, not before, and no other goes with it', async () => {
  const abandoned = await started(count, { sayim_tanim: 'left' });
  const id = await written(abandoned);
  const document = await started(count);
  // Makes storing the count fail inside the database, to show that its backup survives a failed
  // completion.
  await db.run(
    `CREATE TEMP TRIGGER full BEFORE INSERT ON doc2 BEGIN SELECT RAISE(ABORT, 'full'); END`,
  );
  await expect(complete(document)).rejects.toThrow('full');
  expect(await listBackups()).toHaveLength(2);
  await db.run('DROP TRIGGER full');
  await add(document, 'S2');
  await complete(document);
  // A late whole write on a completed count must not bring its backup back.
  backupOf(document.draft)?.writeWhole();
  await written(document);
  expect(await listBackups()).toMatchObject([{ id }]);

  const again = await resumed(id);
  // This count was never stored, so it keeps its uuid when resumed, and its next writes go to the
  // same row.
  expect(again.draft.evrak).toMatchObject({
    uuid: abandoned.draft.evrak.uuid,
    sayimbilgisi: '2 - 1.Sayım',
  });
  await add(again, 'S1');
  expect(await written(again)).toBe(id);
  await complete(again);
  expect(await listBackups()).toEqual([]);
});

test.each([count, consumption])(
  'what is resumed from a stored $stored.tip is no repeat of it, even when that has been sent',
  async (kind) => {
    const stored = await complete(await started(kind));
    expect(await listBackups(), 'it could be booked a second time').toEqual([]);
    // Every call reopens the same stored document, so several edits of one original can leave
    // backups side by side.
    const edited = async (miktar: number) => {
      const edit = await reopen(kind, stored);
      backupOf(edit.draft)?.opened({ tip: kind.stored.tip, original: edit.draft.evrak.uuid });
      await add(edit, 'S2', miktar);
      return edit;
    };
    // While the original can be changed, an edit goes on as one, and none outlives another.
    const first = await written(await edited(1));
    await written(await edited(2));
    // Completing the first edit returns the id of the original, so it was changed in place. The
    // backup of the second edit must be gone as well.
    expect(await complete(await resumed(first))).toBe(stored);
    expect(await db.rows('SELECT 1 FROM depo_sayim_yedekler')).toEqual([]);

    const edit = await edited(3);
    const backup = await written(edit);
    await leaveBackup(backup);
    expect(await listBackups()).toMatchObject([{ isSent: 0 }]);
    // With its original gone from `doc2`, the backup is listed as sent. From here on a resumed
    // edit must become a document of its own, with a new uuid.
    await db.run('DELETE FROM doc2');
    expect(await listBackups()).toMatchObject([{ isSent: 1 }]);

    const again = await resumed(backup);
    expect(again.kind).toBe(kind);
    expect(again.draft.stok_listesi).toHaveLength(edit.draft.stok_listesi.length);
    expect(again.draft.evrak.uuid).not.toBe(edit.draft.evrak.uuid);
    // Looks for the key itself, as a key holding undefined would also be wrong on a consumption.
    expect('sayim_evrak_no' in again.draft.evrak, 'only a count is numbered so').toBe(
      kind === count,
    );
  },
);

// Both slips start out with number 1. The second is completed first and keeps it, so the one that
// was left moves on to 2.
test('a consumption that was left gets the next number when another has taken its own', async () => {
  const backup = await written(await started(consumption));
  await complete(await started(consumption));
  const { draft } = await resumed(backup);
  const id = await complete({ kind: consumption, draft });
  expect(draft.evrak).toMatchObject({ seri_no: 'SRF', sira_no: '2' });

  const edit = await reopen(consumption, id);
  backupOf(edit.draft)?.opened({ tip: consumption.stored.tip, original: edit.draft.evrak.uuid });
  await add(edit, 'S2');
  const left = await written(edit);
  await leaveBackup(left);
  await db.run('UPDATE doc2 SET evrakAktarimDurum = 2');
  const again = await resumed(left);
  await complete(again);
  // Numbers 1 and 2 are taken, the latter by the original of this edit. The resumed edit is a new
  // slip and gets 3.
  expect(again.draft.evrak).toMatchObject({ seri_no: 'SRF', sira_no: '3' });
});

test('a backup with the uuid of a stored document is resumed under another', async () => {
  const stored = await started(count);
  await complete(stored);
  // Writes the backup by hand after completion, to get a row whose uuid already belongs to a
  // stored document.
  const { draft } = await resumed(await backupEvrak(stored.draft.evrak));
  expect(draft.evrak.uuid).not.toBe(stored.draft.evrak.uuid);
});
