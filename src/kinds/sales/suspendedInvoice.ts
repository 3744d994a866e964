import { exact } from '../../base/rounding';
import type { StorageValues } from '../../base/storage';
import type { Header } from '../../domain/evrak';
import {
  ASKIDA_FATURA,
  type AskidaFatura,
  askida_fatura_durum_guncelle,
  askida_fatura_getir,
  askida_fatura_var_mi,
  writtenInvoice,
} from '../../domain/suspendedInvoice';
import { remainingLimit, riskOf } from '../../store/customers/lookups';
import { db } from '../../store/databases';

/** The suspended invoice, collected or not, when it is this document: another may have the same number. */
export function suspendedAs(
  evrak: Partial<Record<'uuid' | 'seri_no' | 'sira_no', unknown>>,
): AskidaFatura | undefined {
  const fatura = askida_fatura_getir();
  const isSame = (field: keyof typeof evrak) => String(fatura?.[field]) === String(evrak[field]);
  const isIt = fatura?.uuid && evrak.uuid ? isSame('uuid') : isSame('seri_no') && isSame('sira_no');
  return isIt ? fatura : undefined;
}

/** In the place of the one that was. It owes all that its customer is above his limit now. */
export const fatura_askiya_al = (fatura: AskidaFatura): StorageValues => writtenInvoice(fatura);

/** Follows a change of its sale. What that adds to a dispatch note, in TL, is told by no balance. */
export function askida_fatura_ust_bilgi_guncelle(
  { seri_no = '', sira_no = '' }: Header,
  added: number,
): StorageValues {
  const fatura = askida_fatura_getir();
  if (!fatura) return {};
  const { cari_kodu, irsaliye_meblag } = fatura;
  const renumbered = { ...fatura, seri_no, sira_no };
  if (irsaliye_meblag === undefined) return writtenInvoice(renumbered);
  const changed = { ...renumbered, irsaliye_meblag: exact(irsaliye_meblag + added) };
  return askida_fatura_durum_guncelle(cari_kodu, added, false, changed, true);
}

/**
 * What a sale's check has decided, for the number that the sale has got since. An invoice that was
 * suspended meanwhile keeps its place.
 */
export function renumbered(
  values: StorageValues = {},
  { uuid = '', seri_no = '', sira_no = '' }: Header,
): StorageValues {
  const { [ASKIDA_FATURA]: fatura, ...others } = values;
  if (!fatura) return values;
  if (askida_fatura_var_mi()) return others;
  return {
    ...values,
    ...writtenInvoice({ ...JSON.parse(String(fatura)), uuid, seri_no, sira_no }),
  };
}

/**
 * The suspended invoice goes: another one of its customer may have to be collected in its place.
 * `dusen_bakiye`: how much less the customer owes without it.
 */
export async function askidan_fatura_indir(dusen_bakiye: number): Promise<StorageValues> {
  const fatura = askida_fatura_getir();
  return fatura ? writtenInvoice(await askida_fatura_devret(fatura, dusen_bakiye)) : {};
}

async function askida_fatura_devret(
  silinen_fatura: AskidaFatura,
  dusen_bakiye: number,
): Promise<AskidaFatura | undefined> {
  const { cari_kodu, sira_no } = silinen_fatura;
  const next = (await rememberedSales()).findLast(
    (satis) => satis.cari_kodu === cari_kodu && String(satis.sira_no) !== String(sira_no),
  );
  const cari = next && (await riskOf(cari_kodu));
  if (!cari) return undefined;
  const kalan = remainingLimit({ ...cari, bakiye: Number(cari.bakiye) - dusen_bakiye });
  return {
    seri_no: next.seri_no,
    sira_no: next.sira_no,
    cari_kodu,
    acikta_kalan_meblag: Math.max(-kalan, 0),
    tahsil_edildi: kalan >= 0,
  };
}

/** Earlier sales, oldest first. The terminal keeps no such list itself, but honours one it is given. */
async function rememberedSales(): Promise<
  Pick<AskidaFatura, 'seri_no' | 'sira_no' | 'cari_kodu'>[]
> {
  const row = await db.row<{ _value: string }>('SELECT _value FROM doc WHERE _id = ?', [
    'hafiza_satis_listesi',
  ]);
  try {
    const list: unknown = JSON.parse(row?._value || '[]');
    return Array.isArray(list) ? list.filter((satis) => typeof satis === 'object' && satis) : [];
  } catch (error) {
    console.error('The remembered sales are unreadable', error);
    return [];
  }
}
