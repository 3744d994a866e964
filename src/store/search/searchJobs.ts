import { fold } from '../../base/text';
import type { Engine, Jobs, SqlValue, Statement, Steps } from '../../platform/database';
import type { MasterTable } from '../schema/masterSchema';
import { alphabetical } from '../sql';

/** Separates and encloses a field's texts, so that a pattern can match the start of each. */
export const MARK = '\n';
export const MARK_SQL = `char(${MARK.charCodeAt(0)})`;

/** A table whose texts are searched: what names a row and its card, and what else an index has of it. */
interface Source {
  code: string;
  card: string;
  texts: readonly string[];
}
const stocks: Source = {
  code: 'stok_kodu',
  card: 'stok_kodu',
  texts: ['stok_adi', 'stok_ana_grup_kodu', 'stok_alt_grup_kodu'],
};
const barcodes: Source = { code: 'bar_kodu', card: 'stok_kodu', texts: ['stok_kodu'] };
export const searchSources = {
  BARKOD_TANIMLARI: barcodes,
  BARKOD_TANIMLARI_Guid: barcodes,
  STOKLAR: stocks,
  STOKLAR_Guid: stocks,
  CARI_HESAPLAR: { code: 'cari_kodu', card: 'cari_kodu', texts: ['cari_adi'] },
};
export const isSearched = (table: string): table is keyof typeof searchSources =>
  table in searchSources;

/** SQL for the texts of each field, of the card `s`. */
export const searchTexts = {
  stok_adi: 's.stok_adi',
  // Only one of the twins has rows.
  bar_kodu: `(SELECT group_concat(bar_kodu, ${MARK_SQL}) FROM (
    SELECT bar_kodu FROM BARKOD_TANIMLARI WHERE stok_kodu = s.stok_kodu
    UNION ALL SELECT bar_kodu FROM BARKOD_TANIMLARI_Guid WHERE stok_kodu = s.stok_kodu))`,
  stok_kodu: 's.stok_kodu',
  stok_ana_grup_kodu: 's.stok_ana_grup_kodu',
  stok_alt_grup_kodu: 's.stok_alt_grup_kodu',
  cari: `concat_ws(${MARK_SQL}, s.cari_kodu, s.cari_adi)`,
};
export type SearchField = keyof typeof searchTexts;

/**
 * An index numbers the cards of a table as a list shows them, so that a page is full after its first
 * matches. It is built once and stays as it is: the cards that change later are only noted, in rows below 0,
 * and read directly. Row 0 has all trigrams of the index, one after the other.
 */
export interface SearchIndex {
  name: string;
  table: MasterTable;
  card: string;
  fields: readonly SearchField[];
  /** What the list is ordered by; the table needs an index for it. */
  order: string;
}

export const searchIndexes: readonly SearchIndex[] = [
  ...(['STOKLAR', 'STOKLAR_Guid'] as const).map((table) => ({
    name: `${table}_ADA_GORE`,
    table,
    card: 'stok_kodu',
    fields: [
      'stok_adi',
      'stok_kodu',
      'bar_kodu',
      'stok_ana_grup_kodu',
      'stok_alt_grup_kodu',
    ] as const,
    order: alphabetical('s.stok_adi'),
  })),
  {
    name: 'CARI_HESAPLAR_ADA_GORE',
    table: 'CARI_HESAPLAR',
    card: 'cari_kodu',
    fields: ['cari'],
    order: alphabetical('s.cari_adi'),
  },
];

/** The name of an index that is still being built; searches don't use it. */
export const unfinished = ({ name }: SearchIndex) => `${name}_YENI`;

/** An empty index. Its parts are merged once, at the end. */
export function createIndex(index: SearchIndex): Statement[] {
  const name = unfinished(index);
  const set = `INSERT INTO master.${name} (${name}, rank) VALUES (?, ?)`;
  return [
    { sql: `DROP TABLE IF EXISTS master.${name}` },
    {
      sql: `CREATE VIRTUAL TABLE master.${name} USING fts5(${index.fields.join(', ')},
              kod UNINDEXED, tokenize = 'trigram case_sensitive 1', detail = none, columnsize = 0,
              content = '', contentless_unindexed = 1)`,
    },
    { sql: set, args: ['automerge', 0] },
    { sql: set, args: ['crisismerge', 1_000_000] },
  ];
}

