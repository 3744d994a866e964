import { beforeEach, expect, test, vi } from 'vitest';
import { openTestOffice } from '../../../peers/backOffice/testOffice';
import type { Fault } from '../../../peers/faults';
import { refreshApp } from '../../base/restart';
import { getlocalstorage, setlocalstorage } from '../../base/storage';
import { ENTEGRASYON_TIP, LCK_FLG, O_EVRAK_TIPI } from '../../domain/enums';
import { documentKinds, MODUL_TIP, paymentKinds, type StoredKind } from '../../domain/storedKinds';
import { glbPelmorUser } from '../../domain/user';
import { ceviriGetir } from '../../languages';
import { db } from '../../store/databases';
import {
  gonderilecek_evraklari_getir,
  leaveEditor,
  openInEditor,
  saveDocument,
  setLock,
} from '../../store/documents/documents';
import { openMemoryStore } from '../../store/memoryStore';
import { showUploadResults } from '../../templates/sync/uploadScreens';
import { showAlert } from '../../ui/dialogs';
import { gonderilen_evrak_idleri_getir, uploadDocuments, veri_gonder_tt } from './documentUpload';
import { texts } from './texts';
import { registerUploadSender, veri_gonder } from './upload';
import { GONDERIM_SONUCU } from './uploadSteps';

vi.mock('../../ui/dialogs', () => ({
  showAlert: vi.fn(async () => undefined),
  hidePreloader: vi.fn(),
}));
vi.mock('../../base/restart', () => ({ refreshApp: vi.fn(async () => undefined) }));
vi.mock('../../domain/storedUser', () => ({ storeUser: async () => undefined }));
vi.mock('../../templates/sync/uploadScreens', () => ({
  veriGonderModal: () => () => undefined,
  showUploadResults: vi.fn(async () => undefined),
}));

const { GONDERILDI, HATA, EVRAK_YOK, BAGLANAMADI, REDDEDILEN_VAR } = GONDERIM_SONUCU;
const { SATIS, TAHSILAT } = O_EVRAK_TIPI;
const sale = documentKinds[MODUL_TIP.SATIS];

const { office, wholesaler, signIn } = await openTestOffice();

