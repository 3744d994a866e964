import type { Statement } from '../platform/database';
import type { MasterTable } from './schema/masterSchema';

/*
 * A reply of the server may be older than an upload that it has accepted since; stored, it would undo what
 * the user did. So each acceptance counts up the tables that it changes at the server, and a reply is only
 * stored under the count at which it was asked for.
 */

export interface Accepted {
  table: string;
  count: number;
}

const keyOf = (table: string): string => `kabul_${table.replace(/_Guid$/, '').toLowerCase()}`;

/** Part of the transaction that notes what the server has accepted. */
export const countAccepted = (tables: readonly MasterTable[]): Statement[] =>
  tables.map((table) => ({
    sql: `INSERT INTO doc (_id, _value) VALUES (?, 1)
          ON CONFLICT (_id) DO UPDATE SET _value = _value + 1`,
    args: [keyOf(table)],
  }));

/** Finds the count of a table. */
export const acceptedCount = (table: string) => ({
  sql: 'SELECT IFNULL(MAX(CAST(_value AS INTEGER)), 0) AS count FROM doc WHERE _id = ?',
  args: [keyOf(table)],
});