const namesFor = (table: keyof typeof searchSources): string[] =>
  searchIndexes
    .filter(({ card }) => card === searchSources[table].card)
    .flatMap((index) => [index.name, unfinished(index)]);

/** Part of every transaction that empties or replaces a table; then `rebuildSearchIndex` is due. */
export const forgetSearchIndex = (table: string): Statement[] =>
  isSearched(table)
    ? namesFor(table).map((index) => ({ sql: `DROP TABLE IF EXISTS master.${index}` }))
    : [];

const presentFor = (engine: Engine, table: string): string[] =>
  isSearched(table)
    ? engine
        .rows<{ name: string }>(
          'SELECT name FROM master.sqlite_schema WHERE name IN (SELECT value FROM json_each(?))',
          [JSON.stringify(namesFor(table))],
        )
        .map(({ name }) => name)
    : [];

/** What the indexes have of some rows, by the code of each. `keys` are their codes, or their ids. */
export function textsOf(
  engine: Engine,
  table: string,
  keys: readonly unknown[],
  by: 'code' | 'id',
): Readonly<Record<string, string>> {
  if (!isSearched(table) || presentFor(engine, table).length === 0) return {};
  const { code, texts } = searchSources[table];
  // As texts: in a list, 6 is not the same as "6".
  const [found] = engine.rows<{ list: string }>(
    `SELECT json_group_object(${code}, json_array(${texts.join(', ')}) || '') AS list FROM ${table}
     WHERE ${by === 'id' ? by : code} IN (SELECT value || '' FROM json_each(?)) AND ${code} IS NOT NULL`,
    [JSON.stringify(keys)],
  );
  return JSON.parse(found?.list ?? '{}');
}

/**
 * Call in every transaction that adds or changes rows, with their codes. Deleted rows may stay in the
 * index, because searches join it with the table.
 */
export function noteChangedRows(engine: Engine, table: string, codes: readonly unknown[]): void {
  if (!isSearched(table) || codes.length === 0) return;
  const { code, card } = searchSources[table];
  for (const index of presentFor(engine, table)) {
    engine.run(
      `INSERT INTO master.${index} (rowid, kod)
       SELECT (SELECT min(0, ifnull(min(rowid), 0)) FROM master.${index}) - row_number() OVER (), kod
       FROM (SELECT DISTINCT ${card} AS kod FROM ${table}
             WHERE ${code} IN (SELECT value || '' FROM json_each(?)) AND ${card} IS NOT NULL)`,
      [JSON.stringify(codes)],
    );
  }
}

/** How many letters an index knows; each field has as many of its own. */
const LETTERS = 0x80;

/** The texts of a field between marks. Two stand before a short one: long ones begin and end like it. */
export const marked = (folded: string): string =>
  `${MARK}${folded}${MARK}`.replace(/\n(?=.{1,5}\n)/g, '\n\n');

const fieldNames = Object.keys(searchTexts);

/** A folded text in the letters of a field. */
export function inLettersOf(field: SearchField, text: string): string {
  const first = fieldNames.indexOf(field) * LETTERS;
  let letters = '';
  for (let at = 0; at < text.length; at++) {
    const code = text.charCodeAt(at);
    // The small ones, which folded texts lack, stand for all that are not ASCII.
    letters += String.fromCharCode(first + (code < LETTERS ? code : 0x60 | (code & 0x1f)));
  }
  return letters;
}

/** The trigrams of all indexed texts, by the numbers that their letters make. */
const trigrams = new Uint8Array(LETTERS ** 3);

/** A text as an index has it. Its last letter begins a trigram too. */
function indexed(field: SearchField, text: string): string {
  const letters = inLettersOf(field, marked(fold(text)) + MARK);
  let trigram = 0;
  for (let at = 0; at < letters.length; at++) {
    trigram = (trigram * LETTERS + (letters.charCodeAt(at) % LETTERS)) % trigrams.length;
    if (at > 1) trigrams[trigram] = 1;
  }
  return letters;
}

