import { isRecord, parsePayload, statusOf } from '../common/payload';
import type { Engine, Jobs, Statement } from '../platform/database';
import { type DataSet, dataSet, deletions, HAS_UNSENT_INVOICE, type Stage } from './dataSets';
import { unsent } from './deviceRows';
import { masterTables } from './masterSchema';
import { forgetSearchIndex, indexChangedRows } from './searchJobs';

/*
 * Stores what is downloaded. This runs beside the database, with everything it needs handed in: the
 * user record and the key-value storage live on the page's side.
 */

interface SetJob {
  veri_tipi: number;
  /** As the download names it; the empty text when the set fills no table. */
  table: string;
  /** The set is replaced, not merged. */
  stage?: Stage;
}

export interface PageJob extends SetJob {
  /** The reply as it came. */
  text: string;
  /** Begins the stage anew. */
  first: boolean;
  /** Some tables are in use as their twins. */
  twins: boolean;
  /** The device knows of invoices that the balances lack. */
  keepBalances: boolean;
}

export interface StoredPage {
  /** Of the reply. Without a 1 there was nothing to store. */
  status: number;
  count: number;
  serverTime: string;
  /** Why the page was not stored. */
  failure?: string;
  /** The user's own record: it is laid over the one that the page's side holds. */
  user?: Record<string, unknown>[];
}

export interface CompleteJob extends SetJob {
  /** What must hold together with the rows. */
  statements: readonly Statement[];
}

export const importJobs = {
  /** Reads a reply and stores its rows: all of them, or none. */
  storePage(engine: Engine, job: PageJob): StoredPage {
    const reply = readReply(job.text);
    const status = statusOf(reply);
    const rows = parsePayload(reply.data) ?? [];
    const page: StoredPage = {
      status: Array.isArray(rows) ? status : Number.NaN,
      count: 0,
      serverTime: String(reply.serverTime ?? ''),
    };
    if (page.status !== 1 || !Array.isArray(rows)) return page;
    page.count = rows.length;
    const template = Array.isArray(reply.template) ? reply.template.map(String) : undefined;
    try {
      const user = engine.atomic(() => storeRows(engine, job, rows, template));
      return user ? { ...page, user } : page;
    } catch (error) {
      if (job.stage) engine.run(`DROP TABLE IF EXISTS master.${job.stage}`);
      return { ...page, failure: error instanceof Error ? error.message : String(error) };
    }
  },

  /** After its last page: a collected set takes its place, and the back office's copies theirs. */
  completeSet(engine: Engine, { veri_tipi, table, stage, statements }: CompleteJob): void {
    engine.atomic(() => {
      const target = findTable(table);
      if (target && stage) replaceRows(engine, target.name, stage, dataSet(veri_tipi));
      else if (target && 'id' in target.columns) {
        const kept = unsent(target.name);
        if (kept) engine.run(`DELETE FROM ${target.name} WHERE id < 0 AND NOT (${kept})`);
      }
      for (const { sql, args } of statements) engine.run(sql, args);
    });
  },
} satisfies Jobs;

function readReply(text: string): Record<string, unknown> {
  const outer = parsePayload(text);
  if (!isRecord(outer)) return {};
  // Nothing to say is a success without rows.
  if (outer.d === '') return { status: 1, data: [] };
  const reply = parsePayload(outer.d);
  return isRecord(reply) ? reply : {};
}

interface Target {
  name: keyof typeof masterTables;
  columns: Readonly<Record<string, string>>;
}

// Data sets, tables and columns are named with a different use of capitals here and there.
const targets = new Map(
  (Object.keys(masterTables) as Target['name'][]).map((name): [string, Target] => [
    name.toLowerCase(),
    { name, columns: masterTables[name] },
  ]),
);
const findTable = (name: string): Target | undefined => targets.get(name.toLowerCase());

