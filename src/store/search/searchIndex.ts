import { fold } from '../../base/text';
import { ARAMA_SEKLI } from '../../domain/enums';
import type { Runner } from '../../platform/database';
import { db } from '../databases';
import type { MasterTable } from '../schema/masterSchema';
import { alphabetical, type Bind } from '../sql';
import { table } from '../tables';
import {
  createIndexSql,
  indexOf,
  isSearched,
  MARK,
  MARK_SQL,
  type SearchedTable,
  type Source,
  searchSources,
  unfinishedIndexOf,
} from './searchJobs';

/*
 * Names, codes and barcodes are searched in a trigram index over their folded form, kept in the master database.
 * While the index is missing the query folds by itself: slower, with the same result.
 */

let building: Promise<void> = Promise.resolve();

/**
 * Builds missing indexes in the background. A build fails when its table is replaced meanwhile;
 * searches are then slower until the next call.
 */
export function rebuildSearchIndex(): Promise<void> {
  building = building.then(async () => {
    for (const searched of [
      table('STOKLAR'),
      'CARI_HESAPLAR',
      table('BARKOD_TANIMLARI'),
    ] as SearchedTable[]) {
      await build(searched).catch((error) => console.error('No search index', error));
    }
  });
  return building;
}

async function build(searched: SearchedTable): Promise<void> {
  if (await hasIndex(searched)) return;
  const unfinished = `master.${unfinishedIndexOf(searched)}`;
  await db.batch([
    { sql: `DROP TABLE IF EXISTS ${unfinished}` },
    { sql: createIndexSql(unfinishedIndexOf(searched), searched) },
  ]);
  let after: number | undefined = Number.MIN_SAFE_INTEGER;
  while (after !== undefined) {
    after = await db.job<number | undefined>('indexNextRows', { table: searched, after });
  }
  await db.run(`ALTER TABLE ${unfinished} RENAME TO ${indexOf(searched)}`);
}

/** Call in the transaction that adds or renames items, barcodes or customers on the device, with their codes. */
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

/** Typed text as a pattern: % stands for any text, _ for any letter of the same one. */
export const typedPattern = (literal: string): string =>
  literal.replaceAll('%', '*').replaceAll('_', `[^${MARK}]`);

/** The patterns for `matchesSql`; undefined for an empty search. */
export function searchPatterns(
  text: string | undefined,
  arama_sekli: number | string = ARAMA_SEKLI.ICEREN,
): Patterns | undefined {
  const folded = fold((text ?? '').trim());
  if (folded === '') return undefined;
  const start = Number(arama_sekli) === ARAMA_SEKLI.ICEREN ? '' : MARK;
  const literal = folded.replace(/[*?[]/g, '[$&]');
  return { match: `*${start}${typedPattern(literal)}*`, whole: `*${MARK}${literal}${MARK}*` };
}

/** What finds all matches of a pattern, and few others. Each further trigram takes time, so none overlap. */
function trigramsOf(pattern: string): string {
  const trigrams = new Set<string>();
  for (const run of pattern.split(/\*|\[[^\]]*\]/)) {
    const letters = [...run];
    for (let at = 0; at + 3 <= letters.length; at += 3) {
      trigrams.add(letters.slice(at, at + 3).join(''));
    }
    if (letters.length > 3) trigrams.add(letters.slice(-3).join(''));
  }
  return [...trigrams].map((it) => `"${it.replaceAll('"', '""')}"`).join(' AND ');
}

/** A search among the rows `s` of a table. */
export interface Search {
  /** Whether a row matches. */
  sql(as: keyof Patterns, bind: Bind): string;
  /** A query whose column `value` has the rowids of all matches, and perhaps of others. */
  candidates?(as: keyof Patterns, bind: Bind): string;
  /** All candidates are soon found. Else it pays to stop when there are many. */
  isNarrow?: boolean;
  /** In the order `by`, no match stands before `key`. */
  start?: { by: string; key: string };
}

/** A query for the rowids `id` of a table with their `place` in this order, which the index may keep. */
export async function placesOf(listed: MasterTable, order: string): Promise<string> {
  const { fields, order: kept }: Partial<Source> = isSearched(listed) ? searchSources[listed] : {};
  if (!fields || kept !== order || !(await hasIndex(listed as SearchedTable))) {
    return `SELECT id, place FROM (SELECT s.rowid AS id, ${order} AS place FROM ${listed} s)`;
  }
  return `SELECT id, c${Object.keys(fields).length} AS place FROM master.${indexOf(listed)}_content`;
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
  const source = fields[field] as string;
  if (!(await hasIndex(searched))) {
    return { sql: (as, bind) => matchesSql(source, bind(patterns[as])) };
  }
  const index = `master.${indexOf(searched)}`;
  const column = `c${Object.keys(fields).indexOf(field)}`;
  // A letter never sorts before the plain one that it is folded to.
  const key = new RegExp(`^\\*${MARK}([A-Z0-9 ]+)`).exec(patterns.match)?.[1];
  return {
    sql: (as, bind) =>
      `(SELECT ${column} FROM ${index}_content WHERE id = s.rowid) GLOB ${bind(patterns[as])}`,
    candidates(as, bind) {
      const trigrams = trigramsOf(patterns[as]);
      return trigrams
        ? `SELECT rowid AS value FROM ${index} WHERE ${indexOf(searched)} MATCH ${bind(trigrams)}`
        : `SELECT id AS value FROM ${index}_content WHERE ${column} GLOB ${bind(patterns[as])}`;
    },
    isNarrow: trigramsOf(patterns.match) !== '',
    ...(key && { start: { by: alphabetical(source), key } }),
  };
}
