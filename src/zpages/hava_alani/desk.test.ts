/*
 * Runs the desk from scan to upload against a real local database, with the back office, dialogs
 * and waiting screen replaced. A test sets what the back office answers, drives the exported steps
 * in the order a clerk would, then looks at the last alert, the desk and the stored records. The
 * desk is shared between tests, so those that need it begin with a scan, which clears what an
 * earlier one left.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { setlocalstorage } from '../../base/storage';
import { setUpWarehouses } from '../../kinds/warehouse/fixture';
import { HttpError } from '../../platform/network/failure';
import { appendDeskRecord, deskRecords, findStaff, vehicleLocks } from '../../store/airport';
import { db } from '../../store/databases';
import { nextDocumentNumber, nextNumber } from '../../store/documents/counters';
import { countUnsentWork } from '../../store/documents/waiting';
import { loadCachedData } from '../../store/referenceCache';
import { postToBackOffice } from '../../sync/request';
import { sendDeskRecords } from '../../sync/upload/deskUpload';
import { onWaitingChanged } from '../../sync/upload/documentUpload';
import { uploadAll } from '../../sync/upload/upload';
import { GONDERIM_SONUCU } from '../../sync/upload/uploadSteps';
import { showAlert } from '../../ui/dialogs';
import { buyerFault, efatura_kontrol, newBuyer } from './desk.buyer';
import { aracBarkoduKontrol, desk, personelBarkoduKontrol } from './desk.checks';
import { feeFault, islemTamamla } from './desk.fee';
import { receiptRecord } from './desk.receipt';
import { aracBakimUpdate, aracTeslimAl } from './desk.returns';
import { texts } from './desk.texts';

// A scan is refused without a connection, before the back office is asked.
vi.stubGlobal('navigator', { onLine: true });
// The anonymous buyer takes this address. If it were empty, buyerFault would stop at the address
// and never reach the surname check tested below.
vi.mock('../../base/settings', async (original) => ({
  ...(await original<object>()),
  pesin_musteri_adresi: 'Havalimanı',
  HAS_DESK: true,
}));
// Runs the work directly and passes on its result or error, as the callers rely on both.
vi.mock('../../ui/waiting', () => ({ covered: (work: () => unknown) => work() }));
// Each question is answered with yes, so a false from a step comes from a refusal and not from the
// clerk.
vi.mock('../../ui/dialogs', () => ({ showAlert: vi.fn(), askConfirm: async () => true }));
vi.mock('../../sync/request', async (original) => ({
  ...(await original<object>()),
  postToBackOffice: vi.fn(),
}));

/**
 * Run statement by statement after a split at semicolons, so no value may contain one. V2 is
 * locked for maintenance, and the badges B1 and B10 start alike on purpose.
 */
const MASTER = `
  INSERT INTO DOVIZ (id, kur_no, sembol, carpan) VALUES (2, 2, 'EUR', 40), (3, 3, 'USD', 32.5049);
  INSERT INTO CARI_HESAPLAR (cari_kodu, cari_adi, cari_cari_kilitli_flg) VALUES ('V1', 'Bir', 'false'), ('V2', 'İki', 'true'), ('V3', 'Üç', 'false');
  INSERT INTO STOKLAR (stok_kodu, stok_adi, perakende_kdv, birim1_adi) VALUES ('P10', 'On', 4, 'ADET'), ('P1', 'Bir', 4, 'ADET');
  INSERT INTO BARKOD_TANIMLARI (bar_kodu, stok_kodu) VALUES ('B10', 'P10'), ('B1', 'P1');
  INSERT INTO EFATURA_EMUKELLEFCARI (id, Title, VergiKimlikNo, PostBoxAlias) VALUES (1, 'Firma', '1234567890', 'pk')`;
/**
 * An open hire as the back office lists it. Any answer holding it means that the vehicle, or the
 * person asked about, is out.
 */
