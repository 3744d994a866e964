/** Columns of a table, name to declared SQL type, in the order they are created. */
export type Columns = Readonly<Record<string, string>>;

type ValueOf<Type extends string> = Type extends `${'INT' | 'DECIMAL'}${string}`
  ? number | null
  : string | null;

/** What a row read from a table of these columns holds. */
export type RowOf<C extends Columns> = { -readonly [K in keyof C]: ValueOf<C[K]> };

export interface Index {
  readonly name: string;
  readonly table: string;
  readonly columns: readonly string[];
  readonly unique: boolean;
}

/** In a table that a download has replaced, this and a number follow the name of each index. */
export const INDEX_COPY = '$';

export const lookup = (name: string, table: string, ...columns: string[]): Index => ({
  name,
  table,
  columns,
  unique: false,
});

/** Only for rows that a download can bring back: of duplicates, migration keeps the newest. */
export const unique = (name: string, table: string, ...columns: string[]): Index => ({
  name,
  table,
  columns,
  unique: true,
});

/** For files of an older version, or for those that have a table which is no longer declared. */
type Upgrade = ({ below: number } | { where: string }) & { sql: (schema: string) => string };

export interface Declaration {
  readonly user_version: number;
  readonly tables: Readonly<Record<string, Columns>>;
  readonly indexes: readonly Index[];
  /** What follows the name of each. They are made anew whenever the declaration has changed. */
  readonly triggers?: Readonly<Record<string, string>>;
  /** Run once on an older file, after it has got all tables and columns. */
  readonly upgrades?: readonly Upgrade[];
}

/** Changes with the declaration, also where somebody has forgotten its version. */
export function markOf(declaration: Declaration): string {
  let mark = 0;
  for (const sign of JSON.stringify(declaration)) {
    mark = (Math.imul(mark, 31) + sign.charCodeAt(0)) | 0;
  }
  return String(mark);
}

type Below<End extends number, Counted extends 0[] = []> = Counted['length'] extends End
  ? never
  : Counted['length'] | Below<End, [...Counted, 0]>;
type Between<From extends number, To extends number> = Exclude<Below<To>, Below<From>> | To;

/** Columns that differ by their number alone: prefix1, prefix2 and so on. */
export function numbered<
  Prefix extends string,
  From extends number,
  To extends number,
  Type extends string,
>(
  prefix: Prefix,
  from: From,
  to: To,
  type: Type,
): Readonly<Record<`${Prefix}${Between<From, To>}`, Type>> {
  const columns: Record<string, Type> = {};
  for (let n: number = from; n <= to; n++) columns[`${prefix}${n}`] = type;
  return columns as Readonly<Record<`${Prefix}${Between<From, To>}`, Type>>;
}
