/*
 * Builds document headers on an in-memory store and checks what ends up in them: values, option
 * lists, locks, faults and the records written from them. Before each test the same user,
 * currencies, warehouses, centres and one customer are laid down; a test then changes rows or
 * rights, as a download or another user would, and builds or refills a form. Rights and rows have
 * to be in place before `newHeader`, which reads them while it builds. The signed-in user, the
 * store, the reference cache and the pick for the next header are shared state that outlives a
 * single form.
 */
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { formatYYYYMMDD } from '../../base/dates';
import { refreshApp } from '../../base/restart';
import { glbPelmorUser, layOver } from '../../domain/user';
import { ceviriGetir, type Text } from '../../languages';
import { words } from '../../languages/words';
import type { SqlValue } from '../../platform/database';
import { db } from '../../store/databases';
import { openMemoryStore } from '../../store/memoryStore';
import { loadCachedData } from '../../store/referenceCache';
import { createWarningVibration, showAlert } from '../../ui/dialogs';
import { showNotice } from '../../ui/notice';
import { editFault, type HeaderEdit, headerChanges, storedHeader } from './edit';
import { cariTara } from './entryBarcode';
import {
  chosenText,
  endOf,
  followDay,
  followDownload,
  give,
  headerFault,
  newHeader,
  numberRecord,
  pickForNextHeader,
  refillHeader,
  SCANNED_PAST,
  scannedNumber,
  tradeRecord,
} from './form';
import { texts } from './texts';
import type { HeaderCheck, HeaderField, HeaderForm, HeaderLayout } from './types';

// The rest of the dialogs module stays real. `showAlert` resolves at once, because `noWarehouse`
// awaits it before it restarts the application.
vi.mock('../../ui/dialogs', async (original) => ({
  ...(await original<object>()),
  showAlert: vi.fn(async () => undefined),
  createWarningVibration: vi.fn(),
}));
vi.mock('../../ui/notice', () => ({ showNotice: vi.fn() }));
vi.mock('../../base/restart', () => ({ refreshApp: vi.fn(async () => undefined) }));

/**
 * `sira_no_okutulur` sends a scan to `sira_no` when no other field claims it. The series has its
 * limit of 6 here, while the limit of the number comes from its field kind, as `limitOf` falls
 * back to that.
 */
const sale: HeaderLayout = {
  fields: [
    'ticaret_turu',
    'evrak_turu',
    'carisecim',
    'cariadressecim',
    'dovizlistesecim',
    'depoid',
    'seri_no',
    'sira_no',
    'evrak_tarihi',
    'belge_no',
    'belge_tarihi',
    'aciklama',
    'sorumluluk_merkezi',
  ],
  seri_anahtari: 'seri_satis',
  evrak_turu_yetkisi: 'yetki_evrak_turu_satis',
  sira_no_okutulur: true,
  limits: { seri_no: 6 },
};

/**
 * Each row gets a statement of its own, so rows of one call may differ in their columns, as the
 * two currencies below do. Values are bound, but table and column names go into the SQL as they
 * are.
 */
async function insert(table: string, ...rows: Record<string, SqlValue>[]): Promise<void> {
  for (const row of rows) {
    const columns = Object.keys(row);
    await db.run(
      `INSERT INTO ${table} (${columns.join()}) VALUES (${columns.map(() => '?').join()})`,
      Object.values(row),
    );
  }
}

/**
 * A copy taken at load, before a test has laid rights over the user. `beforeEach` spreads it
 * first, so that the values it holds come back and the fixed rights below win over them.
 */
const first = { ...glbPelmorUser };

