import type { SqlValue } from '../../platform/database';
import { db } from '../databases';
import type { MasterTable } from '../schema/masterSchema';
import { type Bind, compose, _setup_where_clause as every } from '../sql';
import type { Patterns, Search } from './searchIndex';

/** Up to this many matches are read and sorted. With more, scanning in sort order is faster. */
const FEW = 2000;
/** Rows at the start of the order that are tried before all matches are collected. */
const NEAR = 1000;

/** A query's `value` column as a JSON list; undefined when there are too many rows. */
export async function listFew(sql: string, args: readonly SqlValue[]): Promise<string | undefined> {
  const found = await db.row<{ count: number; list: string }>(
    `SELECT count(*) AS count, json_group_array(value) AS list FROM (${sql} LIMIT ${FEW + 1})`,
    args,
  );
  return found && found.count <= FEW ? found.list : undefined;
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

interface Query {
  from?: string;
  where?: string[];
  order?: string;
}
type Range = readonly [skip: number, limit: number];

async function select(listing: Listing, [skip, limit]: Range, write: (bind: Bind) => Query) {
  const [sql, args] = compose((bind) => {
    const { from, where = [], order = `${listing.order}, s.rowid` } = write(bind);
    return `SELECT s.rowid AS id FROM ${from ?? `${listing.table} s`}
            WHERE ${every([...where, ...listing.conditions(bind)])}
            ORDER BY ${order} LIMIT ${bind(limit)} OFFSET ${bind(skip)}`;
  });
  return (await db.rows<{ id: number }>(sql, args)).map(({ id }) => id);
}

const listed = (list: string, bind: Bind) => `(SELECT value FROM json_each(${bind(list)}))`;

async function readPage(listing: Listing, search: Search | undefined): Promise<number[]> {
  const { table, order, pageSize } = listing;
  const offset = listing.pageIndex * pageSize;
  if (!search) return select(listing, [offset, pageSize], () => ({}));

  const { sql, candidates, start } = search;
  const few = (as: keyof Patterns) =>
    candidates && listFew(...compose((bind) => candidates(as, bind)));
  const found = await few('match');
  const whole = found ? undefined : await few('whole');
  if (!candidates || !whole) {
    return select(listing, [offset, pageSize], (bind) => ({
      where: [found ? `s.rowid IN ${listed(found, bind)}` : '', sql('match', bind)],
      order: `${sql('whole', bind)} DESC, ${order}, s.rowid`,
    }));
  }

  const best = await select(listing, [0, FEW], (bind) => ({
    where: [`s.rowid IN ${listed(whole, bind)}`, sql('whole', bind)],
  }));
  const page = best.slice(offset, offset + pageSize);
  if (page.length === pageSize) return page;

  const rest: Range = [Math.max(0, offset - best.length), pageSize - page.length];
  const fromStart = (bind: Bind) => (start?.by === order ? `${order} >= ${bind(start.key)}` : '');
  const isOther = (bind: Bind) => [
    sql('match', bind),
    `s.rowid NOT IN ${listed(JSON.stringify(best), bind)}`,
  ];
  const near = await select(listing, rest, (bind) => ({
    from: `(SELECT s.rowid AS near_id, ${order} AS place FROM ${table} s WHERE ${every([fromStart(bind)])}
            ORDER BY place, near_id LIMIT ${bind(NEAR + offset)})
           CROSS JOIN ${table} s ON s.rowid = near_id`,
    where: isOther(bind),
    order: 'place, near_id',
  }));
  if (near.length === rest[1]) return [...page, ...near];

  // The plus keeps SQLite on the index of the order, where it skips other rows without reading them.
  const far = await select(listing, rest, (bind) => ({
    where: [fromStart(bind), `+s.rowid IN (${candidates('match', bind)})`, ...isOther(bind)],
  }));
  return [...page, ...far];
}
