import { fold } from '../../base/text';
import { ARAMA_SEKLI } from '../../domain/enums';
import type { Runner, SqlValue } from '../../platform/database';
import { db } from '../databases';
import type { MasterTable } from '../schema/masterSchema';
import { type Bind, compose, _setup_where_clause as every } from '../sql';
import { table } from '../tables';
import {
  indexOf,
  MARK,
  MARK_SQL,
  type SearchedTable,
  searchSources,
  unfinishedIndexOf,
} from './searchJobs';

/*
 * Names and codes are searched in a trigram index over their folded form, kept in the master database.
 * While the index is missing the query folds by itself: slower, with the same result.
 */

/** Rows per indexing batch: a scan waits for one batch at most. */
const SLICE = 500;

let building: Promise<void> = Promise.resolve();

/**
 * Builds missing indexes in the background. A build fails when its table is replaced meanwhile;
 * searches are then slower until the next call.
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

/** Call in the transaction that adds or renames items or customers on the device, with their codes. */
export const reindex = (tx: Runner, table: MasterTable, ...codes: string[]): Promise<void> =>
  tx.job('reindex', { table, codes });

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

/** Whether one of the MARK-separated texts matches a pattern; both sides are folded. */
export const matchesSql = (texts: string, pattern: string) =>
  `${MARK_SQL} || ${foldedSql(texts)} || ${MARK_SQL} GLOB ${pattern}`;

export interface Patterns {
  /** What was typed, anywhere or at the beginning. */
  match: string;
  /** Exactly what was typed. */
  whole: string;
}

/** The patterns for `matchesSql`; undefined for an empty search. */
export function searchPatterns(
  text: string | undefined,
  arama_sekli: number | string = ARAMA_SEKLI.ICEREN,
): Patterns | undefined {
  const folded = fold((text ?? '').trim());
  if (folded === '') return undefined;
  const start = Number(arama_sekli) === ARAMA_SEKLI.ICEREN ? '' : MARK;
  const literal = folded.replace(/[*?[]/g, '[$&]');
  return { match: `*${start}${literal}*`, whole: `*${MARK}${literal}${MARK}*` };
}

/** A search among the rows `s` of a table. */
export interface Search {
  /** Whether a row matches. */
  sql(as: keyof Patterns, bind: Bind): string;
  /** The rowids that match, by `listFew`. Without it all rows have to be read. */
  few?(as: keyof Patterns): Promise<string | undefined>;
}

/**
 * Up to this many matches are read and sorted. With more, scanning in sort order fills a page sooner.
 */
const FEW = 2000;

/** A query's `value` column as a JSON list; undefined when there are too many rows. */
export async function listFew(sql: string, args: readonly SqlValue[]): Promise<string | undefined> {
  const found = await db.row<{ count: number; list: string }>(
    `SELECT count(*) AS count, json_group_array(value) AS list FROM (${sql} LIMIT ${FEW + 1})`,
    args,
  );
  return found && found.count <= FEW ? found.list : undefined;
}

/** Searches a field of the index; undefined for an empty search. */
export async function indexSearch(
  searched: SearchedTable,
  field: string,
  text: string | undefined,
  arama_sekli?: number | string,
): Promise<Search | undefined> {
  const patterns = searchPatterns(text, arama_sekli);
  if (!patterns) return undefined;
  const fields: Readonly<Record<string, string>> = searchSources[searched].fields;
  if (!(await hasIndex(searched))) {
    return { sql: (as, bind) => matchesSql(fields[field] as string, bind(patterns[as])) };
  }
  const index = `master.${indexOf(searched)}`;
  const column = `c${Object.keys(fields).indexOf(field)}`;
  return {
    sql: (as, bind) =>
      `(SELECT ${column} FROM ${index}_content WHERE id = s.rowid) GLOB ${bind(patterns[as])}`,
    few(as) {
      // Too short for trigrams: scanning the folded texts is faster than using the index.
      const [from, id, name] =
        patterns[as].length < '*abc*'.length
          ? [`${index}_content`, 'id', column]
          : [index, 'rowid', field];
      return listFew(`SELECT ${id} AS value FROM ${from} WHERE ${name} GLOB ?`, [patterns[as]]);
    },
  };
}

export interface Listing {
  table: MasterTable;
  search(): Promise<Search | undefined>;
  /** What else the rows, called `s`, must meet. */
  conditions(bind: Bind): string[];
  /** What the rows are ordered by; it needs an index. */
  order: string;
  pageIndex: number;
  pageSize: number;
}

/** The rowids of one page, whole matches before all others. */
export async function findRows(listing: Listing): Promise<number[]> {
  try {
    return await readPage(listing, await listing.search());
  } catch {
    // A download can drop the index at any moment.
    return readPage(listing, await listing.search());
  }
}

async function readPage(listing: Listing, search: Search | undefined): Promise<number[]> {
  const { order, pageSize } = listing;
  const offset = listing.pageIndex * pageSize;

  const select = async (
    write: (bind: Bind) => { where?: string; first?: string },
    skip = offset,
    limit = pageSize,
  ) => {
    const [sql, args] = compose((bind) => {
      const { where = '', first } = write(bind);
      return `SELECT s.rowid AS id FROM ${listing.table} s
              WHERE ${every([where, ...listing.conditions(bind)])}
              ORDER BY ${first ? `${first} DESC, ` : ''}${order}, s.rowid
              LIMIT ${bind(limit)} OFFSET ${bind(skip)}`;
    });
    return (await db.rows<{ id: number }>(sql, args)).map(({ id }) => id);
  };
  const among = (list: string, bind: Bind) =>
    `s.rowid IN (SELECT value FROM json_each(${bind(list)}))`;

  if (!search) return select(() => ({}));
  const found = await search.few?.('match');
  if (found || !search.few) {
    return select((bind) => ({
      where: found ? among(found, bind) : search.sql('match', bind),
      first: search.sql('whole', bind),
    }));
  }

  const whole = await search.few('whole');
  const best = whole ? await select((bind) => ({ where: among(whole, bind) }), 0, FEW) : [];
  const page = best.slice(offset, offset + pageSize);
  if (page.length === pageSize) return page;
  const others = await select(
    (bind) => ({
      where: `${search.sql('match', bind)} AND NOT ${among(JSON.stringify(best), bind)}`,
    }),
    Math.max(0, offset - best.length),
    pageSize - page.length,
  );
  return [...page, ...others];
}
