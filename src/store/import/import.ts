import * as v from 'valibot';
import { isRecord, parsePayload } from '../../base/payload';
import { anyList, asText, json } from '../../base/schemas';
import { payloadOf, readReply } from '../../domain/reply';
import type { Engine, Jobs, Statement } from '../../platform/database';
import { masterTables } from '../schema/masterSchema';
import { forgetSearchIndex, indexChangedRows } from '../search/searchJobs';
import { type DataSet, dataSet, deletions, HAS_UNSENT_INVOICE, type Stage } from './dataSets';
import { unsent } from './deviceRows';

/*
 * Stores downloaded pages. This runs in the database worker, which has neither the user record nor the
 * key-value storage: everything is passed in.
 */

/** What the main thread needs of a reply before its rows are stored. */
export interface ReadPage {
  /** Identifies the parsed rows, which stay in the worker. */
  id: number;
  /** Of the reply; NaN when it is unreadable. Only 1 has rows to store. */
  status: number;
  userRefused: boolean;
  count: number;
  serverTime: string;
  /** The user's record, for the main thread to merge into its own. */
  user?: Record<string, unknown>[];
}

export interface PageJob {
  id: number;
  veri_tipi: number;
  /** As the download names it; the empty text when the set fills no table. */
  table: string;
  /** The set is replaced, not merged. */
  stage?: Stage;
  /** First page: the staging table is recreated. */
  first: boolean;
  /**
   * Last page: the staging table replaces the table, and the server's copies replace rows made here.
   */
  last: boolean;
  /** Some tables are in use as their twins. */
  twins: boolean;
  /** The device knows of invoices that the balances lack. */
  keepBalances: boolean;
  /** Statements to run in the same transaction. */
  statements: readonly Statement[];
}

const PageReply = v.object({
  data: v.optional(json(v.nullish(anyList))),
  /** Column names, when the rows are lists of values. */
  template: v.fallback(v.optional(v.array(asText)), undefined),
  serverTime: asText,
});

interface Page {
  rows: readonly unknown[];
  template: readonly string[] | undefined;
}
const waiting = new Map<number, Page>();
let lastId = 0;

export const importJobs = {
  readPage(_engine: Engine, job: { reply: ArrayBuffer; veri_tipi: number }): ReadPage {
    const payload = payloadOf(parsePayload(new TextDecoder().decode(job.reply)));
    // An empty payload is a success without rows.
    const { status, userRefused, body } = readReply(
      payload === '' ? { status: 1 } : payload,
      PageReply,
    );
    const page = { id: 0, status, userRefused, count: 0, serverTime: body?.serverTime ?? '' };
    if (!body) return { ...page, status: Number.NaN };
    if (status !== 1) return page;
    const rows = body.data ?? [];
    lastId += 1;
    waiting.set(lastId, { rows, template: body.template });
    return {
      ...page,
      id: lastId,
      count: rows.length,
      ...(dataSet(job.veri_tipi).importer === 'user' && { user: withoutPictures(rows) }),
    };
  },

  /** Stores a parsed page and its statements in one transaction. */
  storePage(engine: Engine, job: PageJob): void {
    const page = waiting.get(job.id);
    waiting.delete(job.id);
    if (!page) throw new Error('This page was not read');
    engine.atomic(() => {
      storeRows(engine, job, page);
      for (const { sql, args } of job.statements) engine.run(sql, args);
    });
  },
} satisfies Jobs;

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

function storeRows(engine: Engine, job: PageJob, page: Page): void {
  const set = dataSet(job.veri_tipi);
  if (set.importer === 'user') storePictures(engine, page.rows);
  else if (set.importer === 'deletions') deleteRows(engine, page.rows, job.twins);
  else if (set.importer === 'balances') updateBalances(engine, page.rows, job.keepBalances);
  else fillTable(engine, job, set, page);
}

function fillTable(engine: Engine, job: PageJob, set: DataSet, { rows, template }: Page): void {
  const { veri_tipi, table, stage, first, last } = job;
  const target = findTable(table);
  if (!target) throw new Error(`No table for data type ${veri_tipi}`);
  const read = rows.length > 0 ? readRows(rows, template) : undefined;
  if (stage) {
    // A set of one page needs no staging table on disk.
    if (first) openStage(engine, target.name, stage, last ? 'temp' : 'master');
    if (read) insertRows(engine, target, stage, set, read);
    if (last) replaceRows(engine, target.name, stage, set);
  } else {
    if (read) {
      insertRows(engine, target, target.name, set, read);
      indexRows(engine, target, read);
    }
    if (last) removeSentRows(engine, target);
  }
}

