import type {
  BindingSpec,
  Database as Connection,
  PreparedStatement,
  Sqlite3Static,
} from '@sqlite.org/sqlite-wasm';
import { createCopyFile } from './copyFile';
import { createRowBinder } from './rowBinder';
import type { Result, Row, SqlValue, Statement, Steps } from './types';

const KEPT_STATEMENTS = 300;
/** Pages in memory while a file is copied. */
const COPYING = 200;
/** Free pages, of 4 KB as a rule. */
const WORTH_IT = 1000;

/** Work that needs the database beside it: see `Runner.job`. */
export type Job = (engine: Engine, input: never) => unknown;
export type Jobs = Readonly<Record<string, Job>>;

/** The one connection, used by the worker and, in memory, by the tests. Everything answers at once. */
export class Engine {
  private readonly statements = new Map<string, PreparedStatement>();
  private readonly runWith: ReturnType<typeof createRowBinder>;
  private copyFile: ReturnType<typeof createCopyFile> | undefined;

  constructor(
    private readonly sqlite3: Sqlite3Static,
    private readonly connection: Connection,
  ) {
    this.runWith = createRowBinder(sqlite3);
    // Before the first read: without it every read takes and gives back the file locks.
    connection.exec(
      'PRAGMA locking_mode=exclusive; PRAGMA foreign_keys=off; PRAGMA cache_size=-32000',
    );
  }

  run(sql: string, args: readonly SqlValue[] = []): Result {
    const statement = this.prepare(sql);
    const rows: Row[] = [];
    try {
      if (args.length > 0) statement.bind(args as BindingSpec);
      while (statement.step()) rows.push(statement.get({}) as Row);
    } finally {
      statement.reset(true);
    }
    const { capi } = this.sqlite3;
    if (capi.sqlite3_stmt_readonly(statement)) return { rows, changes: 0, lastId: 0 };
    return {
      rows,
      changes: capi.sqlite3_changes(this.connection),
      lastId: Number(capi.sqlite3_last_insert_rowid(this.connection)),
    };
  }

  rows<T = Row>(sql: string, args?: readonly SqlValue[]): T[] {
    return this.run(sql, args).rows as T[];
  }

  /**
   * `INSERT OR REPLACE INTO <target>` for each row, with its values at `positions` as arguments. Until
   * the first conflict it runs a plain INSERT, which is much faster. `mayReplace` is asked at every conflict:
   * if not, the row is left out.
   */
  insertEach(
    target: string,
    rows: readonly (readonly unknown[])[],
    positions: readonly number[],
    mayReplace?: (row: readonly unknown[]) => boolean,
  ): void {
    let statement = this.prepare(`INSERT INTO ${target}`);
    for (const row of rows) {
      let code = this.runWith(statement, row, positions);
      if ((code & 0xff) === this.sqlite3.capi.SQLITE_CONSTRAINT) {
        if (mayReplace?.(row) === false) continue;
        const replacing = this.prepare(`INSERT OR REPLACE INTO ${target}`);
        code = this.runWith(replacing, row, positions);
        if (!mayReplace) statement = replacing;
      }
      if (code !== 0) this.connection.checkRc(code);
    }
  }

  /** `atomic` for a job in steps. */
  *atomicSteps<T>(work: Steps<T>): Steps<T> {
    if (!this.isAutocommit()) return yield* work;
    this.begin();
    try {
      let step = work.next();
      for (; !step.done; step = work.next()) {
        yield;
        // SQLite rolls back by itself when a read meets an I/O error.
        if (this.isAutocommit()) throw new Error('The transaction was rolled back');
      }
      this.commit();
      return step.value;
    } catch (error) {
      this.rollback();
      throw error;
    }
  }

  /** Runs `work` in a transaction, or inside the one that is already open. */
  atomic<T>(work: () => T): T {
    if (!this.isAutocommit()) return work();
    this.begin();
    try {
      const result = work();
      this.commit();
      return result;
    } catch (error) {
      this.rollback();
      throw error;
    }
  }

  batch(statements: readonly Statement[]): Result[] {
    return this.atomic(() => statements.map(({ sql, args }) => this.run(sql, args)));
  }