beforeEach(async () => {
  // Clears the recorded calls but keeps the implementations given to `vi.fn`, so that counts such
  // as `toHaveBeenCalledTimes(1)` hold for one test alone.
  vi.clearAllMocks();
  // Rights stand here as numbers and as numeric strings, and the code under test has to read both
  // alike.
  layOver({
    ...first,
    kullanici_adi: 'ayse',
    plasiyer_kodu: 'P01',
    varsayilan_kaynak_depo_kodu: '7',
    yetki_seri_degisebilir: '1',
    yetki_sira_degisebilir: 1,
    yetki_tarih_degistirebilir: 1,
    yetki_evrak_turu_satis: 1,
  });
  await openMemoryStore();
  await insert(
    'DOVIZ',
    { id: 1, kur_no: 1, sembol: 'TL', carpan: 1, ana_doviz: 1 },
    { id: 2, sembol: 'USD', carpan: 41.5 },
  );
  await insert(
    'DEPOLAR',
    { depo_kodu: '5', depo_adi: 'Merkez' },
    { depo_kodu: '7', depo_adi: 'Araç' },
    { depo_kodu: '9', depo_adi: 'Şube' },
  );
  // Warehouse 9 belongs to another user, so it must not turn up in the list of ayse.
  await insert(
    'KULLANICI_DEPO',
    { kullanici_adi: 'ayse', depo_kodu: 5, tip: 0 },
    { kullanici_adi: 'ayse', depo_kodu: 7, tip: 0 },
    { kullanici_adi: 'can', depo_kodu: 9, tip: 0 },
  );
  await insert(
    'SORUMLULUK_MERKEZLERI',
    { sm_kodu: 'K', sm_adi: 'Kuzey' },
    { sm_kodu: 'G', sm_adi: 'Güney' },
  );
  await insert(
    'KULLANICI_SORUMLULUKMERKEZI',
    { kullanici_adi: 'ayse', sorumluluk_merkezi: 'K' },
    { kullanici_adi: 'ayse', sorumluluk_merkezi: 'G', is_varsayilan: 1 },
  );
  // The one customer there is, and not locked: a header without a given customer takes him by
  // itself. His currency 2 is what makes `dovizlistesecim` '2' in the tests below.
  await insert('CARI_HESAPLAR', {
    id: 3,
    cari_kodu: 'C1',
    cari_adi: 'Işık Market',
    cari_cari_kilitli_flg: 'false',
    vergi_numarasi: '123',
    is_efatura: 1,
    doviz_id: 2,
    fiyat_liste_no: 4,
    cari_odemeplan_no: 30,
    cari_iskonto_oran2: 5,
  });
  // The address with the negative id is the one taken when no address is asked for. Its line break
  // has to come out as a single space in the form.
  await insert(
    'CARI_HESAP_ADRESLERI',
    { id: 8, cari_kodu: 'C1', adres_no: 1, adres: 'Depo' },
    { id: -1, cari_kodu: 'C1', adres_no: 2, adres: 'Sahil Yolu\r\nNo:1' },
  );
  // Comes after the inserts, since it loads what the tables hold at that moment. Tests that add a
  // customer and rely on the loaded data call it again.
  await loadCachedData();
});

/**
 * With him there are two customers, so a header no longer chooses one by itself. He has no address
 * unless a test adds one.
 */
const aCustomer = {
  cari_kodu: 'C2',
  cari_adi: 'Deniz Bakkal',
  cari_cari_kilitli_flg: 'false',
  doviz_id: 1,
};

test('a new header holds what the user has been given', async () => {
  // The counter row holds the last number used: 41 here makes the form propose 42.
  await insert('KODYONETIMI', { kod: 'seri_satis', seri: 'FAT', sira: '41' });
  const { values, options, locked } = await newHeader(sale);
  expect(values).toMatchObject({
    ticaret_turu: '0',
    evrak_turu: '0',
    depoid: '7',
    seri_no: 'FAT',
    sira_no: '42',
    evrak_tarihi: formatYYYYMMDD(new Date()),
    belge_tarihi: formatYYYYMMDD(new Date()),
    sorumluluk_merkezi: 'G',
  });
  expect(options.depoid?.map(({ text }) => text)).toEqual(['Merkez', 'Araç']);
  // The empty choice comes first, and the default centre G is preset although it is the last in
  // the list.
  expect(options.sorumluluk_merkezi?.map(({ value }) => value)).toEqual(['', 'K', 'G']);
  expect([...locked]).toEqual([]);
});

// Each row gives the rights laid over the usual ones, the values they must lead to and the
// complete set of locks. For the document kind, 0 and 2 fix it to '0' and '1', while 3 presets '1'
// and leaves it open. In the last row the number has to be scanned, so `presetForm` empties it,
// though the counter had proposed one, and locks it against typing.
test.each<
  [
    right: Record<string, number | string>,
    values: Partial<HeaderForm['values']>,
    locked: HeaderField[],
  ]
