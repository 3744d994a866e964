/*
 * Runs the real upload code against a store in memory and a simulated back office that can be told
 * to misbehave. A test saves documents, sets a fault and uploads; then it compares the result
 * code, the state of each row on the device and what the office has received. Together these show
 * that a document is neither lost nor booked twice, whichever side fails. The office and the
 * signed-in user are shared by all tests, so both are set up anew before each one. The last test
 * signs the user out and has to stay at the end.
 */
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { openTestOffice } from '../../../peers/backOffice/testOffice';
import type { Fault } from '../../../peers/faults';
import { getlocalstorage, setlocalstorage } from '../../base/storage';
import { ENTEGRASYON_TIP, LCK_FLG, O_EVRAK_TIPI } from '../../domain/enums';
import { type StoredKind, storedAs } from '../../domain/storedKinds';
import { glbPelmorUser } from '../../domain/user';
import { db } from '../../store/databases';
import {
  evrak_getir,
  evrak_guncelle,
  leaveEditor,
  markPrinted,
  openInEditor,
  saveDocument,
  setLock,
} from '../../store/documents/documents';
import { evraklari_getir } from '../../store/documents/listing';
import { OUTCOME } from '../../store/documents/row';
import { evrak_red_isaretle, gonderilecek_evraklari_getir } from '../../store/documents/sendQueue';
import { openMemoryStore } from '../../store/memoryStore';
import { onSignOut } from '../account/account';
import { hasNotice, keptNotice, sendNotices } from '../online/terminalNotices';
import { gonderilen_evrak_idleri_getir, sendUnanswered, veri_gonder_tt } from './documentUpload';
import { uploadDocuments } from './storedUpload';
import { texts } from './texts';
import { uploadAll } from './upload';
import { GONDERIM_SONUCU } from './uploadSteps';

// Vitest lifts this call above the imports, so the modules loaded there already get the
// `storeUser` that does nothing.
vi.mock('../../domain/storedUser', () => ({ storeUser: async () => undefined }));

const { GONDERILDI, HATA, EVRAK_YOK, BAGLANAMADI, REDDEDILEN_VAR, COK_BUYUK } = GONDERIM_SONUCU;
const { SATIS, TAHSILAT } = O_EVRAK_TIPI;
/**
 * Faults that name this method leave other requests to the office alone.
 */
const UPLOAD = 'pelmor_veri_gonder_v2';
const sale = storedAs.SATIS;

/**
 * Opened once for the whole file: what one test changes at the office lasts until the next reset.
 */
const { office, wholesaler, signIn } = await openTestOffice();

// The settings are assigned after `signIn`, so they hold whatever the sign-in has put into the
// user. Tests may change them freely, as they are assigned again before the next one.
beforeEach(async () => {
  office.reset();
  signIn();
  Object.assign(glbPelmorUser, {
    gonderilen_evraklari_sakla: '5',
    evrak_kaydet_ve_gonder: '1',
    online_veri_indir_suresi: 0,
    entegrasyon_tipi: ENTEGRASYON_TIP.KX4,
  });
  // A new store also starts the row ids again: a test below expects its first document to have id
  // 1.
  await openMemoryStore();
});

/**
 * Not reset between tests, so no two saved documents share a `sira_no`.
 */
let lastNumber = 0;
/**
 * Customer and item are taken from the wholesaler's own rows, so that they match what the office
 * knows. `more` is spread last and can therefore replace any field, also the whole `stok_listesi`.
 * The returned row id is what the editor and the locks are called with.
 */
function save(kind: StoredKind = sale, more: object = {}): Promise<number> {
  const [customer] = wholesaler.rows('CARI_HESAPLAR');
  const [item] = wholesaler.rows('STOKLAR');
  lastNumber += 1;
  const evrak = {
    seri_no: 'T',
    sira_no: lastNumber,
    cari_kodu: String(customer?.cari_kodu),
    depoid: '4',
    ticaret_turu: '1',
    evrak_turu: '0',
    normal_iade: '0',
    stok_listesi: [{ stok_kodu: item?.stok_kodu, miktar: 1, birim_katsayi: 1, satir_fiyati: 10 }],
    islem_listesi: [{ cinsi: 0, kasa: 'NK01', meblag: 10 }],
    ...more,
  };
  return saveDocument(kind, evrak);
}

