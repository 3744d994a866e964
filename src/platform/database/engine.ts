import type {
  BindingSpec,
  Database as Connection,
  PreparedStatement,
  Sqlite3Static,
} from '@sqlite.org/sqlite-wasm';
import type { Result, Row, SqlValue, Statement } from './types';

const KEPT_STATEMENTS = 300;

/** Work that needs the database beside it: see `Database.job`. */
export type Job = (engine: Engine, input: never) => unknown;
export type Jobs = Readonly<Record<string, Job>>;

/** The one connection, used by the worker and, in memory, by the tests. Everything answers at once. */
export class Engine {
  private readonly statements = new Map<string, PreparedStatement>();

  constructor(
    private readonly sqlite3: Sqlite3Static,
    private readonly connection: Connection,
  ) {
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

  detach(name: string): void {
    this.forget();
    this.connection.exec(`DETACH ${name}`);
  }

  close(): void {
    this.forget();
    this.connection.close();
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