>([
  [{ yetki_evrak_turu_satis: 0 }, { evrak_turu: '0' }, ['evrak_turu']],
  [{ yetki_evrak_turu_satis: '2' }, { evrak_turu: '1' }, ['evrak_turu']],
  [{ yetki_evrak_turu_satis: 3 }, { evrak_turu: '1' }, []],
  [{ toptan_ticaret_tercihi: 0, taxfree_ticaret_tercihi: 2 }, { ticaret_turu: '2' }, []],
  [{ toptan_ticaret_tercihi: 0 }, { ticaret_turu: '1' }, []],
  [{ toptan_ticaret_tercihi: 0, perakende_ticaret_tercihi: 0 }, { ticaret_turu: '0' }, []],
  [
    { yetki_seri_degisebilir: 0, yetki_sira_degisebilir: '0', yetki_tarih_degistirebilir: 0 },
    {},
    ['seri_no', 'sira_no', 'evrak_tarihi'],
  ],
  [{ yetki_fatura_sirano_barkod_okut: '1' }, { sira_no: '' }, ['sira_no']],
])('rights decide over presets and locks: %o', async (rights, values, locked) => {
  layOver(rights);
  const form = await newHeader(sale);
  expect(form.values).toMatchObject(values);
  // Sorted on both sides: the fields are preset concurrently, so the order in which locks enter
  // the set says nothing.
  expect([...form.locked].sort()).toEqual([...locked].sort());
});

test('a header that was left open overnight has the new day, but for a date that was chosen', async () => {
  const form = await newHeader({ ...sale, fields: [...sale.fields, 'bitis_tarihi'] });
  const { evrak_tarihi: yesterday } = form.values;
  // A date that differs from the day the form was filled counts as chosen, and `followDay` passes
  // over it.
  form.values.belge_tarihi = '2026-03-05';
  // One day ahead. Faking `Date` alone leaves the timers running, on which awaited work may
  // depend.
  vi.useFakeTimers({ now: Date.now() + 86_400_000, toFake: ['Date'] });
  followDay(form);
  const today = formatYYYYMMDD(new Date());
  expect(form.values).toMatchObject({
    evrak_tarihi: today,
    bitis_tarihi: today,
    belge_tarihi: '2026-03-05',
  });
  // `followDay` has moved the presets to the new day as well, so yesterday's date now differs from
  // its preset and counts as entered. The end date still equals its preset and takes the new one.
  form.values.evrak_tarihi = yesterday;
  await refillHeader(form);
  // Not before the refill, which reads the clock again for today's presets.
  vi.useRealTimers();
  expect(form.values).toMatchObject({ evrak_tarihi: yesterday, bitis_tarihi: today });
});

test('a header that stands open during a download has the number and the terms of after it', async () => {
  // The payment plan 60 takes the place of the 30 on the card and has to survive the download.
  const form = await newHeader(sale, { cari_kodu: 'C1', adres_no: 2, cari_odemeplan_no: 60 });
  // The form was built before this row existed. Nobody has typed over the number proposed then, so
  // `isProposed` holds and the counter's 42 replaces it.
  await insert('KODYONETIMI', { kod: 'seri_satis', seri: 'FAT', sira: '41' });
  // The form still shows the customer's old currency 2, so it follows him to 1. A currency chosen
  // for this document alone would stay.
  await db.run(
    'UPDATE CARI_HESAPLAR SET id = 12, is_efatura = 0, doviz_id = 1, cari_iskonto_oran2 = 8',
  );
  // The old id -1 is gone, so the address must be found again by its number.
  await db.run('UPDATE CARI_HESAP_ADRESLERI SET id = 90 WHERE adres_no = 2');
  await followDownload(form);
  expect(form.values).toMatchObject({ seri_no: 'FAT', sira_no: '42', dovizlistesecim: '1' });
  expect(form.cari).toMatchObject({
    cari_id: 12,
    cari_adres_id: 90,
    is_efatura: 0,
    cari_iskonto_oran2: 8,
    cari_odemeplan_no: 60,
  });

  // A locked customer is dropped from the form instead of being refreshed, and the `cari` check
  // then refuses the header.
  await db.run(`UPDATE CARI_HESAPLAR SET cari_cari_kilitli_flg = 'true'`);
  await followDownload(form);
  expect(headerFault(form, ['cari']), 'he is locked').toBeDefined();
});

