import { fromStockKey } from '../../domain/stockMoves';
import type { Statement } from '../../platform/database';
import { db } from '../databases';
import type { MasterRow } from '../schema/masterSchema';
import { isScanned } from '../sql';
import { table } from '../tables';
import { type CardUnits, cardUnitName } from './units';

export interface StockFigures {
  miktar: number;
  rezerve_miktar: number;
}

/** What a warehouse holds of a stock, in base units; nothing where the device has no figure. */
export async function stok_miktari_getir(
  stok_kodu: string,
  depo_id: number | string,
): Promise<StockFigures | undefined> {
  const row = await db.row<StockFigures>(
    'SELECT miktar, rezerve_miktar FROM stok_miktar WHERE stokkodu = ? AND depo_kodu = ? LIMIT 1',
    [stok_kodu, depo_id],
  );
  // Not rounded: a vehicle that holds 6.9 kg can't be unloaded of 7.
  return row && { miktar: Number(row.miktar), rezerve_miktar: Number(row.rezerve_miktar) };
}

export const stokDepodakiMiktarGetir = async (
  stok_kodu: string,
  depo_id: number | string,
): Promise<StockFigures> =>
  (await stok_miktari_getir(stok_kodu, depo_id)) ?? { miktar: 0, rezerve_miktar: 0 };

export type StockBarcode = Pick<MasterRow<'BARKOD_TANIMLARI'>, 'bar_kodu' | 'birim'> & {
  birim_adi: string | null;
  renk_id: number | null;
  beden_id: number | null;
};

export async function stokBarkodlariGetir(stok_kodu: string): Promise<StockBarcode[]> {
  const [barcodes, card] = await Promise.all([
    db.rows<StockBarcode>(
      `SELECT b.bar_kodu, b.birim, b.renk AS renk_id, b.beden AS beden_id, u.birim_adi
       FROM ${table('BARKOD_TANIMLARI')} b JOIN ${table('STOK_BIRIMLERI')} u ON u.id = b.birim
       WHERE b.stok_kodu = ?`,
      [stok_kodu],
    ),
    db.row<CardUnits>(`SELECT * FROM ${table('STOKLAR')} WHERE stok_kodu = ?`, [stok_kodu]),
  ]);
  if (!card) return barcodes;
  return barcodes.map((row) => ({ ...row, birim_adi: cardUnitName(card, row.birim_adi) }));
}

/** The stock of a barcode that led to none, and whether its card, its currency and the barcode's unit are known. */
export const stockBehind = (
  barkod: string,
): Promise<{ stok_adi: string; isComplete: number } | undefined> =>
  db.row(
    `SELECT COALESCE(NULLIF(TRIM(s.stok_adi), ''), b.stok_kodu, '') AS stok_adi,
       EXISTS (SELECT 1 FROM ${table('STOK_BIRIMLERI')} WHERE id = b.birim)
         AND EXISTS (SELECT 1 FROM ${table('DOVIZ')}
                     WHERE kur_no = s.doviz_kur_no AND carpan > 0) AS isComplete
     FROM ${table('BARKOD_TANIMLARI')} b LEFT JOIN ${table('STOKLAR')} s ON s.stok_kodu = b.stok_kodu
     WHERE ${isScanned('b.bar_kodu', '?1')} LIMIT 1`,
    [barkod],
  );

/** The codes of the stocks that have this barcode, and no longer one. */
export async function barcodeOwners(barkod: string): Promise<string[]> {
  const rows = await db.rows<{ stok_kodu: string }>(
    `SELECT stok_kodu FROM ${table('BARKOD_TANIMLARI')} WHERE ${isScanned('bar_kodu', '?1')}`,
    [barkod],
  );
  return rows.map(({ stok_kodu }) => stok_kodu);
}

/** Adds to a stock. Rounded where it is stored too, or many moves of 0.1 would leave a trace. */
export function stockMoved(key: string, change: number): Statement {
  const [depo, stok_kodu] = fromStockKey(key);
  return {
    sql: `INSERT INTO STOK_MIKTAR (stokkodu, depo_kodu, miktar, rezerve_miktar) VALUES (?, ?, ?, 0)
          ON CONFLICT (stokkodu, depo_kodu)
          DO UPDATE SET miktar = ROUND(miktar + excluded.miktar, 8)`,
    args: [stok_kodu, depo, change],
  };
}
