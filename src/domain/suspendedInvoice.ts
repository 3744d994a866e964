import * as v from 'valibot';
import { roundToKurus } from '../base/rounding';
import { asNumber, asText, json, numberOrText, read } from '../base/schemas';
import { getlocalstorage, type StorageValues } from '../base/storage';

const StoredInvoice = v.object({
  seri_no: asText,
  sira_no: numberOrText,
  cari_kodu: v.string(),
  acikta_kalan_meblag: asNumber,
  tahsil_edildi: v.exactOptional(v.boolean()),
  /** Of its document. */
  uuid: v.exactOptional(v.string()),
  /** How much more than that was collected; below 0 when later sales have raised the balance again. */
  fazla_tahsilat: v.exactOptional(asNumber),
  /** What counts of it as a dispatch note, which stands in no balance: all but what was let pass before. */
  irsaliye_meblag: v.exactOptional(asNumber),
});

/** An invoice above the customer's risk limit, which has to be collected before work goes on. */
export type AskidaFatura = v.InferOutput<typeof StoredInvoice>;

export const ASKIDA_FATURA = 'askida_fatura';

// An unreadable one counts as none: it could never be collected and would block every upload.
export const readInvoice = (text: unknown) => read(json(StoredInvoice), text);

/** The suspended invoice, collected or not; there is one at most. */
export const askida_fatura_getir = (): AskidaFatura | undefined =>
  readInvoice(getlocalstorage(ASKIDA_FATURA));

/** Whether an invoice, of this customer when one is given, still has to be collected. */
export function askida_fatura_var_mi(cari_kodu?: string): boolean {
  const fatura = askida_fatura_getir();
  if (!fatura || fatura.tahsil_edildi) return false;
  return cari_kodu === undefined || fatura.cari_kodu === cari_kodu;
}

/*
 * The suspended invoice changes together with the document that changes it: these operations store
 * nothing, they hand back what joins its transaction.
 */

export const writtenInvoice = (fatura?: AskidaFatura): StorageValues => ({
  [ASKIDA_FATURA]: fatura ? JSON.stringify(fatura) : '',
});

/**
 * Lowers or raises what the customer's suspended invoice still owes; at 0 it is collected. `isChecked`: what
 * raises it was held against the risk limit by itself, and so never opens it again.
 */
export function askida_fatura_durum_guncelle(
  cari_kodu: string,
  meblag: number,
  acik_dusulsun: boolean,
  fatura = askida_fatura_getir(),
  isChecked = false,
): StorageValues {
  if (fatura?.cari_kodu !== cari_kodu) return {};
  const { acikta_kalan_meblag, fazla_tahsilat = 0, irsaliye_meblag = 0 } = fatura;
  const change = acik_dusulsun ? -meblag : meblag;
  const owed = roundToKurus(acikta_kalan_meblag - fazla_tahsilat + change);
  const staysCollected = fatura.tahsil_edildi === true && (isChecked || change < 0);
  // Who was let buy more is within his limit, but for what stands in no balance.
  const acik = staysCollected && isChecked ? Math.min(owed, irsaliye_meblag) : owed;
  const tahsil_edildi = acik <= 0 || staysCollected;
  return writtenInvoice({
    ...fatura,
    acikta_kalan_meblag: tahsil_edildi ? 0 : acik,
    fazla_tahsilat: tahsil_edildi ? 0 - acik : 0,
    tahsil_edildi,
  });
}

/**
 * Whatever moves a customer's balance moves what his suspended invoice owes, by as much. `values` may
 * have changed the invoice already.
 */
export function suspendedInvoiceAfter(
  changes: readonly (readonly [cari_kodu: string, change: number])[],
  values: StorageValues = {},
  isChecked = false,
): StorageValues {
  const fatura = readInvoice(values[ASKIDA_FATURA] ?? getlocalstorage(ASKIDA_FATURA));
  const own = changes.find(([cari_kodu]) => cari_kodu === fatura?.cari_kodu);
  return own ? askida_fatura_durum_guncelle(...own, false, fatura, isChecked) : {};
}