const OUT = {
  cari_adi: 'Bir',
  cari_kodu: 'V1',
  seri: 'H',
  sira_no: 7,
  depo_id: 1,
  depo_adi: 'Ana',
};
const CASH = { meblag: '118', odeme_tipi: 'nakit' } as const;

/**
 * The answer stays until it is replaced and serves uploads as well as queries. Called with
 * nothing, it says that no hire is open.
 */
const answers = (...data: unknown[]) =>
  vi.mocked(postToBackOffice).mockResolvedValue(JSON.stringify({ status: 1, data }));
const lastAlert = () => vi.mocked(showAlert).mock.lastCall?.[0];

/**
 * Leaves a hire at the desk that lacks nothing but its payment. The code is typed in lower case,
 * while the record must carry the V1 of the card.
 */
async function handOut(): Promise<void> {
  answers();
  await aracBarkoduKontrol('handOut', 'v1');
  await personelBarkoduKontrol('B1');
}

beforeEach(async () => {
  // Electronic numbers bear the year.
  vi.setSystemTime('2026-06-01 12:00');
  await setUpWarehouses({ parola: '1', yerel_sunucu_adresi: 'office.example' });
  for (const sql of MASTER.split(';')) await db.run(sql);
  await loadCachedData();
  // The counters hold the last number used, so the first hire gets 5 here, or 9 as an e-invoice.
  setlocalstorage('seri_earsiv', '{"seri":"EAR","sira":4}');
  setlocalstorage('seri_efatura', '{"seri":"EFA","sira":8}');
});

// A full badge beats a longer one that starts the same, and a part of one still finds somebody. An
// empty scan or a bare wildcard must find nobody.
test.each([
  ['B1', 'P1'],
  ['B', 'P10'],
  ['', undefined],
  ['%', undefined],
])('the badge "%s" is that of %s', async (badge, kod) => {
  expect((await findStaff(badge))?.stok_kodu).toBe(kod);
});

// The underscore in V_ is a wildcard in SQL patterns and must not match V1.
test.each([
  ['handOut', 'V_', [], texts.unknownVehicle],
  ['handOut', 'V2', [], texts.inMaintenance],
  ['handOut', 'V1', [OUT], texts.inUse],
  ['takeBack', 'V1', [], texts.notOut],
] as const)('%s of %s is refused, and drops the return before', async (mode, kod, hires, text) => {
  answers(OUT);
  // Puts a return at the desk first, since otherwise the last check would pass with nothing to
  // drop.
  await aracBarkoduKontrol('takeBack', 'V1');
  answers(...hires);
  expect(await aracBarkoduKontrol(mode, kod)).toBe(false);
  expect(lastAlert()).toBe(text.tr);
  expect(desk.glb_satisplanli ?? desk.glb_firma_siparis).toBeUndefined();
});

test('no hire is stored for staff who are out already, or without any', async () => {
  answers();
  await aracBarkoduKontrol('handOut', 'V1');
  // The vehicle is accepted but no badge has been scanned, so the hire has no line and is refused.
  expect(await islemTamamla(CASH)).toBe(false);
  answers(OUT);
  // Now the person turns out to have a vehicle already. That clears the desk, so the next attempt
  // finds no hire at all.
  await personelBarkoduKontrol('B1');
  expect(lastAlert()).toBe(texts.staffIsOut.tr);
  expect(await islemTamamla(CASH)).toBe(false);
  expect(await deskRecords('hires')).toEqual([]);
});

