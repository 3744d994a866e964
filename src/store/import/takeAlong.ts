import { isNumeric } from '../../base/numbers';
import { isRecord } from '../../base/payload';
import type { Engine } from '../../platform/database';
import { changeWaiting } from '../cards/recoding';
import { IN_DOUBT } from '../documents/row';
import { listsOf } from '../queues/queue';
import { queues } from '../queues/queues';
import { type MasterTable, masterTables } from '../schema/masterSchema';
import type { Stage } from './dataSets';
import { forgetDigests } from './digests';
import { NAMED_CARDS, unsent } from './unsentRows';

/*
 * What waits here when a company changes its accounting system goes along: its rows into the new system's tables, and
 * all ids in it become those of the new system.
 */

/** A table that is given up, and the one that takes its place. */
export type Succession = readonly [from: MasterTable, into: MasterTable | Stage];

const plainName = (table: string) => table.replace(/_Guid$/, '');

/** Ids mean nothing to another accounting system, but each knows these cards by another column too. */
const REFERENCES: Readonly<Record<string, readonly [cards: MasterTable, column: string]>> = {
  birim: ['STOK_BIRIMLERI', 'birim_adi'],
  doviz_id: ['DOVIZ', 'kur_no'],
};

const VAT = ['perakende_kdv', 'toptan_kdv'];

/** Where such ids stand in the records that the server gets: the member, and the column of the row. */
const QUEUED: Readonly<Record<string, readonly [key: string, members: Record<string, string>]>> = {
  BARKOD_TANIMLARI: [queues.newBarcodes.key, { bar_birim_pntr: 'birim' }],
  STOKLAR: [queues.newItems.key, { perakende_kdv: 'perakende_kdv', toptan_kdv: 'toptan_kdv' }],
};

/**
 * Takes what waits on the device along into the tables of another accounting system. `vat` has its ids for those
 * of the VAT rates here.
 */
