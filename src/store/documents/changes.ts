import type { StorageValues } from '../../base/storage';
import type { Statement } from '../../platform/database';

/** Rows and stored values that change in one transaction with a document. */
export interface Changes {
  statements?: readonly Statement[];
  values?: StorageValues;
}

/** Where two set the same value, the later one counts. */
export const joined = (changes: readonly (Changes | undefined)[]): Required<Changes> => ({
  statements: changes.flatMap((change) => change?.statements ?? []),
  values: Object.assign({}, ...changes.map((change) => change?.values)),
});
