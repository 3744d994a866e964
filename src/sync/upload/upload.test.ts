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
import { gonderilecek_evraklari_getir } from '../../store/documents/sendQueue';
import { openMemoryStore } from '../../store/memoryStore';
import { onSignOut } from '../account/account';
import { gonderilen_evrak_idleri_getir, sendUnanswered, veri_gonder_tt } from './documentUpload';
import { uploadDocuments } from './storedUpload';
import { texts } from './texts';
import { uploadAll, uploadSenders } from './upload';
import { GONDERIM_SONUCU } from './uploadSteps';

vi.mock('../../domain/storedUser', () => ({ storeUser: async () => undefined }));

const { GONDERILDI, HATA, EVRAK_YOK, BAGLANAMADI, REDDEDILEN_VAR, COK_BUYUK } = GONDERIM_SONUCU;
const { SATIS, TAHSILAT } = O_EVRAK_TIPI;
const sale = storedAs.SATIS;

const { office, wholesaler, signIn } = await openTestOffice();

beforeEach(async () => {
  office.reset();
  signIn();
  Object.assign(glbPelmorUser, {
    gonderilen_evraklari_sakla: '5',
    evrak_kaydet_ve_gonder: '1',
    online_veri_indir_suresi: 0,
    entegrasyon_tipi: ENTEGRASYON_TIP.KX4,
  });
  await openMemoryStore();
});

let lastNumber = 0;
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

const states = async () =>
  (await db.rows<{ durum: number }>('SELECT evrakAktarimDurum AS durum FROM doc2 ORDER BY id')).map(
    ({ durum }) => durum,
  );
const arrivals = () => office.received().map((document) => document.arrivals);

/** From now on the device fails to note what the server has taken. */
const breakMarks = () =>
  db.run(`CREATE TEMP TRIGGER broken BEFORE UPDATE ON doc2 WHEN new.evrakAktarimDurum = 2
    BEGIN SELECT RAISE(ABORT, 'disk full'); END`);

test.each<
  [
    name: string,
    fault: Omit<Fault, 'method'> | 'closed' | 'unmarked',
    result: number,
    left: number[],
  ]
>([
  ['a slow server', { kind: 'slow', ms: 50 }, GONDERILDI, [2, 2, 2]],
  ['a request that never arrives', { kind: 'drop' }, BAGLANAMADI, [1, 1, 1]],
  ['a lost reply', { kind: 'drop-after' }, BAGLANAMADI, [1, 1, 1]],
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
  if (fault === 'closed') await gonderilecek_evraklari_getir(SATIS);
  else if (fault === 'unmarked') await breakMarks();
  else office.misbehave([{ method: 'pelmor_veri_gonder_v2', ...fault }]);

  const log = vi.spyOn(console, 'error').mockImplementation(() => undefined);
  expect(await veri_gonder_tt(SATIS)).toBe(result);
  expect(await states()).toEqual(left);
  log.mockRestore();
  await db.run('DROP TRIGGER IF EXISTS broken');

  const isDone = left.every((state) => state === 2);
  expect(await veri_gonder_tt(SATIS)).toBe(isDone ? EVRAK_YOK : GONDERILDI);
  expect(await states()).toEqual([2, 2, 2]);
  expect(office.received()).toHaveLength(3);
  expect(office.received().some(({ altered, sameNumber }) => altered || sameNumber)).toBe(false);
});

/** A note that takes this many bytes of a request. */
const note = (bytes: number) => ({ aciklama: '"ş'.repeat(bytes / 6) });

/** Answers like a proxy of the usual kind, and counts what it lets pass. */
function limitRequests(onPass?: (request: number) => unknown, limit = 2 ** 20) {
  const original = globalThis.fetch;
  let passed = 0;
  vi.spyOn(globalThis, 'fetch').mockImplementation(async (...call) => {
    if (Buffer.byteLength(String(call[1]?.body)) > limit) return new Response('', { status: 413 });
    passed += 1;
    await onPass?.(passed);
    return original(...call);
  });
  onTestFinished(() => void vi.restoreAllMocks());
  return () => passed;
}
test.each<[name: string, fault: Omit<Fault, 'method'>, result: number, left: number[]]>([
  ['no failure', { kind: 'slow', ms: 1 }, GONDERILDI, [2, 2, 2, 2, 2]],
  ['a lost reply to the second', { kind: 'drop-after' }, BAGLANAMADI, [2, 2, 1, 1, 0]],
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
  for (let i = 0; i < 5; i++) await save(sale, note(400_000));
  office.misbehave([{ method: 'pelmor_veri_gonder_v2', after: 1, ...fault }]);
  expect(await veri_gonder_tt(SATIS)).toBe(result);
  expect(await states()).toEqual(left);
  await veri_gonder_tt(SATIS);
  expect(await states()).toEqual([2, 2, 2, 2, 2]);
  expect(requests()).toBeLessThanOrEqual(5);
  expect(office.received().filter(({ altered }) => !altered)).toHaveLength(5);
});