test('a customer whom a download has deleted gets no document', async () => {
  const form = await newHeader(sale, { cari_kodu: 'C1', adres_no: 2 });
  await db.run('DELETE FROM CARI_HESAPLAR');
  await followDownload(form);
  expect(headerFault(form, ['cari'])).toBe(ceviriGetir(texts.customerMissing));
});

test('a page that is open during a download gets new lists and rights, but keeps what was entered', async () => {
  const form = await newHeader(sale);
  // Written past `give`, but these values differ from the presets, which is how `refillHeader`
  // recognises an entry.
  Object.assign(form.values, { evrak_turu: '1', sorumluluk_merkezi: 'K', aciklama: 'not' });
  // An entry stays only while it is still offered: without K the centre falls back to the preset
  // G. The warehouse was never changed from its preset 7, so it follows the new default 5.
  await db.run("DELETE FROM KULLANICI_SORUMLULUKMERKEZI WHERE sorumluluk_merkezi = 'K'");
  layOver({ varsayilan_kaynak_depo_kodu: '5' });
  await refillHeader(form);
  const kept = { evrak_turu: '1', dovizlistesecim: '2', aciklama: 'not' };
  expect(form.values).toMatchObject({ ...kept, depoid: '5', sorumluluk_merkezi: 'G' });
  // The field becomes locked only now, which overrides the entry '1' although the list might still
  // offer it.
  layOver({ yetki_evrak_turu_satis: 0 });
  await refillHeader(form);
  expect(form.values.evrak_turu).toBe('0');
});

test('a scanned number is taken where the user may give one, or has to scan it', async () => {
  const number = async (rights: Record<string, number>) => {
    // Rights add up over the calls: in the third one the number is still not changeable, yet the
    // scan is taken, because the field is one that has to be scanned.
    layOver(rights);
    const form = await newHeader(sale);
    // Gives false for a refused scan, else the number that now stands in the form.
    return scannedNumber(form, '777') && form.values.sira_no;
  };
  expect(await number({})).toBe('777');
  expect(await number({ yetki_sira_degisebilir: 0 })).toBe(false);
  expect(await number({ yetki_fatura_sirano_barkod_okut: 1 })).toBe('777');
});

test('where a number is only typed, the field that has the focus takes a scan, but no item', async () => {
  const count = await newHeader({ fields: ['sayim_evrak_no', 'sayim_tanim'] });
  const { sayim_evrak_no: next } = count.values;
  const scanInto = (id: string, barkod: string) => {
    // `scannedField` reads nothing of the document but the id of the focused element, so this much
    // is enough.
    vi.stubGlobal('document', { activeElement: { id } });
    return [scannedNumber(count, barkod), count.values.sayim_evrak_no];
  };
  // Runs also when an expectation fails; the stubbed document would otherwise leak into later
  // tests.
  onTestFinished(() => void vi.unstubAllGlobals());
  expect(scanInto('sayim_tanim', '7000')).toEqual([false, next]);
  // Thirteen digits are over the limit of the count number, so the barcode of an item leaves the
  // proposed number in place.
  expect(scanInto('sayim_evrak_no', '8694821884899')).toEqual([false, next]);
  expect(scanInto('sayim_evrak_no', '7000')).toEqual([true, '7000']);
});

// A note keeps what is scanned into it. With the focus on the series or a date, which are not
// notes, the scan goes to `sira_no` instead.
test.each<[focused: HeaderField, taken: boolean]>([
  ['aciklama', false],
  ['belge_no', false],
  ['sayim_tanim', false],
  ['seri_no', true],
  ['evrak_tarihi', true],
])('where a number is scanned, one into %s is the number: %s', async (id, taken) => {
  const form = await newHeader(sale);
  vi.stubGlobal('document', { activeElement: { id } });
  onTestFinished(() => void vi.unstubAllGlobals());
  expect(scannedNumber(form, '777')).toBe(taken);
  // The selector lists the notes inside its `:not(...)`, so an id found there belongs to a field
  // that keeps its scan. Selector and `scannedNumber` have to agree, or a scan would land twice or
  // nowhere.
  expect(SCANNED_PAST.includes(`#${id}`)).toBe(!taken);
});

