import type { Engine } from '../../platform/database';
import type { MasterTable } from '../schema/masterSchema';
import type { Stage } from './dataSets';
import type { Rows, Unread } from './values';

/** The cards that barcodes are of, by the table of the barcodes. */
const CARDS: { readonly [T in MasterTable]?: MasterTable } = {
  BARKOD_TANIMLARI: 'STOKLAR',
  BARKOD_TANIMLARI_Guid: 'STOKLAR_Guid',
};

interface Owner {
  id: string;
  stok_kodu: string;
}

/**
 * A barcode leads to one item. Where several have it, the row that comes last counts, but one whose item has no
 * card takes it from none that has: it is left out. Two items with cards are named.
 */
export function settleBarcodes(
  engine: Engine,
  table: MasterTable,
  into: MasterTable | Stage | undefined,
  { members, values }: Rows,
  /** Where the cards are, when they are collected too. */
  holder: (table: MasterTable) => MasterTable | Stage = (table) => table,
): { rows: Rows; disputed: Unread[] } {
  const cards = CARDS[table];
  const placeOf = (column: string) => members.findIndex((it) => it.toLowerCase() === column);
  const [id, barcode, stock] = [placeOf('id'), placeOf('bar_kodu'), placeOf('stok_kodu')];
  if (!cards || barcode < 0 || stock < 0) return { rows: { members, values }, disputed: [] };

  const owners = new Map<string, Owner>();
  if (into) {
    const known = engine.rows<Owner & { bar_kodu: string }>(
      `SELECT o.bar_kodu, o.id || '' AS id, o.stok_kodu FROM json_each(?) n
       CROSS JOIN ${into} o ON o.bar_kodu = n.value ->> 0 WHERE o.stok_kodu <> n.value ->> 1`,
      [JSON.stringify(values.map((row) => [row[barcode], row[stock]]))],
    );
    for (const { bar_kodu, ...owner } of known) owners.set(bar_kodu, owner);
  }
  const hasCard = (stok_kodu: string) =>
    engine.rows(`SELECT 1 FROM ${holder(cards)} WHERE stok_kodu = ?`, [stok_kodu]).length > 0;

  const disputed: Unread[] = [];
  const settled = values.filter((row) => {
    const bar_kodu = String(row[barcode]);
    const own = { id: String(row[id] ?? ''), stok_kodu: String(row[stock]) };
    const owner = owners.get(bar_kodu);
    // The same row may have moved to another item.
    const isOther = owner && owner.id !== own.id && owner.stok_kodu !== own.stok_kodu;
    if (isOther && hasCard(owner.stok_kodu)) {
      if (!hasCard(own.stok_kodu)) return false;
      const deger = `${owner.stok_kodu}, ${own.stok_kodu}`;
      disputed.push({ satir_id: owner.id, kayit: bar_kodu, alan: 'stok_kodu', deger });
    }
    owners.set(bar_kodu, own);
    return true;
  });
  return { rows: { members, values: settled }, disputed };
}