test('what waits for a later request can be edited; one that no request can carry holds up no other', async () => {
  for (const bytes of [1_200_000, 100, 800_000]) await save(sale, note(bytes));
  const last = await save(sale, note(200_000));
  limitRequests(async (request) => {
    if (request === 1) await openInEditor(last);
  });
  expect(await veri_gonder_tt(SATIS)).toBe(COK_BUYUK);
  expect(await states()).toEqual([0, 2, 2, 0]);
  // It can be corrected, as any that the server has refused.
  await expect(evraklari_getir(SATIS)).resolves.toMatchObject([
    {},
    { reddedildi: OUTCOME.REFUSED },
    {},
    {},
  ]);
  leaveEditor(last);
});

test('a proxy that takes less than usual gets smaller requests', async () => {
  for (let i = 0; i < 5; i++) await save(sale, note(100_000));
  const requests = limitRequests(undefined, 300_000);
  expect(await veri_gonder_tt(SATIS)).toBe(GONDERILDI);
  expect(await states()).toEqual([2, 2, 2, 2, 2]);
  expect(requests()).toBe(3);
  expect(arrivals()).toEqual([1, 1, 1, 1, 1]);
});

const upset = { method: 'pelmor_veri_gonder_v2', marked: 'BOZUK' };
const given = async () =>
  (await evraklari_getir(SATIS)).map(({ durum, reddedildi }) => [durum, reddedildi]);

test.each<[said: string, Fault, result: number, stands: number[], left: number]>([
  ['refused', { ...upset, kind: 'status' }, REDDEDILEN_VAR, [0, OUTCOME.REFUSED], 0],
  ['locked', { ...upset, kind: 'fail' }, HATA, [1, OUTCOME.FAILED], 1],
])('a document on which the office fails holds up no other, and is %s', async (_, fault, ...is) => {
  const [result, stands, left] = is;
  glbPelmorUser.gonderilen_evraklari_sakla = '0';
  office.misbehave([fault]);
  for (let i = 0; i < 6; i++) await save();
  const id = await save(sale, { aciklama: 'BOZUK' });
  for (let i = 0; i < 6; i++) await save();
  expect(await veri_gonder_tt(SATIS)).toBe(result);
  expect(await given()).toEqual([stands]);
  // From now on it goes after the others.
  await save();
  await veri_gonder_tt(SATIS);
  expect(await given()).toEqual([stands]);
  expect(arrivals()).toEqual(Array(13).fill(1));

  if (left === 0) {
    const { evrak } = await openInEditor(id);
    await evrak_guncelle({ ...evrak, aciklama: '' }, id);
  } else {
    await expect(openInEditor(id)).rejects.toThrow();
    office.change({ change: 'no-fault' });
  }
  expect(await veri_gonder_tt(SATIS)).toBe(GONDERILDI);
  expect(await given()).toEqual([]);
});

test.each<[silence: string, Omit<Fault, 'method'>, runs: number]>([
  ['a proxy answers for the office', { kind: 'fail', status: 502 }, 1],
  ['nobody answers', { kind: 'drop' }, 5],
])('a document behind which %s holds up no other', async (_, fault, runs) => {
  office.misbehave([{ ...upset, ...fault }]);
  for (let i = 0; i < 6; i++) await save();
  await save(sale, { aciklama: 'BOZUK' });
  for (let i = 0; i < 6; i++) await save();
  for (let run = 0; run < runs; run++) expect(await veri_gonder_tt(SATIS)).toBe(BAGLANAMADI);
  expect(arrivals()).toEqual(Array(12).fill(1));
  // It waits, and what comes later goes before it.
  await save();
  await veri_gonder_tt(SATIS);
  expect(arrivals()).toEqual(Array(13).fill(1));
  office.change({ change: 'no-fault' });
  expect(await veri_gonder_tt(SATIS)).toBe(GONDERILDI);
  expect(arrivals()).toEqual(Array(14).fill(1));
});

