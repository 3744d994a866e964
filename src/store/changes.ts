import { type StorageValues, storeTogether } from '../base/storage';
import type { Result, Runner, Statement } from '../platform/database';
import { db } from './databases';

/** Rows and stored values that change in one transaction. */
export interface Changes {
  statements?: readonly Statement[];
  values?: StorageValues;
}

/** Where two set the same value, the later one counts. */
export const joined = (changes: readonly (Changes | undefined)[]): Required<Changes> => ({
  statements: changes.flatMap((change) => change?.statements ?? []),
  values: Object.assign({}, ...changes.map((change) => change?.values)),
});

/** All of them count, or none. Answers with the results of the statements, in their order. */
export const storeChanges = ({ statements = [], values = {} }: Changes): Promise<Result[]> =>
  storeTogether(values, (more) => db.batch([...statements, ...more]));

export async function runAll(tx: Runner, statements: readonly Statement[]): Promise<void> {
  for (const { sql, args } of statements) await tx.run(sql, args);
}

/** The same together with work whose statements depend on what it finds. */
export const storeWith = (
  { statements = [], values = {} }: Changes,
  work: (tx: Runner) => Promise<unknown>,
): Promise<void> =>
  storeTogether(values, (more) =>
    db.transaction(async (tx) => {
      await work(tx);
      await runAll(tx, [...statements, ...more]);
    }),
  );
