/*
 * Uploads queued changes and stored documents to a test office and checks what arrives there, what
 * stays queued and which result each step reports. A test starts from a memory store filled by a
 * download, edits it through the store functions, sets faults or foreign changes at the office,
 * and then uploads. Outcomes are read from the tables of `wholesaler`, the documents in
 * `office.received()` and the local databases. The office, `glbPelmorUser` and `globalThis.fetch`
 * are shared by the tests, so `beforeEach` puts them back. Order matters within a test: a fault
 * has to be set before the request it should hit, and 'no-fault' has to come before the try that
 * should succeed.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { openTestOffice } from '../../../peers/backOffice/testOffice';
import type { Fault } from '../../../peers/faults';
import { formatYYYYMMDD } from '../../base/dates';
import { setlocalstorage } from '../../base/storage';
import { type StoredKind, storedAs } from '../../domain/storedKinds';
import { glbPelmorUser, layOver } from '../../domain/user';
import { takeSnapshot } from '../../store/backups/backups';
import { mayRecode } from '../../store/cards/following';
import {
  addressesOf,
  changeAddress,
  deleteAddress,
  insertAddress,
  isStored,
  type StoredAddress,
} from '../../store/customers/addresses';
import { addCard, type Card, cardOf, changeCard, recodeCard } from '../../store/customers/cards';
import { db } from '../../store/databases';
import { changedSummary, entriesOfDay } from '../../store/documents/dailySummary';
import { saveDocument } from '../../store/documents/documents';
import { wipePelmorData } from '../../store/import/wipe';
import { openMemoryStore } from '../../store/memoryStore';
import { storeOdometerReading } from '../../store/queues/odometer';
import { enqueue, queued, settle, takeForSending, wasSent } from '../../store/queues/queue';
import { queues, refusedByStep } from '../../store/queues/queues';
import { setUpDatabases } from '../../store/schema/setUp';
import { withdrawBarcode } from '../../store/stock/barcodes';
import type { CardRecord } from '../../store/stock/cardRecord';
import { addStockCard, changeStockCard, recodeStockCard } from '../../store/stock/cards';
import { deposevkteslim_onay, type TransitRow } from '../../store/stock/transit';
import { downloadData } from '../download/download';
import { sendNewCards } from './changeUpload';
import { veri_gonder_tt } from './documentUpload';
import { postUpload } from './postUpload';
import { sendWaiting } from './queueUpload';
import { uploadDocuments } from './storedUpload';
import { uploadAll } from './upload';
import { GONDERIM_SONUCU, isFailure } from './uploadSteps';

vi.mock('../../domain/storedUser', () => ({ storeUser: async () => undefined }));

const { GONDERILDI, EVRAK_YOK, BAGLANAMADI, REDDEDILEN_VAR } = GONDERIM_SONUCU;
/**
 * One office serves the whole run, because it is opened by a top-level await. `office.reset()` in
 * `beforeEach` is therefore what keeps the rows and faults of one test out of the next.
 */
const { office, wholesaler, signIn } = await openTestOffice();
const TODAY = formatYYYYMMDD(new Date());
/**
 * Read once from the rows the office starts with, so this customer reaches the device by download
 * and is no new card. The tests count on his having addresses 1 and 2: the first one added locally
 * gets number 3.
 */
const KNOWN = String(wholesaler.rows('CARI_HESAPLAR')[0]?.cari_kodu);

/**
 * Answers any question of the download with yes, so it runs unattended. Only three sets are
 * fetched, and tests that need others, such as the transit rows, call `downloadData` themselves.
 */
const download = (anew = false) =>
  downloadData({
    veri_tipleri: [12, 13, 21],
    storeTime: false,
    anew,
    starter: 'user',
    confirm: async () => true,
  });

beforeEach(async () => {
  // Spies on `fetch` from the test before have to go first, since the download at the end of this
  // hook would otherwise still run through them.
  vi.restoreAllMocks();
  office.reset();
  signIn();
  // Two of these are changed by single tests: with `gonderilen_evraklari_sakla` at '0' the archive
  // of sent entries ends up empty, and `bekleyen_evrak_uyari` is raised where the office has
  // documents waiting. They are assigned after `signIn`, and the download comes after them.
  Object.assign(glbPelmorUser, {
    gonderilen_evraklari_sakla: 5,
    online_veri_indir_suresi: 0,
    bekleyen_evrak_uyari: 0,
  });
  await openMemoryStore();
  setlocalstorage('firstProcess', '1');
  await download();
});

/**
 * The name follows from the code, so `card('N1')` is called 'AD N1', and expectations can tell
 * whose card reached the office. Tests put another `cari_adi` over it to stand for a colleague's
 * customer, or to give a fault with `marked: 'BOZUK'` something to match.
 */
const card = (cari_kodu: string, vergi_numarasi = '') => ({
  cari_kodu,
  cari_adi: `AD ${cari_kodu}`,
  vergi_dairesi: '',
  vergi_numarasi,
  eposta: '',
});
/**
 * Declares every field but the code as changed, including those whose value is the same as before.
 * By the tests below it yields undefined when the edit is stored, and 'waiting' while an earlier
 * change of the same card is still to go up.
 */
const edited = ({ cari_kodu, ...changes }: Card) =>
  changeCard({ cari_kodu, ...changes }, new Set(Object.keys(changes)));
/**
 * Names `adres` alone as changed, whatever else `to` holds. That is why a phone number which the
 * office has altered meanwhile survives an edit made with this helper.
 */
const readdressed = (to: StoredAddress) => changeAddress(to, new Set(['adres']));
const address = (adres: string) => ({ adres, tel: '', fax: '', konumx: '', konumy: '' });
/**
 * Reads the row anew at each call, so the edit that follows works on the present id and fields.
 * The cast hides a missing number: the result is then undefined, and callers must ask for one that
 * exists.
 */
const stored = async (cari_kodu: string, no: number) =>
  (await addressesOf(cari_kodu)).find(({ adres_no }) => adres_no === no) as StoredAddress;
const addressesAtOffice = (cari_kodu: string) =>
  wholesaler
    .rows('CARI_HESAP_ADRESLERI')
    .filter((row) => row.cari_kodu === cari_kodu)
    .map(({ adres_no, adres }) => `${adres_no} ${adres}`);
/**
 * The map goes from upload step to result. Without results it is empty, so callers can use `get`
 * and `values` without a check of their own.
 */
const upload = async () => (await uploadAll()).results ?? new Map<number, number>();
const list = async (key: string) =>
  JSON.parse(
    (await db.row<{ _value: string }>('SELECT _value FROM doc WHERE _id = ?', [key]))?._value ?? '',
  );

