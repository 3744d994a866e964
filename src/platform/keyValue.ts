import type { Database, Statement } from './database';

const CREATE =
  'CREATE TABLE IF NOT EXISTS storage (key TEXT PRIMARY KEY, value TEXT NOT NULL) WITHOUT ROWID';

/** Key-value storage: read from memory at once, written through to the database in order. */
export class KeyValueStorage {
  private readonly values = new Map<string, string>();
  private database: Database | undefined;
  private written: Promise<unknown> = Promise.resolve();

  async load(database: Database): Promise<void> {
    await database.run(CREATE);
    this.database = database;
    this.values.clear();
    for (const { key, value } of await database.rows<{ key: string; value: string }>(
      'SELECT key, value FROM storage',
    )) {
      this.values.set(key, value);
    }
  }

  get(key: string): string | undefined {
    return this.values.get(key);
  }

  keys(): string[] {
    return [...this.values.keys()];
  }

  set(key: string, value: string): void {
    this.change({ [key]: value });
  }

  remove(key: string): void {
    this.change({ [key]: undefined });
  }

  /** What writes the given values, to be part of a larger transaction. `adopt` them once it holds. */
  statements(values: Readonly<Record<string, string | undefined>>): Statement[] {
    return Object.entries(values).map(([key, value]) =>
      value === undefined
        ? { sql: 'DELETE FROM storage WHERE key = ?', args: [key] }
        : { sql: 'INSERT OR REPLACE INTO storage (key, value) VALUES (?, ?)', args: [key, value] },
    );
  }

  adopt(values: Readonly<Record<string, string | undefined>>): void {
    for (const [key, value] of Object.entries(values)) {
      if (value === undefined) this.values.delete(key);
      else this.values.set(key, value);
    }
  }

  /** Forgets everything, once the table has been emptied. */
  clear(): void {
    this.values.clear();
  }

  /** Ends when everything written so far is on the device, with the error of the last write if that failed. */
  flush(): Promise<unknown> {
    return this.written;
  }

  private change(values: Readonly<Record<string, string | undefined>>): void {
    this.adopt(values);
    const write = this.database
      ?.writeAside(this.statements(values))
      .then(() => undefined)
      .catch((error: unknown) => {
        console.error('Storage was not written', error);
        return error;
      });
    this.written = Promise.all([this.written, write]).then(([, error]) => error);
  }
}
