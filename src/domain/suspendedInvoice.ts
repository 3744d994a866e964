import * as v from 'valibot';
import { asNumber, asText, json, numberOrText, read } from '../base/schemas';
import { getlocalstorage } from '../base/storage';

const StoredInvoice = v.object({
  seri_no: asText,
  sira_no: numberOrText,
  cari_kodu: v.string(),
  acikta_kalan_meblag: asNumber,
  tahsil_edildi: v.exactOptional(v.boolean()),
});

/** An invoice above the customer's risk limit, which has to be collected before work goes on. */
export type AskidaFatura = v.InferOutput<typeof StoredInvoice>;

export const ASKIDA_FATURA = 'askida_fatura';

/** The suspended invoice, collected or not; there is one at most. */
export function askida_fatura_getir(): AskidaFatura | undefined {
  // An unreadable one counts as none: it could never be collected and would block every upload.
  return read(json(StoredInvoice), getlocalstorage(ASKIDA_FATURA));
}

/** Whether an invoice, of this customer when one is given, still has to be collected. */
export function askida_fatura_var_mi(cari_kodu?: string): boolean {
  const fatura = askida_fatura_getir();
  if (!fatura || fatura.tahsil_edildi) return false;
  return cari_kodu === undefined || fatura.cari_kodu === cari_kodu;
}