// The last column is the result of new cards and new addresses, and falls back to the second one.
// It differs for 'drop-after' alone: there the office has booked the request before the reply is
// lost, and a look at its cards settles the matter within the same upload.
test.each<[Omit<Fault, 'method'>, result: number, ofNewCards?: number]>([
  [{ kind: 'drop' }, BAGLANAMADI],
  // The office's cards tell that they have got in.
  [{ kind: 'drop-after' }, BAGLANAMADI, GONDERILDI],
  [{ kind: 'nonsense' }, REDDEDILEN_VAR],
  [{ kind: 'status', status: 1 }, REDDEDILEN_VAR],
  [{ kind: 'status', status: 99 }, REDDEDILEN_VAR],
  [{ kind: 'refuse', count: 1 }, REDDEDILEN_VAR],
])('nothing is lost after %j and a download', async (fault, result, ofNewCards = result) => {
  // Gives each of the six steps something to send: new cards for 0 and their addresses for 2, a
  // changed card for 1, a changed address for 3, a deleted one for 4 and a reading for 23.
  await addCard(card('N1'), address('BIR'));
  await addCard(card('N2'), address('IKI'));
  await edited(card(KNOWN));
  await readdressed({ ...(await stored(KNOWN, 1)), adres: 'YENI' });
  await deleteAddress(await stored(KNOWN, 2));
  await insertAddress(db, KNOWN, address('UC'));
  await storeOdometerReading('34 A 1', '1200');
  const steps = [0, 1, 2, 3, 4, 23];
  // The high `times` lets the fault outlast any repeats within the first upload, so that it ends
  // only with 'no-fault' further down.
  office.misbehave(
    steps.map((veri_tipi) => ({ method: 'pelmor_veri_gonder_v2', veri_tipi, times: 99, ...fault })),
  );

  const first = await upload();
  expect(steps.map((step) => first.get(step))).toEqual(
    steps.map((step) => (step === 0 || step === 2 ? ofNewCards : result)),
  );
  office.change({ change: 'no-fault' });
  await download();
  const second = await upload();
  // New cards have gone up with the download.
  expect(steps.map((step) => second.get(step))).toEqual([
    EVRAK_YOK,
    GONDERILDI,
    EVRAK_YOK,
    ...steps.slice(3).map(() => GONDERILDI),
  ]);
  await download();

  expect([KNOWN, 'N1', 'N2'].map(addressesAtOffice)).toEqual([
    ['1 YENI', '3 UC'],
    ['1 BIR'],
    ['1 IKI'],
  ]);
  // Rows made on this device have ids below zero until the office's own take their place. `served`
  // is 1 only if both card and address have been replaced, and the exact list of three shows that
  // no local double is left beside them.
  expect(
    await db.rows(
      `SELECT cari_adi, adres, c.id > 0 AND a.id > 0 AS served FROM CARI_HESAPLAR c
       JOIN CARI_HESAP_ADRESLERI a USING (cari_kodu) WHERE cari_adi LIKE 'AD %' AND adres_no = 1
       ORDER BY cari_kodu`,
    ),
  ).toEqual([
    { cari_adi: `AD ${KNOWN}`, adres: 'YENI', served: 1 },
    { cari_adi: 'AD N1', adres: 'BIR', served: 1 },
    { cari_adi: 'AD N2', adres: 'IKI', served: 1 },
  ]);
  // Matching against an array also checks its length, so the reading was archived once, in spite
  // of the failed try before it.
  expect(await list(`${queues.odometerReadings.key}_gonderilen`)).toMatchObject([
    { km_bilgi: '1200' },
  ]);
  // A third upload finds nothing to do at any step, which shows that the accepted entries have
  // left their queues.
  expect(new Set((await upload()).values())).toEqual(new Set([EVRAK_YOK]));
});

test.each<[Omit<Fault, 'method'>, result: number]>([
  [{ kind: 'status', status: 99 }, REDDEDILEN_VAR],
  [{ kind: 'fail' }, REDDEDILEN_VAR],
  [{ kind: 'drop' }, BAGLANAMADI],
])('a customer behind whom the office has %j holds up nothing but his own', async (...is) => {
  const [fault, result] = is;
  // Codes compare as text, so N1 to N6 get the marked name and N7 alone is good. He comes last in
  // the queue, and so has six failing customers ahead of him.
  for (const code of ['N1', 'N2', 'N3', 'N4', 'N5', 'N6', 'N7']) {
    const isBad = code < 'N7';
    await addCard({ ...card(code), cari_adi: isBad ? 'BOZUK' : 'AD N7' }, address('BIR'));
  }
  await order(1, 'N1', 'BOZUK');
  await order(2, 'N7', 'AD N7');
  office.misbehave([{ method: 'pelmor_veri_gonder_v2', veri_tipi: 0, marked: 'BOZUK', ...fault }]);
  expect(await download()).toMatchObject({ complete: true });

  const results = await upload();
  // The addresses and the order of the failing customers are held back behind their cards, so
  // steps 2 and 18 report entries left over even though the fault is set for step 0 alone. What
  // belongs to N7 gets through in the same upload.
  expect([0, 2, 18].map((step) => results.get(step))).toEqual([
    ...[result, REDDEDILEN_VAR, REDDEDILEN_VAR],
  ]);
  expect([booked(), addressesAtOffice('N7')]).toEqual([['N7 AD N7'], ['1 BIR']]);
  office.change({ change: 'no-fault' });
  expect([...(await upload()).values()].filter(isFailure)).toEqual([]);
  // The held order comes second, since it could go only after the card of N1 was accepted.
  expect(booked()).toEqual(['N7 AD N7', 'N1 BOZUK']);
});

test.each<Omit<Fault, 'method'>>([
  { kind: 'status', status: 99 },
  { kind: 'fail' },
  { kind: 'fail', status: 403 },
])(
  'what the office fails on with %j is given back by name, and goes up corrected',
  async (fault) => {
    // One marked record waits for each step, in this order: the new card N1, the change of KNOWN,
    // his new address 3, the item S1 and a barcode. `names` joins the refused ones in the same
    // order, so one list checks them all.
    const steps = [0, 1, 2, 5, 7];
    const names = async () => {
      const refused = await refusedByStep();
      return steps.flatMap((step) => refused.get(step) ?? []);
    };
    const item = { stok_kodu: 'S1', stok_adi: 'BOZUK', birim1_adi: 'ADET', fiyat: 3 } as CardRecord;
    await addCard({ ...card('N1'), cari_adi: 'BOZUK' }, address('BIR'));
    await order(1, 'N1', 'BOZUK');
    await addStockCard(item);
    await insertAddress(db, KNOWN, address('BOZUK'));
    await edited({ ...card(KNOWN), cari_adi: 'BOZUK' });
    const known = String(wholesaler.rows('STOKLAR')[0]?.stok_kodu);
    const barcode = { bar_barkod: 'BOZUK', bar_stok_kodu: known, bar_tipi: 0 };
    await enqueue(db, queues.newBarcodes, barcode);
    office.misbehave(steps.map((veri_tipi) => ({ veri_tipi, marked: 'BOZUK', ...fault })));
    // The second round shows that refused entries are tried again, stay in their queues and are
    // still named once, not once per try.
    for (let n = 0; n < 2; n++) {
      const results = await upload();
      expect(steps.map((step) => results.get(step))).toEqual(steps.map(() => REDDEDILEN_VAR));
      expect(await names()).toEqual(['N1', KNOWN, `${KNOWN} / 3`, 'S1', `BOZUK / ${known}`]);
    }

    // Each entry is put right in its own way: the card and the item get new codes as well, the
    // change and the address are overwritten, and the barcode is withdrawn instead of corrected.
    expect(await recodeCard('N1', card('N3'))).toBeUndefined();
    expect(await edited(card(KNOWN))).toBeUndefined();
    await readdressed({ ...(await stored(KNOWN, 3)), adres: 'UC' });
    expect(
      await recodeStockCard('S1', { ...item, stok_kodu: 'S3', stok_adi: 'IYI' }),
    ).toBeUndefined();
    await withdrawBarcode(known, 'BOZUK');
    // The fault is still set here. The upload can succeed only because no record of these steps
    // carries the marked name any more.
    expect([...(await upload()).values()].filter(isFailure)).toEqual([]);
    expect(await names()).toEqual([]);
    // The order has followed its customer from N1 to N3, but keeps the name it was written with.
    // That name trips no fault, because the step of orders is not among those that misbehave.
    expect([booked(), addressesAtOffice(KNOWN).at(-1)]).toEqual([['N3 BOZUK'], '3 UC']);
    const items = wholesaler.rows('STOKLAR').map((it) => it.stok_kodu);
    expect(items.filter((it) => /^S\d/.test(String(it)))).toEqual(['S3']);
  },
);

test('what was corrected before it came back goes up as it is now, once its maker saves it again', async () => {
  const item = { stok_kodu: 'S1', stok_adi: 'BOZUK', birim1_adi: 'ADET', fiyat: 3 } as CardRecord;
  await addCard({ ...card('N1'), cari_adi: 'BOZUK' });
  await addStockCard(item);
  const bad = { marked: 'BOZUK', method: 'pelmor_veri_gonder_v2' };
  // The first try gets no answer, so the device cannot know whether the office has the records.
  // The corrections are made in that state, before the second try brings an outright failure.
  office.misbehave([{ ...bad, kind: 'drop' }]);
  await upload();
  const right = { ...item, stok_adi: 'IYI' };
  await edited(card('N1'));
  await changeStockCard(right, new Set(['stok_adi']));
  office.change({ change: 'no-fault' });
  office.misbehave([{ ...bad, kind: 'fail' }]);
  await upload();
  // Both saves name no changed field, because the local rows are right already. Saving must still
  // release the refused entries with their present contents, or they would stay refused with
  // nothing left to edit.
  await changeCard(card('N1'), new Set());
  await changeStockCard(right, new Set());
  expect([...(await upload()).values()].filter(isFailure)).toEqual([]);
});

