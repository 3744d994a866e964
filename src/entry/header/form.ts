import { formatYYYYMMDD } from '../../base/dates';
import { isNumeric, type Numeral } from '../../base/numbers';
import { refreshApp } from '../../base/restart';
import { HEADER_FIELDS, NO_DATE } from '../../domain/evrak';
import { userNumber, userText } from '../../domain/user';
import { ceviriGetir, type Text } from '../../languages';
import { words } from '../../languages/words';
import { followCards } from '../../store/cards/following';
import { isUsableCustomer } from '../../store/customers/customerSearch';
import { type Numara, nextNumber } from '../../store/documents/counters';
import { createWarningVibration, showAlert } from '../../ui/dialogs';
import { showNotice } from '../../ui/notice';
import { dovizGetir, dovizTLGetir, ownCurrency } from './currency';
import { secilen_cari_getir, selectSingleCustomer } from './customer';
import { fieldKinds } from './fields';
import { texts } from './texts';
import type { HeaderCheck, HeaderField, HeaderForm, HeaderLayout, SecilenCari } from './types';

/** A form in which nothing stands yet. */
export const emptyForm = (layout: HeaderLayout): HeaderForm => ({
  layout,
  values: Object.fromEntries(allFields.map((field) => [field, ''])) as HeaderForm['values'],
  presets: {},
  cari: undefined,
  options: {},
  locked: new Set(),
  onerilen: undefined,
  gun: formatYYYYMMDD(new Date()),
  opened: false,
  faulty: undefined,
});

const allFields = Object.keys(fieldKinds) as HeaderField[];

export const isScanned = (layout: HeaderLayout, field: HeaderField): boolean =>
  fieldKinds[field].isScanned?.(layout) === true;

/** Whether a field is out of view until it is asked for. */
export const isRare = (layout: HeaderLayout, field: HeaderField): boolean =>
  fieldKinds[field].rare === true && !isScanned(layout, field);

interface Picked {
  cari_kodu: string;
  adres_no?: Numeral;
  cari_adres_id?: Numeral | null | undefined;
  /** In place of the payment plan on the customer's card. */
  cari_odemeplan_no?: number | null | undefined;
}

/** What was picked on a page of its own: the header that is built after it begins with it. */
let picked: Picked | undefined;
/** The customer chosen last on a header. Such a page, which has none in view, lists its addresses. */
export let lastChosen: SecilenCari | undefined;

followCards(() => [picked, lastChosen]);

export function pickForNextHeader(choice: Picked | undefined): void {
  picked = choice;
}

/** The customer who was picked, with the payment plan that was picked with him. */
async function readPicked({ cari_kodu, adres_no, cari_adres_id, cari_odemeplan_no }: Picked) {
  const cari = await secilen_cari_getir(cari_kodu, adres_no, cari_adres_id);
  return cari && { ...cari, cari_odemeplan_no: cari_odemeplan_no ?? cari.cari_odemeplan_no };
}

/** For scripts: who was picked counts as chosen before a header asks for him. */
export async function choosePicked(): Promise<void> {
  lastChosen = picked && (await readPicked(picked));
}

/** An address of the customer chosen last: his payment plan stays as it was. */
export const pickAddress = (address: Omit<Picked, 'cari_odemeplan_no'>): void =>
  pickForNextHeader({ ...address, cari_odemeplan_no: lastChosen?.cari_odemeplan_no });

/**
 * The form of a new document: today's dates, the next number, the user's lists, defaults and locks, and
 * the customer picked or given or, where there is one only, that one.
 */
export async function newHeader(layout: HeaderLayout, given?: Picked): Promise<HeaderForm> {
  const cari = picked ?? given;
  picked = undefined;
  const readCustomer = async () => {
    if (!layout.fields.includes('carisecim')) return undefined;
    if (cari) return readPicked(cari);
    return layout.cari === 'picked' ? undefined : selectSingleCustomer();
  };
  const [form, chosen] = await Promise.all([presetForm(layout), readCustomer()]);
  if (chosen) chooseCustomer(form, chosen);
  return form;
}

/** A form in which only what the user has been given stands. */
async function presetForm(layout: HeaderLayout): Promise<HeaderForm> {
  const form = emptyForm(layout);
  const [numara] = await Promise.all([
    layout.seri_anahtari ? nextNumber(layout.seri_anahtari) : undefined,
    ...layout.fields.map(async (field) => {
      const { preset, right, today } = fieldKinds[field];
      const { value = today ? form.gun : '', options, locked } = (await preset?.(layout)) ?? {};
      form.values[field] = value;
      if (options) form.options[field] = options;
      if (locked || (right && userNumber(right) === 0)) form.locked.add(field);
    }),
  ]);
  if (numara) propose(form, numara);
  for (const field of layout.fields.filter((it) => isScanned(layout, it))) {
    form.values[field] = '';
    form.locked.add(field);
  }
  form.presets = { ...form.values };

  if (layout.fields.some((it) => fieldKinds[it].warehouse && !form.options[it]?.length)) {
    await noWarehouse(layout.noWarehouse);
  }
  return form;
}