test('the entry into a note ends at its limit; a number that was cut short would pass for another', async () => {
  // The series has a limit too, but `endOf` gives none for it: a series or number that is too long
  // is refused by a check rather than cut off.
  const form = await newHeader({ ...sale, limits: { aciklama: 50, seri_no: 6 } });
  const fields = ['aciklama', 'seri_no', 'sira_no'] as const;
  expect(fields.map((field) => endOf(form, field))).toEqual([50, undefined, undefined]);
});

test('a number that was scanned stays after a download, also where it was the next one', async () => {
  layOver({ yetki_fatura_sirano_barkod_okut: 1 });
  await insert('KODYONETIMI', { kod: 'seri_satis', seri: 'FAT', sira: '100' });
  const form = await newHeader(sale);
  // The same number that the counter would propose. `give` clears the proposal all the same, so
  // the move to 110 does not carry the number along, and the record has no `numara_onerildi`.
  scannedNumber(form, '101');
  await db.run(`UPDATE KODYONETIMI SET sira = '110'`);
  await refillHeader(form);
  expect(numberRecord(form)).toEqual({ seri_no: 'FAT', sira_no: '101' });
});

test('an item that was scanned into the number is refused, a long number of the office is not', async () => {
  const tooLong = 'Sıra No 10 Karakterden Uzun Olamaz.';
  // The next number also has 13 digits, over the limit of 10. It equals its preset, so the `sira`
  // check lets it pass; the entered one below differs from the preset and is measured.
  await insert('KODYONETIMI', { kod: 'seri_satis', seri: 'FAT', sira: '8694821884899' });
  const form = await newHeader(sale);
  expect(headerFault(form, ['sira'])).toBeUndefined();
  give(form, 'sira_no', '8694821884899');
  expect(headerFault(form, ['sira'])).toBe(tooLong);

  const edit = { evrak: { seri_no: 'A', sira_no: '8694821884899' }, fields: ['sira_no'] as const };
  const checked: HeaderEdit = {
    ...edit,
    evrak_baslik: '',
    checks: ['sira'],
    kaydet: async () => true,
  };
  // For a stored document the number it was saved with is what passes at any length. Only a
  // different one is measured.
  const stored = await storedHeader(checked);
  expect(editFault(stored, checked)).toBeUndefined();
  give(stored, 'sira_no', '8694821884900');
  expect(editFault(stored, checked)).toBe('Sıra No 10 Krakterden Uzun Olamaz.');
});

test('an item that is scanned before its document has begun leaves the number as it is', async () => {
  await insert('KODYONETIMI', { kod: 'seri_satis', seri: 'FAT', sira: '41' });
  const form = await newHeader(sale);
  // The 13 digits exceed the 10 that `sira_no` may have, so `scannedNumber` returns before `give`,
  // and the proposal 42 stays.
  expect(scannedNumber(form, '8694821884899')).toBe(false);
  expect(form.values.sira_no).toBe('42');
  expect(createWarningVibration).toHaveBeenCalled();
  const refused = { about: 'Sıra No', state: 'Çok uzun: 8694821884899', look: 'bad' };
  expect(showNotice).toHaveBeenCalledWith(refused);
});

test('the only customer needs no choice; of two, one locked, none is taken', async () => {
  const { cari, values } = await newHeader(sale);
  expect(cari).toMatchObject({
    cari_id: 3,
    cari_kodu: 'C1',
    vergi_numarasi: '123',
    is_efatura: 1,
    fiyat_liste_no: 4,
    cari_odemeplan_no: 30,
    cari_iskonto_oran2: 5,
    // The newest address made on this device comes first.
    cari_adres_id: -1,
    adres_no: 2,
    adres: 'Sahil Yolu No:1',
  });
  expect(values.dovizlistesecim).toBe('2');

  // A locked customer cannot be used, but he still counts: with two in the table there is no only
  // one.
  await insert('CARI_HESAPLAR', { ...aCustomer, cari_cari_kilitli_flg: 'true' });
  await loadCachedData();
  expect((await newHeader(sale)).cari).toBeUndefined();
  // The address number may come as text; '1' finds the address stored with the number 1.
  const chosen = await newHeader(sale, { cari_kodu: 'C1', adres_no: '1' });
  expect(chosen.cari).toMatchObject({ cari_adres_id: 8, adres: 'Depo' });
});