test.each([
  ['come at once', 0],
  ['get lost on the way', 1],
])(
  'a customer whom the office has booked in spite of its error is one, if its cards %s',
  async (_, times) => {
    await addCard({ ...card('N1'), cari_adi: 'BOZUK' });
    await order(1, 'N1', 'BOZUK');
    const method = 'pelmor_veri_indir';
    // With 'halfway' the office books the customer and answers with an error all the same. Whether
    // the device learns of it depends on the cards it fetches next, and the second case makes one
    // of those requests fail too.
    office.misbehave([{ veri_tipi: 0, marked: 'BOZUK', kind: 'halfway', count: 1 }]);
    if (times) office.misbehave([{ method, veri_tipi: 12, kind: 'drop', after: 1, times }]);
    await upload();
    // Under another code he would be a second one.
    expect(await recodeCard('N1', card('N3'))).toBe('gone');
    // As the customer exists at the office, this edit goes up as a change of N1 and not as a new
    // card. The name at the office becomes 'AD N1', while the order keeps 'BOZUK'.
    await edited(card('N1'));
    expect([...(await upload()).values()].filter(isFailure)).toEqual([]);
    const customers = wholesaler
      .rows('CARI_HESAPLAR')
      .map((it) => `${it.cari_kodu} ${it.cari_adi}`);
    expect(customers.filter((it) => it.startsWith('N'))).toEqual(['N1 AD N1']);
    expect(booked()).toEqual(['N1 BOZUK']);
  },
);

test('a refused customer who gets in at the next try is one, though no reply and no card tells so', async () => {
  await addCard({ ...card('N1'), cari_adi: 'BOZUK' });
  const method = 'pelmor_veri_gonder_v2';
  // A plain refusal comes first, after which the card is known to be absent and might be recoded.
  // The next try is booked without a reply, and the fetch of the cards is dropped as well, so
  // 'gone' has to follow from the mere fact that the card was sent again.
  office.misbehave([{ method, veri_tipi: 0, kind: 'refuse', marked: 'BOZUK' }]);
  await upload();
  office.change({ change: 'no-fault' });
  office.misbehave([{ method, veri_tipi: 0, kind: 'drop-after' }]);
  office.misbehave([{ method: 'pelmor_veri_indir', veri_tipi: 12, kind: 'drop' }]);
  await upload();
  expect(await recodeCard('N1', card('N3'))).toBe('gone');
});

test('changes go up while the office books documents, after one look at all their cards', async () => {
  Object.assign(glbPelmorUser, { bekleyen_evrak_uyari: 3 });
  office.change({ change: 'waiting', kullanici: true, herhangi: true });
  await edited(card(KNOWN));
  await readdressed({ ...(await stored(KNOWN, 1)), adres: 'YENI' });
  await insertAddress(db, KNOWN, address('UC'));
  await deleteAddress(await stored(KNOWN, 2));
  // A spy without an implementation still calls the real `fetch`. It only records the requests,
  // whose order is compared below.
  const requests = vi.spyOn(globalThis, 'fetch');
  expect([...(await upload()).values()].filter(isFailure)).toEqual([]);
  expect(addressesAtOffice(KNOWN)).toEqual(['1 YENI', '3 UC']);
  // Upload and download requests are told apart by the member that wraps them. Any other request
  // yields an empty array and so drops out of the list.
  const asked = requests.mock.calls.flatMap(([, init]) => {
    const { veri_gonder_dto: up, veri_indir_dto: down } = JSON.parse(String(init?.body));
    return up ? `up ${up.veri_tipi}` : down ? `down ${down.veri_tipi}` : [];
  });
  // Set 12 is asked for once, although three steps of changes depend on it. Set 13 comes twice:
  // before the new address goes up, and again after it, so that the changes to addresses are based
  // on rows that include it.
  expect(asked).toEqual([
    ...['down -2', 'down 12', 'down 13', 'up 2', 'down 13', 'down 21'],
    ...['up 1', 'up 3', 'up 4'],
  ]);
});

test('a refused card is named, corrected and sent again; a waiting change blocks the next', async () => {
  await addCard({ ...card('N1'), cari_adi: '' }, address('BIR'));
  // A code can be added once, so the second card is turned down with false. An edit is handled
  // differently: it is refused with 'waiting' only while an earlier one is still to be sent, and
  // the same call succeeds after the office has refused that one.
  expect(await addCard(card('N1'))).toBe(false);
  expect(await edited({ ...card(KNOWN), cari_adi: '' })).toBeUndefined();
  expect(await edited(card(KNOWN))).toBe('waiting');
  await upload();
  const refused = await refusedByStep();
  // The address waits for its card, so the server has not refused it.
  expect([0, 1, 2].map((step) => refused.get(step))).toEqual([['N1'], [KNOWN], []]);

  for (const code of ['N1', KNOWN]) expect(await edited(card(code))).toBeUndefined();
  expect([...(await upload()).values()].filter(isFailure)).toEqual([]);
  expect(addressesAtOffice('N1')).toEqual(['1 BIR']);
});

test('a queue that is too long for one request goes in two, and each tells what was refused', async () => {
  // Three names of 200,000 characters make 600,000, twice `REQUEST_SIZE`, so the queue cannot go
  // as one request.
  const cari_adi = 'Ş'.repeat(200_000);
  for (const code of ['N1', 'N2', 'N3']) await addCard({ ...card(code), cari_adi });
  // No 'no-fault' follows, yet the next upload succeeds: the six refusals have to be used up by
  // the requests of the first one, repeats included.
  office.misbehave([{ kind: 'refuse', veri_tipi: 0, times: 6 }]);
  expect((await upload()).get(0)).toBe(REDDEDILEN_VAR);
  expect((await refusedByStep()).get(0)).toEqual(['N1', 'N2', 'N3']);
  expect((await upload()).get(0)).toBe(GONDERILDI);
  expect((await refusedByStep()).get(0)).toEqual([]);
});

test('a new customer whose code is another’s goes up under a free one, or that of his maker', async () => {
  const atOffice = (code: string) =>
    wholesaler.rows('CARI_HESAPLAR').find(({ cari_kodu }) => cari_kodu === code)?.cari_adi;
  // The office gets a stranger under each code after the card was added here. The download then
  // keeps his row as N1 and moves the local card to N1-2, and likewise for N2.
  for (const code of ['N1', 'N2']) {
    await addCard(card(code), address('BIR'));
    office.change({ change: 'newCustomer', cari_kodu: code, cari_adi: 'BASKASI' });
  }
  await download();
  // After the move the old code stands for the stranger's card, which must not be recoded here.
  // The maker's own card is found under N2-2 and may still get any code that is free, so N1 is
  // 'codeTaken' and N3 is accepted.
  expect(await mayRecode('customers', 'N1')).toBe(false);
  expect(await mayRecode('customers', 'N2-2')).toBe(true);
  expect(await recodeCard('N2-2', { ...card('N1'), cari_adi: 'BENIM' })).toBe('codeTaken');
  expect(await recodeCard('N2-2', { ...card('N3'), cari_adi: 'BENIM' })).toBeUndefined();
  expect([...(await upload()).values()].filter(isFailure)).toEqual([]);
  expect(['N1', 'N1-2', 'N2', 'N2-2', 'N3'].map(atOffice)).toEqual([
    ...['BASKASI', 'AD N1', 'BASKASI', undefined, 'BENIM'],
  ]);
  expect(['N1', 'N1-2', 'N3'].map(addressesAtOffice)).toEqual([[], ['1 BIR'], ['1 BIR']]);
});

test('branches of a chain share its tax number, and each has its own sales', async () => {
  const number = '1234567890';
  const chain = { cari_kodu: KNOWN, vergi_numarasi: number };
  // KNOWN gets the tax number of the new card, and so does the stranger under N1. A match by tax
  // number would find either of them, but the new card is neither and has to be entered as N1-2
  // with its own order.
  office.change({ change: 'row', table: 'CARI_HESAPLAR', row: chain });
  await addCard(card('N1', number), address('BIR'));
  await order(1, 'N1', 'AD N1');
  // Another rep has entered another branch under the same code.
  const theirs = { ...card('N1', number), cari_adi: 'BASKASI', cari_cari_kilitli_flg: 'false' };
  office.change({ change: 'newCustomer', cari_kodu: 'N1', cari_adi: 'BASKASI' });
  office.change({ change: 'row', table: 'CARI_HESAPLAR', row: theirs });
  expect([...(await upload()).values()].filter(isFailure)).toEqual([]);
  expect([(await cardOf('N1'))?.cari_adi, (await cardOf('N1-2'))?.cari_adi]).toEqual([
    ...['BASKASI', 'AD N1'],
  ]);
  expect([booked(), addressesAtOffice('N1-2')]).toEqual([['N1-2 AD N1'], ['1 BIR']]);
});

