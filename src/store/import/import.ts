import * as v from 'valibot';
import { isRecord, parsePayload } from '../../base/payload';
import { anyList, asText, json } from '../../base/schemas';
import { payloadOf, readReply } from '../../domain/reply';
import { stockKey } from '../../domain/stockMoves';
import type { Engine, Jobs, Statement, Steps } from '../../platform/database';
import { type Accepted, acceptedCount } from '../accepted';
import { followArrivals } from '../cards/arrivals';
import { leftBehind, noteGone } from '../cards/gone';
import { forgetAccepted } from '../cards/newCards';
import type { Recoded } from '../cards/recoding';
import { FREE_IDS } from '../deviceRow';
import { EVRAK_AKTARIM_DURUM, UNSENT } from '../documents/row';
import { layEdits } from '../queues/edits';
import { editQueues } from '../queues/queues';
import { dbEntities, masterTables } from '../schema/masterSchema';
import { isSearched, noteChangedRows, searchSources, textsOf } from '../search/searchJobs';
import { barcodeRule } from './barcodes';
import { type DataSet, type Deletion, dataSet, deletions, nextOf, type Stage } from './dataSets';
import { digestOf, forgetDigests, noteDigest } from './digests';
import { layOver, ownMoves } from './ownMoves';
import { forgetSpellings, keepSpellings, spellingFor, userSpelling } from './spellings';
import { type CollectedSet, dropRetired, openStage, replaceAll, replaceTable } from './staging';
import { correctNewItems, renumberFile, type Succession, takeAlong } from './takeAlong';
import { forgetUnread, nameUnread, noteUnread } from './unread';
import { unsent } from './unsentRows';
import { type Rows, readValues, type Unread } from './values';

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
  /** The same for a page that comes as it came before. */
  digest: string;
  /** The user's record, for the main thread to merge into its own. */
  user?: Record<string, unknown>[];
}

interface ReplyJob {
  reply: ArrayBuffer;
  veri_tipi: number;
  /** The rows are not going to be stored. */
  digestOnly?: boolean;
  /** Of the page before it. A server that takes no page number sends the same one for ever. */
  previous?: string;
}

export interface PageJob {
  id: number;
  veri_tipi: number;
  /** As the download names it; the empty text when the set fills no table. */
  table: string;
  /** The set is replaced, not merged. */
  stage?: Stage;
  /** From 0. With the first, the staging table is recreated. */
  page: number;
  /**
   * Last page: the staging table replaces the table, and the server's copies replace rows made here.
   */
  last: boolean;
  /** It is only collected: `changeOver` puts it in place, along with all others. */
  collects?: boolean;
  /** Found by this column, rows that are here already get what has come. They keep their ids, and none is added. */
  updatesBy?: string;
  /** A set that is always sent whole, or was asked for anew, may have lost all its rows. */
  mayBeEmpty?: boolean;
  /** Some tables are in use as their twins. */
  twins: boolean;
  /** What names the user, by the columns that do. */
  user?: Readonly<Record<'kullanici_adi' | 'plasiyer_kodu', string>>;
  /** Nothing has been downloaded yet: the device has no balances of its own. */
  isFirst?: boolean;
  /** How much the server had accepted when the set was asked for. */
  accepted?: Accepted;
  /** Statements to run in the same transaction. */
  statements: readonly Statement[];
}

interface ChangeOverJob {
  sets: readonly CollectedSet[];
  /** The new system's ids for those of the VAT rates. */
  vat: Readonly<Record<string, string>>;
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
  /** Without it, a reply that has no rows may be no answer. */
  serverTime: string;
  digest: string;
}
const waiting = new Map<number, Page>();
let lastId = 0;
/** Not every page is stored, an empty one for example: it is forgotten so many pages later. */
const KEPT_PAGES = 10;

/** Rows stored between two pauses: a scan waits for one such step at most. */
const STEP = 200;

/** Bytes read between two pauses. */
const CHUNK = 500_000;

function* textOf(reply: ArrayBuffer): Steps<string> {
  const decoder = new TextDecoder();
  let text = '';
  for (let from = 0; from < reply.byteLength; from += CHUNK) {
    text += decoder.decode(reply.slice(from, from + CHUNK), { stream: true });
    yield;
  }
  return text + decoder.decode();
}

