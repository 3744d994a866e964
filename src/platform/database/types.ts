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

/**
 * A job that pauses at each `yield`. Reads are answered meanwhile and see what it has written so far;
 * writes wait for its end.
 */
export type Steps<T = void> = Generator<void, T, void>;

/** The jobs of the database worker by their names, added where they are listed. */
// biome-ignore lint/suspicious/noEmptyInterface: filled by declaration merging
export interface DatabaseJobs {}

type JobName = keyof DatabaseJobs;
/** What a job is handed beside the database: one thing, or nothing. */
type Input<Job> = Job extends (engine: never, ...input: infer Given) => unknown ? Given : never;
type Ended<Result> = Result extends Steps<infer Last> ? Last : Result;
type Answer<Job> = Job extends (...args: never) => infer Result ? Awaited<Ended<Result>> : never;

export interface Runner {
  run(sql: string, args?: readonly SqlValue[]): Promise<Result>;
  /** The rows of a query; the caller names their type, as the query names their columns. */
  rows<T = Row>(sql: string, args?: readonly SqlValue[]): Promise<T[]>;
  row<T = Row>(sql: string, args?: readonly SqlValue[]): Promise<T | undefined>;
  /** Work that runs beside the database, off the screen's thread, under the name it is listed by. */
  job<Name extends JobName>(
    name: Name,
    ...input: Input<DatabaseJobs[Name]>
  ): Promise<Answer<DatabaseJobs[Name]>>;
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