test('what two devices of one user add under one code or number stays two', async () => {
  await addCard(card('N1'));
  await insertAddress(db, KNOWN, address('UC'));
  // The other one is quicker.
  await postUpload(0, [{ ...card('N1'), cari_adi: 'BASKASI' }]);
  await postUpload(2, [{ ...address('BASKASI'), cari_kodu: KNOWN, adres_no: 3 }]);
  expect([...(await upload()).values()].filter(isFailure)).toEqual([]);
  const names = wholesaler.rows('CARI_HESAPLAR').map((it) => `${it.cari_kodu} ${it.cari_adi}`);
  expect(names.filter((it) => it.startsWith('N1'))).toEqual(['N1 BASKASI', 'N1-2 AD N1']);
  expect(addressesAtOffice(KNOWN).slice(2)).toEqual(['3 BASKASI', '4 UC']);
});

/** Stores an order, with its entry in the daily summary. */
function order(
  sira_no: number,
  cari_kodu: string,
  cari_adi: string,
  more: object = {},
  kind: StoredKind = storedAs.FIRMA_SIPARIS,
) {
  // `more` is spread last and can therefore replace any member, such as the address number or the
  // stock lines, as well as add new ones.
  const evrak = {
    ...{
      seri_no: 'T',
      sira_no,
      evrak_tarihi: `${TODAY} 00:00:00`,
      cari_kodu,
      cari_adi,
      cari_adres_no: 1,
    },
    depoid: '1',
    stok_listesi: [{ stok_kodu: wholesaler.rows('STOKLAR')[0]?.stok_kodu, miktar: 1 }],
    ...more,
  };
  // The summary holds the customer's code and name a second time, beside the document. A card that
  // gets another code has to be followed in both places, which `entriesOfDay` checks further down.
  const entry = {
    ...{
      tarih: TODAY,
      veriTipi: 2,
      seri: 'T',
      sira: sira_no,
      tutar: 10,
      doviz_kuru: 1,
      cari_kodu,
      cari_adi,
    },
    ...{ kaynak_depo_kodu: '', kaynak_depo_adi: '', hedef_depo_kodu: '', hedef_depo_adi: '' },
  };
  // The summary is changed in the same call that stores the document, by adding the entry to those
  // already there. The promise gives the id of the row in `doc2`.
  return saveDocument(kind, evrak, {
    values: changedSummary((all) => [...all, entry]),
  });
}
async function signInAgain(): Promise<void> {
  // The user's name and password are emptied before the wipe, and the databases are set up again
  // only after the new sign-in. No download is included: tests call one afterwards, and look at
  // which cards, changes and documents have come through.
  layOver({ kullanici_adi: '', parola: '' });
  await wipePelmorData();
  signIn();
  await setUpDatabases();
}
/**
 * Lists documents in the order in which the office received them, each with the code and name it
 * carried, so a list such as 'N1-2 AD N1' shows both order and owner.
 */
const booked = () => office.received().map(({ evrak }) => `${evrak.cari_kodu} ${evrak.cari_adi}`);

test('a branch order waits for no customer: while he or his address is new, it goes without', async () => {
  await addCard(card('N1'), address('BIR'));
  await db.transaction((tx) => insertAddress(tx, KNOWN, address('YENI')));
  // The number is looked up, not assumed, because the device chooses it when the address is
  // stored.
  const adres_no = (await addressesOf(KNOWN)).find(({ adres }) => adres === 'YENI')?.adres_no;
  const branchOrder = (sira_no: number, cari_kodu: string, cari_adres_no: unknown) => {
    const more = { cari_adres_no, depoid_kaynak: '1', depoid_hedef: '2' };
    return order(sira_no, cari_kodu, `AD ${cari_kodu}`, more, storedAs.SUBE_SIPARIS);
  };
  await branchOrder(1, 'N1', 1);
  await branchOrder(2, KNOWN, adres_no);
  await branchOrder(3, KNOWN, 1);
  const { tip, uploadStep } = storedAs.SUBE_SIPARIS;
  // The office books the three orders but the replies get lost, so they have to go again after N1
  // has become a known customer. `altered` then shows whether a repeat differed from the first
  // try.
  office.misbehave([{ veri_tipi: uploadStep, kind: 'drop-after', times: 9 }]);
  await veri_gonder_tt(tip);
  office.change({ change: 'no-fault' });
  await sendNewCards();
  await branchOrder(4, 'N1', 1);
  expect(await veri_gonder_tt(tip)).toBe(GONDERILDI);
  // What got no answer goes again as it was, though he has got in meanwhile.
  expect(office.received().filter(({ altered }) => altered)).toEqual([]);
  const carried = office.received().map(({ evrak }) => [evrak.cari_kodu, evrak.cari_adres_no]);
  // The first order goes without customer and address because N1 is new, the second without
  // address because only that is new, and the third is complete. The fourth is written after N1
  // was sent and carries both.
  expect(carried).toEqual([
    ['', 0],
    [KNOWN, 0],
    [KNOWN, 1],
    ['N1', 1],
  ]);
});

test('a card stays what it is, whatever code the office gives it before its row has come', async () => {
  await addCard(card('N1'), address('BIR'));
  // Sends the card but fetches nothing afterwards, so the device still holds its own row, without
  // the id under which the office has filed it.
  await sendWaiting(queues.newCustomers);
  await order(1, 'N1', 'AD N1');
  const { id } = wholesaler.rows('CARI_HESAPLAR').find((it) => it.cari_kodu === 'N1') ?? {};
  // A company's codes may end like that.
  const to = `OFIS#${id}`;
  office.change({ change: 'recode', table: 'CARI_HESAPLAR', from: 'N1', to });
  office.change({ change: 'newCustomer', cari_kodu: 'N1', cari_adi: 'BASKASI' });
  // The second download brings the same rows again and must not undo what the first has sorted
  // out: N1 is now the stranger, and the card made here has moved to the office's code.
  for (let n = 0; n < 2; n++) await download();
  expect([(await cardOf('N1'))?.cari_adi, (await cardOf(to))?.cari_adi]).toEqual([
    ...['BASKASI', 'AD N1'],
  ]);
  await upload();
  expect(booked()).toEqual([`${to} AD N1`]);
});

test.each([{ kind: 'fail', status: 500 }, { kind: 'drop' }] as const)(
  'a new card whose name the office has completed stays one when it answers %j',
  async (fault) => {
    await addCard(card('N1'));
    const waiting = await queued(db, queues.newCustomers);
    // Takes the entries for sending and posts them, but never settles them. The office has the
    // card while the queue still counts it as unanswered, just as after a lost reply.
    await postUpload(0, (await takeForSending(queues.newCustomers, waiting)).wire);
    const row = { cari_kodu: 'N1', cari_adi: 'AD N1 LTD' };
    office.change({ change: 'row', table: 'CARI_HESAPLAR', row });
    office.misbehave([{ ...fault, method: 'pelmor_veri_gonder_v2', veri_tipi: 0, times: 99 }]);
    await upload();
    office.change({ change: 'no-fault' });
    await upload();
    const names = wholesaler.rows('CARI_HESAPLAR').map(({ cari_adi }) => String(cari_adi));
    // The office's version bears the longer name, so a comparison of full names would miss it. A
    // second row 'AD N1' would mean the card had been entered twice.
    expect(names.filter((it) => it.startsWith('AD N1'))).toEqual(['AD N1 LTD']);
    expect((await download()).failure).toBe('');
  },
);

/** What comes under the codes of new cards of this device. */
const namesAtOffice = () =>
  [
    ...wholesaler.rows('CARI_HESAPLAR').map((it) => `${it.cari_kodu} ${it.cari_adi}`),
    ...wholesaler.rows('STOKLAR').map((it) => `${it.stok_kodu} ${it.stok_adi}`),
  ].filter((it) => /^[NS]\d/.test(it));

