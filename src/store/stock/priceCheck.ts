import { db } from '../databases';
import { joinCurrency } from '../prices/prices';
import { cachedData } from '../referenceCache';
import type { MasterRow } from '../schema/masterSchema';
import { isScanned } from '../sql';
import { table } from '../tables';
import { readBarcode } from './stockSearch';

export type CheckedStock = MasterRow<'STOKLAR'> & { renk?: number | null; beden?: number | null };

/** The stock of a barcode in either case of its letters, and the barcode as it was looked up. */
export async function checkedStockOf(
  scanned: string,
): Promise<{ barkod: string; stok: CheckedStock | undefined }> {
  const { barkod } = readBarcode(scanned);
  const stok = await db.row<CheckedStock>(
    `SELECT s.*, b.renk, b.beden FROM ${table('BARKOD_TANIMLARI')} b
     CROSS JOIN ${table('STOKLAR')} s ON s.stok_kodu = b.stok_kodu
     WHERE ${isScanned('b.bar_kodu', '?1')} ORDER BY b.bar_kodu = ?1 DESC LIMIT 1`,
    [barkod],
  );
  return { barkod: barkod.toUpperCase(), stok };
}

export interface ListPrice {
  fiyat: number;
  sembol: string;
}

/**
 * The prices of unit 1 in a list: the warehouse's own, else those of the main warehouse. One that can't be
 * read is left out, but no other takes its place.
 */
export async function fiyat_getir(
  stok_kodu: string,
  sira_no: string,
  depo_kodu: string,
): Promise<ListPrice[]> {
  // The plus keeps the query off the warehouse's index, which holds nearly every row.
  const pricesIn = (depo: string | number) =>
    db.rows<ListPrice | { fiyat: null }>(
      `SELECT iif(d.kur_no IS NULL, NULL, f.fiyat) AS fiyat, IFNULL(d.sembol, '') AS sembol
       FROM ${table('STOK_SATIS_FIYAT_LISTELERI')} f ${joinCurrency()}
       WHERE f.stok_kodu = ? AND f.sira_no = ? AND +f.depo_kodu = ?`,
      [stok_kodu, sira_no, String(depo)],
    );
  const own = await pricesIn(depo_kodu);
  const found = own.length > 0 ? own : await pricesIn(cachedData.ANA_DEPO_KODU);
  return found.filter((row): row is ListPrice => row.fiyat !== null);
}

/** What a warehouse holds, not rounded; undefined when it has no row for the stock. */
export async function storedQuantity(
  stok_kodu: string,
  depo_kodu: string,
): Promise<number | undefined> {
  const row = await db.row<{ miktar: number }>(
    'SELECT miktar FROM stok_miktar WHERE stokkodu = ? AND depo_kodu = ?',
    [stok_kodu, depo_kodu],
  );
  return row?.miktar;
}

/** An amount in the main currency; 0 when it is in that already, or a rate is missing. */
export function ana_doviz_fiyat_getir(sembol: string, tutar: number): number {
  const { ANA_DOVIZ, DOVIZ } = cachedData;
  if (!ANA_DOVIZ?.carpan || sembol === ANA_DOVIZ.sembol) return 0;
  return (tutar * (DOVIZ.find((row) => row.sembol === sembol)?.carpan ?? 0)) / ANA_DOVIZ.carpan;
}