/**
 * Sorted by id, so the list follows the order of saving. 0 is waiting, 1 is taken for sending
 * without a settled outcome, 2 is accepted by the office. A document deleted from the device has
 * no entry.
 */
const states = async () =>
  (await db.rows<{ durum: number }>('SELECT evrakAktarimDurum AS durum FROM doc2 ORDER BY id')).map(
    ({ durum }) => durum,
  );
/**
 * One number for each document the office has, telling how often it came in: [1, 1] is two
 * documents that came once each, and a repeat would raise a number, not lengthen the list.
 */
const arrivals = () => office.received().map((document) => document.arrivals);

/** From now on the device fails to note what the server has taken. */
const breakMarks = () =>
  db.run(`CREATE TEMP TRIGGER broken BEFORE UPDATE ON doc2 WHEN new.evrakAktarimDurum = 2
    BEGIN SELECT RAISE(ABORT, 'disk full'); END`);

// `left` holds the states after the first call. Most faults are overcome within that call, so it
// already ends with [2, 2, 2]. A refusal puts the document back to 0, where it can be edited; a
// failed note leaves it at 1, because the office has it and the device doesn't know.
test.each<
  [
    name: string,
    fault: Omit<Fault, 'method'> | 'closed' | 'unmarked',
    result: number,
    left: number[],
  ]
>([
  ['a slow server', { kind: 'slow', ms: 50 }, GONDERILDI, [2, 2, 2]],
  ['a request that never arrives', { kind: 'drop' }, GONDERILDI, [2, 2, 2]],
  ['a lost reply', { kind: 'drop-after' }, GONDERILDI, [2, 2, 2]],
  ['an error of the web server', { kind: 'fail' }, GONDERILDI, [2, 2, 2]],
  ['an unreadable reply', { kind: 'nonsense' }, GONDERILDI, [2, 2, 2]],
  ['a reply without a list of refusals', { kind: 'status', status: 1 }, GONDERILDI, [2, 2, 2]],
  ['a failure of the service', { kind: 'status', status: 99 }, GONDERILDI, [2, 2, 2]],
  ['one refused', { kind: 'refuse', count: 1 }, REDDEDILEN_VAR, [0, 2, 2]],
  ['all refused', { kind: 'refuse' }, REDDEDILEN_VAR, [0, 0, 0]],
  ['a terminal closed in between', 'closed', GONDERILDI, [2, 2, 2]],
  ['a device that could not note what was taken', 'unmarked', HATA, [1, 1, 1]],
])('every document is booked once after %s', async (_, fault, result, left) => {
  for (let i = 0; i < 3; i++) await save();
  // 'closed' fetches the documents for sending and then sends nothing, as if the application had
  // ended between the two steps. 'unmarked' makes the update to state 2 fail on the device. Every
  // other fault is played by the office.
  if (fault === 'closed') await gonderilecek_evraklari_getir(SATIS);
  else if (fault === 'unmarked') await breakMarks();
  else office.misbehave([{ method: UPLOAD, ...fault }]);

  const log = vi.spyOn(console, 'error').mockImplementation(() => undefined);
  expect(await veri_gonder_tt(SATIS)).toBe(result);
  expect(await states()).toEqual(left);
  log.mockRestore();
  // The trigger has to go before the second call, which would otherwise fail to note the documents
  // again. Most cases never made one, hence IF EXISTS.
  await db.run('DROP TRIGGER IF EXISTS broken');

  // The second call sends what the first left. After [2, 2, 2] that is nothing, so it gives
  // EVRAK_YOK; after [0, 2, 2] the one refused document goes up and the result is GONDERILDI.
  const isDone = left.every((state) => state === 2);
  expect(await veri_gonder_tt(SATIS)).toBe(isDone ? EVRAK_YOK : GONDERILDI);
  expect(await states()).toEqual([2, 2, 2]);
  // Three entries, however many requests it took: a document that came in twice is still one here.
  expect(office.received()).toHaveLength(3);
  expect(office.received().some(({ altered, sameNumber }) => altered || sameNumber)).toBe(false);
});