test.each(['', ' LTD'])(
  'what a backup has taken to another phone is not entered again by the old one, named %j there',
  async (completed) => {
    const item = { stok_kodu: 'S1', stok_adi: 'INCIR', birim1_adi: 'ADET', fiyat: 3 };
    await addCard(card('N1'), address('BIR'));
    await addStockCard(item as CardRecord);
    await order(1, 'N1', 'AD N1');
    // After the snapshot this device can no longer assume that it alone holds the waiting entries.
    // The posts that follow play the other phone, which sends the same card, address and item from
    // that copy.
    await takeSnapshot();
    // The new phone is of the same user.
    await postUpload(0, [card('N1')]);
    await postUpload(2, [{ ...address('BIR'), cari_kodu: 'N1', adres_no: 1 }]);
    await postUpload(5, [item]);
    const row = { cari_kodu: 'N1', cari_adi: `AD N1${completed}` };
    office.change({ change: 'row', table: 'CARI_HESAPLAR', row });
    // The result of this upload is left open, since it may still be finding out what the office
    // has. The second one has to end without failures, with one customer, one item, one address
    // and one order there.
    await upload();
    expect([...(await upload()).values()].filter(isFailure)).toEqual([]);
    expect(namesAtOffice()).toEqual([`N1 AD N1${completed}`, 'S1 INCIR']);
    expect([booked(), addressesAtOffice('N1')]).toEqual([['N1 AD N1'], ['1 BIR']]);
  },
);

test('what was changed while a new card got no answer undoes nothing once it is refused', async () => {
  const item = (stok_adi: string) => ({ stok_kodu: 'S1', stok_adi, fiyat: 3 }) as CardRecord;
  // The step numbers are taken from the queues themselves, so the faults hit new items and new
  // addresses and leave their later changes alone.
  const steps = [queues.newItems.step, queues.newAddresses.step];
  const uploadWith = async (kind: Fault['kind']) => {
    office.misbehave(steps.map((veri_tipi) => ({ veri_tipi, kind, times: 9 })));
    await upload();
    office.change({ change: 'no-fault' });
  };
  await addStockCard(item('BIR'));
  for (const _ of [3, 4]) await insertAddress(db, KNOWN, address('BIR'));
  await uploadWith('drop');
  await changeStockCard(item('IKI'), new Set(['stok_adi']));
  // The names tell the rounds apart: 'BIR' gets no answer, 'IKI' is typed while that is open and
  // then refused, and 'UC' is the last word. Neither of the earlier ones may come back at the end.
  for (const no of [3, 4]) await readdressed({ ...(await stored(KNOWN, no)), adres: 'IKI' });
  await uploadWith('refuse');
  await changeStockCard(item('UC'), new Set(['stok_adi']));
  await readdressed({ ...(await stored(KNOWN, 3)), adres: 'UC' });
  // Address 4 is deleted once it is known to be refused, so its number is free and 'YENI' takes
  // it. The office should end with '3 UC' and '4 YENI', without a late deletion hitting the new
  // address.
  await deleteAddress(await stored(KNOWN, 4));
  await insertAddress(db, KNOWN, address('YENI'));
  await upload();
  await upload();
  const names = wholesaler.rows('STOKLAR').filter(({ stok_kodu }) => stok_kodu === 'S1');
  expect(names.map(({ stok_adi }) => stok_adi)).toEqual(['UC']);
  expect(addressesAtOffice(KNOWN).slice(2)).toEqual(['3 UC', '4 YENI']);
});

test('a new item goes up as it was typed', async () => {
  const item = { stok_kodu: 'S1', stok_adi: 'INCIR', birim1_katsayi: '1', fiyat: '3.50', iskd: '' };
  await addStockCard(item as CardRecord);
  // Numbers typed as text, such as '3.50', must leave as that text: a conversion to 3.5 would fail
  // this comparison.
  expect((await takeForSending(queues.newItems, [item])).wire).toEqual([item]);
});

test('after a backup a new item is no colleague’s of the same name', async () => {
  await addStockCard({ stok_kodu: 'S1', stok_adi: 'INCIR', birim1_adi: 'ADET' } as CardRecord);
  const line = { stok_kodu: 'S1', stok_adi: 'INCIR', miktar: 1 };
  await order(1, KNOWN, 'AD', { stok_listesi: [line] });
  await takeSnapshot();
  // After the snapshot the item might already have been entered from the other copy, so the device
  // has reason to look for it at the office. S2 has the same name but belongs to a colleague, and
  // the order line must go on naming S1.
  office.change({ change: 'item', stok_kodu: 'S2', stok_adi: 'INCIR' });
  await upload();
  expect(office.received().map(({ evrak }) => evrak.stok_listesi)).toEqual([[line]]);
});

test.each(['a backup has taken along', 'got no answer'])(
  'a new address that %s is over once it is deleted here and refused there',
  async (what) => {
    await insertAddress(db, KNOWN, address(''));
    if (what === 'got no answer') {
      office.misbehave([{ veri_tipi: 2, kind: 'drop', times: 9 }]);
      await upload();
      office.change({ change: 'no-fault' });
    } else await takeSnapshot();
    // In both cases the device cannot tell whether the address ever reached the office, so the
    // deletion has to be sent and not just done locally. The office, which lacks the address,
    // refuses it, and the entry must leave the queue nevertheless instead of being tried forever.
    await deleteAddress(await stored(KNOWN, 3));
    await upload();
    expect(await queued(db, queues.deletedAddresses)).toEqual([]);
    expect([...(await upload()).values()].filter(isFailure)).toEqual([]);
  },
);

test('a sale stays with its new customer whom the office lists late, under his full name', async () => {
  await addCard(card('N1'));
  await sendWaiting(queues.newCustomers);
  await order(1, 'N1', 'AD N1');
  // The office accepts N1, then lists no such customer in one download, and in the next lists him
  // under a longer name. The order has to stay with code N1 throughout, though neither the row nor
  // its name was steady.
  office.change({ change: 'delete-customer', cari_kodu: 'N1' });
  await download();
  office.change({ change: 'newCustomer', cari_kodu: 'N1', cari_adi: 'AD N1 GIDA LTD' });
  await download();
  await upload();
  expect(booked()).toEqual(['N1 AD N1']);
});

test.each([
  [
    'has completed his name',
    () => {
      const row = { cari_kodu: 'N1', cari_adi: 'AD N1 GIDA' };
      office.change({ change: 'row', table: 'CARI_HESAPLAR', row });
      // N3 now has the very name and tax number that N1 was sent with, while N1 itself is called
      // 'AD N1 GIDA'. Looking for the customer by what was typed would lead to N3.
      return postUpload(0, [{ ...card('N3', '123'), cari_adi: 'AD N1' }]);
    },
    'N1',
  ],
  ['has recoded him', () => recoded(['N1', 'OFIS1']), 'OFIS1'],
  ['has swapped his code', () => recoded(['N1', 'OFIS1'], ['N4', 'N1'], ['OFIS1', 'N4']), 'N4'],
])(
  'a new customer is none of those who are called the same: the office %s',
  async (_, change, code) => {
    await addCard(card('N1', '123'));
    // Name and tax number are the same as those of N1, so neither can tell the two apart.
    await addCard({ ...card('N2', '123'), cari_adi: 'AD N1' });
    await addCard(card('N4'));
    await sendWaiting(queues.newCustomers);
    await order(1, 'N1', 'AD N1');
    await change();
    await download();
    await upload();
    expect(booked()).toEqual([`${code} AD N1`]);
  },
);
/**
 * Applies the pairs one after another, so a swap needs a spare code. With N1 to OFIS1, N4 to N1
 * and OFIS1 to N4, the customer made as N1 ends up as N4, and his order has to go there although
 * N1 exists again.
 */
function recoded(...codes: [from: string, to: string][]): void {
  for (const [from, to] of codes) {
    office.change({ change: 'recode', table: 'CARI_HESAPLAR', from, to });
  }
}

test.each([
  ['before it first went up', false],
  ['after it got no answer', true],
])('what its maker corrects %s goes up corrected once the office lacks it', async (_, isSent) => {
  const item = { stok_kodu: 'S1', stok_adi: '', birim1_adi: 'ADET', fiyat: 3 } as CardRecord;
  await addCard({ ...card('N1'), cari_adi: '' }, address('BIR'));
  await addStockCard(item);
  if (isSent) {
    const method = 'pelmor_veri_gonder_v2';
    // A plain 'drop' loses the request before it is booked. The office therefore lacks both
    // records, and the corrected versions may go up as new ones in place of those that were sent.
    office.misbehave([0, 5].map((veri_tipi) => ({ method, veri_tipi, kind: 'drop', times: 9 })));
    await upload();
    office.change({ change: 'no-fault' });
  }
  await edited(card('N1'));
  await changeStockCard({ ...item, stok_adi: 'INCIR' }, new Set(['stok_adi']));
  await order(1, 'N1', 'AD N1');
  expect([...(await upload()).values()].filter(isFailure)).toEqual([]);
  expect(namesAtOffice()).toEqual(['N1 AD N1', 'S1 INCIR']);
  expect(booked()).toEqual(['N1 AD N1']);
});