// Ids -1 and 9 now share address number 2. Without an id the number decides and gives 'Pazar',
// while an id picks exactly its own address.
test('the address is the chosen one, also where another has its number; a deleted one is none', async () => {
  await insert('CARI_HESAP_ADRESLERI', { id: 9, cari_kodu: 'C1', adres_no: 2, adres: 'Pazar' });
  const address = async (cari_adres_id?: number) => {
    const { cari } = await newHeader(sale, { cari_kodu: 'C1', adres_no: 2, cari_adres_id });
    return cari?.adres;
  };
  expect([await address(), await address(9), await address(-1)]).toEqual([
    'Pazar',
    'Pazar',
    'Sahil Yolu No:1',
  ]);
  // Both addresses numbered 2 are marked as deleted. The customer's other address must not step in
  // for the one that was asked for.
  await db.run('UPDATE CARI_HESAP_ADRESLERI SET is_delete = 1 WHERE adres_no = 2');
  expect(await address()).toBeUndefined();
});

test('who was picked for the next header comes before the customer of a visit', async () => {
  await insert('CARI_HESAPLAR', aCustomer);
  pickForNextHeader({ cari_kodu: 'C2' });
  // Built one after the other on purpose: the first header uses up the pick, and the second falls
  // back to the customer it was given.
  const headers = [
    await newHeader(sale, { cari_kodu: 'C1' }),
    await newHeader(sale, { cari_kodu: 'C1' }),
  ];
  expect(headers.map(({ cari }) => cari?.cari_kodu)).toEqual(['C2', 'C1']);
});

test.each([0, null, 77])('a customer whose currency is %s', async (doviz_id) => {
  await db.run('UPDATE CARI_HESAPLAR SET doviz_id = ?', [doviz_id]);
  const { values } = await newHeader(sale, { cari_kodu: 'C1' });
  // 0 and null mean no currency of his own, which gives the main one, 1. The unknown 77 gives
  // '-1', the value that the `doviz` check refuses.
  expect(values.dovizlistesecim).toBe(doviz_id ? '-1' : '1');
});

test('without a warehouse nothing can be done but start anew, which a sign-out does itself', async () => {
  // Built while there are still warehouses, so that its refill at the end is what meets the empty
  // list.
  const open = await newHeader(sale);
  await db.run('DELETE FROM KULLANICI_DEPO');
  const { kullanici_adi } = glbPelmorUser;
  // With an empty user name `noWarehouse` returns before the alert and the restart.
  layOver({ kullanici_adi: '' });
  await newHeader(sale);
  expect(showAlert).not.toHaveBeenCalled();
  layOver({ kullanici_adi });
  await newHeader(sale);
  expect(showAlert).toHaveBeenCalledWith(ceviriGetir(texts.noWarehouse));
  expect(refreshApp).toHaveBeenCalledTimes(1);
  await refillHeader(open);
  expect(refreshApp).toHaveBeenCalledTimes(2);
});

// Form 1 is customer and address, with further parts ignored; form 2 puts a document kind in
// front, where 'IRS' in capitals gives '1'. The customer code must match exactly, in case and
// spaces, and a code without an address is refused. No address number in a row means a refusal.
test.each<[mode: number, code: string, adres_no: number | undefined, evrak_turu?: string]>([
  [1, 'C1;2', 2],
  [1, 'C1;1;x', 1],
  [1, 'C1', undefined],
  [1, 'c1;1', undefined],
  [1, ' C1;1', undefined],
  [2, 'IRS;C1;1', 1, '1'],
  [2, 'irs;C1;1', 1, '0'],
  [2, 'C1;1', undefined],
  [3, 'C1;1', undefined],
])('entry code, form %i: %s', async (mode, code, adres_no, evrak_turu = '0') => {
  // A second customer keeps the header from choosing C1 by itself, so that he can come from the
  // code alone.
  await insert('CARI_HESAPLAR', aCustomer);
  await loadCachedData();
  // The right 0 locks the document kind for the user, yet an entry code may still set it to '1'.
  layOver({ yetki_satis_evrak_giris_barkod: mode, yetki_evrak_turu_satis: 0 });
  const form = await newHeader(sale);
  await cariTara(form, code);
  // It brings all that a pick brings: the invoice would go out under another tax number else.
  expect(form.cari).toEqual(
    adres_no && expect.objectContaining({ adres_no, vergi_numarasi: '123', is_efatura: 1 }),
  );
  // Without a customer the currency stays '-1'; with C1 it becomes his, '2'.
  expect(form.values).toMatchObject({ evrak_turu, dovizlistesecim: adres_no ? '2' : '-1' });
  expect(showAlert).toHaveBeenCalledTimes(adres_no ? 0 : 1);
});