/** A note that takes this many bytes of a request. */
const note = (bytes: number) => ({ aciklama: '"ş'.repeat(bytes / 6) });

/** Answers like a proxy of the usual kind, and counts what it lets pass. */
function limitRequests(onPass?: (request: number) => unknown, limit = 2 ** 20) {
  // Kept before the spy replaces it; calling `globalThis.fetch` inside the mock would call the
  // mock again without end.
  const original = globalThis.fetch;
  let passed = 0;
  vi.spyOn(globalThis, 'fetch').mockImplementation(async (...call) => {
    // Measured in bytes, not characters, since "ş" takes two bytes in UTF-8. With the default
    // limit, a body over 1,048,576 bytes gets status 413; it neither reaches the office nor counts
    // as passed.
    if (Buffer.byteLength(String(call[1]?.body)) > limit) return new Response('', { status: 413 });
    passed += 1;
    // Awaited before the request goes on, so a test can change something on the device while the
    // office has not yet seen the request.
    await onPass?.(passed);
    return original(...call);
  });
  onTestFinished(() => void vi.restoreAllMocks());
  return () => passed;
}
test.each<[name: string, fault: Omit<Fault, 'method'>, result: number, left: number[]]>([
  ['no failure', { kind: 'slow', ms: 1 }, GONDERILDI, [2, 2, 2, 2, 2]],
  ['a lost reply to the second', { kind: 'drop-after' }, GONDERILDI, [2, 2, 2, 2, 2]],
  ['a second that a proxy answers', { kind: 'fail', status: 502 }, GONDERILDI, [2, 2, 2, 2, 2]],
  ['a second that fails by itself', { kind: 'fail' }, GONDERILDI, [2, 2, 2, 2, 2]],
  [
    'a second with a refused document',
    { kind: 'refuse', count: 1 },
    REDDEDILEN_VAR,
    [2, 2, 0, 2, 2],
  ],
])('what is too much for one request goes in three; with %s', async (_, fault, result, left) => {
  const requests = limitRequests();
  for (let i = 0; i < 5; i++) await save(sale, note(130_000));
  // `after: 1` spares the first request and strikes the second. The five documents travel as two,
  // two and one, so the one refused at the head of the second request is the third document, which
  // gives [2, 2, 0, 2, 2].
  office.misbehave([{ method: UPLOAD, after: 1, ...fault }]);
  expect(await veri_gonder_tt(SATIS)).toBe(result);
  expect(await states()).toEqual(left);
  await veri_gonder_tt(SATIS);
  expect(await states()).toEqual([2, 2, 2, 2, 2]);
  // Counts both calls. Three requests are needed without a fault, which leaves three for repeats
  // and for what was refused.
  expect(requests()).toBeLessThanOrEqual(6);
  expect(office.received().filter(({ altered }) => !altered)).toHaveLength(5);
});