beforeEach(async () => {
  vi.clearAllMocks();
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
function save(kind: StoredKind = sale): Promise<number> {
  const [customer] = wholesaler.rows('CARI_HESAPLAR');
  const [item] = wholesaler.rows('STOKLAR');
  lastNumber += 1;
  const evrak = {
    seri_no: 'T',
    sira_no: lastNumber,
    cari_kodu: customer?.cari_kodu,
    depoid: '4',
    ticaret_turu: '1',
    evrak_turu: '0',
    normal_iade: '0',
    stok_listesi: [{ stok_kodu: item?.stok_kodu, miktar: 1, birim_katsayi: 1, satir_fiyati: 10 }],
    islem_listesi: [{ cinsi: 0, meblag: 10 }],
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
  ['an error of the web server', { kind: 'fail' }, BAGLANAMADI, [1, 1, 1]],
  ['an unreadable reply', { kind: 'nonsense' }, HATA, [1, 1, 1]],
  ['a reply without a list of refusals', { kind: 'status', status: 1 }, HATA, [1, 1, 1]],
  ['a failure of the service', { kind: 'status', status: 99 }, HATA, [1, 1, 1]],
  ['one refused', { kind: 'refuse', count: 1 }, REDDEDILEN_VAR, [1, 2, 2]],
  ['all refused', { kind: 'refuse' }, REDDEDILEN_VAR, [1, 1, 1]],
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
  expect(await Promise.all(all)).toEqual([GONDERILDI, undefined, GONDERILDI]);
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

test('saving sends at once only where the user’s documents do, marketplace documents always', async () => {
  glbPelmorUser.evrak_kaydet_ve_gonder = '0';
  await save();
  await save(documentKinds[MODUL_TIP.PAZARYERI_SATIS]);
  await uploadDocuments(SATIS);
  await uploadDocuments(O_EVRAK_TIPI.PAZARYERI_SATIS);
  expect(office.received().map(({ tip }) => tip)).toEqual([O_EVRAK_TIPI.PAZARYERI_SATIS]);
});

test('a run goes through all kinds, whatever becomes of one, and tells of each', async () => {
  const broken = vi.fn(async () => {
    throw new Error('no queue');
  });
  registerUploadSender(0, broken);
  vi.spyOn(console, 'error').mockImplementationOnce(() => undefined);
  await save();
  await save(paymentKinds.tahsilat);
  office.misbehave([{ method: 'pelmor_veri_gonder_v2', veri_tipi: 17, kind: 'fail' }]);
  await Promise.all([veri_gonder(), veri_gonder()]);
  expect(broken).toHaveBeenCalledOnce();
  expect(showUploadResults).toHaveBeenCalledOnce();
  const results = vi.mocked(showUploadResults).mock.lastCall?.[0];
  expect([0, 5, 17, 18, 19, 25].map((step) => results?.get(step))).toEqual([
    HATA,
    undefined, // nothing sends it yet
    BAGLANAMADI,
    EVRAK_YOK,
    GONDERILDI,
    undefined,
  ]);

  glbPelmorUser.entegrasyon_tipi = String(ENTEGRASYON_TIP.MIKROV16);
  await veri_gonder();
  expect([...(vi.mocked(showUploadResults).mock.lastCall?.[0].keys() ?? [])]).toEqual([21, 27]);
});

test('an uncollected invoice stops a run at its start, and outlives one that is under way', async () => {
  const invoice = (tahsil_edildi: boolean) =>
    setlocalstorage('askida_fatura', JSON.stringify({ cari_kodu: 'C', tahsil_edildi }));
  invoice(false);
  await veri_gonder();
  expect(showAlert).toHaveBeenCalledExactlyOnceWith(ceviriGetir(texts.collectSuspendedInvoice));
  expect(showUploadResults).not.toHaveBeenCalled();

  invoice(true);
  glbPelmorUser.online_veri_indir_suresi = 10;
  registerUploadSender(0, async () => {
    invoice(false);
    return GONDERILDI;
  });
  await veri_gonder();
  expect(getlocalstorage('askida_fatura')).not.toBe('');

  invoice(true);
  registerUploadSender(0, async () => EVRAK_YOK);
  await veri_gonder();
  expect(getlocalstorage('askida_fatura')).toBe('');
  expect(showUploadResults).not.toHaveBeenCalled();
});

test('where data comes and goes by itself, who sends it is told of a failure alone', async () => {
  glbPelmorUser.online_veri_indir_suresi = 10;
  await save();
  office.misbehave([{ method: 'pelmor_veri_gonder_v2', kind: 'fail' }]);
  await veri_gonder();
  expect(showUploadResults).toHaveBeenCalledOnce();
  await veri_gonder();
  expect(showUploadResults).toHaveBeenCalledOnce();
});

// The last one: the application would start again after it.
test('a user whom the server no longer takes is signed out once, with all documents kept', async () => {
  await save();
  await save(paymentKinds.tahsilat);
  office.misbehave([
    { method: 'pelmor_veri_gonder_v2', veri_tipi: 17, kind: 'status', status: 0 },
    { method: 'pelmor_veri_gonder_v2', veri_tipi: 19, kind: 'status', status: 666 },
  ]);
  const uploads = [veri_gonder_tt(SATIS), veri_gonder_tt(TAHSILAT), veri_gonder()];
  expect(await Promise.all(uploads)).toEqual([undefined, undefined, undefined]);
  await vi.waitFor(() => expect(refreshApp).toHaveBeenCalled());
  expect(refreshApp).toHaveBeenCalledOnce();
  expect(showAlert).toHaveBeenCalledOnce();
  expect(showUploadResults).not.toHaveBeenCalled();
  expect(await states()).toEqual([1, 1]);
});