test('during a visit an entry code only says which document is made', async () => {
  await insert('CARI_HESAPLAR', aCustomer);
  // Gives C2 an address, so that his code is refused because of the visit and not because it is
  // incomplete.
  await insert('CARI_HESAP_ADRESLERI', { id: 10, cari_kodu: 'C2', adres_no: 1 });
  layOver({ yetki_satis_evrak_giris_barkod: 2 });
  const form = await newHeader(sale, { cari_kodu: 'C1', adres_no: 1 });
  form.locked.add('carisecim');
  // The first code names another customer, the second another address of the same one. Both are
  // refused as a whole: the document kind stays '0' too.
  for (const code of ['IRS;C2;1', 'IRS;C1;2']) await cariTara(form, code);
  expect(showAlert).toHaveBeenCalledTimes(2);
  expect(form).toMatchObject({ cari: { cari_adres_id: 8 }, values: { evrak_turu: '0' } });
  await cariTara(form, 'IRS;C1;1');
  expect(form.values.evrak_turu).toBe('1');
});

/**
 * The order counts, since `headerFault` reports the first check that fails. The row below that
 * spoils both currency and series expects the message about the currency.
 */
const ALL: readonly HeaderCheck[] = [
  'doviz',
  'seri',
  'seri_uzunluk',
  'sira',
  'sira_uzunluk',
  'depo',
  'cari',
  'adres',
  'evrak_tarihi',
  'belge_no',
  'belge_no_uzunluk',
];

// Each row spoils one header that is otherwise accepted, most of them just past a limit: 7
// characters against 6, 11 against 10, 21 against 20. A lone space counts as empty, because the
// checks trim.
test.each<[fault: Text | undefined, change: Partial<HeaderForm['values']>]>([
  [undefined, {}],
  [texts.currencyMissing, { dovizlistesecim: '-1', seri_no: '' }],
  [words.seriesMissing, { seri_no: ' ' }],
  ['Seri No 6 Karakterden Uzun Olamaz.', { seri_no: 'ABCDEFG' }],
  [texts.sequenceMissing, { sira_no: '' }],
  ['Sıra No 10 Karakterden Uzun Olamaz.', { sira_no: '12345678901' }],
  [texts.warehouseMissing, { depoid: '' }],
  [texts.documentDateMissing, { evrak_tarihi: '' }],
  [texts.documentNumberMissing, { belge_no: ' ' }],
  ['Belge No, 20 karakterden uzun girilemez!', { belge_no: 'A'.repeat(21) }],
])('a header is refused: %s', async (fault, change) => {
  // An empty document number is a fault only while this right is 1.
  layOver({ belgeno_zorunlu: 1 });
  const form = await newHeader(sale);
  // Twenty characters are exactly the limit, so the first row also proves that the limit itself is
  // allowed.
  Object.assign(form.values, { belge_no: 'A'.repeat(20) }, change);
  expect(headerFault(form, ALL)).toBe(fault && ceviriGetir(fault));
});

test('a header without customer, or with one that has no address, is refused', async () => {
  await insert('CARI_HESAPLAR', aCustomer);
  await loadCachedData();
  const check = async (cari?: { cari_kodu: string }) =>
    headerFault(await newHeader(sale, cari), ['cari', 'adres']);
  // With two customers and none given, no one is chosen, so the first check fails before the one
  // for the address is asked.
  expect(await check()).toBe(ceviriGetir(texts.customerMissing));
  expect(await check({ cari_kodu: 'C2' })).toBe(ceviriGetir(texts.addressMissing));
});

test('the record is written in capitals, with dates at midnight', async () => {
  const form = await newHeader(sale);
  Object.assign(form.values, {
    belge_no: ' ab1 ',
    aciklama: 'iki koli',
    evrak_tarihi: '2026-03-05',
    belge_tarihi: '',
  });
  // Capitals follow no language: i becomes I, not the dotted Turkish capital. The emptied date is
  // stored as the fixed date for none, and the warehouse name is looked up in the options by its
  // value '7'.
  expect(tradeRecord(form)).toMatchObject({
    belge_no: 'AB1',
    aciklama: 'IKI KOLI',
    evrak_tarihi: '2026-03-05 00:00:00',
    belge_tarihi: '1900-01-01 00:00:00',
    depoid: '7',
    depoadi: 'Araç',
    cari_adi: 'Işık Market',
    cari_adres_no: 2,
    temsilci_kodu: 'P01',
    doviz_id: 2,
    doviz_sembol: 'USD',
    doviz_kuru: 41.5,
  });
});