const isOffered = ({ options }: HeaderForm, field: HeaderField, chosen: string): boolean =>
  options[field]?.some(({ value }) => value === chosen) ?? true;

/**
 * A download may have changed what an open page was filled in with: the user's warehouses, lists and rights too.
 * What he has entered himself stays, as long as he may still choose it.
 */
export async function refillHeader(form: HeaderForm): Promise<void> {
  const [now] = await Promise.all([presetForm(form.layout), followDownload(form)]);
  const { layout, values, presets, locked } = form;
  for (const field of layout.fields) {
    // Series and number follow their counter together, or stay as they were given.
    if (layout.seri_anahtari && fieldKinds[field].ofNumber) continue;
    const isLockedNow = now.locked.has(field) && !locked.has(field);
    const isEntered = values[field] !== presets[field];
    const stays = isEntered && !isLockedNow && isOffered(now, field, values[field]);
    if (!stays) values[field] = now.values[field];
  }
  form.presets = now.presets;
  form.options = { ...form.options, ...now.options };
  for (const field of now.locked) locked.add(field);
}

function propose(form: HeaderForm, { seri, sira }: Numara): void {
  form.onerilen = { seri_no: seri, sira_no: String(sira) };
  Object.assign(form.values, form.onerilen);
  Object.assign(form.presets, form.onerilen);
}

/** The number counts as the counter's, which gives the next one when the header is filled again. */
export function renumber(form: HeaderForm): void {
  const { seri_no, sira_no } = form.values;
  form.onerilen = { seri_no, sira_no };
}

/** What the user gives into a field. A number stays his from then on, also where it was proposed. */
export function give(form: HeaderForm, field: HeaderField, value: string): void {
  form.values[field] = value;
  if (fieldKinds[field].ofNumber) form.onerilen = undefined;
}

const isProposed = ({ onerilen, values }: HeaderForm): boolean =>
  onerilen?.seri_no === values.seri_no && onerilen.sira_no === values.sira_no;

/**
 * A download may have moved the counter, whose number nobody has typed, and changed the customer: his terms, as
 * which electronic document his invoice goes out, and his ids if he was new. Who is locked by now gets none.
 */
export async function followDownload(form: HeaderForm): Promise<void> {
  const { cari } = form;
  const { seri_anahtari } = form.layout;
  const next = seri_anahtari && (await nextNumber(seri_anahtari));
  if (next && isProposed(form)) propose(form, next);
  if (!cari) return;
  if (!(await isUsableCustomer(cari.cari_kodu))) {
    if (form.cari === cari) form.cari = undefined;
    return;
  }
  const now = await secilen_cari_getir(
    cari.cari_kodu,
    cari.adres_no ?? undefined,
    cari.cari_adres_id,
  );
  if (form.cari !== cari) return;
  const { cari_odemeplan_no } = cari;
  // The company has deleted him: nothing can be booked on his account.
  form.cari = now && { ...now, cari_odemeplan_no };
  if (!now) return;
  // Another currency than the customer's was chosen for this document alone.
  if (form.values.dovizlistesecim === currencyOf(cari)) {
    form.values.dovizlistesecim = currencyOf(now);
  }
}

/** A page that has no warehouse to offer says so, and the application starts again. */
export async function noWarehouse(text: Text = texts.noWarehouse): Promise<void> {
  // A sign-out has taken them, and says itself why the application starts again.
  if (userText('kullanici_adi') === '') return;
  await showAlert(ceviriGetir(text));
  await refreshApp();
}

/** A page may stand open since the day before: the first document of a day begins there, or its orders are found. */
export function followDay(form: HeaderForm): void {
  const { values, presets, gun } = form;
  form.gun = formatYYYYMMDD(new Date());
  for (const field of allFields.filter((it) => fieldKinds[it].today)) {
    for (const dates of [values, presets]) if (dates[field] === gun) dates[field] = form.gun;
  }
}

const currencyOf = (cari: SecilenCari): string => String(ownCurrency(cari)?.id ?? -1);

/** The document follows the currency of its customer, as long as that is a known one. */
export function chooseCustomer(form: HeaderForm, cari: SecilenCari): void {
  form.cari = cari;
  lastChosen = cari;
  form.values.dovizlistesecim = currencyOf(cari);
}

const isNote = (field: HeaderField): boolean =>
  fieldKinds[field].input === 'text' && !fieldKinds[field].ofNumber;

