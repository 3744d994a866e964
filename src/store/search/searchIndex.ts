import { fold } from '../../base/text';
import { ARAMA_SEKLI } from '../../domain/enums';
import type { Runner } from '../../platform/database';
import { db } from '../databases';
import type { MasterTable } from '../schema/masterSchema';
import type { Bind } from '../sql';
import { table } from '../tables';
import {
  createIndex,
  inLettersOf,
  MARK,
  MARK_SQL,
  marked,
  type Place,
  type SearchField,
  type SearchIndex,
  START,
  searchIndexes,
  searchTexts,
  unfinished,
} from './searchJobs';

/*
 * Names, codes and barcodes are searched in trigram indexes over their folded form, kept in the master
 * database. While an index is missing the query folds by itself: slower, with the same result.
 */

let building: Promise<void> = Promise.resolve();

/**
 * Builds indexes in the background that are missing or know too little. A build fails when its table is
 * replaced meanwhile; searches are then slower until the next call.
 */
export function rebuildSearchIndex(): Promise<void> {
  building = building.then(async () => {
    const inUse = [table('STOKLAR'), 'CARI_HESAPLAR'];
    for (const index of searchIndexes.filter((it) => inUse.includes(it.table))) {
      await build(index).catch((error) => console.warn('No search index', error));
    }
  });
  return building;
}

/** So many changed cards are read directly before an index is built anew. */
const MOST_CHANGED = 500;

async function build(index: SearchIndex): Promise<void> {
  const name = `master.${index.name}`;
  if (await db.row('SELECT 1 FROM master.sqlite_schema WHERE name = ?', [index.name])) {
    const changed = `SELECT count(*) AS count FROM ${name} WHERE rowid < 0`;
    const { count = 0 } = (await db.row<{ count: number }>(changed)) ?? {};
    if (count <= MOST_CHANGED) return;
  }
  await db.batch(createIndex(index));
  let last: Place | undefined = START;
  while (last) last = await db.job('indexNextRows', { index, last });
  for (let isFirst = true; await db.job('mergeIndex', { index, isFirst }); ) isFirst = false;
  await db.batch([
    { sql: `DROP TABLE IF EXISTS ${name}` },
    { sql: `ALTER TABLE master.${unfinished(index)} RENAME TO ${index.name}` },
  ]);
}

/** Call in the transaction that adds or changes items, barcodes or customers on the device, with their codes. */
export const reindex = (tx: Runner, table: MasterTable, ...codes: string[]): Promise<void> =>
  tx.job('noteChangedRows', { table, codes });

const LETTERS = 'ÇCçCĞGğGİIıIÖOöOŞSşSÜUüUÂAâAÎIîIÛUûU';

/** `fold` as far as SQL can do it. */
export function foldedSql(text: string): string {
  let sql = `REPLACE(UPPER(${text}), 'ß', 'SS')`;
  for (let i = 0; i < LETTERS.length; i += 2) {
    sql = `REPLACE(${sql}, '${LETTERS[i]}', '${LETTERS[i + 1]}')`;
  }
  // What is left of a small İ.
  return `REPLACE(${sql}, char(775), '')`;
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

/** SQL folds no letters but the ASCII and the Turkish ones, so the others may be in either case. */
const literally = (folded: string): string =>
  folded.replace(/[*?[]|[^\0-\x7f]/gu, (letter) => `[${letter}${letter.toLowerCase()}]`);

/** The patterns for `matchesSql`; undefined for an empty search. */
export function searchPatterns(
  text: string | undefined,
  arama_sekli: number | string = ARAMA_SEKLI.ICEREN,
): Patterns | undefined {
  const folded = fold((text ?? '').trim());
  if (folded === '') return undefined;
  const start = Number(arama_sekli) === ARAMA_SEKLI.ICEREN ? '' : MARK;
  const literal = literally(folded);
  return { match: `*${start}${typedPattern(literal)}*`, whole: `*${MARK}${literal}${MARK}*` };
}

/** A search among the rows `s` of a table. */
export interface Search {
  /** Whether a row matches. */
  sql(as: keyof Patterns, bind: Bind): string;
  /**
   * Asks an index with these trigrams for all matches, and perhaps for others. Undefined: it can't tell
   * them from the rest.
   */
  query(as: keyof Patterns, trigrams: string): string | undefined;
}

/** So many trigrams leave few others. */
const ENOUGH = 4;

/** From the end, because many names and barcodes begin alike. */
function trigramsOf(text: string): string[] {
  const step = Math.min(3, Math.ceil((text.length - 3) / (ENOUGH - 1))) || 1;
  const found: string[] = [];
  for (let at = text.length - 3; at >= 0 && found.length < ENOUGH; at -= step) {
    found.push(text.slice(at, at + 3));
  }
  return found;
}

const quoted = (field: SearchField, trigram: string) =>
  `"${inLettersOf(field, trigram).replaceAll('"', '""')}"`;

const allOf = (field: SearchField, texts: readonly string[]) =>
  texts
    .flatMap(trigramsOf)
    .map((trigram) => quoted(field, trigram))
    .join(' AND ');

/** Finds the cards with this whole text in a field, and perhaps others. */
export function wholeQuery(field: SearchField, text: string): string {
  const whole = marked(fold(text));
  // Long numbers begin alike, and are not the end of others.
  return allOf(field, /^\d{6}/.test(text) ? [whole] : [whole, whole.slice(0, 3)]);
}

/** The `query` of a search for a text in a field. */
export function fieldQuery(
  field: SearchField,
  text: string | undefined,
  arama_sekli: number | string = ARAMA_SEKLI.ICEREN,
): Search['query'] {
  const typed = fold((text ?? '').trim());
  const start = Number(arama_sekli) === ARAMA_SEKLI.ICEREN ? '' : MARK;
  return (as, trigrams) => {
    if (as === 'whole') return wholeQuery(field, typed);
    const parts = (start + typed).split(/[%_]/);
    const long = parts.filter((part) => part.length > 2);
    if (long.length > 0) return allOf(field, long);
    // A shorter text is in all trigrams that begin with it.
    const short = parts.reduce((a, b) => (b.length > a.length ? b : a));
    if (short === '' || short === MARK) return undefined;
    const begin = inLettersOf('stok_adi', short);
    const those = (trigrams.match(/.{3}/gs) ?? []).filter((it) => it.startsWith(begin));
    return (those.length > 0 ? those : [short.padEnd(3, MARK)])
      .map((trigram) => quoted(field, trigram))
      .join(' OR ');
  };
}

/** Searches a field of the cards; undefined for an empty search. */
export function indexSearch(
  field: SearchField,
  text: string | undefined,
  arama_sekli?: number | string,
): Search | undefined {
  const patterns = searchPatterns(text, arama_sekli);
  return (
    patterns && {
      sql: (as, bind) => matchesSql(searchTexts[field], bind(patterns[as])),
      query: fieldQuery(field, text, arama_sekli),
    }
  );
}