test('what waits for a later request can be edited; one that no request can carry holds up no other', async () => {
  for (const bytes of [1_200_000, 100, 800_000]) await save(sale, note(bytes));
  const last = await save(sale, note(200_000));
  // The device that a backup is of may have sent it by a way that takes more.
  const restored = await save(sale, note(1_200_000));
  // Sets by hand what a restored backup leaves: state 1, because the document may have been sent
  // before, with an outcome of its own.
  await db.run('UPDATE doc2 SET evrakAktarimDurum = 1, reddedildi = ? WHERE id = ?', [
    OUTCOME.RESTORED,
    restored,
  ]);
  // While the first request is under way, `last` still waits for a later one and must not be
  // locked yet. Were it taken together with the others, opening it would throw here and the upload
  // would fail.
  limitRequests(async (request) => {
    if (request === 1) await openInEditor(last);
  });
  expect(await veri_gonder_tt(SATIS)).toBe(COK_BUYUK);
  // The first is over the limit and goes back to 0, the next two go up, `last` is skipped because
  // it is open in the editor, and the restored one stays at 1. One document that is too large
  // decides the result, although others were sent.
  expect(await states()).toEqual([0, 2, 2, 0, 1]);
  // It can be corrected, as any that the server has refused.
  const refused = 'SELECT id FROM doc2 WHERE reddedildi = ?';
  // The restored document is just as large but is not marked as refused: the office may already
  // have it, and a correction would then make two versions.
  expect(await db.rows(refused, [OUTCOME.REFUSED])).toEqual([{ id: 1 }]);
  leaveEditor(last);
});

test('a proxy that takes less than usual gets smaller requests', async () => {
  for (let i = 0; i < 5; i++) await save(sale, note(250_000));
  const requests = limitRequests(undefined, 300_000);
  expect(await veri_gonder_tt(SATIS)).toBe(GONDERILDI);
  expect(await states()).toEqual([2, 2, 2, 2, 2]);
  // Two notes of 250,000 bytes exceed 300,000, so each document needs a request of its own. The
  // larger attempts before that got 413 and are not in the count.
  expect(requests()).toBe(5);
  expect(arrivals()).toEqual([1, 1, 1, 1, 1]);
});

/**
 * `first` is the outcome noted after one run. An error from the office itself counts against the
 * document at once (FAILED); a proxy's answer or silence gives SILENT, and only a second run with
 * the same end turns it into FAILED.
 */
const TROUBLE: [what: string, Omit<Fault, 'method'>, result: number, first: number][] = [
  ['reports a failure', { kind: 'status', status: 99 }, HATA, OUTCOME.FAILED],
  ['breaks down', { kind: 'fail' }, HATA, OUTCOME.FAILED],
  ['leaves the answer to a proxy', { kind: 'fail', status: 502 }, BAGLANAMADI, OUTCOME.SILENT],
  ['does not answer', { kind: 'drop' }, BAGLANAMADI, OUTCOME.SILENT],
];
// Four kinds of trouble with three positions make twelve cases. With `before` at 10, documents 10
// to 19 are the bad ones, so they sit between good ones; 0 and 20 put them at the start and at the
// end.
test.each(TROUBLE.flatMap((row) => [0, 10, 20].map((before) => [before, ...row] as const)))(
  'after %i good documents come ten on which the office %s: the good ones go up',
  async (before, _, fault, result, first) => {
    // The fault strikes requests that contain this text. Good documents in the same request fail
    // with the bad one, so the sender has to take the request apart to get them through.
    office.misbehave([{ method: UPLOAD, marked: 'BOZUK', ...fault }]);
    const bad: number[] = [];
    for (let n = 0; n < 30; n++) {
      const isBad = n >= before && n < before + 10;
      const id = await save(sale, { aciklama: isBad ? 'BOZUK' : '' });
      if (isBad) bad.push(id);
    }
    // A bad line may have lost one run's replies.
    for (const state of [first, OUTCOME.FAILED]) {
      expect(await veri_gonder_tt(SATIS)).toBe(result);
      // Still 1 each after the second run: good documents are not sent again along with the bad
      // ones.
      expect(arrivals()).toEqual(Array(20).fill(1));
      const waiting = (await evraklari_getir(SATIS)).filter(({ durum }) => durum !== 2);
      // The listing gives the newest first, while `bad` was filled in the order of saving.
      expect(waiting.map(({ id, reddedildi }) => [id, reddedildi])).toEqual(
        bad.toReversed().map((id) => [id, state]),
      );
    }
    // Whether it has booked them, only the office can say.
    await expect(openInEditor(bad[0] ?? 0)).rejects.toThrow();

    office.change({ change: 'no-fault' });
    // Installed only now, so it counts the last run alone: once the office works, the ten go
    // together again in one request.
    const requests = limitRequests();
    expect(await veri_gonder_tt(SATIS)).toBe(GONDERILDI);
    expect(requests()).toBe(1);
    expect(arrivals()).toEqual(Array(30).fill(1));
  },
);

