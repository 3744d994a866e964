import type { StorageValues } from '../../base/storage';
import { LCK_FLG } from '../../domain/enums';
import type { Row, Runner } from '../../platform/database';
import type { Bytes } from '../../platform/publicFiles';
import { DESK_QUEUES } from '../airport';
import { storeWith } from '../changes';
import { db, tenantFile } from '../databases';
import { keepCounters } from '../documents/counters';
import { addMoves, companyNumber } from '../documents/elsewhere';
import { LABELS_SAVED } from '../documents/labelQueueBackup';
import { VOIDED } from '../documents/paymentJournal';
import { EVRAK_AKTARIM_DURUM, marks, OUTCOME } from '../documents/row';
import { adoptUsedNumbers } from '../documents/usedNumbers';
import {
  keepForBackup,
  leaveWaitingDays,
  restoredValues,
  restoreRows,
  todaysVisits,
  waitingDays,
} from '../import/survivors';
import { emptyMasterData } from '../import/wipe';
import type { Declaration } from '../schema/declaration';
import { docEntities } from '../schema/documentSchema';
import { dbEntities } from '../schema/masterSchema';
import { bringUpToDate } from '../schema/migrate';
import type { Snapshot } from './backupJobs';

/*
 * A restore never replaces a file. The backup is opened in memory and checked there; then its rows take
 * the place of the current ones in one transaction, which a failure or a kill rolls back.
 */

const { AKTARILMADI } = EVRAK_AKTARIM_DURUM;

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
  await db.transaction(keepForBackup);
  const snapshot = await db.job<Snapshot>('takeSnapshot', undefined);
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
    (await db.job<boolean>('attachCopy', { name, bytes })) &&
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
const GOES_ON = [
  ['terminal_bildirimleri', 'uuid', 'terminal_odemeleri'],
  ['terminal_odemeleri', 'uuid', 'terminal_odemeleri'],
  ['pazaryeri_kapanislari', 'siparis', 'pazaryeri_kapanislari'],
] as const;
const goesOn = (table: string): boolean =>
  table === 'kullanilan_numaralar' || GOES_ON.some(([name]) => name === table);

async function addUnknownRows(tx: Runner): Promise<void> {
  for (const [table, key, known] of GOES_ON) {
    const columns = Object.keys(docEntities.tables[table] ?? {}).filter((it) => it !== 'id');
    await tx.run(
      `INSERT INTO documents.${table} (${columns}) SELECT ${columns} FROM ${staged('documents')}.${table}
       WHERE ${key} NOT IN (SELECT ${key} FROM documents.${known})`,
    );
  }
}

/**
 * Likewise of a document: whether its void was begun, and whether it was collected there. One that the backup
 * lacks stays until its void has ended.
 */
async function keepLocks(tx: Runner, replace: () => Promise<void>): Promise<void> {
  const locked = await tx.rows<Row & { evrakUUID: string; lckFlg: number }>(
    'SELECT * FROM documents.doc2 WHERE lckFlg <> 0',
  );
  await replace();
  // Voided since the backup: the lock has it looked at, and deleted, at the next start.
  await tx.run(
    `UPDATE documents.doc2 SET lckFlg = lckFlg | ?
     WHERE evrakUUID IN (SELECT uuid FROM documents.terminal_odemeleri WHERE islendi = ?)`,
    [LCK_FLG.PAVO_CANCEL_SALE_LCK, VOIDED],
  );
  for (const { id: _, ...row } of locked) {
    const { changes } = await tx.run(
      'UPDATE documents.doc2 SET lckFlg = lckFlg | ? WHERE evrakUUID = ?',
      [row.lckFlg, row.evrakUUID],
    );
    if (changes > 0 || !(row.lckFlg & LCK_FLG.PAVO_CANCEL_SALE_LCK)) continue;
    const names = Object.keys(row);
    await tx.run(
      `INSERT INTO documents.doc2 (${names}) VALUES (${marks(names)})`,
      Object.values(row),
    );
    await addMoves(tx, 'documents.doc2 WHERE evrakUUID = ?', [row.evrakUUID]);
  }
}

