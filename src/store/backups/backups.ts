import type { StorageValues } from '../../base/storage';
import { RENUMBERED } from '../../domain/backups';
import { userNumber } from '../../domain/user';
import type { Row, Runner } from '../../platform/database';
import type { Bytes } from '../../platform/publicFiles';
import { vehicleLocks } from '../airport';
import { storeWith } from '../changes';
import { db, tenantFile } from '../databases';
import { keepCounters } from '../documents/counters';
import { addMoves, companyNumber } from '../documents/elsewhere';
import { LABELS_SAVED } from '../documents/labelQueueBackup';
import { adoptOver, isOverSince, isOwnBackup, REMEMBERED } from '../documents/over';
import { adoptUsedNumbers } from '../documents/usedNumbers';
import { notedSystem } from '../import/accountingSystem';
import {
  keepForBackup,
  leaveWaitingDays,
  restoreRows,
  todaysVisits,
  waitingDays,
} from '../import/survivors';
import { emptyMasterData } from '../import/wipe';
import { type ChangeQueue, readList, sentKey } from '../queues/queue';
import { newCardsIn, queues } from '../queues/queues';
import type { Declaration } from '../schema/declaration';
import { docEntities } from '../schema/documentSchema';
import { dbEntities, masterTables } from '../schema/masterSchema';
import { bringUpToDate } from '../schema/migrate';
import type { Snapshot } from './backupJobs';
import { GOES_ON, goingOn, leaveOver, renumberReturning, restoredValues } from './returning';
import { leaveOver as leaveQueue, noteCopied } from './waitingChanges';

/*
 * A restore never replaces a file. The backup is opened in memory and checked there; then its rows take
 * the place of the current ones in one transaction, which a failure or a kill rolls back.
 */

/** Where a file's header holds what `PRAGMA application_id` reads. */
const APPLICATION_ID = 68;

/**
 * The numbers of the tenant who is signed in: the first is the company's own, whatever its server's address,
 * as soon as it is known. Never 0: that is a file without one.
 */
const tenantIds = (): Promise<number[]> =>
  Promise.all(
    [companyNumber(), tenantFile].filter(Boolean).map(async (name) => {
      const digest = await crypto.subtle.digest('SHA-256', new TextEncoder().encode(name));
      return new DataView(digest).getInt32(0) || 1;
    }),
  );

/** The copies get the tenant's number, not the files: a full device can still be backed up. */
export async function takeSnapshot(): Promise<Snapshot> {
  const [id = 0] = await tenantIds();
  await db.transaction(async (tx) => {
    await keepForBackup(tx);
    for (const queue of Object.values(newCardsIn)) await noteCopied(tx, queue);
  });
  const snapshot = await db.job('takeSnapshot');
  const number = new DataView(new ArrayBuffer(4));
  number.setInt32(0, id);
  const named = (file: Blob) =>
    new Blob([file.slice(0, APPLICATION_ID), number, file.slice(APPLICATION_ID + 4)], {
      type: 'application/octet-stream',
    });
  return { master: named(snapshot.master), documents: named(snapshot.documents) };
}

/** `mark` is a table that every version of the file has had. */
const FILES = {
  master: { declaration: dbEntities, mark: 'STOKLAR' },
  documents: { declaration: docEntities, mark: 'doc' },
} satisfies Record<keyof Snapshot, { declaration: Declaration; mark: string }>;
type File = keyof typeof FILES;

const staged = (file: File) => `staged_${file}`;
const BACKUP = staged('documents');

/** Whatever waits for the server, but for documents. */
const QUEUES: readonly ChangeQueue[] = [...Object.values(queues), vehicleLocks];

const isOver = (tx: Runner) => async (name: string) =>
  (await tx.row<{ isOver: number }>(`SELECT ${isOverSince(BACKUP, '?')} AS isOver`, [name]))
    ?.isOver === 1;

export class UnusableBackup extends Error {
  override name = 'UnusableBackup';
  constructor(readonly reason: 'damaged' | 'foreign' | 'newer') {
    super(`The backup is ${reason}`);
  }
}