test('of a request in which the office broke down nothing counts as refused', async () => {
  const ids = [await save(), await save(), await save(), await save()];
  // The first request breaks off after two documents, and the repeats then meet status 99. The
  // device thus never learns which two got through.
  office.misbehave([
    { method: UPLOAD, kind: 'halfway', count: 2 },
    { method: UPLOAD, kind: 'status', status: 99, times: 9 },
  ]);
  await veri_gonder_tt(SATIS);
  // All four stay closed to the editor. An edit would let the office receive the same document
  // with different content, which `altered` would show.
  for (const id of ids) await expect(openInEditor(id)).rejects.toThrow();
  office.change({ change: 'no-fault' });
  expect(await veri_gonder_tt(SATIS)).toBe(GONDERILDI);
  expect(office.received().map(({ altered }) => altered)).toEqual([false, false, false, false]);
});

test.each<[Omit<Fault, 'method'>, result: number]>([
  [{ kind: 'fail' }, HATA],
  [{ kind: 'fail', status: 502 }, BAGLANAMADI],
  [{ kind: 'drop' }, BAGLANAMADI],
])('an office with %o for every question is not asked about each document', async (...is) => {
  const [fault, result] = is;
  // Without a method, and with a mark that every request contains, the fault meets all questions
  // and not just uploads.
  office.misbehave([{ ...fault, marked: '' }]);
  const requests = limitRequests();
  // Each round adds one document to those waiting and makes two requests, 24 in all. Asking about
  // every waiting document each time would take 1 + 2 + … + 12 = 78.
  for (let n = 0; n < 12; n++) {
    await save();
    expect(await veri_gonder_tt(SATIS)).toBe(result);
  }
  // The new one, and what no document can upset.
  expect(requests()).toBe(24);
  office.change({ change: 'no-fault' });
  expect(await veri_gonder_tt(SATIS)).toBe(GONDERILDI);
  // All twelve go up in a single request, the 25th.
  expect(requests()).toBe(25);
  expect(arrivals()).toEqual(Array(12).fill(1));
});

test('a notice of the payment terminal that gets no answer holds up those of no other sale', async () => {
  const notice = (uuid: string) => keptNotice({ evrak: { uuid }, amount: 10, refund: false });
  await db.batch([notice('A'), notice('B')]);
  office.misbehave([{ method: 'pelmor_pavopay_fatura_ekle', kind: 'drop' }]);
  await sendNotices();
  // An unanswered notice is kept for another try, and B is gone because it was sent in spite of A.
  expect([await hasNotice('A'), await hasNotice('B')]).toEqual([true, false]);
});

test('a document without an address number holds up no other', async () => {
  for (const kind of [sale, storedAs.TAHSILATLI_SATIS]) {
    await save(kind, { cari_adres_no: '' });
    await save(kind);
    expect(await veri_gonder_tt(kind.tip)).toBe(GONDERILDI);
  }
});

test('a refusal names its document by number or text, and one that names none refuses none', () => {
  const sent = [11, 12, 13].map((pelmor_evrak_id) => ({ pelmor_evrak_id }));
  // The text '12' and the number 13 each take one out, 99 matches nothing sent, and 11 remains as
  // accepted.
  expect(gonderilen_evrak_idleri_getir(sent, ['12', 13, 99])).toEqual([11]);
});