function storeRows(
  engine: Engine,
  job: PageJob,
  rows: readonly unknown[],
  template: readonly string[] | undefined,
): Record<string, unknown>[] | undefined {
  const set = dataSet(job.veri_tipi);
  if (set.importer === 'user') return storeUserRows(engine, rows.filter(isRecord));
  if (set.importer === 'deletions') deleteRows(engine, rows, job.twins);
  else if (set.importer === 'balances') updateBalances(engine, rows, job.keepBalances);
  else {
    const target = findTable(job.table);
    if (!target) throw new Error(`No table for data type ${job.veri_tipi}`);
    if (job.stage && job.first) openStage(engine, target.name, job.stage);
    if (rows.length === 0) return undefined;
    const read = readRows(rows, template);
    insertRows(engine, target, job.stage, set, read);
    if (!job.stage) {
      const code = read.members.indexOf('cari_kodu' in target.columns ? 'cari_kodu' : 'stok_kodu');
      indexChangedRows(
        engine,
        target.name,
        read.values.map((row) => plain(row[code])),
      );
    }
  }
  return undefined;
}

interface Rows {
  members: readonly string[];
  values: readonly (readonly unknown[])[];
}

function readRows(rows: readonly unknown[], template: readonly string[] | undefined): Rows {
  if (template) return { members: template, values: rows.filter(Array.isArray) };
  const records = rows.filter(isRecord);
  // A member without a value may be left out of its row.
  const members = new Set<string>();
  for (const record of records) for (const member in record) members.add(member);
  const list = [...members];
  return { members: list, values: records.map((record) => list.map((member) => record[member])) };
}

/** Where the server sends true and false, readers look for these texts. */
const storable = (value: unknown): unknown =>
  typeof value === 'boolean' ? String(value) : (value ?? null);

/**
 * Writes rows, each in place of one with the same key. The engine takes them as one JSON value and
 * unpacks it itself: binding every single value takes four times as long.
 */
function insertRows(
  engine: Engine,
  { name, columns }: Target,
  stage: Stage | undefined,
  set: DataSet,
  { members, values }: Rows,
): void {
  const known = new Map(Object.keys(columns).map((column) => [column.toLowerCase(), column]));
  const sources = new Map<string, string>();
  const taken: number[] = [];
  members.forEach((member, position) => {
    // Names come from outside: only those of this table's own columns get into the statement.
    const column = known.get(member.toLowerCase());
    if (!column || sources.has(column) || set.columns?.includes(column) === false) return;
    sources.set(column, `r.value ->> ${taken.length}`);
    taken.push(position);
  });
  if (sources.size === 0) throw new Error(`Rows without a column of ${name}`);

  const better = set.whole ? undefined : set.knownBetter;
  const key = better && sources.get(better.key);
  for (const [column, condition] of Object.entries((key && better?.columns) || {})) {
    const sent = sources.get(column);
    // What was not sent is not to be forgotten.
    const where = sent ? ` AND (${condition})` : '';
    sources.set(
      column,
      `coalesce((SELECT ${column} FROM ${name} WHERE ${better?.key} = ${key}${where}), ${sent ?? 'NULL'})`,
    );
  }
  for (const [column, value] of Object.entries(set.fixed ?? {})) {
    sources.set(column, typeof value === 'number' ? String(value) : `'${value}'`);
  }
  engine.run(
    `INSERT OR REPLACE INTO ${stage ?? name} (${[...sources.keys()].join(', ')})
     SELECT ${[...sources.values()].join(', ')} FROM jsonb_each(?) r`,
    [JSON.stringify(values.map((row) => taken.map((position) => storable(row[position]))))],
  );
}

/** An empty table like `table`, its indexes included: only then can the rows move back as they are. */
function openStage(engine: Engine, table: string, stage: Stage): void {
  engine.run(`DROP TABLE IF EXISTS master.${stage}`);
  const layout = engine.rows<{ type: string; sql: string }>(
    `SELECT type, sql FROM master.sqlite_schema
     WHERE tbl_name = ? COLLATE NOCASE AND type IN ('table', 'index') AND sql IS NOT NULL
     ORDER BY type DESC`,
    [table],
  );
  layout.forEach(({ type, sql }, n) => {
    const columns = sql.slice(sql.indexOf('('));
    const unique = /^CREATE UNIQUE/i.test(sql) ? 'UNIQUE' : '';
    engine.run(
      type === 'table'
        ? `CREATE TABLE master.${stage} ${columns}`
        : `CREATE ${unique} INDEX master.${stage}_${n} ON ${stage} ${columns}`,
    );
  });
}

