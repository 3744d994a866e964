import { ARAMA_SEKLI } from '../common/enums';
import { fold } from '../common/text';
import { db } from './databases';
import {
  indexOf,
  MARK,
  MARK_SQL,
  type SearchedTable,
  searchSources,
  unfinishedIndexOf,
} from './searchJobs';
import { type Bind, compose, _setup_where_clause as every } from './sql';
import { table } from './tables';

/*
 * Texts are searched in a trigram index over their folded form, which SQLite can't fold by itself. It
 * stands beside the master data. While there is none, the same search folds inside the query: slower,
 * with the same answer.
 */

export { forgetSearchIndex } from './searchJobs';

/** What can be searched, whatever form its table has. */
export type Searchable = 'STOKLAR' | 'CARI_HESAPLAR';

/** Rows indexed in one go: a scan that comes meanwhile waits no longer than that. */
const SLICE = 2000;

let building: Promise<void> = Promise.resolve();

/**
 * Builds the indexes that are missing, beside whatever else goes on. One that fails, because its table
 * is replaced again meanwhile, costs speed and no answers; the next call makes up for it.
 */
export function rebuildSearchIndex(): Promise<void> {
  building = building.then(async () => {
    for (const searched of [table('STOKLAR'), 'CARI_HESAPLAR'] as SearchedTable[]) {
      await build(searched).catch((error) => console.error('No search index', error));
    }
  });
  return building;
}

async function build(searched: SearchedTable): Promise<void> {
  if (await hasIndex(searched)) return;
  const unfinished = `master.${unfinishedIndexOf(searched)}`;
  const fields = Object.keys(searchSources[searched].fields).join(', ');
  await db.batch([
    { sql: `DROP TABLE IF EXISTS ${unfinished}` },
    {
      sql: `CREATE VIRTUAL TABLE ${unfinished}
            USING fts5(${fields}, tokenize = 'trigram case_sensitive 1', detail = none, columnsize = 0)`,
    },
  ]);
  let after: number | undefined = Number.MIN_SAFE_INTEGER;
  while (after !== undefined) {
    after = await db.job<number | undefined>('indexNextRows', {
      table: searched,
      after,
      limit: SLICE,
    });
  }
  await db.run(`ALTER TABLE ${unfinished} RENAME TO ${indexOf(searched)}`);
}

/**
 * Keeps the index up with rows that were added or changed, items whose barcodes were among them. Rows
 * are known by their `stok_kodu` or `cari_kodu`. A job calls `indexChangedRows` in its transaction.
 */
export async function indexRows(changed: string, codes: readonly string[]): Promise<void> {
  await db.job('indexRows', { table: changed, codes });
}

async function hasIndex(searched: SearchedTable): Promise<boolean> {
  const sql = 'SELECT 1 FROM master.sqlite_schema WHERE name = ?';
  return (await db.row(sql, [indexOf(searched)])) !== undefined;
}

const LETTERS = 'ÇCçCĞGğGİIıIÖOöOŞSşSÜUüUÂAâAÎIîIÛUûU';

/** `fold` as far as SQL can do it. */
export function foldedSql(text: string): string {
  let sql = `UPPER(${text})`;
  for (let i = 0; i < LETTERS.length; i += 2) {
    sql = `REPLACE(${sql}, '${LETTERS[i]}', '${LETTERS[i + 1]}')`;
  }
  return sql;
}

/** Whether texts, parted by marks, have one that a pattern asks for; both sides folded. */
export const matchesSql = (texts: string, pattern: string) =>
  `${MARK_SQL} || ${foldedSql(texts)} || ${MARK_SQL} GLOB ${pattern}`;

export interface Patterns {
  /** What was typed, anywhere or at the beginning. */
  match: string;
  /** Nothing but what was typed. */
  whole: string;
  /** Characters that belong together in `match`. */
  length: number;
}