test("a colleague's new cards come with an address and a price, whatever an upload looks for", async () => {
  const item = { stok_adi: 'INCIR', birim1_adi: 'ADET', fiyat: 3 } as CardRecord;
  await postUpload(0, [card('N1')]);
  await postUpload(2, [{ ...address('BIR'), cari_kodu: 'N1', adres_no: 1 }]);
  await postUpload(5, [{ ...item, stok_kodu: 'S1' }]);
  // These two edits give the upload a reason to look at the office's cards and items, though at
  // none that the colleague has entered. His rows must still arrive whole, the card with its
  // address and the item with its price.
  await edited(card(KNOWN));
  await addStockCard({ ...item, stok_kodu: 'S2' });
  await upload();
  expect(await addressesOf('N1')).toMatchObject([{ adres: 'BIR' }]);
  const price = 'SELECT fiyat FROM STOK_SATIS_FIYAT_LISTELERI WHERE stok_kodu = ?';
  expect(await db.row(price, ['S1'])).toEqual({ fiyat: 3 });
});

test('the code of a card that is gone stays taken while a document here means that one', async () => {
  const stok_kodu = String(wholesaler.rows('STOKLAR')[0]?.stok_kodu);
  const item = { stok_kodu, stok_adi: 'YENI', birim1_adi: 'ADET' } as CardRecord;
  await order(1, KNOWN, 'ESKI');
  office.change({ change: 'delete-customer', cari_kodu: KNOWN });
  await download();
  expect(await cardOf(KNOWN)).toBeUndefined();
  expect([await addCard(card(KNOWN)), await addStockCard(item)]).toEqual([false, 'codeTaken']);
  // Both codes were blocked by the order alone, which names the customer and the item. Once no
  // document is left, the same two calls succeed.
  await db.run('DELETE FROM doc2');
  expect([await addCard(card(KNOWN)), await addStockCard(item)]).toEqual([true, undefined]);
});

test.each<[what: string, anew: boolean, state: number, signsOut?: boolean]>([
  ['a waiting document', false, 0],
  ['a waiting document, with all data downloaded anew,', true, 0],
  ['a waiting document, after a sign-out,', false, 0, true],
  ['a sent document', false, 2],
])('%s never goes over to the next customer of its code', async (_, anew, state, signsOut) => {
  setlocalstorage('firstProcess', '0');
  await order(1, KNOWN, 'ESKI');
  // The state is written directly into the row, so the document counts as waiting with 0 and as
  // sent with 2 without any upload.
  await db.run('UPDATE doc2 SET evrakAktarimDurum = ?', [state]);
  const draft = JSON.stringify({ cari_kodu: KNOWN, cari_adi: 'ESKI' });
  // A saved count that names the customer is treated like a document: its code, which sits inside
  // the JSON text, has to change as well.
  await db.run('INSERT INTO depo_sayim_yedekler (icerik) VALUES (?)', [draft]);
  office.change({ change: 'delete-customer', cari_kodu: KNOWN });
  await download(anew);
  office.change({ change: 'newCustomer', cari_kodu: KNOWN, cari_adi: 'BASKASI' });
  if (signsOut) await signInAgain();
  await download(anew);
  expect((await cardOf(KNOWN))?.cari_adi).toBe('BASKASI');
  const named = `SELECT evrakCariKodu AS code FROM doc2
    UNION ALL SELECT icerik ->> 'cari_kodu' FROM depo_sayim_yedekler`;
  const codes = await db.rows<{ code: string }>(named);
  // Two values are compared, so the check also proves that document and draft both still exist.
  // Neither may bear the code that now belongs to 'BASKASI'.
  expect(codes.map(({ code }) => code === KNOWN)).toEqual([false, false]);
});

test('a card that was never here keeps its documents when the office completes its name', async () => {
  setlocalstorage('firstProcess', '0');
  const line = { stok_kodu: 'S1', stok_adi: 'INCIR', miktar: 1 };
  const stok_listesi = [line];
  await order(1, 'B1', 'AHMET', { cari_adres: 'LIMAN', stok_listesi });
  await order(2, 'B1', 'AHMET', { cari_adres: 'LIMAN', stok_listesi });
  // The second document counts as sent. It has to keep its code like the first, but only the first
  // may go up, so one document is expected at the office.
  await db.run('UPDATE doc2 SET evrakAktarimDurum = 2 WHERE evrakSira1 = 2');
  office.change({ change: 'newCustomer', cari_kodu: 'B1', cari_adi: 'AHMET YILMAZ GIDA LTD' });
  const home = { cari_kodu: 'B1', adres_no: 1, adres: 'LIMAN CAD. 1' };
  office.change({ change: 'row', table: 'CARI_HESAP_ADRESLERI', row: home });
  // Customer, address and item all come with longer names than the document has. They still mean
  // the same ones, so code B1, address 1 and the line as it was typed have to go up unchanged.
  office.change({ change: 'item', stok_kodu: 'S1', stok_adi: 'KURU INCIR' });
  await download();
  const codes = 'SELECT evrakCariKodu AS code FROM doc2';
  expect(await db.rows(codes)).toEqual([{ code: 'B1' }, { code: 'B1' }]);
  await upload();
  expect(office.received().map(({ evrak }) => evrak)).toMatchObject([
    { cari_kodu: 'B1', cari_adres_no: 1, stok_listesi: [line] },
  ]);
});

test('after a rebuild every card has the documents of its code, whatever its id and name', async () => {
  const renamed = String(wholesaler.rows('CARI_HESAPLAR')[2]?.cari_kodu);
  await order(1, KNOWN, 'AD');
  await order(2, renamed, 'AD');
  const row = { cari_kodu: renamed, cari_adi: 'YENI AD' };
  office.change({ change: 'row', table: 'CARI_HESAPLAR', row });
  office.change({ change: 'newCustomer', cari_kodu: 'N1', cari_adi: 'BASKASI' });
  office.change({ change: 'rebuild' });
  // KNOWN is missing after the rebuild, and the other customer has another name. Their orders keep
  // their codes all the same, since after a rebuild the code is what ties a document to its card.
  office.change({ change: 'delete-customer', cari_kodu: KNOWN });
  await download();
  const codes = await db.rows('SELECT evrakCariKodu AS code FROM doc2');
  expect(codes.map(({ code }) => code)).toEqual([KNOWN, renamed]);
});

test('documents wait for their new customer, and follow him to another code', async () => {
  await addCard(card('N1'), address('BIR'));
  office.change({ change: 'newCustomer', cari_kodu: 'N1', cari_adi: 'BASKASI' });
  const id = await order(1, 'N1', 'AD N1');
  // The drop hits new cards only. Address and order are not refused by the office itself but held
  // back, as their customer has not got in, so nothing is booked and no address arrives.
  office.misbehave([{ kind: 'drop', veri_tipi: 0, times: 2 }]);
  const results = await upload();
  expect([0, 2, 18].map((step) => results.get(step))).toEqual([
    ...[BAGLANAMADI, REDDEDILEN_VAR, REDDEDILEN_VAR],
  ]);
  expect([booked(), addressesAtOffice('N1')]).toEqual([[], []]);

  await download();
  // By now the first order has moved to N1-2, so N1 means the stranger. The second order is really
  // his and has to stay there: the move concerns what was written before the code changed hands.
  await order(2, 'N1', 'BASKASI', { cari_adres_no: 0 });
  expect(await db.rows('SELECT id FROM doc2 WHERE evrakCariKodu = ?', ['N1-2'])).toEqual([{ id }]);
  expect(entriesOfDay(TODAY).map(({ cari_kodu }) => cari_kodu)).toEqual(['N1-2', 'N1']);
  await upload();
  expect(booked()).toEqual(['N1-2 AD N1', 'N1 BASKASI']);
});

test('a new customer whose code is another’s after a sign-out keeps his documents', async () => {
  await addCard(card('N1'), address('BIR'));
  await order(1, 'N1', 'AD N1');
  office.change({ change: 'newCustomer', cari_kodu: 'N1', cari_adi: 'BASKASI' });
  await signInAgain();
  await download();
  expect([(await cardOf('N1'))?.cari_adi, (await cardOf('N1-2'))?.cari_adi]).toEqual([
    ...['BASKASI', 'AD N1'],
  ]);
  await upload();
  expect([booked(), addressesAtOffice('N1-2')]).toEqual([['N1-2 AD N1'], ['1 BIR']]);
});