/** The fields of a header that don't keep what is scanned into them. */
export const SCANNED_PAST = `input:not(${allFields.filter(isNote).map((field) => `#${field}`)})`;

/** The number that a scan is for: on some pages the document's, unless another field has the focus that takes one. */
function scannedField({ layout }: HeaderForm): HeaderField | undefined {
  const focused = allFields.find((field) => field === globalThis.document?.activeElement?.id);
  if (focused && isNote(focused)) return undefined;
  if (focused && fieldKinds[focused].input === 'number') return focused;
  return layout.sira_no_okutulur ? 'sira_no' : undefined;
}

/**
 * A barcode that was scanned on the start page becomes the document's number. False: it does not, as
 * the number is not the user's to change, because it was meant for the field that has the focus, or as it
 * is too long: whoever scans an item before its document has begun must not lose the number.
 */
export function scannedNumber(form: HeaderForm, barcode: string): boolean {
  const field = scannedField(form);
  if (!field || (form.locked.has(field) && !isScanned(form.layout, field))) return false;
  const name = ceviriGetir(form.layout.labels?.[field] ?? fieldKinds[field].label);
  if (barcode.length > (limitOf(form, field) ?? Number.POSITIVE_INFINITY)) {
    createWarningVibration();
    showNotice({ about: name, state: `${ceviriGetir(texts.tooLong)}: ${barcode}`, look: 'bad' });
    return false;
  }
  give(form, field, barcode);
  // The field may be out of view.
  showNotice({ about: name, state: barcode, look: 'good' });
  return true;
}

const limitOf = ({ layout }: HeaderForm, field: HeaderField): number | undefined =>
  layout.limits?.[field] ?? fieldKinds[field].limit;

/** Where the entry into a field ends by itself. A code that was scanned and cut short would pass for another. */
export const endOf = (form: HeaderForm, field: HeaderField): number | undefined =>
  isNote(field) ? limitOf(form, field) : undefined;

export const DOCUMENT_NUMBER_LENGTH = 20;

interface Check {
  field: HeaderField;
  fails(form: HeaderForm): boolean;
  message(form: HeaderForm): string;
}

const typed = (form: HeaderForm, field: HeaderField): string => form.values[field].trim();

const isLong = (form: HeaderForm, field: HeaderField): boolean =>
  typed(form, field).length > (limitOf(form, field) ?? Number.POSITIVE_INFINITY);

const filled = (field: HeaderField, text: Text): Check => ({
  field,
  fails: (form) => typed(form, field) === '',
  message: () => ceviriGetir(text),
});

const short = (field: HeaderField, name: string): Check => ({
  field,
  fails: (form) => isLong(form, field),
  message: (form) =>
    `${name} ${limitOf(form, field)} ${form.layout.tooLong ?? 'Karakterden Uzun Olamaz.'}`,
});

/** An item that was scanned into the field is refused. What the back office has told may be long. */
const filledShort = (field: HeaderField, text: Text, name: string): Check => {
  const [missing, long] = [filled(field, text), short(field, name)];
  return {
    field,
    fails: (form) =>
      missing.fails(form) || (form.values[field] !== form.presets[field] && long.fails(form)),
    message: (form) => (missing.fails(form) ? missing : long).message(form),
  };
};

const checks: Readonly<Record<HeaderCheck, Check>> = {
  doviz: {
    // It comes with the customer.
    field: 'carisecim',
    fails: ({ values }) => values.dovizlistesecim === '-1',
    message: () => ceviriGetir(texts.currencyMissing),
  },
  seri: filledShort('seri_no', words.seriesMissing, 'Seri No'),
  seri_uzunluk: short('seri_no', 'Seri No'),
  sira: filledShort('sira_no', texts.sequenceMissing, 'Sıra No'),
  sira_uzunluk: short('sira_no', 'Sıra No'),
  depo: filled('depoid', texts.warehouseMissing),
  kaynak_depo: filled('depoid_kaynak', texts.warehouseMissing),
  hedef_depo: filled('depoid_hedef', texts.warehouseMissing),
  sayim_no: filled('sayim_evrak_no', texts.countNumberMissing),
  sayim_no_sayi: {
    field: 'sayim_evrak_no',
    fails: (form) => {
      const { sayim_evrak_no } = form.values;
      return (
        !isNumeric(sayim_evrak_no) || Number(sayim_evrak_no) < 1 || isLong(form, 'sayim_evrak_no')
      );
    },
    message: () => ceviriGetir(texts.countNumberWrong),
  },
  nakliye_depo: filled('depoid_nakliye', texts.warehouseMissing),
  farkli_depo: {
    field: 'depoid_hedef',
    fails: ({ values }) => values.depoid_hedef === values.depoid_kaynak,
    message: () => ceviriGetir(words.sameWarehouse),
  },
  cari: {
    field: 'carisecim',
    fails: ({ cari }) => !cari,
    message: () => ceviriGetir(texts.customerMissing),
  },
  adres: {
    field: 'cariadressecim',
    fails: ({ cari }) => !cari?.cari_adres_id,
    message: () => ceviriGetir(texts.addressMissing),
  },
  belge_no: {
    ...filled('belge_no', texts.documentNumberMissing),
    fails: (form) => userNumber('belgeno_zorunlu') === 1 && typed(form, 'belge_no') === '',
  },
  // The field takes more: a scanned number that it had cut short would be stored unnoticed.
  belge_no_uzunluk: {
    field: 'belge_no',
    fails: (form) => typed(form, 'belge_no').length > DOCUMENT_NUMBER_LENGTH,
    message: () => `Belge No, ${DOCUMENT_NUMBER_LENGTH} karakterden uzun girilemez!`,
  },
  evrak_tarihi: filled('evrak_tarihi', texts.documentDateMissing),
};