/** Nothing when there is nothing to search for. */
export function searchPatterns(
  text: string | undefined,
  arama_sekli: number | string = ARAMA_SEKLI.ICEREN,
): Patterns | undefined {
  const folded = fold((text ?? '').trim());
  if (folded === '') return undefined;
  const start = Number(arama_sekli) === ARAMA_SEKLI.ICEREN ? '' : MARK;
  const literal = folded.replace(/[*?[]/g, '[$&]');
  return {
    match: `*${start}${literal}*`,
    whole: `*${MARK}${literal}${MARK}*`,
    length: start.length + folded.length,
  };
}

export interface Listing {
  table: Searchable;
  /** Field of the index, and what it is searched for. */
  field: string;
  patterns: Patterns | undefined;
  /** What else the rows, called `s`, must meet. */
  conditions: (bind: Bind) => string[];
  /** Column that the rows are ordered by; it needs an index. */
  order: string;
  pageIndex: number;
  /** All rows when missing. */
  pageSize: number | undefined;
}

/** So many rows are quickly read and sorted; more are met soon enough on the way through the order. */
export const FEW = 2000;
const TRIGRAM = 3;

/** The rowids of one page, whole matches before all others. */
export async function findRows(listing: Listing): Promise<number[]> {
  const { patterns, order, pageSize } = listing;
  const searched = table(listing.table) as SearchedTable;
  const fields: Readonly<Record<string, string>> = searchSources[searched].fields;
  const offset = listing.pageIndex * (pageSize ?? 0);

  const select = async (
    write: (bind: Bind) => { from?: string; where?: string; first?: string },
    skip = offset,
    limit = pageSize ?? -1,
  ) => {
    const [sql, args] = compose((bind) => {
      const { from = `${searched} s`, where = '', first = '' } = write(bind);
      return `SELECT s.rowid AS id FROM ${from}
              WHERE ${every([where, ...listing.conditions(bind)])}
              ORDER BY ${first} s.${order} LIMIT ${bind(limit)} OFFSET ${bind(skip)}`;
    });
    return (await db.rows<{ id: number }>(sql, args)).map(({ id }) => id);
  };

  if (!patterns) return select(() => ({}));

  if (!(await hasIndex(searched))) {
    const texts = fields[listing.field] as string;
    return select((bind) => ({
      where: matchesSql(texts, bind(patterns.match)),
      first: `${matchesSql(texts, bind(patterns.whole))} DESC,`,
    }));
  }

  const index = `master.${indexOf(searched)}`;
  const column = `c${Object.keys(fields).indexOf(listing.field)}`;
  const lookUp = async (pattern: string, length: number, limit: number) => {
    // Too short for the trigrams: the texts behind them are read quicker past the index.
    const [from, id, field] =
      length < TRIGRAM ? [`${index}_content`, 'id', column] : [index, 'rowid', listing.field];
    const sql = `SELECT ${id} AS id FROM ${from} WHERE ${field} GLOB ? LIMIT ?`;
    return (await db.rows<{ id: number }>(sql, [pattern, limit])).map((row) => row.id);
  };
  const amongIds = (ids: number[], bind: Bind) =>
    `s.rowid IN (SELECT value FROM json_each(${bind(JSON.stringify(ids))}))`;

  const whole = await lookUp(patterns.whole, TRIGRAM, FEW);
  const found = await lookUp(patterns.match, patterns.length, FEW + 1);
  if (found.length <= FEW) {
    return select((bind) => ({
      where: amongIds(found, bind),
      first: whole.length > 0 ? `${amongIds(whole, bind)} DESC,` : '',
    }));
  }

  const best =
    whole.length > 0 ? await select((bind) => ({ where: amongIds(whole, bind) }), 0, -1) : [];
  const page = best.slice(offset, pageSize === undefined ? undefined : offset + pageSize);
  if (page.length === pageSize) return page;
  const others = await select(
    (bind) => ({
      from: `${searched} s CROSS JOIN ${index}_content a ON a.id = s.rowid`,
      where: every([
        `a.${column} GLOB ${bind(patterns.match)}`,
        best.length > 0 ? `NOT ${amongIds(best, bind)}` : '',
      ]),
    }),
    Math.max(0, offset - best.length),
    pageSize === undefined ? -1 : pageSize - page.length,
  );
  return [...page, ...others];
}
