import type { Database, Statement } from '../platform/database';
import { KeyValueStorage } from '../platform/keyValue';

const storage = new KeyValueStorage();

export const loadStorage = (database: Database): Promise<void> => storage.load(database);

/** Resolves when all writes so far are on the device: with the error of the last one, if that failed. */
export const flushStorage = (): Promise<unknown> => storage.flush();

const encode = (value: string | number | boolean) => encodeURIComponent(String(value));

/** The text stored under a key; one that is not there reads as the empty text. */
export function getlocalstorage(key: string): string {
  const value = decodeURIComponent(storage.get(key) ?? '');
  return value === 'null' ? '' : value;
}

export function setlocalstorage(key: string, value: string | number | boolean): void {
  storage.set(key, encode(value));
}

export function removelocalstorage(key: string): void {
  storage.remove(key);
}

export const storageKeys = (prefix: string): string[] =>
  storage.keys().filter((key) => key.startsWith(prefix));

export type StorageValues = Readonly<Record<string, string | number | boolean | undefined>>;

/**
 * Changes values in the same transaction as rows: `commit` runs the statements it is given, and
 * readers see the new values only after it has succeeded. Undefined removes a key.
 */
export async function storeTogether<T>(
  values: StorageValues,
  commit: (statements: Statement[]) => Promise<T>,
): Promise<T> {
  const encoded = Object.fromEntries(
    Object.entries(values).map(([key, value]) => [
      key,
      value === undefined ? undefined : encode(value),
    ]),
  );
  const result = await commit(storage.statements(encoded));
  storage.adopt(encoded);
  return result;
}

/** Takes over values that the database worker has written. */
export const adoptStored = (values: Readonly<Record<string, string>>): void =>
  storage.adopt(
    Object.fromEntries(Object.entries(values).map(([key, value]) => [key, encode(value)])),
  );

/** Forgets every key, once `main.storage` has been emptied. */
export const clearStorage = (): void => storage.clear();
