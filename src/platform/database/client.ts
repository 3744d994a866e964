/*
 * Turns method calls into requests for `send` and holds back other callers while a transaction is
 * open or waiting. The runner methods are built over `gated` for general use, and over plain
 * `send` for the work inside a transaction. Both paths depend on `openTransactions` and `idle`,
 * which all calls on one client share.
 */
import type { Request, Send } from './protocol';
import type { Database, Result, Row, Runner, SqlValue } from './types';

/** The database as the application sees it, over whatever carries its requests to the connection. */
export function createClient(send: Send): Database {
  let openTransactions = 0;
  let idle: Promise<void> = Promise.resolve();

  // While nobody holds a transaction a request leaves at once: one that had to wait for a promise
  // first could slip in behind somebody's BEGIN.
  const gated = (request: Request): Promise<unknown> =>
    openTransactions === 0 ? send(request) : idle.then(() => gated(request));

  const runner = (through: Send): Runner => {
    const run = (sql: string, args: readonly SqlValue[] = []) =>
      through({ do: 'run', sql, args }) as Promise<Result>;
    return {
      run,
      rows: async <T = Row>(sql: string, args?: readonly SqlValue[]) =>
        (await run(sql, args)).rows as T[],
      row: async <T = Row>(sql: string, args?: readonly SqlValue[]) =>
        (await run(sql, args)).rows[0] as T | undefined,
      job: (name, ...[input]) => through({ do: 'job', name, input }) as Promise<never>,
    };
  };

  return {
    ...runner(gated),
    batch: (statements) => gated({ do: 'batch', statements }) as Promise<Result[]>,
    writeAside: (statements) =>
      gated({ do: 'batch', statements, isAside: true }) as Promise<Result[]>,
    async transaction<T>(work: (tx: Runner) => Promise<T>): Promise<T> {
      openTransactions += 1;
      // Transactions form a chain: each waits for the promise it found and leaves its own. Of two
      // asked for at once, the second sends BEGIN after the first has called `end`.
      const earlier = idle;
      let end = () => {};
      idle = new Promise((resolve) => {
        end = resolve;
      });
      await earlier;
      try {
        await send({ do: 'begin' });
        try {
          // Through `gated` these requests would wait for `idle`, which resolves only after this
          // work has ended.
          const result = await work(runner(send));
          await send({ do: 'commit' });
          return result;
        } catch (error) {
          await send({ do: 'rollback' });
          throw error;
        }
      } finally {
        // Reached when BEGIN fails too; otherwise whoever waits for `idle` would hang.
        openTransactions -= 1;
        end();
      }
    },
    attach: async (name, file) => void (await gated({ do: 'attach', name, file })),
    detach: async (name) => void (await gated({ do: 'detach', name })),
    close: async () => void (await gated({ do: 'close' })),
  };
}