test('uploads of a type follow each other, and the next takes what was saved meanwhile', async () => {
  office.misbehave([{ method: UPLOAD, kind: 'slow', ms: 100 }]);
  await save();
  const first = veri_gonder_tt(SATIS);
  // State 1 means the first document is already taken. Only then is the second saved, so it can't
  // slip into the running request.
  await vi.waitFor(async () => expect(await states()).toEqual([1]));
  await save();
  // One document is left for the last two calls, yet both expect GONDERILDI, so its sending has to
  // count for both of them.
  const all = [first, uploadDocuments(SATIS), veri_gonder_tt(SATIS)];
  expect(await Promise.all(all)).toEqual([GONDERILDI, GONDERILDI, GONDERILDI]);
  expect(await states()).toEqual([2, 2]);
  expect(arrivals()).toEqual([1, 1]);
});

test('leaves behind what is open in an editor, being cancelled, or could not be sent anyway', async () => {
  // The second document has no name here because nothing holds it back; it is the one expected to
  // go up.
  const [open, , cancelled] = [await save(), await save(), await save()];
  await openInEditor(open);
  await setLock(cancelled, LCK_FLG.PAVO_CANCEL_SALE_LCK);

  vi.stubGlobal('navigator', { onLine: false });
  expect(await veri_gonder_tt(SATIS)).toBe(BAGLANAMADI);
  // Without a connection nothing may be taken for sending, or the documents would be at 1 and
  // closed to the editor.
  expect(await states()).toEqual([0, 0, 0]);
  vi.stubGlobal('navigator', { onLine: true });

  // Nothing is kept of what the server has.
  glbPelmorUser.gonderilen_evraklari_sakla = '0';
  expect(await veri_gonder_tt(SATIS)).toBe(GONDERILDI);
  // The sent document is deleted, so the two entries are the open one and the cancelled one. After
  // `leaveEditor` the first goes too, and the cancelled one is left alone.
  expect(await states()).toEqual([0, 0]);
  expect(await veri_gonder_tt(SATIS)).toBe(EVRAK_YOK);
  leaveEditor(open);
  expect(await veri_gonder_tt(SATIS)).toBe(GONDERILDI);
  expect(await states()).toEqual([0]);
});

test('offline, a document that is being cancelled is not one to send', async () => {
  await setLock(await save(), LCK_FLG.PAVO_CANCEL_SALE_LCK);
  vi.stubGlobal('navigator', { onLine: false });
  // EVRAK_YOK and not BAGLANAMADI: the missing connection matters only if there is something that
  // could be sent.
  expect(await veri_gonder_tt(SATIS)).toBe(EVRAK_YOK);
  expect(await states()).toEqual([0]);
});

test('saving sends at once only where the user’s documents do, marketplace documents always', async () => {
  // Documents whose kind belongs to a step of the run now wait for it, so `uploadDocuments`
  // returns without sending the sale. The marketplace kind has no such step, and nothing else
  // would send it.
  glbPelmorUser.evrak_kaydet_ve_gonder = '0';
  await save();
  await save(storedAs.PAZARYERI_SATIS);
  await uploadDocuments(SATIS);
  await uploadDocuments(O_EVRAK_TIPI.PAZARYERI_SATIS);
  expect(office.received().map(({ tip }) => tip)).toEqual([O_EVRAK_TIPI.PAZARYERI_SATIS]);
});

test('a run has a sender for every step but the free one and those of the marketplace', async () => {
  const results = [...((await uploadAll()).results ?? [])];
  // With nothing stored, each step that runs must report EVRAK_YOK; any other result points to a
  // sender that failed.
  expect(results.filter(([, result]) => result !== EVRAK_YOK)).toEqual([]);
  const numbers = results.map(([number]) => number);
  expect(numbers).toEqual(expect.arrayContaining([0, 9, 17, 27]));
  expect(numbers.filter((it) => [14, 25, 28].includes(it))).toEqual([]);
});