test('changes and sent documents keep their cards over a sign-out while another document waits', async () => {
  const other = String(wholesaler.rows('CARI_HESAPLAR')[1]?.cari_kodu);
  await order(1, KNOWN, 'ESKI');
  // Has no condition and so marks all documents as sent. It has to run before the second order is
  // stored, which must remain waiting.
  await db.run('UPDATE doc2 SET evrakAktarimDurum = 2');
  await order(2, other, 'AD');
  await edited({ ...card(KNOWN), cari_adi: 'BENIM' });
  await signInAgain();
  await download();
  expect((await cardOf(KNOWN))?.cari_adi).toBe('BENIM');
  expect(await db.row('SELECT evrakCariKodu AS code FROM doc2 WHERE id = 1')).toEqual({
    code: KNOWN,
  });
  await upload();
  expect(wholesaler.rows('CARI_HESAPLAR')[0]).toMatchObject({ cari_adi: 'BENIM' });

  // Nor is anything noted for a new card that nothing here names.
  office.change({ change: 'newCustomer', cari_kodu: 'B1', cari_adi: 'BUROYA YENI' });
  await download();
  expect(await cardOf('B1')).toBeDefined();
  expect(await db.rows("SELECT ad FROM bitenler WHERE ad GLOB 'kod:*'")).toEqual([]);
});

test('a document that is sent as it is saved takes its new customer along', async () => {
  glbPelmorUser.evrak_kaydet_ve_gonder = 1;
  await addCard(card('N1'), address('BIR'));
  await order(1, 'N1', 'AD N1');
  // Only documents of one kind are uploaded here, not everything that waits. The new card and its
  // address must therefore be sent by this call, or the order would have no customer at the
  // office.
  await uploadDocuments(storedAs.FIRMA_SIPARIS.tip);
  expect([booked(), addressesAtOffice('N1')]).toEqual([['N1 AD N1'], ['1 BIR']]);
});

test('a download and a sale sent as it is saved wait for no more than one try of what has failed', async () => {
  glbPelmorUser.evrak_kaydet_ve_gonder = 1;
  for (let n = 1; n <= 4; n++) {
    await addCard({ ...card(`N${n}`), cari_adi: 'BOZUK' }, address('BIR'));
    // Orders 1 to 4 are of a known customer and fail by their marked name. Order 5 has a good name
    // but belongs to the new card N1, and so has to wait for that.
    await order(n, KNOWN, 'BOZUK');
  }
  await order(5, 'N1', 'AD N1');
  office.misbehave([{ method: 'pelmor_veri_gonder_v2', marked: 'BOZUK', kind: 'drop' }]);
  await upload();
  const requests = vi.spyOn(globalThis, 'fetch');
  // Empties the record as it reads it, so each call tells the requests since the last one, as step
  // and number of records. '18: 4' is one request with four orders, not four requests.
  const sent = () =>
    requests.mock.calls.splice(0).flatMap(([, init]) => {
      const { veri_gonder_dto: up } = JSON.parse(String(init?.body));
      return up ? `${up.veri_tipi}: ${JSON.parse(up.veri_icerigi).length}` : [];
    });
  const figures = () =>
    downloadData({ veri_tipleri: [12, 19], storeTime: false, starter: 'periodic' });
  await figures();
  expect(sent()).toEqual(['18: 4', '0: 4']);

  await order(6, KNOWN, 'AD');
  await uploadDocuments(storedAs.FIRMA_SIPARIS.tip);
  // The fresh order goes first and alone. Were it sent along with the four failing ones, it would
  // be lost with them.
  expect(sent()[0]).toBe('18: 1');
  expect(booked()).toEqual([`${KNOWN} AD`]);

  office.change({ change: 'no-fault' });
  await figures();
  expect(sent()).toEqual(['18: 4', '0: 4']);
  // These are order 6 from before and the four that failed. Order 5 is still missing: in this
  // round the documents went up before the cards, so its customer got in too late for it.
  expect(booked()).toHaveLength(5);
});

test('an address whose number another terminal has taken gets the next, with its documents', async () => {
  await insertAddress(db, KNOWN, address('BENIM'));
  // The order names the address by number and by text. When the number changes from 3 to 4 at the
  // upload, the document has to change too, or the goods would go to the address 'ONUN'.
  await order(1, KNOWN, '', { cari_adres_no: 3, cari_adres: 'BENIM' });
  office.change({
    change: 'row',
    table: 'CARI_HESAP_ADRESLERI',
    row: { cari_kodu: KNOWN, adres_no: 3, adres: 'ONUN' },
  });
  expect((await upload()).get(2)).toBe(GONDERILDI);
  expect(addressesAtOffice(KNOWN).slice(2)).toEqual(['3 ONUN', '4 BENIM']);
  expect(office.received().map(({ evrak }) => evrak.cari_adres_no)).toEqual([4]);
});

test('an address that is shown means no other, and goes up as its user has typed it', async () => {
  const [first, second] = (await addressesOf(KNOWN)) as [StoredAddress, StoredAddress];
  // The office has deleted it, and given its number to another.
  await db.run(`UPDATE CARI_HESAP_ADRESLERI SET id = 99999, adres = 'ONUN' WHERE id = ?`, [
    second.id,
  ]);
  expect(await isStored(second)).toBe(false);
  await expect(deleteAddress(second)).rejects.toThrow('not stored any more');

  glbPelmorUser.plasiyer_kodu = 'BEN';
  const sent = vi.spyOn(globalThis, 'fetch');
  await changeAddress({ ...first, konumx: '41.25', konumy: '' }, new Set(['konumx', 'konumy']));
  await upload();
  const bodies = sent.mock.calls.map(([, request]) => JSON.parse(String(request?.body)));
  // The contents are JSON text inside the JSON of the request, as `postUpload` builds them, and
  // have to be parsed a second time.
  const [record] = JSON.parse(
    bodies.find((it) => it.veri_gonder_dto?.veri_tipi === 3)?.veri_gonder_dto.veri_icerigi,
  );
  expect(record).toMatchObject({ plasiyer_kodu: 'BEN', konumx: '41.25', konumy: 0 });
});

test('a stored document that cannot be read keeps no customer from a new address', async () => {
  // A lone brace is no valid JSON. The upload of addresses has to get past this document and still
  // send the new one.
  await db.run(
    `INSERT INTO doc2 (evrakCariKodu, evrakAktarimDurum, evrakDetay) VALUES (?, 0, '{')`,
    [KNOWN],
  );
  await insertAddress(db, KNOWN, address('BIR'));
  expect((await upload()).get(2)).toBe(GONDERILDI);
});

test('addresses that change while their request is under way end up at the server as they are here', async () => {
  for (const adres of ['A', 'B']) await insertAddress(db, KNOWN, address(adres));
  const original = globalThis.fetch;
  // The edits happen after the text of the request is made but before it goes out, so it still
  // carries A and B. The hook acts on the first request alone, and the same upload has to send the
  // deletion and the new text afterwards.
  vi.spyOn(globalThis, 'fetch').mockImplementationOnce(async (...request) => {
    await deleteAddress(await stored(KNOWN, 4));
    await readdressed({ ...(await stored(KNOWN, 3)), adres: 'A2' });
    return original(...request);
  });
  await upload();
  expect(addressesAtOffice(KNOWN).slice(2)).toEqual(['3 A2']);
});

test('an upload that a sign-out overtakes is repeated, and takes back nothing', async () => {
  await insertAddress(db, KNOWN, address('A'));
  // Kept before the spy is set, because the replacement calls it: calling `globalThis.fetch` there
  // would call itself without end.
  const original = globalThis.fetch;
  vi.spyOn(globalThis, 'fetch').mockImplementation(async (...request) => {
    const reply = await original(...request);
    // The comma belongs to the pattern: without it, a request for set 21 would match as well. The
    // sign-out strikes after the office has booked the address, while the reply is still on its
    // way to the caller.
    if (!String(request[1]?.body).includes('"veri_tipi":2,')) return reply;
    layOver({ kullanici_adi: '', parola: '' });
    await wipePelmorData();
    return reply;
  });
  await sendNewCards();

  // The replaced `fetch` would wipe the data again at the next upload of addresses, so it has to
  // go before the new sign-in. The address may then be sent once more, but must exist at the
  // office only once.
  vi.restoreAllMocks();
  signIn();
  await setUpDatabases();
  await download();
  await upload();
  expect(addressesAtOffice(KNOWN).slice(2)).toEqual(['3 A']);
});

