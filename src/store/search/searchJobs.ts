import { fold } from '../../base/text';
import type { Engine, Jobs, SqlValue, Statement, Steps } from '../../platform/database';
import type { MasterTable } from '../schema/masterSchema';
import { alphabetical } from '../sql';

/** Separates and encloses a field's texts, so that a pattern can match the start of each. */
export const MARK = '\n';
export const MARK_SQL = `char(${MARK.charCodeAt(0)})`;

/** A searched table's key column, and the SQL expression for each field of its index. */
export interface Source {
  code: string;
  fields: Readonly<Record<string, string>>;
  /** What its lists are ordered by: kept beside the texts, so that many matches are soon in order. */
  order?: string;
}

const stocks: Source = {
  code: 'stok_kodu',
  fields: { stok_kodu: 's.stok_kodu', stok_adi: 's.stok_adi' },
  order: alphabetical('s.stok_adi'),
};
const barcodes: Source = { code: 'bar_kodu', fields: { bar_kodu: 's.bar_kodu' } };
export const searchSources = {
  BARKOD_TANIMLARI: barcodes,
  BARKOD_TANIMLARI_Guid: barcodes,
  STOKLAR: stocks,
  STOKLAR_Guid: stocks,
  CARI_HESAPLAR: {
    code: 'cari_kodu',
    fields: { cari: `concat_ws(${MARK_SQL}, s.cari_kodu, s.cari_adi)` },
    order: alphabetical('s.cari_adi'),
  },
} satisfies Record<string, Source>;
export type SearchedTable = keyof typeof searchSources;

export const indexOf = (table: string) => `${table}_ARAMA`;
/** An index that is still being built; searches don't use it. */
export const unfinishedIndexOf = (table: SearchedTable) => `${indexOf(table)}_YENI`;

export const isSearched = (table: string): table is SearchedTable => table in searchSources;

export const createIndexSql = (index: string, table: SearchedTable): string =>
  `CREATE VIRTUAL TABLE master.${index} USING fts5(${Object.keys(searchSources[table].fields).join(', ')},
     sira UNINDEXED, tokenize = 'trigram case_sensitive 1', detail = none, columnsize = 0)`;

/** Part of every transaction that empties a table; then `rebuildSearchIndex` is due. */
export function forgetSearchIndex(table: string): Statement[] {
  if (!isSearched(table)) return [];
  return [indexOf(table), unfinishedIndexOf(table)].map((index) => ({
    sql: `DROP TABLE IF EXISTS master.${index}`,
  }));
}

/**
 * Call in every transaction that adds or changes rows; `keys` are their codes, or their ids.
 * Deleted rows may stay in the index, because searches join it with the table. `holder` is the staging
 * table, when the rows are there.
 */
export function indexChangedRows(
  engine: Engine,
  table: string,
  keys: readonly unknown[],
  holder = table,
  by: 'code' | 'id' = 'code',
): void {
  if (!isSearched(table)) return;
  const column = by === 'id' ? by : searchSources[table].code;
  for (const index of holder === table
    ? [indexOf(table), unfinishedIndexOf(table)]
    : [indexOf(holder)]) {
    const exists = 'SELECT 1 FROM master.sqlite_schema WHERE name = ?';
    if (engine.rows(exists, [index]).length === 0) continue;
    // As texts: in a list, 6 is not the same as "6".
    const known = `${holder} s WHERE s.${column} IN (SELECT value || '' FROM json_each(?))
                   ORDER BY s.rowid`;
    writeIndex(engine, index, table, known, [JSON.stringify(keys)]);
  }
}

/** Indexes the rows that `from` selects and returns the last rowid. */
function writeIndex(
  engine: Engine,
  index: string,
  table: SearchedTable,
  from: string,
  args: readonly SqlValue[],
): number | undefined {
  const { fields, order = 'NULL' }: Source = searchSources[table];
  const names = Object.keys(fields);
  const texts = Object.entries(fields).map(([name, text]) => `IFNULL(${text}, '') AS ${name}`);
  // One value for all rows: fetching each by itself takes longer than indexing it.
  const [found] = engine.rows<{ list: string }>(
    `SELECT json_group_array(json_array(id, sira, ${names.join(', ')})) AS list
     FROM (SELECT s.rowid AS id, ${order} AS sira, ${texts.join(', ')} FROM ${from})`,
    args,
  );
  const rows: [number, SqlValue, ...SqlValue[]][] = JSON.parse(found?.list ?? '[]');
  engine.insertEach(
    `master.${index} (rowid, sira, ${names.join(', ')}) VALUES (?, ?${', ?'.repeat(names.length)})`,
    rows.map(([id, place, ...texts]) => [
      id,
      place,
      ...texts.map((text) => MARK + fold(String(text)) + MARK),
    ]),
    [0, 1, ...names.map((_, at) => at + 2)],
  );
  return rows.at(-1)?.[0];
}

/** Rows indexed between two pauses, and such steps in a transaction. */
const STEP = 200;
const STEPS = 10;

function* indexNextRows(
  engine: Engine,
  table: SearchedTable,
  first: number,
): Steps<number | undefined> {
  const next = `${table} s WHERE s.rowid > ? ORDER BY s.rowid LIMIT ${STEP}`;
  let after: number | undefined = first;
  for (let step = 0; step < STEPS && after !== undefined; step++) {
    after = writeIndex(engine, unfinishedIndexOf(table), table, next, [after]);
    yield;
  }
  return after;
}

/** SQLite can't fold Turkish letters, so these worker jobs write the index. */
export const searchJobs = {
  /** Indexes the next rows after `after` and returns the last rowid; undefined when none are left. */
  indexNextRows: (engine: Engine, job: { table: SearchedTable; after: number }) =>
    engine.atomicSteps(indexNextRows(engine, job.table, job.after)),
  reindex: (engine: Engine, job: { table: MasterTable; codes: readonly string[] }) =>
    indexChangedRows(engine, job.table, job.codes),
} satisfies Jobs;