export const importJobs = {
  *readPage(_engine: Engine, job: ReplyJob): Steps<ReadPage | Promise<ReadPage>> {
    const text = yield* textOf(job.reply);
    const digesting = digestOf(job.reply, text);
    yield;
    const payload = payloadOf(parsePayload(text));
    yield;
    // An empty payload is a success without rows.
    const { status, userRefused, body } = readReply(
      payload === '' ? { status: 1 } : payload,
      PageReply,
    );
    const serverTime = body?.serverTime ?? '';
    const page = { id: 0, status, userRefused, count: 0, serverTime, digest: '' };
    if (!body) return { ...page, status: Number.NaN };
    if (status !== 1) return page;
    yield;
    return digesting.then((digest) => {
      const rows = digest === job.previous ? [] : (body.data ?? []);
      lastId += 1;
      waiting.delete(lastId - KEPT_PAGES);
      if (!job.digestOnly)
        waiting.set(lastId, { rows, template: body.template, serverTime, digest });
      return {
        ...page,
        id: lastId,
        count: rows.length,
        digest,
        ...(dataSet(job.veri_tipi).importer === 'user' && { user: withoutPictures(rows) }),
      };
    });
  },

  /**
   * Stores a parsed page and its statements in one transaction, and tells which cards have got another code.
   * Undefined: it is too old, or a new card has to go up before it.
   */
  storePage(engine: Engine, job: PageJob): Steps<Recoded[] | undefined> {
    const page = waiting.get(job.id);
    waiting.delete(job.id);
    if (!page) throw new Error('This page was not read');
    return engine.atomicSteps(storeRows(engine, job, page));
  },

  /** Puts all that was collected of another accounting system in place, in one transaction. */
  changeOver: (engine: Engine, { sets, vat, statements }: ChangeOverJob): void =>
    engine.atomic(() => {
      replaceAll(engine, sets, vat);
      engine.batch(statements);
    }),

  renumberFile,
  takeAlong: (engine: Engine, tables: readonly Succession[]): void =>
    engine.atomic(() => {
      takeAlong(engine, tables);
      correctNewItems(engine, tables);
    }),

  dropRetired: (engine: Engine) => engine.atomicSteps(dropRetired(engine)),

  /** For edits that have come to wait here after the rows that they change. */
  layWaitingEdits(engine: Engine): void {
    for (const name of Object.keys(masterTables) as Target['name'][]) {
      layEdits(engine, name, name, editQueues);
    }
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

/** Whether a row takes the place of its older copy without an id. */
const hasOwnKey = (name: string): boolean =>
  dbEntities.indexes.some((it) => it.unique && it.table.toLowerCase() === name.toLowerCase());

function* storeRows(engine: Engine, job: PageJob, page: Page): Steps<Recoded[] | undefined> {
  if (job.accepted) {
    const { sql, args } = acceptedCount(job.accepted.table);
    if (engine.rows(sql, args)[0]?.count !== job.accepted.count) return undefined;
  }
  const set = dataSet(job.veri_tipi);
  const { rows } = page;
  const recoded: Recoded[] = [];
  if (set.importer === 'user') storePictures(engine, rows);
  else if (set.importer === 'deletions') verial_SILINEN_KAYITLAR_nwo(engine, rows, job);
  else if (set.importer === 'balances') verial_CARI_HESAP_TEMINATLARI(engine, rows, job);
  else {
    const followed = yield* verial_nwo(engine, job, set, page);
    if (!followed) return undefined;
    recoded.push(...followed);
  }
  engine.batch(job.statements);
  return recoded;
}

/**
 * Stores the rows of any set that fills a table; `dataSets.ts` has what is particular to it. It pauses
 * only before it writes, and while it writes to the staging table, which nobody reads.
 */
function* verial_nwo(
  engine: Engine,
  job: PageJob,
  set: DataSet,
  page: Page,
): Steps<Recoded[] | undefined> {
  const { veri_tipi, table, stage, last } = job;
  const target = findTable(table);
  if (!target) throw new Error(`No table for data type ${veri_tipi}`);
  const { name } = target;
  if (job.page === 0) forgetSpellings();
  const read = readValues(
    {
      table: name,
      columns: target.columns,
      spellingFor: (column) =>
        userSpelling(job.user, column) ??
        spellingFor(engine, name, column, job.twins, job.collects ? nextOf : undefined),
      needsId: !set.whole && !hasOwnKey(name),
    },
    readRows(page.rows, page.template),
  );
  const { rows } = read;
  const into = stage ?? name;
  const disputed: Unread[] = [];
  const holder = job.collects ? nextOf : undefined;
  const mayReplace = barcodeRule(engine, name, into, rows.members, disputed, holder);
  noteUnread(engine, veri_tipi, read.unread, stage && job.page === 0 ? undefined : read.came);
  keepSpellings(engine, name, rows);
  yield;
  if (job.updatesBy) {
    updateRows(engine, name, job.updatesBy, rows);
    return [];
  }
  const recoded = job.collects ? [] : followArrivals(engine, name, rows);
  if (!recoded) return undefined;
  if (last && !job.collects) {
    const deletion = Object.values(deletions).find((it) => it.table === name.replace(/_Guid$/, ''));
    const ids = leftBehind(engine, name);
    if (deletion && ids.length > 0) deleteRows(engine, deletion, ids, job.twins);
  }
  if (!stage) {
    if (page.rows.length > 0) {
      engine.batch(forgetDigests(name));
      const own = set.movedHere ? ownMoves(engine, figuresIn(rows)) : [];
      const texts = () => textsOf(engine, name, ...keysOf(name, rows));
      const before = texts();
      inserter(engine, target, into, set, rows.members, mayReplace)(rows.values);
      nameUnread(engine, veri_tipi, disputed);
      layOver(engine, name, own);
      const after = texts();
      const changed = Object.keys(after).filter((row) => after[row] !== before[row]);
      noteChangedRows(engine, name, changed);
      layEdits(engine, name, name, editQueues);
    }
    if (last) {
      removeSentRows(engine, target);
      forgetAccepted(engine, name);
    }
    return recoded;
  }

  const isSmall = job.page === 0 && last && !job.collects;
  const isNothing = isSmall && page.rows.length === 0 && !(job.mayBeEmpty && page.serverTime);
  if (isNothing) return recoded;
  if (job.page === 0) openStage(engine, name, stage, isSmall);
  noteDigest(engine, stage, job.page, page.digest);
  if (page.rows.length > 0) {
    yield* inSteps(rows.values, inserter(engine, target, into, set, rows.members, mayReplace));
    nameUnread(engine, veri_tipi, disputed);
  }
  if (last && !job.collects) {
    replaceTable(engine, name, stage, set, isSmall);
    forgetAccepted(engine, name);
  }
  return recoded;
}

function updateRows(engine: Engine, table: Target['name'], key: string, rows: Rows): void {
  const place = (column: string) => rows.members.findIndex((it) => it.toLowerCase() === column);
  const columns = Object.keys(masterTables[table]).filter((column) => {
    const name = column.toLowerCase();
    return name !== 'id' && name !== key && place(name) >= 0;
  });
  const list = columns.map((column) => `${column} = ?`).join(', ');
  for (const row of rows.values) {
    const values = [...columns, key].map((column) => plain(row[place(column.toLowerCase())]));
    engine.run(`UPDATE ${table} SET ${list} WHERE ${key} = ?`, values);
  }
}

function* inSteps<T>(all: readonly T[], work: (some: readonly T[]) => void): Steps {
  for (let from = 0; from < all.length; from += STEP) {
    work(all.slice(from, from + STEP));
    yield;
  }
}

/** How stored rows are found again: by id, which is faster, if each came with one. */
function keysOf(table: string, rows: Rows): [keys: unknown[], by: 'code' | 'id'] {
  if (!isSearched(table)) return [[], 'id'];
  const ids = valuesOf(rows, 'id');
  return ids.includes(null) ? [valuesOf(rows, searchSources[table].code), 'code'] : [ids, 'id'];
}

function valuesOf({ members, values }: Rows, column: string) {
  const at = members.findIndex((member) => member.toLowerCase() === column);
  return values.map((row) => plain(row[at]));
}

/** The stocks and warehouses whose quantities have come. */
function figuresIn(rows: Rows): ReadonlySet<string> {
  const depolar = valuesOf(rows, 'depo_kodu');
  return new Set(
    valuesOf(rows, 'stokkodu').map((stokkodu, n) => stockKey(depolar[n] ?? '', String(stokkodu))),
  );
}

/** Rows made here that have reached the back office; its copies replace them. */
function removeSentRows(engine: Engine, { name, columns }: Target): void {
  const kept = unsent(name);
  if (kept && 'id' in columns) engine.run(`DELETE FROM ${name} WHERE id < 0 AND NOT (${kept})`);
}

function readRows(rows: readonly unknown[], template: readonly string[] | undefined): Rows {
  const lists = rows.filter(Array.isArray);
  // A reply may carry a template although its rows are records.
  if (template && lists.length > 0) return { members: template, values: lists };
  const records = rows.filter(isRecord);
  // A member without a value may be left out of its row.
  const members = new Set<string>();
  for (const record of records) for (const member in record) members.add(member);
  const list = [...members];
  return { members: list, values: records.map((record) => list.map((member) => record[member])) };
}

/** A function that inserts or replaces rows with these members. */
function inserter(
  engine: Engine,
  { name, columns }: Target,
  into: Target['name'] | Stage,
  set: DataSet,
  members: Rows['members'],
  mayReplace?: (row: readonly unknown[]) => boolean,
): (values: Rows['values']) => void {
  const known = new Map(Object.keys(columns).map((column) => [column.toLowerCase(), column]));
  const sources = new Map<string, string>();
  const taken: number[] = [];
  members.forEach((member, position) => {
    // Names come from outside: only those of this table's own columns get into the statement.
    const column = known.get(member.toLowerCase());
    if (!column || sources.has(column) || set.columns?.includes(column) === false) return;
    sources.set(column, `?${taken.push(position)}`);
  });
  if (sources.size === 0) throw new Error(`Rows without a column of ${name}`);

  const better = set.whole ? undefined : set.knownBetter;
  const key = better && sources.get(better.key);
  for (const [column, condition] of Object.entries((key && better?.columns) || {})) {
    const old = `SELECT ${column} FROM ${name} WHERE ${better?.key} = ${key}`;
    // A column sent for only some rows must keep its value in the others, also in one that has another key now.
    const sent = sources.get(column) ?? 'NULL';
    const sameRow = `SELECT ${column} FROM ${name} WHERE id = ${sources.get('id') ?? 'NULL'}`;
    sources.set(column, `coalesce((${old} AND (${condition})), ${sent}, (${old}), (${sameRow}))`);
  }
  for (const [column, value] of Object.entries(set.fixed ?? {})) {
    sources.set(column, typeof value === 'number' ? String(value) : `'${value}'`);
  }
  if (columns.id === 'INTEGER PRIMARY KEY') {
    const free = `(SELECT max(ifnull(max(id), 0), ${FREE_IDS}) + 1 FROM ${into})`;
    sources.set('id', `coalesce(${sources.get('id') ?? 'NULL'}, ${free})`);
  } else if ('id' in columns && into === name) {
    // A text tells no order: the row keeps its place among the others.
    sources.set('rowid', `(SELECT rowid FROM ${name} WHERE id = ${sources.get('id') ?? 'NULL'})`);
  }
  const target = `${into} (${[...sources.keys()].join(', ')}) VALUES (${[...sources.values()].join(', ')})`;
  return (values) => engine.insertEach(target, values, taken, mayReplace);
}

const withoutPictures = (rows: readonly unknown[]) =>
  rows.filter(isRecord).map(({ sirket_kase, sirket_logo, ...user }) => user);

/** The company's pictures have a table of their own. */
function storePictures(engine: Engine, users: readonly unknown[]): void {
  for (const { sirket_kase, sirket_logo } of users.filter(isRecord)) {
    const pictures = [String(sirket_kase ?? ''), String(sirket_logo ?? '')];
    const same = 'SELECT 1 FROM SIRKET_FILES WHERE sirket_kase = ? AND sirket_logo = ?';
    if (engine.rows(same, pictures).length > 0) continue;
    engine.run('DELETE FROM SIRKET_FILES');
    engine.run('INSERT INTO SIRKET_FILES (sirket_kase, sirket_logo) VALUES (?, ?)', pictures);
  }
}

/**
 * Balances and risk limits. What the server does not know yet to have moved a balance is added to its figure. Of what
 * got no answer nobody can say that: where the figure comes to the device's own with it, the server has it.
 */
function verial_CARI_HESAP_TEMINATLARI(
  engine: Engine,
  rows: readonly unknown[],
  { veri_tipi, isFirst = false }: PageJob,
): void {
  // Computed once: searching the documents for every customer would block a scan for seconds.
  const moves = engine.rows<{ cari_kodu: string; change: number; inDoubt: number }>(
    `SELECT evrakCariKodu AS cari_kodu, TOTAL(cariHareket) AS change,
       TOTAL(cariHareket) FILTER (WHERE evrakAktarimDurum = ${EVRAK_AKTARIM_DURUM.BEKLIYOR}) AS inDoubt
     FROM doc2 WHERE ${UNSENT} GROUP BY evrakCariKodu`,
  );
  const moved = new Map(moves.map((it) => [it.cari_kodu, it]));
  const sql = `UPDATE CARI_HESAPLAR
    SET bakiye = coalesce(IIF(?5 <> 0 AND ROUND(?2 + ?4 - ?5, 2) = ROUND(bakiye, 2), bakiye, ROUND(?2 + ?4, 8)), bakiye),
      risklimiti = coalesce(?3, risklimiti) WHERE cari_kodu = ?1`;
  const members = ['cari_kodu', 'bakiye', 'risklimiti'];
  const values = rows.flatMap((row) =>
    isRecord(row) && isRecord(row.where) && isRecord(row.set)
      ? [[row.where.cari_kodu, row.set.bakiye, row.set.risklimiti]]
      : [],
  );
  forgetSpellings();
  const spell = spellingFor(engine, 'CARI_HESAP_ADRESLERI', 'cari_kodu', false);
  const { columns } = findTable('CARI_HESAPLAR') as Target;
  const read = readValues(
    {
      table: 'CARI_HESAPLAR',
      columns,
      spellingFor: (column) => (column === 'cari_kodu' ? spell : undefined),
    },
    { members, values },
  );
  noteUnread(engine, veri_tipi, read.unread, read.came);
  for (const [cari_kodu, bakiye, risklimiti] of read.rows.values) {
    const { change = 0, inDoubt = 0 } = moved.get(String(cari_kodu)) ?? {};
    engine.run(sql, [cari_kodu, bakiye, risklimiti, change, isFirst ? 0 : inDoubt].map(plain));
  }
}

const plain = (value: unknown) =>
  typeof value === 'string' || typeof value === 'number' ? value : null;

/** Deletions. Each row is a list: an unused value, the table's number, the id of the deleted row. */
function verial_SILINEN_KAYITLAR_nwo(
  engine: Engine,
  rows: readonly unknown[],
  { twins }: PageJob,
): void {
  const gone = new Map<number, unknown[]>();
  for (const row of rows) {
    if (!Array.isArray(row)) continue;
    const code = Number(row[1]);
    const ids = gone.get(code) ?? [];
    ids.push(row[2]);
    gone.set(code, ids);
  }
  for (const [code, ids] of gone) {
    const deletion = deletions[code];
    if (!deletion) continue;
    deleteRows(engine, deletion, ids, twins);
    forgetUnread(engine, deletion.table, ids);
  }
}

function deleteRows(
  engine: Engine,
  { table: plain, dependants = {} }: Deletion,
  ids: readonly unknown[],
  twins: boolean,
): void {
  const inUse = (name: string) => (twins && findTable(`${name}_Guid`)?.name) || name;
  const table = inUse(plain);
  const which = 'id IN (SELECT value FROM json_each(?))';
  // Compared in a list, 6 and "6" are not the same.
  const isText = String(findTable(table)?.columns.id).startsWith('TEXT');
  const args = [JSON.stringify(ids.map((id) => (isText ? String(id) : Number(id))))];
  for (const [name, column] of Object.entries(dependants)) {
    engine.run(
      `DELETE FROM ${inUse(name)} WHERE ${column} IN (SELECT stok_kodu FROM ${table} WHERE ${which})`,
      args,
    );
  }
  noteGone(engine, table as Target['name'], which, args);
  engine.run(`DELETE FROM ${table} WHERE ${which}`, args);
}