/** Remembers what is wrong, for `showFault`. */
export function pointAt(form: HeaderForm, field: HeaderField | undefined): void {
  form.faulty = field;
  if (field && isRare(form.layout, field)) form.opened = true;
}

/** What the first check that fails has to say. */
export function headerFault(form: HeaderForm, list: readonly HeaderCheck[]): string | undefined {
  const failed = list.map((check) => checks[check]).find(({ fails }) => fails(form));
  pointAt(form, failed?.field);
  return failed?.message(form);
}

/** Typed texts are stored in capitals, by the rules of no language: i becomes I. */
const capitals = (form: HeaderForm, field: HeaderField): string =>
  form.values[field].trim().toUpperCase();

export const MIDNIGHT = ' 00:00:00';

function storedAs(form: HeaderForm, field: HeaderField): string {
  const value = form.values[field];
  const { input } = fieldKinds[field];
  if (input === 'date') return value && value + MIDNIGHT;
  return input === 'select' ? value : capitals(form, field);
}

/** What stands in these fields, as a document stores it unless its kind has another way. */
export const entered = (form: HeaderForm, fields: readonly HeaderField[]): object =>
  Object.fromEntries(
    HEADER_FIELDS.filter((field) => fields.includes(field)).map((field) => [
      field,
      storedAs(form, field),
    ]),
  );

export const numberRecord = (form: HeaderForm) => ({
  seri_no: capitals(form, 'seri_no'),
  sira_no: capitals(form, 'sira_no'),
  ...(isProposed(form) && { numara_onerildi: true as const }),
});

/** Numbers, dates and the rep, as the headers of all kinds store them, and what else the page asks for. */
export const headerRecord = (form: HeaderForm) => ({
  ...entered(form, form.layout.fields),
  ...numberRecord(form),
  belge_no: capitals(form, 'belge_no'),
  evrak_tarihi: form.values.evrak_tarihi + MIDNIGHT,
  belge_tarihi: (form.values.belge_tarihi || form.layout.bos_belge_tarihi || NO_DATE) + MIDNIGHT,
  temsilci_kodu: userText('plasiyer_kodu'),
});

/** Note, responsibility centre and project. */
export const notesRecord = (form: HeaderForm) => ({
  aciklama: capitals(form, 'aciklama'),
  sorumluluk_merkezi: form.values.sorumluluk_merkezi,
  proje_alani: form.values.proje_alani,
});

export const customerRecord = ({ cari }: Pick<HeaderForm, 'cari'>) => ({
  cari_kodu: cari?.cari_kodu ?? '',
  cari_adi: cari?.cari_adi ?? '',
  cari_adres_no: cari?.adres_no ?? 0,
  cari_adres: cari?.adres ?? '',
});

/** What a select shows for its value. */
export const chosenText = ({ values, options }: HeaderForm, field: HeaderField): string =>
  options[field]?.find(({ value }) => value === values[field])?.text ?? '';

export const warehouseRecord = (form: HeaderForm) => ({
  depoid: form.values.depoid,
  depoadi: chosenText(form, 'depoid'),
});

/** A page without the field leaves the currency to `standard`, and else to the lira. */
export function currencyRecord({ values }: HeaderForm, standard: Numeral = '') {
  const doviz = dovizGetir(values.dovizlistesecim || standard) ?? dovizTLGetir();
  return {
    doviz_id: doviz.id ?? 1,
    doviz_sembol: doviz.sembol ?? '',
    doviz_kuru: doviz.carpan ?? 1,
  };
}

/** The header of a document with lines for a customer or a supplier. */
export const tradeRecord = (form: HeaderForm) => ({
  ...headerRecord(form),
  ...warehouseRecord(form),
  ...customerRecord(form),
  ...notesRecord(form),
  ...currencyRecord(form),
});
