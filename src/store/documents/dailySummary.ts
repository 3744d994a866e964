import { formatYYYYMMDD } from '../../base/dates';
import { isNumeric } from '../../base/numbers';
import { getlocalstorage } from '../../base/storage';
import { DEPO_SEVK_ISLEM_TIPI } from '../../domain/enums';
import { son_aracyb_har_tarih_getir, VEHICLE_LOG } from './terminalLog';

/** Key-value storage under which the entries stand, as a JSON list. */
export const GUNLUK_OZET = 'gunluk_ozet';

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

/** Names an entry. A number here equals a text that reads as the same number. */
export interface SummaryKey {
  seri: string;
  sira: number | string;
  veriTipi: VERI_TIPI;
}

/** One completed document, with what it adds to the day that it was last saved on. */
export interface DlReport extends SummaryKey {
  tarih: string;
  tutar: number;
  cari_kodu: string;
  cari_adi: string;
  kaynak_depo_kodu: number | string;
  kaynak_depo_adi: string;
  hedef_depo_kodu: '';
  hedef_depo_adi: '';
  /** Payment entries of a collection or a payment. */
  islem_listesi?: readonly unknown[];
}

// The list grows with every document, and a completion may change it several times over.
let parsed: { text: string; entries: readonly DlReport[] } = { text: '', entries: [] };

/** The entries behind the stored text. A damaged one has none: it must not stop a completion. */
function read(stored: string): readonly DlReport[] {
  if (stored !== parsed.text) {
    let list: unknown;
    try {
      list = JSON.parse(stored || '[]');
    } catch (error) {
      console.error('The daily summary is damaged and starts anew', error);
    }
    const isEntry = (entry: unknown): entry is DlReport =>
      typeof entry === 'object' && entry !== null;
    parsed = { text: stored, entries: Array.isArray(list) ? list.filter(isEntry) : [] };
  }
  return parsed.entries;
}

function write(entries: readonly DlReport[]): string {
  parsed = { text: JSON.stringify(entries), entries };
  return parsed.text;
}

const equal = (a: unknown, b: unknown): boolean =>
  a === b || (typeof a !== typeof b && isNumeric(a) && isNumeric(b) && Number(a) === Number(b));

const find = (entries: readonly DlReport[], key: SummaryKey): number =>
  entries.findIndex(
    (entry) =>
      equal(entry.seri, key.seri) &&
      equal(entry.sira, key.sira) &&
      equal(entry.veriTipi, key.veriTipi),
  );

/**
 * The stored text with an entry added, or put in the place of the one it renews. It changes nothing
 * itself: the text joins the transaction of the document (`storeTogether`).
 */
export function gunlukOzetEkle(stored: string, dlReport: DlReport): string {
  const entries = [...read(stored)];
  const index = find(entries, dlReport);
  entries.splice(index < 0 ? entries.length : index, 1, dlReport);
  return write(entries);
}

/** The stored text without the entry of a document, if it has one. */
export function gunlukOzetSil(stored: string, key: SummaryKey): string {
  const entries = [...read(stored)];
  const index = find(entries, key);
  if (index >= 0) entries.splice(index, 1);
  return write(entries);
}

/** The stored text in which the entry of a document that has got another number goes by that. */
export function gunlukOzetNumarala(stored: string, before: SummaryKey, after: SummaryKey): string {
  const entries = [...read(stored)];
  const index = find(entries, before);
  const entry = entries[index];
  if (entry) entries[index] = { ...entry, seri: after.seri, sira: after.sira };
  return write(entries);
}

function todaysEntries(): DlReport[] {
  const today = formatYYYYMMDD(new Date());
  return read(getlocalstorage(GUNLUK_OZET)).filter(({ tarih }) => tarih === today);
}

const totals = {
  [VERI_TIPI.SATIS]: 'gunluk_satis_tutar',
  [VERI_TIPI.SATIS_IADE]: 'gunluk_satis_iade_tutar',
  [VERI_TIPI.SIPARIS]: 'gunluk_siparis_tutar',
  [VERI_TIPI.TAHSILAT]: 'gunluk_tahsilat_tutar',
  [VERI_TIPI.TEDIYE]: 'gunluk_tediye_tutar',
  [VERI_TIPI.SATINALMA]: 'gunluk_satinalma_tutar',
  [VERI_TIPI.SATINALMA_IADE]: 'gunluk_satinalma_iade_tutar',
} as const;

/** The day in figures, as it is shown and printed. */
export type GunlukOzetRapor = Record<(typeof totals)[VERI_TIPI], number> & {
  gunluk_ozet_gun: string;
  /** When the vehicle was last loaded and unloaded, or a dash. */
  gunluk_ozet_son_aracy_tarih: string;
  gunluk_ozet_son_aracb_tarih: string;
};

export async function gunlukOzetRaporu(): Promise<GunlukOzetRapor> {
  // The amounts are worth showing without the two times.
  const lastTrip = async (kind: DEPO_SEVK_ISLEM_TIPI) =>
    (await son_aracyb_har_tarih_getir(VEHICLE_LOG[kind] ?? '').catch(console.error)) || '-';

  const report = {
    ...Object.fromEntries(Object.values(totals).map((name) => [name, 0])),
    gunluk_ozet_gun: formatYYYYMMDD(new Date()),
    gunluk_ozet_son_aracy_tarih: await lastTrip(DEPO_SEVK_ISLEM_TIPI.ARAC_YUKLEME),
    gunluk_ozet_son_aracb_tarih: await lastTrip(DEPO_SEVK_ISLEM_TIPI.ARAC_BOSALTMA),
  } as GunlukOzetRapor;
  for (const { veriTipi, tutar } of todaysEntries()) {
    const total = totals[veriTipi];
    if (total) report[total] += Number(tutar) || 0;
  }
  return report;
}