async function stage(file: File, bytes: Bytes): Promise<void> {
  const { declaration, mark } = FILES[file];
  const name = staged(file);
  const isOurs =
    (await db.job('attachCopy', { name, bytes })) &&
    (await db.row(
      `SELECT 1 FROM ${name}.sqlite_schema WHERE type = 'table' AND name = ? COLLATE NOCASE`,
      [mark],
    ));
  if (!isOurs) throw new UnusableBackup('damaged');
  const header = async (field: string) =>
    (await db.row<Record<string, number>>(`PRAGMA ${name}.${field}`))?.[field] ?? 0;
  // Another company's unsent documents would be sent to this one. Older backups name none.
  if (![0, ...(await tenantIds())].includes(await header('application_id'))) {
    throw new UnusableBackup('foreign');
  }
  // What this version has no column for would be lost.
  if ((await header('user_version')) > declaration.user_version) throw new UnusableBackup('newer');
  await bringUpToDate(db, name, declaration);
}

/**
 * What was begun with the payment terminal or the back office goes on, whatever is restored. Of these tables
 * a backup adds only what the device knows nothing about; the third name tells which table knows.
 */
const BEGUN = [
  ['terminal_bildirimleri', 'uuid', 'terminal_odemeleri'],
  ['terminal_odemeleri', 'uuid', 'terminal_odemeleri'],
  ['pazaryeri_kapanislari', 'siparis', 'pazaryeri_kapanislari'],
] as const;
const stays = (table: string): boolean =>
  REMEMBERED.includes(table) || BEGUN.some(([name]) => name === table);

async function addBegun(tx: Runner): Promise<void> {
  for (const [table, key, known] of BEGUN) {
    const columns = Object.keys(docEntities.tables[table] ?? {}).filter((it) => it !== 'id');
    await tx.run(
      `INSERT INTO documents.${table} (${columns}) SELECT ${columns} FROM ${BACKUP}.${table}
       WHERE ${key} NOT IN (SELECT ${key} FROM documents.${known})
         AND NOT ${isOverSince(BACKUP, `'${table}:' || ${key}`)}`,
    );
  }
}

/** Labels that were printed since don't come out again: the queue goes on, unless the backup's is the later one. */
async function keepLabels(tx: Runner): Promise<void> {
  const [own, restored] = ['documents', staged('documents')];
  const { changes } = await tx.run(
    `INSERT OR REPLACE INTO ${restored}.doc SELECT * FROM ${own}.doc WHERE _id = ?
       AND _value >= (SELECT ifnull(max(last_update), '') FROM ${restored}.etiket_kuyruk_yedek)`,
    [LABELS_SAVED],
  );
  if (changes === 0) return;
  await tx.run(`DELETE FROM ${restored}.etiket_kuyruk_yedek`);
  await tx.run(
    `INSERT INTO ${restored}.etiket_kuyruk_yedek SELECT * FROM ${own}.etiket_kuyruk_yedek`,
  );
}

/**
 * The days of users who are signed out are those of this device, without the unsent documents that the backup lacks.
 */
async function keepDays(tx: Runner, backup: string | undefined): Promise<Row[]> {
  const lost = await tx.rows<{ uuid: string }>(
    `SELECT evrakUUID AS uuid FROM documents.doc2 WHERE NOT ${GOES_ON}
       ${backup ? `AND evrakUUID NOT IN (SELECT ifnull(evrakUUID, '') FROM ${backup}.doc2)` : ''}`,
  );
  const { sql, args } = leaveWaitingDays(lost.map(({ uuid }) => uuid));
  await tx.run(sql, args);
  return waitingDays(tx);
}

/** Only what our schema declares is taken over: no trigger or view of the file comes along. */
async function copyRows(tx: Runner, file: File): Promise<void> {
  for (const [table, declared] of Object.entries(FILES[file].declaration.tables)) {
    if (file === 'documents' && stays(table)) continue;
    // Those that stay have numbers of their own.
    const columns = Object.keys(declared).filter((it) => table !== 'doc2' || it !== 'id');
    await tx.run(
      `INSERT INTO ${file}.${table} (${columns}) SELECT ${columns} FROM ${staged(file)}.${table} ORDER BY rowid`,
    );
  }
}

