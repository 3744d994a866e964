export type SqlValue = string | number | null;
export type Row = Record<string, SqlValue>;

export interface Statement {
  sql: string;
  args?: readonly SqlValue[];
}

export interface Result {
  rows: Row[];
  /** Rows that the statement inserted, changed or deleted. */
  changes: number;
  /** Key of the row inserted last. */
  lastId: number;
}

export interface Runner {
  run(sql: string, args?: readonly SqlValue[]): Promise<Result>;
  /** The rows of a query; the caller names their type, as the query names their columns. */
  rows<T = Row>(sql: string, args?: readonly SqlValue[]): Promise<T[]>;
  row<T = Row>(sql: string, args?: readonly SqlValue[]): Promise<T | undefined>;
  /** Work that runs beside the database, off the screen's thread, under the name it is listed by. */
  job<T>(name: string, input: unknown): Promise<T>;
}

export interface Database extends Runner {
  /** All statements in one transaction: every one of them counts, or none. */
  batch(statements: readonly Statement[]): Promise<Result[]>;
  /** `batch` for what nobody reads before it has ended: other reads needn't wait for it. */
  writeAside(statements: readonly Statement[]): Promise<Result[]>;
  /**
   * One transaction whose later statements depend on what earlier ones found. Everybody else
   * waits until `work` has ended, so it must use the runner it is given and wait for nothing
   * but the database.
   */
  transaction<T>(work: (tx: Runner) => Promise<T>): Promise<T>;
  /** Makes a further file part of the connection, its tables reached as `name.table`. */
  attach(name: string, file: string): Promise<void>;
  detach(name: string): Promise<void>;
  close(): Promise<void>;
}

export class DatabaseError extends Error {
  override name = 'DatabaseError';
  constructor(
    message: string,
    readonly code: number,
  ) {
    super(message);
  }
}

export const SQLITE_FULL = 13;

/** Whether something was not stored because there is no room for it, in the database or beside it. */
export const isDeviceFull = (error: unknown): boolean =>
  (error instanceof DatabaseError && error.code === SQLITE_FULL) ||
  (error instanceof DOMException && error.name === 'QuotaExceededError');