test('an edit changes nothing else at the server, and lies over what a download brings', async () => {
  const shown = (await cardOf(KNOWN)) as Card;
  const home = await stored(KNOWN, 1);
  // The office changes the rows while they are shown here.
  const change = (table: 'CARI_HESAPLAR' | 'CARI_HESAP_ADRESLERI', row: object) =>
    office.change({ change: 'row', table, row: { cari_kodu: KNOWN, ...row } });
  change('CARI_HESAPLAR', { vergi_dairesi: 'YENI DAIRE' });
  change('CARI_HESAP_ADRESLERI', { adres_no: 1, tel: '555' });
  // `shown` was read before the office changed the tax office, so it holds an old value there.
  // Only the named field may be taken from it, or the save would put the old value back.
  await changeCard({ ...shown, cari_adi: 'BENIM' }, new Set(['cari_adi']));
  await readdressed({ ...home, adres: 'YENI' });
  await deleteAddress(await stored(KNOWN, 2));

  await download();
  expect(await cardOf(KNOWN)).toMatchObject({ cari_adi: 'BENIM', vergi_dairesi: 'YENI DAIRE' });
  expect(await addressesOf(KNOWN)).toMatchObject([{ adres_no: 1, adres: 'YENI', tel: '555' }]);

  expect([...(await upload()).values()].filter(isFailure)).toEqual([]);
  const atServer = (table: 'CARI_HESAPLAR' | 'CARI_HESAP_ADRESLERI') =>
    wholesaler.rows(table).filter(({ cari_kodu }) => cari_kodu === KNOWN);
  expect(atServer('CARI_HESAPLAR')).toMatchObject([
    { cari_adi: 'BENIM', vergi_dairesi: 'YENI DAIRE' },
  ]);
  expect(atServer('CARI_HESAP_ADRESLERI')).toMatchObject([{ adres: 'YENI', tel: '555' }]);
});

test.each([12, 19, 25])(
  'a reply of set %i that is older than an accepted upload undoes nothing',
  async (veri_tipi) => {
    setlocalstorage('firstProcess', '0');
    const veri_tipleri = [12, 19, 25];
    const request = { veri_tipleri, storeTime: false, anew: true, starter: 'user' } as const;
    await downloadData(request);
    const transit = (await db.row<TransitRow>('SELECT * FROM NAKLIYE_STOKLAR')) as TransitRow;
    const teslim = { giris_depo_id: '', nakliye_depo_id: '', giris_depo_adi: '' };
    await deposevkteslim_onay(
      { islem_tipi: 0, nakliye_depo_adi: '', ...teslim },
      { ...transit, stok_adi: '' },
    );
    await addCard(card('N1'));
    await sendWaiting(queues.newCustomers);
    const islem_listesi = [{ cinsi: 0, kasa: 'NK01', meblag: 10 }];
    const paid = { seri_no: 'T', sira_no: 1, cari_kodu: KNOWN, islem_listesi };
    await saveDocument(storedAs.TAHSILAT, paid, {
      cariHareket: -10,
      statements: [
        { sql: 'UPDATE CARI_HESAPLAR SET bakiye = bakiye - 10 WHERE cari_kodu = ?', args: [KNOWN] },
      ],
    });
    // Gathers what the three local actions have changed: the balance after the payment, the new
    // customer, and the transit row that is no longer open. Each could be undone by rows the
    // office put together earlier.
    const facts = () =>
      db.row(
        `SELECT bakiye, (SELECT count(*) FROM CARI_HESAPLAR WHERE cari_kodu = 'N1') AS customer,
           (SELECT count(*) FROM NAKLIYE_STOKLAR WHERE id = ? AND nakliye_durumu = 0) AS open
         FROM CARI_HESAPLAR WHERE cari_kodu = ?`,
        [transit.id, KNOWN],
      );
    const before = await facts();
    expect(before).toMatchObject({ customer: 1, open: 0 });

    const original = globalThis.fetch;
    // Runs a whole upload after the office has answered for this set but before the download sees
    // the reply. The rows in it are thus older than what the office has just accepted.
    const fetching = vi.spyOn(globalThis, 'fetch');
    fetching.mockImplementation(async (...call) => {
      const reply = await original(...call);
      if (String(call[1]?.body).includes(`"veri_tipi":${veri_tipi},`)) {
        // Restored before the upload starts, so that its own requests do not set off another one.
        // It also lets the check after the download prove that the chosen set was really asked
        // for.
        fetching.mockRestore();
        expect([...(await upload()).values()].filter(isFailure)).toEqual([]);
      }
      return reply;
    });
    expect(await downloadData(request)).toMatchObject({ complete: true });
    expect(vi.isMockFunction(globalThis.fetch)).toBe(false);
    expect(await facts()).toEqual(before);
  },
);

test('what is queued during a request stays; only accepted items count as known', async () => {
  const { newItems } = queues;
  const sent = ['A', 'B', 'C'].map((stok_kodu) => ({ stok_kodu, ad: 1 }));
  for (const [n, item] of sent.entries()) {
    await enqueue(db, newItems, item);
    await db.run('INSERT INTO STOKLAR (id, stok_kodu, doviz_kur_no) VALUES (?, ?, 1)', [
      -1 - n,
      item.stok_kodu,
    ]);
  }
  // From here A, B and C count as sent, which `wasSent` confirms for B. D is queued later, is not
  // among `taken`, and must be left alone when those are settled.
  const { taken } = await takeForSending(newItems, sent);
  await enqueue(db, newItems, { stok_kodu: 'D', ad: 1 });
  expect(await wasSent(db, newItems, { stok_kodu: 'B' })).toBe(true);
  // Only B is reported as refused. A and C leave the queue, B stays beside D and no longer counts
  // as sent, and B alone keeps `dl_pending` at 0. The archive still receives all three.
  await settle(newItems, taken, [{ stok_kodu: 'B' }]);

  expect(await wasSent(db, newItems, { stok_kodu: 'B' })).toBe(false);
  expect((await queued(db, newItems)).map((it) => it.stok_kodu)).toEqual(['B', 'D']);
  expect(await db.rows('SELECT stok_kodu FROM STOKLAR WHERE dl_pending = 0')).toEqual([
    { stok_kodu: 'B' },
  ]);
  expect(await list(newItems.archive.key)).toEqual(sent);

  glbPelmorUser.gonderilen_evraklari_sakla = '0';
  await settle(newItems, sent, []);
  expect(await list(newItems.archive.key)).toEqual([]);
});

test('a card whose queue record cannot be written is not stored either', async () => {
  // The queues are kept in `doc`, so the trigger makes the queue record fail while the card's own
  // tables still accept rows. Card and address must then disappear too, or the device would show a
  // customer who is never sent.
  await db.run(
    `CREATE TEMP TRIGGER full BEFORE INSERT ON doc BEGIN SELECT RAISE(ABORT, 'disk full'); END`,
  );
  await expect(addCard(card('N1'), address('BIR'))).rejects.toThrow('disk full');
  expect(await db.rows('SELECT 1 FROM CARI_HESAPLAR WHERE id < 0')).toEqual([]);
  expect(await addressesOf('N1')).toEqual([]);
});

test.each([
  ['nothing names them', undefined, ['4 C', '3 B']],
  ['a document names the deleted one', 3, ['5 C', '4 B']],
  ['a document names the last', 4, ['5 C', '4 B']],
  ['a document names one that is gone', 6, ['7 C', '4 B']],
])('address numbers after the deletion of an unsent one, when %s', async (_, named, left) => {
  for (const adres of ['A', 'B']) await insertAddress(db, KNOWN, address(adres));
  // An undefined member is left out of the JSON, so in the first case the document names no
  // address at all.
  const evrak = JSON.stringify({ satis: { cari_adres_no: named } });
  await db.run('INSERT INTO doc2 (evrakCariKodu, evrakDetay) VALUES (?, ?)', [KNOWN, evrak]);
  // A is 3 and B is 4. If nothing names them, B moves down to 3 and C gets 4. If a document names
  // 3 or 4, B keeps 4 and C gets 5, and if one names 6, C gets 7, so no number in use comes to
  // mean another address.
  expect(await deleteAddress(await stored(KNOWN, 3))).toBe(false);
  await insertAddress(db, KNOWN, address('C'));
  const own = (await addressesOf(KNOWN)).filter(({ id }) => id < 0);
  expect(own.map(({ adres_no, adres }) => `${adres_no} ${adres}`)).toEqual(left);
});