/**
 * What an upload has taken since the backup stays as it went up. Of a document that the device has no more,
 * nobody knows: it goes up as one that the server may have.
 */
async function keepSent(tx: Runner): Promise<void> {
  const columns = Object.keys(docEntities.tables.doc2 ?? {}).filter((it) => it !== 'id');
  const restored = `${staged('documents')}.doc2`;
  await tx.run(
    `UPDATE ${restored} AS old SET (${columns}) =
       (SELECT ${columns} FROM documents.doc2 WHERE evrakUUID = old.evrakUUID)
     WHERE evrakUUID <> '' AND evrakUUID IN
       (SELECT evrakUUID FROM documents.doc2 WHERE evrakAktarimDurum <> ${AKTARILMADI})`,
  );
  await tx.run(
    `UPDATE ${restored} SET reddedildi = ${OUTCOME.RESTORED}
     WHERE evrakAktarimDurum = ${AKTARILMADI} AND reddedildi IS NULL AND NOT EXISTS (
       SELECT 1 FROM documents.doc2 own WHERE own.evrakUUID = doc2.evrakUUID AND own.reddedildi IS NULL)`,
  );
  await tx.run(
    `UPDATE ${staged('documents')}.doc SET _value =
       (SELECT json_group_array(json_set(value, '$.aktarim_durum', 1)) FROM json_each(_value))
     WHERE _id IN (?, ?) AND json_valid(_value)`,
    [DESK_QUEUES.hires, DESK_QUEUES.returns],
  );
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
    `SELECT evrakUUID AS uuid FROM documents.doc2 WHERE evrakAktarimDurum = ${AKTARILMADI}
       ${backup ? `AND evrakUUID NOT IN (SELECT ifnull(evrakUUID, '') FROM ${backup}.doc2)` : ''}`,
  );
  const { sql, args } = leaveWaitingDays(lost.map(({ uuid }) => uuid));
  await tx.run(sql, args);
  return waitingDays(tx);
}

/** Only what our schema declares is taken over: no trigger or view of the file comes along. */
async function copyRows(tx: Runner, file: File): Promise<void> {
  for (const [table, declared] of Object.entries(FILES[file].declaration.tables)) {
    if (goesOn(table)) continue;
    const columns = Object.keys(declared).join(', ');
    await tx.run(
      `INSERT INTO ${file}.${table} (${columns}) SELECT ${columns} FROM ${staged(file)}.${table}`,
    );
  }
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

/** Replaces master data and documents, or fails and changes nothing. Counters never go back. */
export async function restoreSnapshot(restore: Restore): Promise<boolean> {
  const { master, documents, values, mayReplace } = restore;
  try {
    await stage('master', master);
    if (documents) await stage('documents', documents);
    if (!(await mayReplace())) return false;
    const kept = await restoredValues(documents && staged('documents'));
    await storeWith({ values: { ...values, ...kept } }, (tx) => {
      const replace = async () => {
        if (documents) {
          await adoptUsedNumbers(tx, staged('documents'));
          await keepSent(tx);
          await keepLabels(tx);
        }
        const visits = await todaysVisits(tx);
        const days = await keepDays(tx, documents && staged('documents'));
        await emptyMasterData(tx);
        for (const table of Object.keys(docEntities.tables)) {
          if (!goesOn(table)) await tx.run(`DELETE FROM documents.${table}`);
        }
        await copyRows(tx, 'master');
        await restoreRows(tx, visits);
        if (documents) {
          await copyRows(tx, 'documents');
          await addUnknownRows(tx);
        }
        for (const { _id, _value } of days) {
          await tx.run('INSERT OR REPLACE INTO documents.doc VALUES (?, ?)', [
            _id ?? null,
            _value ?? null,
          ]);
        }
      };
      return keepCounters(tx, () => keepLocks(tx, replace));
    });
    return true;
  } finally {
    // One that was never attached can't be detached.
    for (const file of ['master', 'documents'] as const) {
      await db.detach(staged(file)).catch(() => {});
    }
  }
}
