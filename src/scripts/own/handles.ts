/*
 * Runs SQL for scripts as single statements, batches or transactions with callbacks, and reshapes
 * results into `rows`, `rowsAffected` and `insertId`. In a transaction, `executeSql` only queues
 * its arguments; a loop then runs them one at a time and calls their callbacks, which may queue
 * more through the same `tx`.
 */
import type { Result, SqlValue } from '../../platform/database';
import { db } from '../../store/databases';
import { rowSet } from './rowSet';

const resultOf = ({ rows, changes, lastId }: Result) => ({
  rows: rowSet(rows),
  rowsAffected: changes,
  insertId: lastId,
});

interface Transaction {
  executeSql(
    sql: string,
    args?: readonly SqlValue[] | null,
    succeeded?: (tx: Transaction, result: ReturnType<typeof resultOf>) => void,
    failed?: (tx: Transaction, error: unknown) => unknown,
  ): void;
}

/** All statements count, or none, unless the callback of a failed one answers with false. */
async function transaction(
  work: (tx: Transaction) => void,
  failed?: ((error: unknown) => void) | null,
  succeeded?: (() => void) | null,
): Promise<void> {
  try {
    await db.transaction(async (runner) => {
      const waiting: Parameters<Transaction['executeSql']>[] = [];
      const tx: Transaction = { executeSql: (...statement) => void waiting.push(statement) };
      work(tx);
      // The queue is read again after each statement, so what a callback adds still runs inside
      // this transaction, behind the statements already waiting.
      for (let next = waiting.shift(); next; next = waiting.shift()) {
        const [sql, args, onResult, onError] = next;
        const result = await runner.run(sql, args ?? []).catch((error: unknown) => {
          // Only an exact `false` swallows the error; a missing callback or one that returns
          // nothing rethrows it. After `false`, `result` is undefined, so the success callback is
          // skipped and the loop goes on.
          if (onError?.(tx, error) !== false) throw error;
        });
        if (result) onResult?.(tx, resultOf(result));
      }
    });
  } catch (error) {
    // With a `failed` callback the promise resolves unless that callback throws; without one it
    // rejects.
    if (!failed) throw error;
    return failed(error);
  }
  // This stands outside the `try`, so an error thrown by `succeeded` does not reach `failed`.
  succeeded?.();
}

/** The database as scripts know it. One connection reaches the master data and the documents. */
export const dbShell = {
  executeSql: async (sql: string, args?: readonly SqlValue[] | null) =>
    resultOf(await db.run(sql, args ?? [])),
  async sqlBatch(statements: readonly (string | [string, SqlValue[]?])[]): Promise<void> {
    await db.batch(
      statements.map((statement) => {
        // `flat` removes one level: 'X' becomes ['X'], and ['X', [1]] stays as it is, with its
        // arguments still an array.
        const [sql, args = []] = [statement].flat() as [string, SqlValue[]?];
        return { sql, args };
      }),
    );
  },
  transaction,
};