export function takeAlong(
  engine: Engine,
  tables: readonly Succession[],
  vat: Readonly<Record<string, string>> = {},
): void {
  const args = [JSON.stringify(vat)];
  const renumbered = (column: string, id = column): string => {
    if (VAT.includes(column)) {
      return `ifnull((SELECT value FROM json_each(?1) WHERE key = ${id} || ''), ${id})`;
    }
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
       SELECT (${lowest}) + id, ${columns.map((column) => renumbered(column))} FROM ${from}
       WHERE ${waits} AND ?1 <> ''`,
      args,
    );
    engine.run(`DELETE FROM ${from} WHERE ${waits}`);
    const [key, members = {}] = QUEUED[plainName(from)] ?? [];
    if (!key) continue;
    const ids = Object.entries(members).map(
      ([member, column]) => `'$.${member}', ${renumbered(column, `(r.value ->> '${member}')`)}`,
    );
    engine.run(
      `UPDATE doc SET _value = (SELECT json_group_array(json_set(r.value, ${ids})) FROM json_each(_value) r)
       WHERE _id = ?2 AND ?1 <> ''`,
      [...args, key],
    );
  }
}

/** Where ids are texts, changes of the office's items were once queued as new ones: they go up as what they are. */
export function correctNewItems(engine: Engine, tables: readonly Succession[]): void {
  const { newItems, changedItems } = queues;
  const [, items = ''] = tables.find(([, into]) => into === 'STOKLAR_Guid') ?? [];
  const isKnown = `value ->> 'stok_kodu' IN (SELECT stok_kodu FROM ${items} WHERE NOT id < 0)`;
  const waiting = 'SELECT value FROM doc, json_each(_value) WHERE _id = ?';
  if (!items || engine.rows(`${waiting} AND ${isKnown}`, [newItems.key]).length === 0) return;
  engine.run(
    `INSERT OR REPLACE INTO doc (_id, _value) SELECT ?, json_group_array(json(value))
     FROM (${waiting} AND ${isKnown} UNION ALL ${waiting})`,
    [changedItems.key, newItems.key, changedItems.key],
  );
  engine.run(
    `UPDATE doc SET _value =
       (SELECT json_group_array(json(value)) FROM json_each(_value) WHERE NOT ifnull(${isKnown}, 0))
     WHERE _id IN (SELECT value FROM json_each(?))`,
    [JSON.stringify(listsOf(newItems))],
  );
}

type Ids = Readonly<Record<string, unknown>>;

/** Replaces the ids in a value and all that it holds. `idsOf` tells which of a record's members have any. */
const renumbering = (idsOf: (record: Record<string, unknown>) => Record<string, Ids>) =>
  function renumber(value: unknown): boolean {
    if (Array.isArray(value)) return value.map(renumber).includes(true);
    if (!isRecord(value)) return false;
    let isChanged = renumber(Object.values(value));
    for (const [member, ids] of Object.entries(idsOf(value))) {
      const old = value[member];
      const id = ids[String(old)];
      if (id === undefined || String(id) === String(old)) continue;
      value[member] = typeof old === 'number' && isNumeric(id) ? Number(id) : id;
      isChanged = true;
    }
    return isChanged;
  };

const idsInDocuments = (record: object, currencies: Ids, vat: Ids): Record<string, Ids> => ({
  doviz_id: currencies,
  vergi_id: vat,
  // A payment has an id where a line has a `kur_no`.
  ...('meblag' in record && { doviz_cinsi: currencies }),
});

// What the office may have goes up again as it was.
const besides = IN_DOUBT;

/** Gives the documents that wait here the new system's ids of their currencies and VAT rates. */
export function renumberDocuments(
  engine: Engine,
  tables: readonly Succession[],
  vat: Readonly<Record<string, string>>,
): void {
  const [from, into] = tables.find(([name]) => plainName(name) === 'DOVIZ') ?? [];
  const rows = into
    ? engine.rows<{ old: unknown; id: unknown }>(
        `SELECT o.id AS old, n.id FROM ${from} o JOIN ${into} n USING (kur_no)`,
      )
    : [];
  const currencies = Object.fromEntries(rows.map(({ old, id }) => [String(old), id]));
  const renumber = renumbering((record) => idsInDocuments(record, currencies, vat));
  changeWaiting(engine, renumber, { besides });
}

interface RenumberJob {
  /** A document file that another accounting system has filled. */
  file: string;
  /** The tables in use now. */
  tables: readonly MasterTable[];
  vat: Readonly<Record<string, string>>;
}

/** The same for all that waits in another document file, whose own tables are gone. */
export function renumberFile(engine: Engine, { file, tables, vat }: RenumberJob): void {
  const idsOf = (cards: string, key: string): Ids =>
    Object.fromEntries(
      engine
        .rows<{ old: unknown; id: unknown }>(
          `SELECT k.value ->> 'id' AS old, n.id FROM ${file}.doc, json_each(_value) t, json_each(t.value) k
           JOIN ${tables.find((it) => plainName(it) === cards)} n ON n.${key} = k.value ->> '${key}'
           WHERE _id = ? AND t.key IN (?, ?)`,
          [NAMED_CARDS, cards, `${cards}_Guid`],
        )
        .map(({ old, id }) => [String(old), id]),
    );
  const [currencies, units] = [idsOf('DOVIZ', 'kur_no'), idsOf('STOK_BIRIMLERI', 'birim_adi')];
  const renumber = renumbering((record) => ({
    ...idsInDocuments(record, currencies, vat),
    bar_birim_pntr: units,
    ...('bar_kodu' in record && { birim: units }),
    ...('birim1_adi' in record && { perakende_kdv: vat, toptan_kdv: vat }),
  }));
  changeWaiting(engine, renumber, { file, besides });
  // Their ids lead to other cards now.
  engine.run(`DELETE FROM ${file}.doc WHERE _id = ?`, [NAMED_CARDS]);
}