/** What the server has granted the user who is signed in, whoever has taken the backup. */
async function ownRights(tx: Runner): Promise<Record<string, Row[]>> {
  const tables = Object.keys(masterTables).filter((it) => it.startsWith('KULLANICI_'));
  const rows: Record<string, Row[]> = {};
  for (const table of tables) rows[table] = await tx.rows(`SELECT * FROM ${table}`);
  return rows;
}

export interface Restore {
  master: Bytes;
  /** Without it the terminal is left without documents. */
  documents: Bytes | undefined;
  /** Stored in the same transaction. */
  values: StorageValues;
  /** Runs when the backup has passed its checks. False: nothing is restored. */
  mayReplace(): Promise<boolean>;
}

/**
 * Replaces master data and documents, or fails and changes nothing. Counters never go back, and what is over stays
 * over.
 */
export async function restoreSnapshot(restore: Restore): Promise<boolean> {
  const { master, documents, values, mayReplace } = restore;
  try {
    await stage('master', master);
    if (documents) await stage('documents', documents);
    if (!(await mayReplace())) return false;
    const backup = documents && BACKUP;
    const unknown = await goingOn(backup);
    if (backup) {
      await db.transaction(async (tx) => {
        await tx.job('recodeBackup', { master: staged('master'), documents: backup });
        await leaveOver(tx, backup);
        await keepLabels(tx);
      });
    }
    const renumbered = backup ? await renumberReturning(backup) : [];
    const system = backup && (await notedSystem(backup))?.entegrasyon_tipi;
    const kept = {
      ...(await restoredValues(backup)),
      // Nothing may go up before a download has given it the ids of the system in use.
      ...(system !== undefined && system !== userNumber('entegrasyon_tipi') && { firstProcess: 1 }),
      [RENUMBERED]: renumbered.join('\n') || undefined,
    };
    await storeWith({ values: { ...values, ...kept } }, (tx) =>
      keepCounters(tx, async () => {
        const visits = await todaysVisits(tx);
        const rights = await ownRights(tx);
        const days = await keepDays(tx, backup);
        const sent = await Promise.all(QUEUES.map((queue) => readList(tx, sentKey(queue))));
        await emptyMasterData(tx);
        await copyRows(tx, 'master');
        await restoreRows(tx, visits);
        if (Object.values(rights).some(({ length }) => length > 0)) {
          for (const table of Object.keys(rights)) await tx.run(`DELETE FROM ${table}`);
          await restoreRows(tx, rights);
        }
        await tx.run(`DELETE FROM documents.doc2 WHERE NOT ${GOES_ON}`);
        for (const table of Object.keys(docEntities.tables)) {
          if (table !== 'doc2' && !stays(table)) await tx.run(`DELETE FROM documents.${table}`);
        }
        if (backup) {
          await adoptUsedNumbers(tx, backup);
          await copyRows(tx, 'documents');
          await addBegun(tx);
          const isOwn = (await tx.row(`SELECT 1 WHERE ${isOwnBackup(backup)}`)) !== undefined;
          for (const [n, queue] of QUEUES.entries()) {
            await leaveQueue(tx, queue, isOver(tx), isOwn, sent[n] ?? []);
          }
          await adoptOver(tx, backup);
        }
        await addMoves(tx, 'documents.doc2 WHERE evrakUUID IN (SELECT value FROM json_each(?))', [
          JSON.stringify(unknown),
        ]);
        for (const { _id, _value } of days) {
          await tx.run('INSERT OR REPLACE INTO documents.doc VALUES (?, ?)', [
            _id ?? null,
            _value ?? null,
          ]);
        }
      }),
    );
    return true;
  } finally {
    // One that was never attached can't be detached.
    for (const file of ['master', 'documents'] as const) {
      await db.detach(staged(file)).catch(() => {});
    }
  }
}