test('a taxpayer gets an e-invoice; another number takes his name away', async () => {
  await handOut();
  const buyer = Object.assign(desk.buyer, { vergi_numarasi: '1234567890' });
  await efatura_kontrol(buyer);
  // Ten digits make a tax office necessary. islemTamamla does not repeat this check, so the hire
  // below is stored without one.
  expect(buyerFault(buyer)).toBe(texts.taxOfficeRequired);
  expect(await islemTamamla(CASH)).toMatchObject({
    belge_no: 'EFA2026000000009',
    Title: 'Firma',
    PostBoxAlias: 'pk',
  });
  // The completed hire has put a new buyer at the desk, but this variable still holds the old one
  // with its mailbox, which is the state needed to see the name removed.
  buyer.vergi_numarasi = '1234567891';
  await efatura_kontrol(buyer);
  expect(buyer).toMatchObject({ cari_adi: '', mailboxes: [] });
  // The space after the name is trimmed away before the check, so it does not pass for a surname.
  expect(buyerFault({ ...newBuyer(), cari_adi: 'Ali ' })).toBe(texts.surnameRequired);
});

test('the limit of a fee is itself allowed', () => {
  expect(['800', '801'].map(feeFault)).toEqual([undefined, texts.feeTooHigh]);
});

test('a fee in dollars is printed in lira, at the whole rate', async () => {
  await handOut();
  // At 32.5049 the fee comes to 3250.49 lira; a rate cut to 32.50 would give 3250.00. The tax
  // within 100 dollars at 18 percent is 15.2542, or 495.84 lira, whereas rounding it to 15.25
  // first would give 495.70.
  const hire = await islemTamamla({ meblag: '100', odeme_tipi: 'kredi', doviz: 'USD' });
  expect(hire && receiptRecord(hire, 0)).toMatchObject({
    odemetipi: 'K.KARTI',
    subtotal: 2754.65,
    tax8: '0.00',
    tax18: '495.84',
    invoicetotal: '3250.49',
    prods: [{ prodprice: '100.00', dovizlitutar: '3250.49', dovizkodu: 'USD' }],
  });
});

test('a failed write takes no number and keeps the hire; the next sale follows a stored one', async () => {
  // Document numbers have a counter of their own, here at 20, apart from the series counter at 4.
  // The hire must therefore get 5 and 21.
  setlocalstorage('seri_earsiv_belgeno', '{"seri":"EAR2026","sira":20}');
  await handOut();
  // Makes the insert of the record fail inside the database, after both numbers have been worked
  // out.
  await db.run(
    `CREATE TRIGGER documents.full BEFORE INSERT ON doc BEGIN SELECT RAISE(ABORT, 'full'); END`,
  );
  await expect(islemTamamla(CASH)).rejects.toThrow('full');
  await db.run('DROP TRIGGER documents.full');
  // No new scan comes before this: it succeeds because the failed try left the hire at the desk.
  await islemTamamla(CASH);
  expect(await deskRecords('hires')).toMatchObject([
    { sira_no: '5', belge_no: 'EAR2026000000021', yazdir: true },
  ]);
  // The stored hire has moved both counters on, so a sale in the same series continues with 6 and
  // 22.
  const next = await nextNumber('seri_earsiv');
  expect([next.sira, await nextDocumentNumber('seri_earsiv', next)]).toEqual([
    6,
    'EAR2026000000022',
  ]);
});

test('what is open of a hire comes back in its currency, and no second time before it has been sent', async () => {
  answers(OUT);
  await aracBarkoduKontrol('takeBack', 'V1');
  // An order row comes as a bare array, filled with zeros where the test has no interest. Of 5
  // ordered, 2 are delivered, which leaves the 3 expected below.
  answers(Object.assign(Array(33).fill(0), { 2: 'P1', 4: 1, 13: '5', 14: '2', 18: 'USD', 19: 32 }));
  await aracTeslimAl();
  answers(OUT);
  // The back office still lists the hire as open, but the return stored here has not gone up, and
  // that decides.
  expect(await aracBarkoduKontrol('takeBack', 'V1')).toBe(false);
  expect(lastAlert()).toBe(texts.unsentReturn.tr);
  expect(await deskRecords('returns')).toMatchObject([
    { seri_no: 'SATP', sira_no: '1', stok_listesi: [{ miktar: 3, doviz_sembol: 'USD' }] },
  ]);
});

