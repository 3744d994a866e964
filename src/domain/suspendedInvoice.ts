import { isRecord, parsePayload } from '../base/payload';
import { getlocalstorage } from '../base/storage';

/** An invoice above the customer's risk limit, which has to be collected before work goes on. */
export interface AskidaFatura {
  seri_no: string;
  sira_no: number | string;
  cari_kodu: string;
  acikta_kalan_meblag: number;
  tahsil_edildi?: boolean;
}

export const ASKIDA_FATURA = 'askida_fatura';

/** The suspended invoice, collected or not; there is one at most. */
export function askida_fatura_getir(): AskidaFatura | undefined {
  const stored = parsePayload(getlocalstorage(ASKIDA_FATURA));
  // Unreadable, it could never be collected and would keep everything from being sent.
  return isRecord(stored) ? (stored as unknown as AskidaFatura) : undefined;
}

/** Whether an invoice, of this customer when one is given, still has to be collected. */
export function askida_fatura_var_mi(cari_kodu?: string): boolean {
  const fatura = askida_fatura_getir();
  if (!fatura || fatura.tahsil_edildi) return false;
  return cari_kodu === undefined || fatura.cari_kodu === cari_kodu;
}
