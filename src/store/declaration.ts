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

export interface Declaration {
  readonly user_version: number;
  readonly tables: Readonly<Record<string, Columns>>;
  readonly indexes: readonly Index[];
}

/** Columns that differ by their number alone: prefix1, prefix2 and so on. */
export function numbered<Prefix extends string, Type extends string>(
  prefix: Prefix,
  from: number,
  to: number,
  type: Type,
): Readonly<Record<`${Prefix}${number}`, Type>> {
  const columns: Record<string, Type> = {};
  for (let n = from; n <= to; n++) columns[`${prefix}${n}`] = type;
  return columns as Readonly<Record<`${Prefix}${number}`, Type>>;
}
