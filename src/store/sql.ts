import type { SqlValue } from '../platform/database';

/** Binds a value and returns its placeholder. */
export type Bind = (value: SqlValue | undefined) => string;

/** A statement put together from parts, each of which binds its own values. */
export function compose(write: (bind: Bind) => string): [sql: string, args: SqlValue[]] {
  const args: SqlValue[] = [];
  const sql = write((value) => `?${args.push(value ?? null)}`);
  return [sql, args];
}

/** A list for IN: one argument for each element. */
export function bindAll(bind: Bind, values: readonly SqlValue[]): string {
  return `(${values.map(bind).join(', ')})`;
}

/** Whether a barcode is the scanned one, whose letters may come in the other case. */
export const isScanned = (column: string, scanned: string): string =>
  `${column} IN (${scanned}, UPPER(${scanned}), LOWER(${scanned}))`;

/** Conditions that must all hold. They are fixed texts with placeholders; empty ones don't count. */
export function _setup_where_clause(conditions: readonly string[]): string {
  return conditions.filter((condition) => condition.trim() !== '').join(' AND ') || ' 1 = 1 ';
}

/**
 * Sort keys of the Turkish-only letters for `alphabetical`: each sorts right after its base letter.
 * Order matters, because small letters are capitalised first.
 */
const LETTERS: Readonly<Record<string, string>> = {
  i: 'İ',
  ı: 'I',
  İ: 'I~',
  ç: 'Ç',
  Ç: 'C~',
  ğ: 'Ğ',
  Ğ: 'G~',
  ö: 'Ö',
  Ö: 'O~',
  ş: 'Ş',
  Ş: 'S~',
  ü: 'Ü',
  Ü: 'U~',
};

/** An SQL sort key for Turkish alphabetical order. By code point Ç, İ, Ö, Ş and Ü would follow Z. */
export function alphabetical(text: string): string {
  const written = Object.entries(LETTERS).reduce(
    (sql, [letter, place]) => `REPLACE(${sql}, '${letter}', '${place}')`,
    text,
  );
  return `UPPER(${written})`;
}

/** So many rows, behind so many others. */
export interface Slice {
  limit: number;
  offset: number;
}

export const sliced = (bind: Bind, { limit, offset }: Slice): string =>
  `LIMIT ${bind(limit)} OFFSET ${bind(offset)}`;