test('a run goes through all kinds, whatever becomes of one, and tells of each', async () => {
  const broken = vi.fn(async () => {
    throw new Error('no queue');
  });
  // Replaces the sender of step 0 alone; the other steps keep theirs, as the results for 17 and 19
  // show.
  const senders = { 0: broken };
  vi.spyOn(console, 'error').mockImplementationOnce(() => undefined);
  await save();
  await save(storedAs.TAHSILAT);
  office.misbehave([{ method: UPLOAD, veri_tipi: 17, kind: 'fail' }]);
  // The second call finds a run under way and comes back with an empty object, without starting
  // its steps. That is why `broken` is called once.
  const [{ results }, second] = await Promise.all([uploadAll(senders), uploadAll(senders)]);
  expect(broken).toHaveBeenCalledOnce();
  expect(second).toEqual({});
  expect([0, 5, 17, 18, 19, 25].map((step) => results?.get(step))).toEqual([
    HATA,
    EVRAK_YOK,
    HATA,
    EVRAK_YOK,
    GONDERILDI,
    undefined,
  ]);
});

test('under MIKROV16 a run tells only of counts and confirmations, and of what else has waited', async () => {
  glbPelmorUser.entegrasyon_tipi = String(ENTEGRASYON_TIP.MIKROV16);
  glbPelmorUser.evrak_kaydet_ve_gonder = '0';
  await save();
  expect([...((await uploadAll()).results ?? [])]).toEqual([
    [17, GONDERILDI],
    [21, EVRAK_YOK],
    [27, EVRAK_YOK],
  ]);
  // The sale went up in the first run, so step 17 had nothing waiting and is left out, while 21
  // and 27 are told of even when empty.
  expect([...((await uploadAll()).results?.keys() ?? [])]).toEqual([21, 27]);
});

test('a refused document can be corrected, and a reprint changes nothing about a second sending', async () => {
  const id = await save();
  const refusal = { method: UPLOAD, kind: 'refuse', count: 1 } as const;
  office.misbehave([refusal]);
  await veri_gonder_tt(SATIS);
  await expect(evraklari_getir(SATIS)).resolves.toMatchObject([
    { durum: 0, reddedildi: OUTCOME.REFUSED },
  ]);

  const { evrak } = await openInEditor(id);
  await evrak_guncelle({ ...evrak, aciklama: 'DUZELTILDI' }, id);
  await expect(evraklari_getir(SATIS)).resolves.toMatchObject([
    { durum: 0, reddedildi: OUTCOME.CORRECTED },
  ]);
  // It may be corrected only half: a download doesn't send it.
  await sendUnanswered();
  expect(office.received()).toEqual([]);
  // The reply is lost, and the paper printed again before the next try.
  office.misbehave([{ method: UPLOAD, kind: 'drop-after' }]);
  // The office books the document but its answer is lost, so the device has to send it again.
  await veri_gonder_tt(SATIS);
  await markPrinted(id);
  // Printing changes the stored document between two sendings. The second must still equal the
  // first, so the print mark may show on the device but not in what is sent.
  expect(await veri_gonder_tt(SATIS)).toBe(GONDERILDI);
  expect(office.received()).toMatchObject([
    { arrivals: 2, altered: false, evrak: { aciklama: 'DUZELTILDI' } },
  ]);
  expect((await evrak_getir(id))?.evrak.yazdir).toBe(true);
});

