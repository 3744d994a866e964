import * as v from 'valibot';
import { asNumber, asText, json, numberOrText, read } from '../base/schemas';
import { getlocalstorage, type StorageValues } from '../base/storage';
import { roundMoney } from './money';

const StoredInvoice = v.object({
  seri_no: asText,
  sira_no: numberOrText,
  cari_kodu: v.string(),
  acikta_kalan_meblag: asNumber,
  tahsil_edildi: v.exactOptional(v.boolean()),
  /** How much more than that was collected. */
  fazla_tahsilat: v.exactOptional(asNumber),
});

/** An invoice above the customer's risk limit, which has to be collected before work goes on. */
export type AskidaFatura = v.InferOutput<typeof StoredInvoice>;

export const ASKIDA_FATURA = 'askida_fatura';

// An unreadable one counts as none: it could never be collected and would block every upload.
const readInvoice = (text: unknown) => read(json(StoredInvoice), text);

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

/** Lowers or raises what the customer's suspended invoice still owes; at 0 it is collected. */
export function askida_fatura_durum_guncelle(
  cari_kodu: string,
  meblag: number,
  acik_dusulsun: boolean,
  fatura = askida_fatura_getir(),
): StorageValues {
  if (fatura?.cari_kodu !== cari_kodu) return {};
  const { acikta_kalan_meblag, fazla_tahsilat = 0 } = fatura;
  const change = acik_dusulsun ? -meblag : meblag;
  const acik = roundMoney(acikta_kalan_meblag - fazla_tahsilat + change);
  return writtenInvoice({
    ...fatura,
    acikta_kalan_meblag: Math.max(acik, 0),
    fazla_tahsilat: Math.max(-acik, 0),
    tahsil_edildi: acik <= 0,
  });
}

/**
 * Whatever moves a customer's balance moves what his suspended invoice owes, by as much. `values` may
 * have changed the invoice already. Once collected it never opens again for a new sale: that has a risk
 * check of its own.
 */
export function suspendedInvoiceAfter(
  changes: readonly (readonly [cari_kodu: string, change: number])[],
  values: StorageValues = {},
  isNewSale = false,
): StorageValues {
  const fatura = readInvoice(values[ASKIDA_FATURA] ?? getlocalstorage(ASKIDA_FATURA));
  const own = changes.find(([cari_kodu]) => cari_kodu === fatura?.cari_kodu);
  if (isNewSale && fatura?.tahsil_edildi && own && own[1] > 0) return {};
  return own ? askida_fatura_durum_guncelle(...own, false, fatura) : {};
}
