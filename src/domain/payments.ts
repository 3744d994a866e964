import * as v from 'valibot';
import { type Numeral, sumOf } from '../base/numbers';
import { roundTo, roundToKurus } from '../base/rounding';
import { asNumber, asText, numberOrText } from '../base/schemas';
import type { KasaAdi } from './enums';
import { payableInLira } from './money';
import type { UserKey } from './user';

/** A cheque of our own, in a payment out. All other kinds of an entry are in `ODEME_CINSI`. */
export const FIRMA_CEKI = 3;

/** The user's own cash box for each kind of payment, in his record. */
export const OWN_BOX = {
  Nakit: 'kasa_kodu_nakit',
  Çek: 'kasa_kodu_cek',
  Senet: 'kasa_kodu_senet',
  'Havale Sözü': 'kasa_kodu_banka',
  'Kredi Kartı': 'kasa_kodu_kk',
} as const satisfies Partial<Record<KasaAdi, UserKey>>;

/** One movement of a cash box, as it is stored and sent. What else it carries is kept. */
export const PaymentEntry = v.looseObject({
  cinsi: asNumber,
  referans: asText,
  vade: asText,
  kasa: asText,
  /** In the entry's currency: the typed text, or the payment terminal's number. */
  meblag: numberOrText,
  aciklama: asText,
  hesapno: asText,
  cekno: asText,
  kasideyeri: asText,
  doviz_cinsi: v.exactOptional(v.union([v.number(), v.string()])),
  doviz_sembol: v.exactOptional(v.string()),
  kur_carpani: v.exactOptional(v.nullable(v.union([v.number(), v.string()]))),
});
export type PaymentEntry = v.InferOutput<typeof PaymentEntry>;

/** What an entry is worth in TL, to the kuruş. */
export const paymentInLira = ({
  meblag,
  kur_carpani,
}: Pick<PaymentEntry, 'meblag' | 'kur_carpani'>): number =>
  payableInLira(Number(meblag) || 0, kur_carpani);

/** What entries are worth in TL. */
export const paymentsTotal = (entries: readonly PaymentEntry[]): number =>
  // 0.1 and 0.2 are 0.3.
  roundToKurus(entries.reduce((total, entry) => total + paymentInLira(entry), 0));

/** The amounts as they were entered, without their rates. */
export const tahsilatliSatisOdemeToplamGetir = (
  evrak?: { islem_listesi?: readonly { meblag: Numeral }[] } | null,
): number =>
  roundTo(
    sumOf(evrak?.islem_listesi ?? [], ({ meblag }) => Number(meblag) || 0),
    8,
  );