test('a stored header keeps what was not changed, also what the lists no longer offer', async () => {
  // Warehouse 'closed' and centre 'OLD' are in no list of this user, and the times are written
  // without leading zeros. Both must survive an edit that does not touch them.
  const evrak = {
    modul_tip: 10,
    stok_listesi: [],
    uuid: 'u',
    doviz_id: 1,
    doviz_sembol: 'TL',
    doviz_kuru: 1,
    cari_kodu: 'C1',
    cari_adres: '',
    depoid: 'closed',
    depoadi: 'Eski Depo',
    seri_no: 'FAT',
    sira_no: 12,
    belge_no: 'B1',
    evrak_tarihi: '2026-03-05 9:7:3',
    belge_tarihi: '1900-01-01 9:7:3',
    aciklama: 'NOT',
    sorumluluk_merkezi: 'OLD',
    evrak_turu: 1,
  };
  // Takes those sale fields that the document has under the same name. Customer and address are
  // added by hand, as the document keeps them under other names.
  const edit: HeaderEdit = {
    evrak_baslik: '',
    evrak,
    fields: [...sale.fields.filter((field) => field in evrak), 'carisecim', 'cariadressecim'],
    checks: [],
    kaydet: async () => true,
  };
  const unchanged = {
    seri_no: 'FAT',
    sira_no: '12',
    belge_no: 'B1',
    aciklama: 'NOT',
    sorumluluk_merkezi: 'OLD',
    temsilci_kodu: 'P01',
  };
  layOver({ yetki_seri_degisebilir: 0, yetki_tarih_degistirebilir: 2 });
  const form = await storedHeader(edit);
  expect(chosenText(form, 'evrak_turu')).toBe(ceviriGetir(texts.dispatchNote));
  expect(form.options.evrak_turu).toHaveLength(2);
  expect([...form.locked].sort()).toEqual([
    'cariadressecim',
    'carisecim',
    'depoid',
    'evrak_tarihi',
    'seri_no',
  ]);
  // The warehouse check asks only whether something stands in the field, so one that is no longer
  // offered passes.
  expect(headerFault(form, ['depo', 'seri', 'sira', 'evrak_tarihi'])).toBeUndefined();
  // An exact match: the warehouse and the document kind do not appear among the changes. Without
  // `saatli` the dates are written at midnight.
  expect(headerChanges(form)).toEqual({
    ...unchanged,
    evrak_tarihi: '2026-03-05 00:00:00',
    belge_tarihi: '1900-01-01 00:00:00',
  });

  // Without fake timers running, this replaces the date alone. Seconds and minutes below ten show
  // that the time is written unpadded, as 14:5:9.
  vi.setSystemTime('2026-07-01 14:05:09');
  Object.assign(form.values, { aciklama: 'yeni', belge_tarihi: '' });
  // With `saatli` an untouched date keeps its stored time, while the emptied one takes
  // `bos_belge_tarihi` and the present time.
  expect(headerChanges(form, { ...edit, saatli: true, bos_belge_tarihi: '2023-01-01' })).toEqual({
    ...unchanged,
    aciklama: 'YENI',
    evrak_tarihi: '2026-03-05 9:7:3',
    belge_tarihi: '2023-01-01 14:5:9',
  });
  vi.useRealTimers();

  // The list of checks in `edit` is empty, so the fault below comes from `editFault` itself. It
  // needs the right to be 1 and a stored number that was taken away; a document that never had one
  // may stay without.
  form.values.belge_no = ' ';
  expect(editFault(form, edit)).toBeUndefined();
  layOver({ belgeno_zorunlu: 1 });
  expect(editFault(form, edit)).toBe(ceviriGetir(texts.documentNumberMissing));
  expect(editFault(form, { ...edit, evrak: { ...evrak, belge_no: '' } })).toBeUndefined();
});
