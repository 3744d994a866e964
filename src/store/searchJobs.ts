import { fold } from '../common/text';
import type { Engine, Jobs, SqlValue, Statement } from '../platform/database';

/** Parts a field's texts and stands at both its ends, so that one pattern finds where a text begins. */
export const MARK = '\n';
export const MARK_SQL = `char(${MARK.charCodeAt(0)})`;

/** A table that can be searched: how its rows are known, and the texts behind each field of its index. */
interface Source {
  code: string;
  fields: Readonly<Record<string, string>>;
}

const barcodesIn = (table: string) =>
  `(SELECT group_concat(b.bar_kodu, ${MARK_SQL}) FROM ${table} b WHERE b.stok_kodu = s.stok_kodu)`;
const stocks: Source = {
  code: 'stok_kodu',
  fields: {
    stok_kodu: 's.stok_kodu',
    stok_adi: 's.stok_adi',
    // One of the two is empty.
    bar_kodu: `concat_ws(${MARK_SQL}, ${barcodesIn('BARKOD_TANIMLARI')}, ${barcodesIn('BARKOD_TANIMLARI_Guid')})`,
  },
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
/** An index in the making, which nobody reads yet. */
export const unfinishedIndexOf = (table: SearchedTable) => `${indexOf(table)}_YENI`;

/** The searched tables whose indexes hold something of `table`. */
function searchedWith(table: string): readonly SearchedTable[] {
  if (table === 'CARI_HESAPLAR') return [table];
  return /^(STOKLAR|BARKOD_TANIMLARI)(_Guid)?$/.test(table) ? ['STOKLAR', 'STOKLAR_Guid'] : [];
}

/** Part of every transaction that replaces or empties a table; then `rebuildSearchIndex` is due. */
export function forgetSearchIndex(table: string): Statement[] {
  return searchedWith(table)
    .flatMap((searched) => [indexOf(searched), unfinishedIndexOf(searched)])
    .map((index) => ({ sql: `DROP TABLE IF EXISTS master.${index}` }));
}

/**
 * Brings the index up to date with rows of `table` that were added or changed, and with items whose
 * barcodes were. The rows are known by their `stok_kodu` or `cari_kodu`.
 */
export function indexChangedRows(engine: Engine, table: string, codes: readonly SqlValue[]): void {
  engine.atomic(() => {
    for (const searched of searchedWith(table)) {
      for (const index of [indexOf(searched), unfinishedIndexOf(searched)]) {
        const exists = 'SELECT 1 FROM master.sqlite_schema WHERE name = ?';
        if (engine.rows(exists, [index]).length === 0) continue;
        const known = `s.${searchSources[searched].code} IN (SELECT value FROM json_each(?))`;
        writeIndex(engine, index, searched, `WHERE ${known}`, [JSON.stringify(codes)]);
      }
    }
  });
}

/** Indexes the rows that the rest of a query chooses, and tells the last of them. */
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

/** SQLite can't fold Turkish letters, so the index is written here, beside it. */
export const searchJobs = {
  /** Goes on after the row `after`, and tells how far it came; nothing when no row was left. */
  indexNextRows(engine: Engine, job: { table: SearchedTable; after: number; limit: number }) {
    const next = 'WHERE s.rowid > ? ORDER BY s.rowid LIMIT ?';
    return engine.atomic(() =>
      writeIndex(engine, unfinishedIndexOf(job.table), job.table, next, [job.after, job.limit]),
    );
  },
  indexRows(engine: Engine, job: { table: string; codes: readonly string[] }) {
    indexChangedRows(engine, job.table, job.codes);
  },
} satisfies Jobs;
