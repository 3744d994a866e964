import * as v from 'valibot';
import { formatYYYYMMDD } from '../../base/dates';
import { isNumeric } from '../../base/numbers';
import { asNumber, asRate, asText, json, numberOrText, read } from '../../base/schemas';
import {
  getlocalstorage,
  removelocalstorage,
  type StorageValues,
  storageKeys,
} from '../../base/storage';
import { PaymentEntry } from '../../domain/payments';

/**
 * Key-value storage under which the entries stand, as a JSON list. Every completion writes it whole, so
 * the first change of a day sets the other days aside, each under a key of its own.
 */
export const GUNLUK_OZET = 'gunluk_ozet';
const asideKey = (tarih: string): string => `${GUNLUK_OZET}:${tarih}`;

/** Kind of an entry: what was done that day. */
export const VERI_TIPI = {
  SATIS: 1,
  SIPARIS: 2,
  TAHSILAT: 3,
  TEDIYE: 4,
  SATIS_IADE: 5,
  SATINALMA: 6,
  SATINALMA_IADE: 7,
} as const;
export type VERI_TIPI = (typeof VERI_TIPI)[keyof typeof VERI_TIPI];

const DlReport = v.looseObject({
  tarih: v.string(),
  /** Of its document. */
  uuid: v.exactOptional(v.string()),
  veriTipi: asNumber,
  seri: asText,
  sira: numberOrText,
  tutar: asNumber,
  /** What one unit of `tutar` is worth in TL. */
  doviz_kuru: asRate,
  cari_kodu: asText,
  cari_adi: asText,
  kaynak_depo_kodu: numberOrText,
  kaynak_depo_adi: asText,
  hedef_depo_kodu: asText,
  hedef_depo_adi: asText,
  /** Payment entries of a collection or a payment. */
  islem_listesi: v.optional(v.array(PaymentEntry)),
});

/** One completed document, with what it adds to the day that it was last saved on. */
export type DlReport = v.InferOutput<v.ObjectSchema<typeof DlReport.entries, undefined>>;

/** Names an entry: by its document, as another may have the same number, or else by that. */
type SummaryKey = Pick<DlReport, 'uuid' | 'seri' | 'sira' | 'veriTipi'>;

export type Summary = readonly DlReport[];

/** What was written last: the next completion need not check it again. */
let written: { text: string; entries: Summary } = { text: '', entries: [] };

const entriesUnder = (key: string): Summary => entriesIn(getlocalstorage(key));

/** What is damaged is left out: it must not stop a completion. */
export function entriesIn(stored: string): Summary {
  if (stored === '') return [];
  if (stored === written.text) return written.entries;
  const list = read(json(v.array(v.unknown())), stored);
  if (!list) console.error('The daily summary is damaged and starts anew');
  return (list ?? []).flatMap((entry) => read(DlReport, entry) ?? []);
}

/** A day has been set aside already when the device's clock went ahead and came back. */
export const entriesOfDay = (day: string): Summary => [
  ...entriesUnder(asideKey(day)),
  ...entriesUnder(GUNLUK_OZET).filter(({ tarih }) => tarih === day),
];

/** The values that store a change to today's entries. They join the transaction of the document. */
export function changedSummary(change: (entries: Summary) => Summary): StorageValues {
  const today = formatYYYYMMDD(new Date());
  const days = new Map<string, DlReport[]>();
  const dayOf = (tarih: string): DlReport[] => {
    const entries = days.get(tarih) ?? [...entriesUnder(asideKey(tarih))];
    days.set(tarih, entries);
    return entries;
  };
  for (const entry of entriesUnder(GUNLUK_OZET)) {
    const isOver = entry.tarih < today;
    // What a clock that ran ahead has dated later stays: its document may still change.
    dayOf(isOver ? entry.tarih : today).push(entry);
  }
  const entries = change(dayOf(today));
  days.delete(today);
  written = { text: JSON.stringify(entries), entries };
  return {
    ...Object.fromEntries([...days].map(([day, list]) => [asideKey(day), JSON.stringify(list)])),
    ...(getlocalstorage(asideKey(today)) !== '' && { [asideKey(today)]: undefined }),
    [GUNLUK_OZET]: written.text,
  };
}

/** Nobody reads the days that are over. */
export function forgetDays(before: string): void {
  for (const key of storageKeys(asideKey(''))) {
    if (key < asideKey(before)) removelocalstorage(key);
  }
}

/** The values that empty the summary of all days. */
export const emptiedSummary = (): StorageValues => ({
  ...Object.fromEntries(storageKeys(asideKey('')).map((key) => [key, undefined])),
  [GUNLUK_OZET]: '',
});

/** A number here equals a text that reads as the same number. */
const equal = (a: unknown, b: unknown): boolean =>
  a === b || (typeof a !== typeof b && isNumeric(a) && isNumeric(b) && Number(a) === Number(b));

const isEntry = (entry: DlReport, key: SummaryKey): boolean =>
  entry.veriTipi === key.veriTipi &&
  (entry.uuid && key.uuid
    ? entry.uuid === key.uuid
    : equal(entry.seri, key.seri) && equal(entry.sira, key.sira));

/** Adds an entry, or puts it in the place of the one it renews. */
export const gunlukOzetEkle = (entries: Summary, dlReport: DlReport): Summary =>
  entries.some((entry) => isEntry(entry, dlReport))
    ? entries.map((entry) => (isEntry(entry, dlReport) ? dlReport : entry))
    : [...entries, dlReport];

/** Adds the entries of another list, but for those of the same documents. */
export const joinedSummary = (entries: Summary, others: Summary): Summary => [
  ...entries,
  ...others.filter((other) => !entries.some((entry) => isEntry(entry, other))),
];

export const gunlukOzetSil = (entries: Summary, key: SummaryKey): Summary =>
  entries.filter((entry) => !isEntry(entry, key));

/** The entry of a document that has got another number goes by that. */
export const gunlukOzetNumarala = (
  entries: Summary,
  before: SummaryKey,
  { seri, sira }: SummaryKey,
): Summary => entries.map((entry) => (isEntry(entry, before) ? { ...entry, seri, sira } : entry));