function indexRows(engine: Engine, { name, columns }: Target, { members, values }: Rows): void {
  const code = 'cari_kodu' in columns ? 'cari_kodu' : 'stok_kodu';
  const at = members.findIndex((member) => member.toLowerCase() === code);
  const codes = values.map((row) => plain(row[at]));
  indexChangedRows(engine, name, codes);
}

/** Rows made here that have reached the back office; its copies replace them. */
function removeSentRows(engine: Engine, { name, columns }: Target): void {
  const kept = unsent(name);
  if (kept && 'id' in columns) {
    engine.run(`DELETE FROM ${name} WHERE id < 0 AND NOT (${kept})`);
  }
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
 * Inserts or replaces rows. They are bound as one JSON value that SQLite unpacks: binding each value
 * takes four times as long.
 */
function insertRows(
  engine: Engine,
  { name, columns }: Target,
  into: Target['name'] | Stage,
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
    const old = `SELECT ${column} FROM ${name} WHERE ${better?.key} = ${key}`;
    // A column sent for only some rows must keep its value in the others.
    const sent = sources.get(column) ?? 'NULL';
    sources.set(column, `coalesce((${old} AND (${condition})), ${sent}, (${old}))`);
  }
  for (const [column, value] of Object.entries(set.fixed ?? {})) {
    sources.set(column, typeof value === 'number' ? String(value) : `'${value}'`);
  }
  engine.run(
    `INSERT OR REPLACE INTO ${into} (${[...sources.keys()].join(', ')})
     SELECT ${[...sources.values()].join(', ')} FROM jsonb_each(?) r`,
    [JSON.stringify(values.map((row) => taken.map((position) => storable(row[position]))))],
  );
}

/** An empty table like `table`, its indexes included: only then can the rows move back as they are. */
function openStage(engine: Engine, table: string, stage: Stage, schema: 'master' | 'temp'): void {
  for (const place of ['master', 'temp']) engine.run(`DROP TABLE IF EXISTS ${place}.${stage}`);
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
        ? `CREATE TABLE ${schema}.${stage} ${columns}`
        : `CREATE ${unique} INDEX ${schema}.${stage}_${n} ON ${stage} ${columns}`,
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
  engine.run(`DROP TABLE ${stage}`);
  for (const { sql } of forgetSearchIndex(table)) engine.run(sql);
}

const withoutPictures = (rows: readonly unknown[]) =>
  rows.filter(isRecord).map(({ sirket_kase, sirket_logo, ...user }) => user);

/** The company's pictures have a table of their own. */
function storePictures(engine: Engine, users: readonly unknown[]): void {
  for (const { sirket_kase, sirket_logo } of users.filter(isRecord)) {
    engine.run('DELETE FROM SIRKET_FILES');
    engine.run('INSERT INTO SIRKET_FILES (sirket_kase, sirket_logo) VALUES (?, ?)', [
      String(sirket_kase ?? ''),
      String(sirket_logo ?? ''),
    ]);
  }
}

function updateBalances(engine: Engine, rows: readonly unknown[], keepBalances: boolean): void {
  // Computed once: searching the documents for every customer would block a scan for seconds.
  const known = keepBalances
    ? engine.rows(`SELECT cari_kodu FROM CARI_HESAPLAR WHERE ${HAS_UNSENT_INVOICE}`)
    : [];
  const kept = new Set(known.map(({ cari_kodu }) => cari_kodu));
  const sql = `UPDATE CARI_HESAPLAR
    SET bakiye = coalesce(?2, bakiye), risklimiti = coalesce(?3, risklimiti) WHERE cari_kodu = ?1`;
  for (const row of rows) {
    if (!isRecord(row) || !isRecord(row.where) || !isRecord(row.set)) continue;
    const { cari_kodu } = row.where;
    const bakiye = kept.has(String(cari_kodu)) ? null : row.set.bakiye;
    engine.run(sql, [cari_kodu, bakiye, row.set.risklimiti].map(plain));
  }
}

const plain = (value: unknown) =>
  typeof value === 'string' || typeof value === 'number' ? value : null;

/** Each row is a list: an unused value, the table's number, the id of the deleted row. */
function deleteRows(engine: Engine, rows: readonly unknown[], twins: boolean): void {
  const gone = new Map<number, unknown[]>();
  for (const row of rows) {
    if (!Array.isArray(row)) continue;
    const code = Number(row[1]);
    const ids = gone.get(code) ?? [];
    ids.push(row[2]);
    gone.set(code, ids);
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
    engine.run(`DELETE FROM ${table} WHERE ${which}`, args);
  }
}