function replaceRows(engine: Engine, table: Target['name'], stage: Stage, set: DataSet): void {
  const { key, columns = {} } = set.knownBetter ?? {};
  for (const [column, condition] of Object.entries(columns)) {
    engine.run(
      `UPDATE ${stage} SET ${column} = old.${column}
       FROM (SELECT ${key}, ${column} FROM ${table} WHERE ${condition}) old
       WHERE old.${key} = ${stage}.${key}`,
    );
  }
  const kept = [set.keep, unsent(table)].filter((condition) => condition !== undefined);
  if (kept.length > 0) {
    const condition = kept.map((it) => `(${it})`).join(' OR ');
    engine.run(`INSERT OR IGNORE INTO ${stage} SELECT * FROM ${table} WHERE ${condition}`);
  }
  engine.run(`DELETE FROM ${table}`);
  engine.run(`INSERT INTO ${table} SELECT * FROM ${stage}`);
  engine.run(`DROP TABLE master.${stage}`);
  for (const { sql } of forgetSearchIndex(table)) engine.run(sql);
}

/** The company's pictures get a table of their own; the rest goes to the page's side. */
function storeUserRows(engine: Engine, users: readonly Record<string, unknown>[]) {
  return users.map(({ sirket_kase, sirket_logo, ...user }) => {
    engine.run('DELETE FROM SIRKET_FILES');
    engine.run('INSERT INTO SIRKET_FILES (sirket_kase, sirket_logo) VALUES (?, ?)', [
      String(sirket_kase ?? ''),
      String(sirket_logo ?? ''),
    ]);
    return user;
  });
}

function updateBalances(engine: Engine, rows: readonly unknown[], keepBalances: boolean): void {
  const balance = keepBalances
    ? `CASE WHEN ${HAS_UNSENT_INVOICE} THEN bakiye ELSE coalesce(?2, bakiye) END`
    : 'coalesce(?2, bakiye)';
  const sql = `UPDATE CARI_HESAPLAR SET bakiye = ${balance}, risklimiti = coalesce(?3, risklimiti)
    WHERE cari_kodu = ?1`;
  for (const row of rows) {
    if (!isRecord(row) || !isRecord(row.where) || !isRecord(row.set)) continue;
    const { bakiye, risklimiti } = row.set;
    engine.run(sql, [row.where.cari_kodu, bakiye, risklimiti].map(plain));
  }
}

const plain = (value: unknown) =>
  typeof value === 'string' || typeof value === 'number' ? value : null;

/** Rows are lists: something, the number of a table, the id of the row that is gone. */
function deleteRows(engine: Engine, rows: readonly unknown[], twins: boolean): void {
  const gone = new Map<number, unknown[]>();
  for (const row of rows) {
    if (!Array.isArray(row)) continue;
    const code = Number(row[1]);
    gone.set(code, [...(gone.get(code) ?? []), row[2]]);
  }
  const inUse = (name: string) => (twins && findTable(`${name}_Guid`)?.name) || name;
  for (const [code, ids] of gone) {
    const deletion = deletions[code];
    if (!deletion) continue;
    const table = inUse(deletion.table);
    const which = 'id IN (SELECT value FROM json_each(?))';
    // Compared in a list, 6 and "6" are not the same.
    const isText = String(findTable(table)?.columns.id).startsWith('TEXT');
    const args = [JSON.stringify(ids.map((id) => (isText ? String(id) : Number(id))))];
    for (const [name, column] of Object.entries(deletion.dependants ?? {})) {
      engine.run(
        `DELETE FROM ${inUse(name)} WHERE ${column} IN (SELECT stok_kodu FROM ${table} WHERE ${which})`,
        args,
      );
    }
    const items =
      deletion.table === 'BARKOD_TANIMLARI'
        ? engine.rows<{ stok_kodu: string }>(`SELECT stok_kodu FROM ${table} WHERE ${which}`, args)
        : [];
    engine.run(`DELETE FROM ${table} WHERE ${which}`, args);
    indexChangedRows(
      engine,
      table,
      items.map(({ stok_kodu }) => stok_kodu),
    );
  }
}