// `left` lists the `miktar` of the lines that go up again after a refusal. A zero line is dropped
// unless `alt_miktar` or, for a branch delivery, `sip_miktar` shows that something stands behind
// it: of `sip_miktar` 4, 0 and 2, the middle line goes. If all lines are zero they stay, as the
// document would otherwise be empty.
test.each<[string, StoredKind, object[], number[]]>([
  ['what nobody has delivered', storedAs.PLANLI_SATIS, [{ miktar: 0 }, { miktar: 2 }], [2]],
  ['but not all lines', storedAs.PLANLI_SATIS, [{ miktar: 0 }, { miktar: 0 }], [0, 0]],
  [
    'but for what was given as another item',
    storedAs.PAZARYERI_SATIS,
    [{ miktar: 0, alt_miktar: 1 }, { miktar: 0 }, { miktar: 2 }],
    [0, 2],
  ],
  [
    'but for what was shipped and has not arrived',
    storedAs.SUBE_SIPARIS_TESLIM,
    [
      { miktar: 0, asil_sip_miktar: 5, sip_miktar: 4 },
      { miktar: 0, asil_sip_miktar: 5, sip_miktar: 0 },
      { miktar: 2, asil_sip_miktar: 5, sip_miktar: 2 },
    ],
    [0, 2],
  ],
  ['and a count keeps its zeros', storedAs.DEPO_SAYIM, [{ miktar: 0 }, { miktar: 2 }], [0, 2]],
])('a document that was refused goes without %s', async (_, kind, stok_listesi, left) => {
  const sent = async () =>
    (await gonderilecek_evraklari_getir(kind.tip)).map((it) =>
      (it.stok_listesi as { miktar: number }[]).map(({ miktar }) => miktar),
    );
  const id = await save(kind, { stok_listesi });
  expect((await sent())[0]).toHaveLength(stok_listesi.length);
  // Marks the refusal in the store directly, so the office takes no part in this test.
  await evrak_red_isaretle([id]);
  expect(await sent()).toEqual([left]);
  // Lines are left out of what is sent, not of what is stored.
  expect((await evrak_getir(id))?.evrak.stok_listesi).toEqual(stok_listesi);
});

test('an uncollected invoice stops a run at its start, and outlives one that is under way', async () => {
  const invoice = (tahsil_edildi: boolean) =>
    setlocalstorage('askida_fatura', JSON.stringify({ cari_kodu: 'C', tahsil_edildi }));
  invoice(false);
  expect(await uploadAll()).toEqual({ refusal: texts.collectSuspendedInvoice });

  invoice(true);
  glbPelmorUser.online_veri_indir_suresi = 10;
  // Plays a user who suspends a new invoice while the run is busy with step 0.
  const suspendAnother = async () => {
    invoice(false);
    return GONDERILDI;
  };
  expect(await uploadAll({ 0: suspendAnother })).toEqual({});
  // The run began with a collected invoice but must not clear the one written since, or its
  // collection would be forgotten.
  expect(getlocalstorage('askida_fatura')).not.toBe('');

  invoice(true);
  expect(await uploadAll()).toEqual({});
  expect(getlocalstorage('askida_fatura')).toBe('');
});

test('where data comes and goes by itself, who sends it is told of a failure alone', async () => {
  glbPelmorUser.online_veri_indir_suresi = 10;
  await save();
  office.misbehave([{ method: UPLOAD, kind: 'fail' }]);
  expect((await uploadAll()).results?.get(17)).toBe(HATA);
  // The document goes up this time, and a success is not reported where data moves by itself.
  expect(await uploadAll()).toEqual({});
});

// The last one: the application would start again after it.
test('a user whom the server no longer takes is signed out once, with all documents kept', async () => {
  await save();
  await save(storedAs.TAHSILAT);
  office.misbehave([
    { method: UPLOAD, veri_tipi: 17, kind: 'status', status: 0 },
    { method: UPLOAD, veri_tipi: 19, kind: 'status', status: 666 },
  ]);
  const signOuts: unknown[] = [];
  // Subscribed before the uploads start, so that the first of the two events is not missed.
  onSignOut.subscribe((state) => signOuts.push(state));
  // Two refusals and a run meet at the same time, yet just one sign-out may follow: one event as
  // it begins and one when it is done.
  const uploads = [veri_gonder_tt(SATIS), veri_gonder_tt(TAHSILAT), uploadAll()];
  expect(await Promise.all(uploads)).toEqual([undefined, undefined, {}]);
  await vi.waitFor(() =>
    expect(signOuts).toEqual([
      { done: false, show_alert: true },
      { done: true, show_alert: true },
    ]),
  );
  // Both documents stay on the device as sent without an answer, since the refusal was of the user
  // and not of them.
  expect(await states()).toEqual([1, 1]);
});
