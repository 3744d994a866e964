import type { Engine } from '../../platform/database';
import type { MasterTable } from '../schema/masterSchema';
import type { Stage } from './dataSets';
import type { Rows, Unread } from './values';

/** The cards that barcodes are of, by the table of the barcodes. */
const CARDS: { readonly [T in MasterTable]?: MasterTable } = {
  BARKOD_TANIMLARI: 'STOKLAR',
  BARKOD_TANIMLARI_Guid: 'STOKLAR_Guid',
};

/**
 * A barcode leads to one item. Where several have it, the row that comes last counts, but one whose item has no
 * card takes it from none that has: it is left out. Two items with cards are named. This tells whether a row takes
 * the place of the one that it meets; undefined: any does.
 */
export function barcodeRule(
  engine: Engine,
  table: MasterTable,
  into: MasterTable | Stage,
  members: Rows['members'],
  disputed: Unread[],
  /** Where the cards are, when they are collected too. */
  holder: (table: MasterTable) => MasterTable | Stage = (table) => table,
): ((row: readonly unknown[]) => boolean) | undefined {
  const cards = CARDS[table];
  const placeOf = (column: string) => members.findIndex((it) => it.toLowerCase() === column);
  const [id, barcode, stock] = [placeOf('id'), placeOf('bar_kodu'), placeOf('stok_kodu')];
  if (!cards || barcode < 0 || stock < 0) return undefined;
  const hasCard = (stok_kodu: string) =>
    engine.rows(`SELECT 1 FROM ${holder(cards)} WHERE stok_kodu = ?`, [stok_kodu]).length > 0;

  return (row) => {
    const [kayit, own] = [String(row[barcode]), String(row[stock])];
    // The same row may have moved to another item.
    const [owner] = engine.rows<{ id: string; stok_kodu: string }>(
      `SELECT id || '' AS id, stok_kodu FROM ${into}
       WHERE bar_kodu = ? AND id IS NOT ? AND stok_kodu <> ?`,
      [kayit, String(row[id] ?? ''), own],
    );
    if (!owner || !hasCard(owner.stok_kodu)) return true;
    if (!hasCard(own)) return false;
    const deger = `${owner.stok_kodu}, ${own}`;
    disputed.push({ satir_id: owner.id, kayit, alan: 'stok_kodu', deger });
    return true;
  };
}