test('two documents behind which nobody answers take turns at the end', async () => {
  office.misbehave([{ ...upset, kind: 'drop' }]);
  const id = await save(sale, { aciklama: 'BOZUK' });
  await veri_gonder_tt(SATIS);
  await save(sale, { aciklama: 'BOZUK' });
  await veri_gonder_tt(SATIS);
  office.change({ change: 'no-fault' });
  office.misbehave([{ ...upset, kind: 'drop', marked: `"pelmor_evrak_id":${id}` }]);
  await veri_gonder_tt(SATIS);
  await veri_gonder_tt(SATIS);
  expect(arrivals()).toEqual([1]);
});

test('what was tried one by one without an answer goes together, when there is one', async () => {
  office.misbehave([{ ...upset, marked: '', kind: 'drop' }]);
  for (let i = 0; i < 12; i++) {
    await save();
    await veri_gonder_tt(SATIS);
  }
  office.change({ change: 'no-fault' });
  const requests = limitRequests();
  expect(await veri_gonder_tt(SATIS)).toBe(GONDERILDI);
  expect(requests()).toBeLessThanOrEqual(4);
  expect(arrivals()).toEqual(Array(12).fill(1));
});

test('what may have been booked is no refused document when the office fails later', async () => {
  const id = await save();
  office.misbehave([{ ...upset, marked: undefined, kind: 'drop-after' }]);
  expect(await veri_gonder_tt(SATIS)).toBe(BAGLANAMADI);
  office.misbehave([{ ...upset, marked: undefined, kind: 'status', status: 99 }]);
  await veri_gonder_tt(SATIS);
  await expect(openInEditor(id)).rejects.toThrow();
  expect(await veri_gonder_tt(SATIS)).toBe(GONDERILDI);
  expect(office.received()).toMatchObject([{ altered: false }]);
});

test.each<[Omit<Fault, 'method'>, result: number, most: number]>([
  [{ kind: 'fail' }, HATA, 14],
  [{ kind: 'fail', status: 502 }, BAGLANAMADI, 2],
  [{ kind: 'drop' }, BAGLANAMADI, 1],
])('an office that fails on everything with %o is not asked about each document', async (...is) => {
  const [fault, result, most] = is;
  const failing = vi.spyOn(globalThis, 'fetch');
  office.misbehave([{ ...upset, ...fault, marked: '' }]);
  for (let i = 0; i < 40; i++) await save();
  expect(await veri_gonder_tt(SATIS)).toBe(result);
  expect(failing.mock.calls.length).toBeLessThanOrEqual(most);
  vi.restoreAllMocks();
  office.change({ change: 'no-fault' });
  expect(await veri_gonder_tt(SATIS)).toBe(GONDERILDI);
  expect(arrivals()).toEqual(Array(40).fill(1));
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
  expect(gonderilen_evrak_idleri_getir(sent, ['12', 13, 99])).toEqual([11]);
});

test('uploads of a type follow each other, and the next takes what was saved meanwhile', async () => {
  office.misbehave([{ method: 'pelmor_veri_gonder_v2', kind: 'slow', ms: 100 }]);
  await save();
  const first = veri_gonder_tt(SATIS);
  await vi.waitFor(async () => expect(await states()).toEqual([1]));
  await save();
  const all = [first, uploadDocuments(SATIS), veri_gonder_tt(SATIS)];
  expect(await Promise.all(all)).toEqual([GONDERILDI, GONDERILDI, GONDERILDI]);
  expect(await states()).toEqual([2, 2]);
  expect(arrivals()).toEqual([1, 1]);
});

test('leaves behind what is open in an editor, being cancelled, or could not be sent anyway', async () => {
  const [open, , cancelled] = [await save(), await save(), await save()];
  await openInEditor(open);
  await setLock(cancelled, LCK_FLG.PAVO_CANCEL_SALE_LCK);

  vi.stubGlobal('navigator', { onLine: false });
  expect(await veri_gonder_tt(SATIS)).toBe(BAGLANAMADI);
  expect(await states()).toEqual([0, 0, 0]);
  vi.stubGlobal('navigator', { onLine: true });

  // Nothing is kept of what the server has.
  glbPelmorUser.gonderilen_evraklari_sakla = '0';
  expect(await veri_gonder_tt(SATIS)).toBe(GONDERILDI);
  expect(await states()).toEqual([0, 0]);
  expect(await veri_gonder_tt(SATIS)).toBe(EVRAK_YOK);
  leaveEditor(open);
  expect(await veri_gonder_tt(SATIS)).toBe(GONDERILDI);
  expect(await states()).toEqual([0]);
});

test('offline, a document that is being cancelled is not one to send', async () => {
  await setLock(await save(), LCK_FLG.PAVO_CANCEL_SALE_LCK);
  vi.stubGlobal('navigator', { onLine: false });
  expect(await veri_gonder_tt(SATIS)).toBe(EVRAK_YOK);
  expect(await states()).toEqual([0]);
});

