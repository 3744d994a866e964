import * as v from 'valibot';
import { type Numeral, sumOf, toDecimal } from '../base/numbers';
import { asNumber, asText, numberOrText } from '../base/schemas';

/** A cheque of our own, in a payment out. All other kinds of an entry are in `ODEME_CINSI`. */
export const FIRMA_CEKI = 3;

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

/** What entries are worth in TL. A missing or zero rate is 1. */
export function paymentsTotal(entries: readonly PaymentEntry[]): number {
  const sum = entries.reduce(
    (total, { meblag, kur_carpani }) => total + (Number(meblag) || 0) * (Number(kur_carpani) || 1),
    0,
  );
  // 0.1 and 0.2 are 0.3.
  return toDecimal(sum, 8);
}

/** The amounts as they were entered, without their rates. */
export const tahsilatliSatisOdemeToplamGetir = (
  evrak?: { islem_listesi?: readonly { meblag: Numeral }[] } | null,
): number =>
  toDecimal(
    sumOf(evrak?.islem_listesi ?? [], ({ meblag }) => Number(meblag) || 0),
    8,
  );