// Both cases end with no line to return: one answer has no rows, and in the other 1 ordered less 1
// delivered is 0, which is filtered out.
test.each([
  ['has no lines any more', []],
  [
    'came back at another desk',
    [Object.assign(Array(33).fill(0), { 2: 'P1', 4: 1, 13: '1', 14: '1' })],
  ],
])('a hire that %s leaves no empty return, which would keep the vehicle in', async (_, rows) => {
  answers(OUT);
  await aracBarkoduKontrol('takeBack', 'V1');
  answers(...rows);
  expect(await aracTeslimAl()).toBe(false);
  expect(lastAlert()).toBe(texts.nothingToTakeBack.tr);
  expect(await deskRecords('returns')).toEqual([]);
  // The desk is emptied too, so the clerk has to scan again rather than repeat a return that
  // cannot succeed.
  expect(desk.glb_satisplanli).toBeUndefined();
});

test('a vehicle that another desk has handed out, or taken back, meanwhile is not booked twice', async () => {
  await handOut();
  // The vehicle was free when scanned. This answer changes that before payment, and the second
  // query in islemTamamla has to notice.
  answers(OUT);
  expect(await islemTamamla(CASH)).toBe(false);
  expect(lastAlert()).toBe(texts.inUse.tr);

  await aracBarkoduKontrol('takeBack', 'V1');
  const line = Object.assign(Array(33).fill(0), { 2: 'P1', 4: 1, 13: '1' });
  // Serves the first query for lines alone. The empty answer set next meets the second query, made
  // after the clerk's yes, as if another desk had been faster.
  vi.mocked(postToBackOffice).mockResolvedValueOnce(JSON.stringify({ status: 1, data: [line] }));
  answers();
  expect(await aracTeslimAl()).toBe(false);
  expect(lastAlert()).toBe(texts.nothingToTakeBack.tr);
  expect([await deskRecords('hires'), await deskRecords('returns')]).toEqual([[], []]);
});

test('a hire that the back office refuses stays, unchanged, and keeps vehicle and staff out', async () => {
  await handOut();
  await islemTamamla({ ...CASH, doviz: 'USD' });
  // Digs out the first record of the latest upload. The content travels as JSON text inside the
  // request, so it needs parsing of its own.
  const sent = () => {
    const calls = vi.mocked(postToBackOffice).mock.calls.filter(([it]) => it.startsWith('pelmor'));
    const { veri_tipi, veri_icerigi } = Object(calls.at(-1)?.[1]).veri_gonder_dto;
    return { veri_tipi, evrak: JSON.parse(veri_icerigi)[0] };
  };
  // The request itself succeeds with status 1; an entry in errorList is what refuses the record.
  // With no entries the upload is accepted.
  const refuses = (...errorList: number[]) =>
    vi
      .mocked(postToBackOffice)
      .mockResolvedValue(JSON.stringify({ status: 1, data: [], errorList }));
  refuses(1);
  // The scan sends what waits before it asks about the vehicle. The refused hire is still unsent
  // afterwards, and so V1 is not given out again.
  expect(await aracBarkoduKontrol('handOut', 'V1')).toBe(false);
  expect(lastAlert()).toBe(texts.unsentReturn.tr);
  const first = sent();
  // The upload differs from the stored form: the currency goes as its id, 3 for USD, and the date
  // has its month and day padded to two digits.
  expect(first).toMatchObject({
    veri_tipi: 18,
    evrak: {
      ...{ cari_kodu: 'V1', doviz_id: 3, evrak_tarihi: expect.stringMatching(/^\d{4}(-\d\d){2} /) },
      stok_listesi: [{ satir_fiyati: 118, doviz_cinsi: 3 }],
    },
  });
  // Another vehicle is free, but the same person is on the unsent hire. The back office knows
  // nothing of it, so the local records must answer.
  await aracBarkoduKontrol('handOut', 'V3');
  expect(await personelBarkoduKontrol('B1')).toBe(false);
  expect(lastAlert()).toBe(texts.staffIsOut.tr);

  refuses();
  expect(await aracBarkoduKontrol('handOut', 'V1')).toBe(true);
  // The second try sends the same content, apart from aktarim_durum, so a refusal has altered
  // nothing in the stored hire.
  expect(sent()).toEqual({ ...first, evrak: { ...first.evrak, aktarim_durum: 1 } });
  expect(await deskRecords('hires')).toEqual([]);
});