test('saving sends at once only where the user’s documents do, marketplace documents always', async () => {
  glbPelmorUser.evrak_kaydet_ve_gonder = '0';
  await save();
  await save(storedAs.PAZARYERI_SATIS);
  await uploadDocuments(SATIS);
  await uploadDocuments(O_EVRAK_TIPI.PAZARYERI_SATIS);
  expect(office.received().map(({ tip }) => tip)).toEqual([O_EVRAK_TIPI.PAZARYERI_SATIS]);
});

test('a run has a sender for every step but the free one and those of the marketplace', async () => {
  const results = [...((await uploadAll()).results ?? [])];
  expect(results.filter(([, result]) => result !== EVRAK_YOK)).toEqual([]);
  const numbers = results.map(([number]) => number);
  expect(numbers).toEqual(expect.arrayContaining([0, 9, 17, 27]));
  expect(numbers.filter((it) => [14, 25, 28].includes(it))).toEqual([]);
});

test('a run goes through all kinds, whatever becomes of one, and tells of each', async () => {
  const broken = vi.fn(async () => {
    throw new Error('no queue');
  });
  const senders = { ...uploadSenders, 0: broken };
  vi.spyOn(console, 'error').mockImplementationOnce(() => undefined);
  await save();
  await save(storedAs.TAHSILAT);
  office.misbehave([{ method: 'pelmor_veri_gonder_v2', veri_tipi: 17, kind: 'fail' }]);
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
  expect([...((await uploadAll()).results?.keys() ?? [])]).toEqual([21, 27]);
});

test('a refused document can be corrected, and a reprint changes nothing about a second sending', async () => {
  const id = await save();
  const refusal = { method: 'pelmor_veri_gonder_v2', kind: 'refuse', count: 1 } as const;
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
  office.misbehave([{ method: 'pelmor_veri_gonder_v2', kind: 'drop-after' }]);
  await veri_gonder_tt(SATIS);
  await markPrinted(id);
  expect(await veri_gonder_tt(SATIS)).toBe(GONDERILDI);
  expect(office.received()).toMatchObject([
    { arrivals: 2, altered: false, evrak: { aciklama: 'DUZELTILDI' } },
  ]);
  expect((await evrak_getir(id))?.evrak.yazdir).toBe(true);
});

test('an uncollected invoice stops a run at its start, and outlives one that is under way', async () => {
  const invoice = (tahsil_edildi: boolean) =>
    setlocalstorage('askida_fatura', JSON.stringify({ cari_kodu: 'C', tahsil_edildi }));
  invoice(false);
  expect(await uploadAll()).toEqual({ refusal: texts.collectSuspendedInvoice });

  invoice(true);
  glbPelmorUser.online_veri_indir_suresi = 10;
  const suspendAnother = async () => {
    invoice(false);
    return GONDERILDI;
  };
  expect(await uploadAll({ ...uploadSenders, 0: suspendAnother })).toEqual({});
  expect(getlocalstorage('askida_fatura')).not.toBe('');

  invoice(true);
  expect(await uploadAll()).toEqual({});
  expect(getlocalstorage('askida_fatura')).toBe('');
});

test('where data comes and goes by itself, who sends it is told of a failure alone', async () => {
  glbPelmorUser.online_veri_indir_suresi = 10;
  await save();
  office.misbehave([{ method: 'pelmor_veri_gonder_v2', kind: 'fail' }]);
  expect((await uploadAll()).results?.get(17)).toBe(HATA);
  expect(await uploadAll()).toEqual({});
});

// The last one: the application would start again after it.
test('a user whom the server no longer takes is signed out once, with all documents kept', async () => {
  await save();
  await save(storedAs.TAHSILAT);
  office.misbehave([
    { method: 'pelmor_veri_gonder_v2', veri_tipi: 17, kind: 'status', status: 0 },
    { method: 'pelmor_veri_gonder_v2', veri_tipi: 19, kind: 'status', status: 666 },
  ]);
  const signOuts: unknown[] = [];
  onSignOut.subscribe((state) => signOuts.push(state));
  const uploads = [veri_gonder_tt(SATIS), veri_gonder_tt(TAHSILAT), uploadAll()];
  expect(await Promise.all(uploads)).toEqual([undefined, undefined, {}]);
  await vi.waitFor(() =>
    expect(signOuts).toEqual([
      { done: false, show_alert: true },
      { done: true, show_alert: true },
    ]),
  );
  expect(await states()).toEqual([1, 1]);
});
