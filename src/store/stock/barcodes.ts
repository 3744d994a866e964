import type { Runner } from '../../platform/database';
import { db } from '../databases';
import { insertDeviceRow } from '../deviceRow';
import { dequeue, enqueue, isAmong, refusedOf } from '../queues/queue';
import { queues } from '../queues/queues';
import { reindex } from '../search/searchIndex';
import { beginsScanned, isScanned } from '../sql';
import { table } from '../tables';
import { readBarcode } from './stockSearch';
import { isSameUnit } from './units';

export interface NewBarcode {
  barkod: string;
  stok_kodu: string;
  /** Name of the unit that it stands for. */
  birim_adi: string;
  tip: number;
}

export type BarcodeRefusal = 'unknownUnit' | 'barcodeTaken';

/** Stores and queues a barcode within a transaction; writes nothing when it is refused. */
export async function insertBarcode(
  tx: Runner,
  { barkod: given, stok_kodu, birim_adi, tip }: NewBarcode,
): Promise<BarcodeRefusal | undefined> {
  // A scale's barcode is looked up without its weight.
  const { barkod } = readBarcode(given);
  const units = await tx.rows<{ id: number; birim_adi: string | null }>(
    `SELECT id, birim_adi FROM ${table('STOK_BIRIMLERI')}`,
  );
  const unit = units.find((it) => isSameUnit(birim_adi, it.birim_adi));
  if (!unit) return 'unknownUnit';
  const taken = `SELECT 1 FROM ${table('BARKOD_TANIMLARI')} WHERE ${isScanned('bar_kodu', '?1')}`;
  if (await tx.row(taken, [barkod])) return 'barcodeTaken';
  const row = { bar_kodu: barkod, stok_kodu, barkod_tipi: tip, birim: unit.id };
  await insertDeviceRow(tx, 'BARKOD_TANIMLARI', row);
  await reindex(tx, table('BARKOD_TANIMLARI'), barkod);
  await enqueue(tx, queues.newBarcodes, {
    bar_barkod: barkod,
    bar_stok_kodu: stok_kodu,
    bar_tipi: tip,
    bar_birim_pntr: unit.id,
  });
  return undefined;
}

/** A unit that a card gets together with a barcode. `katsayi` is positive. */
export interface AddedUnit {
  slot: 1 | 2 | 3 | 4;
  birim_adi: string;
  katsayi: number;
}

export const addBarcode = (
  barcode: NewBarcode,
  units: readonly AddedUnit[] = [],
): Promise<BarcodeRefusal | undefined> =>
  db.transaction(async (tx) => {
    const refusal = await insertBarcode(tx, barcode);
    if (refusal) return refusal;
    for (const { slot, birim_adi, katsayi } of units) {
      await tx.run(
        `UPDATE ${table('STOKLAR')} SET birim${slot}_adi = ?, birim${slot}_katsayi = ?, is_update = 1
         WHERE stok_kodu = ?`,
        [birim_adi, slot === 1 ? katsayi : -katsayi, barcode.stok_kodu],
      );
    }
    return undefined;
  });

export interface CardBarcode {
  bar_kodu: string;
  /** The server sent it back at the last upload. */
  isRefused: boolean;
}

export async function barcodesOf(stok_kodu: string): Promise<CardBarcode[]> {
  const rows = await db.rows<{ bar_kodu: string }>(
    `SELECT bar_kodu FROM ${table('BARKOD_TANIMLARI')} WHERE stok_kodu = ?`,
    [stok_kodu],
  );
  // A download may have given a refused barcode's row to its real owner; the record still waits.
  const refused = (await refusedOf(db, queues.newBarcodes)).filter(
    ({ bar_stok_kodu }) => bar_stok_kodu === stok_kodu,
  );
  const isRefused = isAmong(queues.newBarcodes, refused);
  const codes = new Set([
    ...rows.map(({ bar_kodu }) => bar_kodu),
    ...refused.map(({ bar_barkod }) => String(bar_barkod)),
  ]);
  return [...codes].map((bar_kodu) => ({
    bar_kodu,
    isRefused: isRefused({ bar_barkod: bar_kodu, bar_stok_kodu: stok_kodu }),
  }));
}

/** Takes back a barcode that the server has refused, which would else be sent for ever. */
export const withdrawBarcode = (stok_kodu: string, barkod: string): Promise<void> =>
  db.transaction(async (tx) => {
    await dequeue(tx, queues.newBarcodes, { bar_barkod: barkod, bar_stok_kodu: stok_kodu });
    await tx.run(
      `DELETE FROM ${table('BARKOD_TANIMLARI')} WHERE bar_kodu = ? AND stok_kodu = ? AND id < 0`,
      [barkod, stok_kodu],
    );
  });

/** The code of the stock that has this barcode, else of the first whose barcode begins with it. */
export async function stockCodeOf(barkod: string): Promise<string | undefined> {
  for (const condition of [isScanned('b.bar_kodu', '?1'), ...beginsScanned('b.bar_kodu', '?1')]) {
    const row = await db.row<{ stok_kodu: string }>(
      `SELECT s.stok_kodu FROM ${table('BARKOD_TANIMLARI')} b
       CROSS JOIN ${table('STOKLAR')} s ON s.stok_kodu = b.stok_kodu
       WHERE ${condition} ORDER BY b.bar_kodu = ?1 DESC, b.bar_kodu LIMIT 1`,
      [barkod],
    );
    if (row) return row.stok_kodu;
  }
  return undefined;
}