function allTrigrams(): string {
  let all = '';
  for (let at = trigrams.indexOf(1); at >= 0; at = trigrams.indexOf(1, at + 1)) {
    all += String.fromCharCode(at >> 14, (at >> 7) % LETTERS, at % LETTERS);
  }
  return all;
}

/** The card that was indexed last. */
export interface Place {
  number: number;
  /** What it is ordered by, and its rowid. */
  key: SqlValue;
  id: number;
}
export const START: Place = { number: 0, key: null, id: Number.MIN_SAFE_INTEGER };

/** Rows indexed between two pauses, and such steps in a transaction. */
const STEP = 200;
const STEPS = 10;
/** Pages that are merged at once. */
const MERGED = 50;

/** Indexes the cards that follow `last` and returns the new last one; undefined when there are none. */
function writeIndex(engine: Engine, index: SearchIndex, last: Place): Place | undefined {
  const { table, card, fields, order } = index;
  const texts = fields.map((field) => `IFNULL(${searchTexts[field]}, '') AS ${field}`);
  // NULL comes first, and is greater than nothing.
  const next =
    last.key === null
      ? `${order} IS ?1 AND s.rowid > ?2`
      : `${order} >= ?1 AND (${order} > ?1 OR s.rowid > ?2)`;
  // One value for all rows: fetching each by itself takes longer than indexing it.
  const [found] = engine.rows<{ list: string }>(
    `SELECT json_group_array(json_array(id, sira, kod, ${fields.join(', ')})) AS list
     FROM (SELECT s.rowid AS id, ${order} AS sira, s.${card} AS kod, ${texts.join(', ')}
           FROM ${table} s WHERE ${next} ORDER BY ${order}, s.rowid LIMIT ${STEP})`,
    [last.key, last.id],
  );
  const rows: [number, SqlValue, ...SqlValue[]][] = JSON.parse(found?.list ?? '[]');
  engine.insertEach(
    `master.${unfinished(index)} (rowid, kod, ${fields.join(', ')}) VALUES (?, ?${', ?'.repeat(fields.length)})`,
    rows.map(([, , kod, ...texts], at) => [
      last.number + at + 1,
      kod,
      ...fields.map((field, n) => indexed(field, String(texts[n]))),
    ]),
    [0, 1, ...fields.map((_, at) => at + 2)],
  );
  const end = rows.at(-1);
  if (end) return { number: last.number + rows.length, key: end[1], id: end[0] };
  return last.key === null ? { ...START, number: last.number, key: '' } : undefined;
}

function* indexNextRows(engine: Engine, index: SearchIndex, from: Place): Steps<Place | undefined> {
  let last: Place | undefined = from;
  for (let step = 0; step < STEPS && last; step++) {
    last = writeIndex(engine, index, last);
    yield;
  }
  if (!last) {
    const all = `INSERT INTO master.${unfinished(index)} (rowid, kod) VALUES (0, ?)`;
    engine.run(all, [allTrigrams()]);
  }
  return last;
}

/** A search looks into each part of an index, so they are made one. False: they are. */
function* mergeIndex(engine: Engine, index: SearchIndex, isFirst: boolean): Steps<boolean> {
  const name = unfinished(index);
  const changes = () => engine.rows<{ n: number }>('SELECT total_changes() AS n')[0]?.n ?? 0;
  const merge = `INSERT INTO master.${name} (${name}, rank) VALUES ('merge', ?)`;
  for (let step = 0; step < STEPS; step++) {
    const before = changes();
    engine.run(merge, [isFirst && step === 0 ? -MERGED : MERGED]);
    if (changes() - before <= 1) return false;
    yield;
  }
  return true;
}

/** SQLite can't fold Turkish letters, so these worker jobs write the index. */
export const searchJobs = {
  indexNextRows: (engine: Engine, job: { index: SearchIndex; last: Place }) =>
    engine.atomicSteps(indexNextRows(engine, job.index, job.last)),
  mergeIndex: (engine: Engine, job: { index: SearchIndex; isFirst: boolean }) =>
    mergeIndex(engine, job.index, job.isFirst),
  noteChangedRows: (engine: Engine, job: { table: MasterTable; codes: readonly string[] }) =>
    noteChangedRows(engine, job.table, job.codes),
} satisfies Jobs;