test('a hire that can’t be read, or on which the back office fails, holds up no other', async () => {
  const hire = (cari_kodu: string, more = {}) =>
    appendDeskRecord('hires', { cari_kodu, evrak_tarihi: '', belge_tarihi: '', ...more });
  // Stored without a list of lines, which makes it the one that can't be read.
  await hire('V3');
  for (const kod of ['BOZUK', 'V1', 'V2']) await hire(kod, { stok_listesi: [] });
  // Silences the one report expected from the failing records; a further one would still show in
  // the output.
  vi.spyOn(console, 'error').mockReturnValueOnce();
  vi.mocked(postToBackOffice).mockImplementation(async (_, body) => {
    const isBad = JSON.stringify(body).includes('BOZUK');
    return JSON.stringify({ status: isBad ? 99 : 1, data: '[]', errorList: [] });
  });
  await sendDeskRecords();
  // Both bad records stay in their order, while V1 and V2, queued behind them, have gone up.
  expect((await deskRecords('hires')).map((it) => it.cari_kodu)).toEqual(['V3', 'BOZUK']);
});

test('what the desk could not send counts with all that waits, and goes up with it', async () => {
  vi.mocked(postToBackOffice).mockRejectedValue(new HttpError('unreachable'));
  const lines = { evrak_tarihi: '', belge_tarihi: '', stok_listesi: [] };
  await appendDeskRecord('hires', { cari_kodu: 'V1', ...lines });
  await appendDeskRecord('returns', { cari_kodu: 'V3', ...lines });
  // A maintenance switch waits in a queue of its own, yet makes the third item in the count below.
  await aracBakimUpdate('V2', 0);
  const menu = vi.fn();
  onWaitingChanged.subscribe(menu);
  await sendDeskRecords();
  // One notice for the whole round, not one for each record that failed.
  expect(menu).toHaveBeenCalledOnce();
  expect(await countUnsentWork([])).toEqual({ waiting: 3, refused: 0 });
  // Within this test the name hides the imported desk. It runs a full upload and picks out the
  // result of the desk's step.
  const desk = async () => (await uploadAll()).results?.get(vehicleLocks.step);
  expect(await desk()).toBe(GONDERIM_SONUCU.BAGLANAMADI);
  vi.mocked(postToBackOffice).mockResolvedValue('{"status":1,"errorList":[],"itemList":[]}');
  expect(await desk()).toBe(GONDERIM_SONUCU.GONDERILDI);
  expect(await countUnsentWork([])).toEqual({ waiting: 0, refused: 0 });
});

test('the last switch of a vehicle counts, though the one before gets no answer', async () => {
  let isLocked: unknown;
  const office = (isThere: boolean) =>
    vi.mocked(postToBackOffice).mockImplementation(async (_, body) => {
      const { veri_icerigi } = Object(body).veri_gonder_dto ?? {};
      // Notes the flag before the error is thrown: the request has arrived and only its answer is
      // lost, so the sender can't tell whether it took effect.
      for (const it of JSON.parse(veri_icerigi ?? '[]')) isLocked = it.cari_kilitli_flag;
      if (!isThere) throw new HttpError('unreachable');
      return JSON.stringify({ status: 1, itemList: [] });
    });
  office(false);
  await aracBakimUpdate('V1', 1);
  await sendDeskRecords();
  await aracBakimUpdate('V1', 0);
  office(true);
  await sendDeskRecords();
  // The back office ends with the later 0, and no lock is left waiting, neither the unanswered one
  // nor its successor.
  expect([isLocked, await deskRecords('locks')]).toEqual([0, []]);
});