  begin(): void {
    this.connection.exec('BEGIN IMMEDIATE');
  }

  commit(): void {
    this.connection.exec('COMMIT');
  }

  rollback(): void {
    // A failed commit may have ended the transaction by itself.
    if (!this.isAutocommit()) this.connection.exec('ROLLBACK');
  }

  /** Forgets prepared statements: they would keep a file in use that is to be detached. */
  forget(): void {
    for (const statement of this.statements.values()) statement.finalize();
    this.statements.clear();
  }

  attach(name: string, file: string): void {
    this.run(`ATTACH ? AS ${name}`, [file]);
  }

  /** An attached database as a file, rebuilt: its own still holds what was deleted. */
  copyOf(name: string): Blob {
    this.copyFile ??= createCopyFile(this.sqlite3);
    const [cache] = this.rows<{ cache_size: number }>(`PRAGMA ${name}.cache_size`);
    // Each page is read and written once: what both files would keep, SQLite's memory would keep for good.
    this.run(`PRAGMA ${name}.cache_size=${COPYING}`);
    try {
      this.run(`VACUUM ${name} INTO ?`, [this.copyFile.uri]);
    } finally {
      this.run(`PRAGMA ${name}.cache_size=${cache?.cache_size}`);
    }
    return this.copyFile.take();
  }

  /** Gives back the room of a file that is mostly free. */
  compact(name: string): void {
    const count = (field: string) => Number(this.rows(`PRAGMA ${name}.${field}`)[0]?.[field]);
    const isMostlyFree = count('freelist_count') > count('page_count') / 2;
    if (isMostlyFree && count('freelist_count') > WORTH_IT) this.run(`VACUUM ${name}`);
  }

  /** Attaches the bytes of a file as a database in memory. False: they are no sound database. */
  attachCopy(name: string, bytes: Uint8Array): boolean {
    if (!this.isSound(bytes)) return false;
    this.attach(name, ':memory:');
    this.load(this.connection, name, bytes);
    return true;
  }

  detach(name: string): void {
    this.forget();
    this.connection.exec(`DETACH ${name}`);
  }

  close(): void {
    this.forget();
    this.connection.close();
  }

  /** On a connection of its own: once attached, a damaged file fails every statement, DETACH too. */
  private isSound(bytes: Uint8Array): boolean {
    const { capi, oo1, SQLite3Error } = this.sqlite3;
    if (bytes.length === 0) return false;
    const trial = new oo1.DB(':memory:');
    try {
      this.load(trial, 'main', bytes);
      // SQLite fills a last page that was cut off with zeros, and may find no fault in that.
      const isWhole = bytes.length % Number(trial.selectValue('PRAGMA page_size')) === 0;
      return isWhole && trial.selectValue('PRAGMA integrity_check(1)') === 'ok';
    } catch (error) {
      if (error instanceof SQLite3Error && error.resultCode !== capi.SQLITE_NOMEM) return false;
      throw error;
    } finally {
      trial.close();
    }
  }

  private load(connection: Connection, name: string, bytes: Uint8Array): void {
    const { capi, wasm } = this.sqlite3;
    const { length } = bytes;
    const flags = capi.SQLITE_DESERIALIZE_FREEONCLOSE | capi.SQLITE_DESERIALIZE_RESIZEABLE;
    const copy = wasm.allocFromTypedArray(bytes);
    connection.checkRc(capi.sqlite3_deserialize(connection, name, copy, length, length, flags));
  }

  private isAutocommit(): boolean {
    return this.sqlite3.capi.sqlite3_get_autocommit(this.connection) !== 0;
  }

  private prepare(sql: string): PreparedStatement {
    let statement = this.statements.get(sql);
    if (statement) {
      this.statements.delete(sql);
    } else {
      statement = this.connection.prepare(sql);
      if (this.statements.size >= KEPT_STATEMENTS) {
        const [oldest] = this.statements;
        if (oldest) {
          oldest[1].finalize();
          this.statements.delete(oldest[0]);
        }
      }
    }
    this.statements.set(sql, statement);
    return statement;
  }
}
