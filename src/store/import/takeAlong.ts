import type { Engine } from '../../platform/database';
import { queues } from '../queues/queues';
import { type MasterTable, masterTables } from '../schema/masterSchema';
import type { Stage } from './dataSets';
import { unsent } from './deviceRows';
import { forgetDigests } from './digests';

/** A table that is given up, and the one that takes its place. */
export type Succession = readonly [from: MasterTable, into: MasterTable | Stage];

const plainName = (table: string) => table.replace(/_Guid$/, '');

/** Ids mean nothing to another accounting system, but each knows these cards by another column too. */
const REFERENCES: Readonly<Record<string, readonly [cards: MasterTable, column: string]>> = {
  birim: ['STOK_BIRIMLERI', 'birim_adi'],
  doviz_id: ['DOVIZ', 'kur_no'],
};

/** Takes what waits on the device along into the tables of another accounting system. */
export function takeAlong(engine: Engine, tables: readonly Succession[]): void {
  const renumbered = (column: string, id = column): string => {
    const [cards, key] = REFERENCES[column] ?? [];
    const [from, into] = tables.find(([name]) => plainName(name) === cards) ?? [];
    return from && into
      ? `ifnull((SELECT n.id FROM ${from} o JOIN ${into} n USING (${key}) WHERE o.id = ${id} LIMIT 1), ${id})`
      : id;
  };
  for (const [from, into] of tables) {
    // Rows without an id of their own are found by their codes, which stay.
    if (!unsent(from) || !('id' in masterTables[from])) continue;
    const waits = `id < 0 AND (${unsent(from)})`;
    if (engine.rows(`SELECT 1 FROM ${from} WHERE ${waits} LIMIT 1`).length === 0) continue;
    const columns = engine
      .rows<{ name: string }>(
        `SELECT name FROM pragma_table_info(?) JOIN pragma_table_info(?) USING (name)
         WHERE name <> 'id'`,
        [from, into],
      )
      .map(({ name }) => name);
    const lowest = `SELECT ifnull(min(CAST(id AS INTEGER)), 0) FROM ${into} WHERE id < 0`;
    engine.batch(forgetDigests(into));
    engine.run(
      `INSERT OR IGNORE INTO ${into} (id, ${columns})
       SELECT (${lowest}) + id, ${columns.map((column) => renumbered(column))} FROM ${from} WHERE ${waits}`,
    );
    engine.run(`DELETE FROM ${from} WHERE ${waits}`);
    if (plainName(from) !== 'BARKOD_TANIMLARI') continue;
    engine.run(
      `UPDATE doc SET _value = (SELECT json_group_array(json_set(value, '$.bar_birim_pntr',
         ${renumbered('birim', "(value ->> 'bar_birim_pntr')")})) FROM json_each(_value))
       WHERE _id = ?`,
      [queues.newBarcodes.key],
    );
  }
}
