import { fold } from '../../base/text';
import type { Engine, Jobs, SqlValue, Statement } from '../../platform/database';
import type { MasterTable } from '../schema/masterSchema';

/** Separates and encloses a field's texts, so that a pattern can match the start of each. */
export const MARK = '\n';
export const MARK_SQL = `char(${MARK.charCodeAt(0)})`;

/** A searched table's key column, and the SQL expression for each field of its index. */
interface Source {
  code: string;
  fields: Readonly<Record<string, string>>;
}

const stocks: Source = {
  code: 'stok_kodu',
  fields: { stok_kodu: 's.stok_kodu', stok_adi: 's.stok_adi' },
};
export const searchSources = {
  STOKLAR: stocks,
  STOKLAR_Guid: stocks,
  CARI_HESAPLAR: {
    code: 'cari_kodu',
    fields: { cari: `concat_ws(${MARK_SQL}, s.cari_kodu, s.cari_adi)` },
  },
} satisfies Record<string, Source>;
export type SearchedTable = keyof typeof searchSources;

export const indexOf = (table: SearchedTable) => `${table}_ARAMA`;
/** An index that is still being built; searches don't use it. */
export const unfinishedIndexOf = (table: SearchedTable) => `${indexOf(table)}_YENI`;

const isSearched = (table: string): table is SearchedTable => table in searchSources;

/** Part of every transaction that replaces or empties a table; then `rebuildSearchIndex` is due. */
export function forgetSearchIndex(table: string): Statement[] {
  if (!isSearched(table)) return [];
  return [indexOf(table), unfinishedIndexOf(table)].map((index) => ({
    sql: `DROP TABLE IF EXISTS master.${index}`,
  }));
}

/**
 * Call in every transaction that adds or changes rows; `codes` are their `stok_kodu` or `cari_kodu`.
 * Deleted rows may stay in the index, because searches join it with the table.
 */
export function indexChangedRows(engine: Engine, table: string, codes: readonly SqlValue[]): void {
  if (!isSearched(table)) return;
  for (const index of [indexOf(table), unfinishedIndexOf(table)]) {
    const exists = 'SELECT 1 FROM master.sqlite_schema WHERE name = ?';
    if (engine.rows(exists, [index]).length === 0) continue;
    const known = `WHERE s.${searchSources[table].code} IN (SELECT value FROM json_each(?))`;
    writeIndex(engine, index, table, known, [JSON.stringify(codes)]);
  }
}

/** Indexes the rows selected by `rest` and returns the last rowid. */
function writeIndex(
  engine: Engine,
  index: string,
  table: SearchedTable,
  rest: string,
  args: readonly SqlValue[],
): number | undefined {
  const fields = Object.entries(searchSources[table].fields);
  const rows = engine.rows<{ id: number } & Record<string, string | null>>(
    `SELECT s.rowid AS id, ${fields.map(([name, text]) => `${text} AS ${name}`).join(', ')}
     FROM ${table} s ${rest}`,
    args,
  );
  const insert = `INSERT OR REPLACE INTO master.${index} (rowid, ${fields.map(([name]) => name).join(', ')})
                  VALUES (?${', ?'.repeat(fields.length)})`;
  for (const row of rows) {
    const texts = fields.map(([name]) => MARK + fold(String(row[name] ?? '')) + MARK);
    engine.run(insert, [row.id, ...texts]);
  }
  return rows.at(-1)?.id;
}

/** SQLite can't fold Turkish letters, so these worker jobs write the index. */
export const searchJobs = {
  /** Indexes the next rows after `after` and returns the last rowid; undefined when none were left. */
  indexNextRows(engine: Engine, job: { table: SearchedTable; after: number; limit: number }) {
    const next = 'WHERE s.rowid > ? ORDER BY s.rowid LIMIT ?';
    return engine.atomic(() =>
      writeIndex(engine, unfinishedIndexOf(job.table), job.table, next, [job.after, job.limit]),
    );
  },
  reindex: (engine: Engine, job: { table: MasterTable; codes: readonly string[] }) =>
    indexChangedRows(engine, job.table, job.codes),
} satisfies Jobs;
