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

/** Letters that UPPER and LOWER leave as they are. */
const TURKISH = ['çÇ', 'ğĞ', 'öÖ', 'şŞ', 'üÜ'] as const;

/** A scanned text as it came, and in either case. A scanner that types has an ı for an i on a Turkish keyboard. */
function spellings(scanned: string): string[] {
  const inCase = (from: 0 | 1, to: 0 | 1) =>
    TURKISH.reduce(
      (sql, letter) => `REPLACE(${sql}, '${letter[from]}', '${letter[to]}')`,
      `REPLACE(${scanned}, 'ı', 'i')`,
    );
  return [scanned, `UPPER(${inCase(0, 1)})`, `LOWER(${inCase(1, 0)})`];
}

/** Whether a barcode is the scanned one, whose letters may come in the other case. */
export const isScanned = (column: string, scanned: string): string =>
  `${column} IN (${spellings(scanned).join(', ')})`;

/** Whether a barcode begins with the scanned text: a condition for each spelling, to be tried in turn. */
export const beginsScanned = (column: string, scanned: string): string[] =>
  spellings(scanned).map(
    (start) => `${column} >= ${start} AND ${column} < ${start} || char(0x10FFFF)`,
  );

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
