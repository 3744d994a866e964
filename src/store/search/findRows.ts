import { db } from '../databases';
import type { MasterTable } from '../schema/masterSchema';
import { type Bind, compose, _setup_where_clause as every } from '../sql';
import { type Patterns, type Search, wholeQuery } from './searchIndex';
import { type SearchIndex, searchIndexes } from './searchJobs';

type GroupColumn = 'stok_ana_grup_kodu' | 'stok_alt_grup_kodu';

export interface Listing {
  table: MasterTable;
  search: Search | undefined;
  /** The groups of items that it is limited to; empty ones don't count. */
  groups?: Partial<Record<GroupColumn, string | undefined>>;
  /** What else the rows, called `s`, must meet. */
  conditions(bind: Bind): string[];
  /** What the rows are ordered by, names or codes; it needs an index. */
  order: string;
  pageIndex: number;
  pageSize: number;
}

/** The rowids of one page, whole matches before all others. */
export async function findRows(listing: Listing): Promise<number[]> {
  const { table, search } = listing;
  const index = searchIndexes.find((it) => it.table === table);
  const found = search && index && (await askIndex(listing, search, index).catch(ifMissing));
  return found ?? readTable(listing);
}

/** An index may not be there yet, and a download can drop it at any moment. */
function ifMissing(error: Error): undefined {
  if (!error.message.includes('no such table')) throw error;
}

const chosenGroups = ({ groups = {} }: Listing) =>
  (Object.entries(groups) as [GroupColumn, string | undefined][]).flatMap(([column, code]) =>
    code ? [{ column, code }] : [],
  );

const where = (listing: Listing, as: keyof Patterns, bind: Bind): string =>
  every([
    listing.search?.sql(as, bind) ?? '',
    ...chosenGroups(listing).map(({ column, code }) => `s.${column} = ${bind(code)}`),
    ...listing.conditions(bind),
  ]);

/** A card that lacks one of the texts is no whole match, and stands among the others. */
const isWholeMatch = (search: Search, bind: Bind) => `(${search.sql('whole', bind)} IS TRUE)`;

const page = ({ pageIndex, pageSize }: Listing, bind: Bind) =>
  `LIMIT ${bind(pageSize)} OFFSET ${bind(pageIndex * pageSize)}`;

async function idsOf(write: (bind: Bind) => string): Promise<number[]> {
  return (await db.rows<{ id: number }>(...compose(write))).map(({ id }) => id);
}

function readTable(listing: Listing): Promise<number[]> {
  const { table, search, order } = listing;
  return idsOf((bind) => {
    const matches = where(listing, 'match', bind);
    const best = search ? `${isWholeMatch(search, bind)} DESC, ` : '';
    return `SELECT s.rowid AS id FROM ${table} s WHERE ${matches}
            ORDER BY ${best}${order}, s.rowid ${page(listing, bind)}`;
  });
}

/** One of so many matches has to meet the conditions. Else these leave few rows, which are soon read. */
const PATIENCE = 100;
/** So many rows of a list in another order than the index are tried before all matches are sorted. */
const FIRST = 300;

/** Undefined: the table has to be read. */
async function askIndex(
  listing: Listing,
  search: Search,
  { name, card, ...index }: SearchIndex,
): Promise<number[] | undefined> {
  const noted = await db.rows<{ kod: string }>(
    `SELECT kod FROM master.${name} WHERE rowid <= 0 ORDER BY rowid DESC`,
  );
  const [trigrams = '', ...changed] = noted.map(({ kod }) => kod);
  if (search.query('match', trigrams) === undefined) return undefined;

  const { table, order, pageIndex, pageSize } = listing;
  const isInOrder = order === index.order;
  const end = (pageIndex + 1) * pageSize;
  const most = end * PATIENCE;
  const groups = chosenGroups(listing).map(({ column, code }) => wholeQuery(column, code));

  /** The cards that may match, in the order of the list. */
  const matches = (as: keyof Patterns, bind: Bind) => {
    const query = [search.query(as, trigrams), ...groups].map((it) => `(${it})`).join(' AND ');
    return `SELECT rowid AS place, kod FROM master.${name} WHERE ${name} MATCH ${bind(query)}
            ORDER BY ${isInOrder ? 'rowid' : 'kod'} LIMIT ${bind(as === 'whole' ? -1 : most)}`;
  };
  const pageOf = (cards: (bind: Bind) => string, isFirst = false) =>
    idsOf((bind) => {
      const direct = `SELECT value AS kod FROM json_each(${bind(JSON.stringify(changed))})`;
      // Cards that have changed are put between the others by what the list is ordered by.
      const place = isInOrder && changed.length === 0 ? 'c.place' : order;
      const rows = (codes: string, as: keyof Patterns, isWhole: string, more = '') =>
        `SELECT * FROM (SELECT s.rowid AS id, ${isWhole} AS is_whole, ${place} AS place
                        FROM (${codes}) c CROSS JOIN ${table} s ON s.${card} = c.kod
                        WHERE ${where(listing, as, bind)} ${more})`;
      // The join keeps the order of the cards, so it may stop when there are enough.
      const enough = `LIMIT ${bind(end)}`;
      const unchanged = `AND c.kod NOT IN (${direct}) ${enough}`;
      const parts = [
        rows(matches('whole', bind), 'whole', '1', unchanged),
        rows(cards(bind), 'match', '0', isFirst ? enough : unchanged),
      ];
      if (changed.length > 0) {
        // Among the first rows of a list those that have changed stand at their places already.
        parts.push(rows(direct, isFirst ? 'whole' : 'match', isWholeMatch(search, bind)));
      }
      return `SELECT id FROM (${parts.join(' UNION ALL ')}) GROUP BY id
              ORDER BY max(is_whole) DESC, place, id ${page(listing, bind)}`;
    });

  if (!isInOrder) {
    const first = await pageOf(
      (bind) =>
        `SELECT s.${card} AS kod FROM ${table} s ORDER BY ${order} LIMIT ${bind(FIRST + end)}`,
      true,
    );
    if (first.length === pageSize) return first;
  }
  const found = await pageOf((bind) => matches('match', bind));
  if (found.length === pageSize) return found;
  const [sql, args] = compose((bind) => `SELECT count(*) AS n FROM (${matches('match', bind)})`);
  const tried = (await db.row<{ n: number }>(sql, args))?.n ?? 0;
  return tried < most ? found : undefined;
}
