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
