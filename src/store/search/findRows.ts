import { db } from '../databases';
import type { MasterTable } from '../schema/masterSchema';
import { type Bind, compose, _setup_where_clause as every } from '../sql';
import { placesOf, type Search } from './searchIndex';

/** So many rows are tried in their order, and then so many matches, before the whole table is gone through. */
const FIRST = 1000;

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

async function readPage(listing: Listing, search: Search | undefined): Promise<number[]> {
  const { table, order, pageSize } = listing;
  const offset = listing.pageIndex * pageSize;
  if (!search) return select(listing, [offset, pageSize], () => ({}));

  const { sql, candidates, isNarrow, start } = search;
  if (!candidates) {
    return select(listing, [offset, pageSize], (bind) => ({
      where: [sql('match', bind)],
      order: `${sql('whole', bind)} DESC, ${order}, s.rowid`,
    }));
  }

  const best = await select(listing, [0, offset + pageSize], (bind) => ({
    from: `(SELECT DISTINCT value FROM (${candidates('whole', bind)})) f
           CROSS JOIN ${table} s ON s.rowid = f.value`,
    where: [sql('whole', bind)],
  }));
  const page = best.slice(offset);
  if (page.length === pageSize) return page;

  const rest: Range = [Math.max(0, offset - best.length), pageSize - page.length];
  const fromStart = (bind: Bind) => (start?.by === order ? `${order} >= ${bind(start.key)}` : '');
  const isOther = (bind: Bind) => [
    sql('match', bind),
    `s.rowid NOT IN (SELECT value FROM json_each(${bind(JSON.stringify(best))}))`,
  ];
  const near = await select(listing, rest, (bind) => ({
    from: `(SELECT s.rowid AS near_id, ${order} AS place FROM ${table} s WHERE ${every([fromStart(bind)])}
            ORDER BY place, near_id LIMIT ${bind(FIRST + offset)})
           CROSS JOIN ${table} s ON s.rowid = near_id`,
    where: isOther(bind),
    order: 'place, near_id',
  }));
  if (near.length === rest[1]) return [...page, ...near];

  const most = FIRST + offset;
  const places = await placesOf(table, order);
  const [sorted, args] = compose(
    (bind) => `WITH found AS MATERIALIZED (
                 SELECT DISTINCT value FROM (${candidates('match', bind)}) LIMIT ${bind(isNarrow ? -1 : most)})
               SELECT (SELECT count(*) FROM found) AS count, json_group_array(id) AS ids FROM (
                 ${places} WHERE id IN (SELECT value FROM found) ORDER BY place, id LIMIT ${bind(most)})`,
  );
  const first = await db.row<{ count: number; ids: string }>(sorted, args);
  const isAll = first !== undefined && first.count < most;
  if (isAll || isNarrow) {
    const found = await select(listing, rest, (bind) => ({
      from: `json_each(${bind(first?.ids)}) f CROSS JOIN ${table} s ON s.rowid = f.value`,
      where: isOther(bind),
      order: 'f.key',
    }));
    if (isAll || found.length === rest[1]) return [...page, ...found];
  }

  // The plus keeps SQLite on the index of the order, where it skips other rows without reading them.
  const far = await select(listing, rest, (bind) => ({
    where: [fromStart(bind), `+s.rowid IN (${candidates('match', bind)})`, ...isOther(bind)],
  }));
  return [...page, ...far];
}
