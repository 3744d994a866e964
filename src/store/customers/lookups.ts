import { roundToKurus } from '../../base/rounding';
import { db } from '../databases';
import type { MasterRow } from '../schema/masterSchema';

/** Whether a customer is supplied with an agreed range only, for sales or for purchases. */
export async function cari_stok_temini_var(cari_kodu: string, satis: boolean): Promise<boolean> {
  const found = await db
    .row('SELECT 1 FROM CARI_STOK_TEMIN WHERE cari_kodu = ? AND temin_tip IN (?, 2) LIMIT 1', [
      cari_kodu,
      satis ? 1 : 0,
    ])
    .catch(report);
  return found !== undefined;
}

/** Whether any item is sold in returnable containers. */
export async function depozito_var_mi(): Promise<boolean> {
  return (await db.row('SELECT 1 FROM STOK_DEPOZITO LIMIT 1').catch(report)) !== undefined;
}

export async function cari_fiyat_liste_no_getir(cari_kodu: string): Promise<number> {
  return (await customer(cari_kodu))?.fiyat_liste_no ?? 0;
}

/** Whether a customer may buy on account. One that is not known here may. */
export async function is_cari_acikhesap_allowed(cari_kodu: string): Promise<boolean> {
  const row = await customer(cari_kodu);
  return row === undefined || Number(row.is_acikhesap) === 1;
}

const customer = (cari_kodu: string) =>
  db
    .row<Pick<MasterRow<'CARI_HESAPLAR'>, 'fiyat_liste_no' | 'is_acikhesap'>>(
      'SELECT fiyat_liste_no, is_acikhesap FROM CARI_HESAPLAR WHERE cari_kodu = ?',
      [cari_kodu],
    )
    .catch(report);

/** What a customer owes, and may owe at most. */
export interface Risk {
  bakiye: number | null;
  risklimiti: number | null;
}

export const riskOf = (cari_kodu: string): Promise<Risk | undefined> =>
  // A server may send an empty text for no amount.
  db.row(
    `SELECT NULLIF(bakiye, '') AS bakiye, NULLIF(risklimiti, '') AS risklimiti
     FROM CARI_HESAPLAR WHERE cari_kodu = ?`,
    [cari_kodu],
  );

/** How much more he may owe; below 0 he owes too much already. */
export const remainingLimit = ({ bakiye, risklimiti }: Risk): number =>
  roundToKurus(Number(risklimiti) - Number(bakiye));

/** By how much he is above his limit when he owes `more`; 0 where he has none. */
export const aboveLimit = (risk: Risk, more: number): number =>
  Number(risk.risklimiti) > 0 ? roundToKurus(more - remainingLimit(risk)) : 0;

function report(error: unknown): undefined {
  console.error(error);
}
