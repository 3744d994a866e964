import type { SqlValue } from '../platform/database';

/** A value on its way into a statement: what is written in its place. */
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

/** Conditions that must all hold. They are fixed texts with placeholders; empty ones don't count. */
export function _setup_where_clause(conditions: readonly string[]): string {
  return conditions.filter((condition) => condition.trim() !== '').join(' AND ') || ' 1 = 1 ';
}

/**
 * How each letter that only Turkish has is written for `alphabetical`: right after the one before it. In
 * this order, as a small letter becomes its capital first.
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

/** A text to order names by, as a Turkish list has them. By their codes Ç, İ, Ö, Ş and Ü follow Z. */
export function alphabetical(text: string): string {
  const written = Object.entries(LETTERS).reduce(
    (sql, [letter, place]) => `REPLACE(${sql}, '${letter}', '${place}')`,
    text,
  );
  return `UPPER(${written})`;
}
