import { generate_evrak_uuid } from '../../domain/evrak';
import type { Runner } from '../../platform/database';

/*
 * What has waited on this device and is over: sent, settled, or found unpaid. A backup brings none of it back.
 * These notes outlast a sign-out and a restore, and go along to another address, as the used numbers do. A name can
 * come to wait again, so each has the time at which it was last over.
 */

/** The tables of a document file that only ever grow. */
export const REMEMBERED = ['kullanilan_numaralar', 'bitenler'];

/** Later than all before it, whatever the clock says. */
const after = (table: string) => `max(CAST(unixepoch('subsec') * 1000 AS INTEGER),
  (SELECT ifnull(max(zaman), 0) + 1 FROM ${table}))`;

/** The triggers of documents, payments and closings note theirs by this. */
export const noted = (name: string): string =>
  `INSERT INTO bitenler (ad, zaman) VALUES (${name}, ${after('bitenler')})
   ON CONFLICT (ad) DO UPDATE SET zaman = excluded.zaman`;

export const noteOver = (tx: Runner, name: string): Promise<unknown> => tx.run(noted('?'), [name]);

/** Adds what another document file knows. */
export const adoptOver = (tx: Runner, from: string): Promise<unknown> =>
  tx.run(
    `INSERT INTO documents.bitenler (ad, zaman) SELECT ad, zaman FROM ${from}.bitenler WHERE true
     ON CONFLICT (ad) DO UPDATE SET zaman = max(zaman, excluded.zaman)`,
  );

const RECODED = 'kod:';

/**
 * Cards that have got other codes, in one step. A backup names them by those that they had.
 * (`?1` is the register, `?2` a JSON list of what was recoded.)
 */
export const noteRecodings = (file: string): string =>
  `INSERT INTO ${file}.bitenler (ad, zaman)
   SELECT '${RECODED}' || json_array(?1, json(value)), ${after(`${file}.bitenler`)} FROM json_each(?2) WHERE true
   ON CONFLICT (ad) DO UPDATE SET zaman = excluded.zaman`;

const BACKUP = 'yedek:';

/** Names a backup, in itself and in the file that it is taken of. */
export const noteBackup = (tx: Runner): Promise<unknown> =>
  noteOver(tx, BACKUP + generate_evrak_uuid());

/** Of an opened backup. One of an older version has none, and is older than all that is noted. */
const lastBackup = (backup: string, column: 'ad' | 'zaman') =>
  `(SELECT ${column} FROM ${backup}.bitenler WHERE ad GLOB '${BACKUP}*' ORDER BY zaman DESC LIMIT 1)`;

/** For SQL: whether something is over since a backup was taken. */
export const isOverSince = (backup: string, name: string): string =>
  `EXISTS (SELECT 1 FROM documents.bitenler
     WHERE ad = ${name} AND zaman > ifnull(${lastBackup(backup, 'zaman')}, 0))`;

/** For SQL: whether the open file knows what has become of a backup's contents. */
export const isOwnBackup = (backup: string): string =>
  `EXISTS (SELECT 1 FROM documents.bitenler WHERE ad = ${lastBackup(backup, 'ad')})`;

/** What this device has recoded since a backup of its own was taken: JSON lists of register and recoding, by their step. */
export const recodingsSince = (backup: string): string =>
  `SELECT substr(ad, ${RECODED.length + 1}) AS recoded, zaman AS step FROM documents.bitenler
   WHERE ad GLOB '${RECODED}*' AND zaman > ${lastBackup(backup, 'zaman')} AND ${isOwnBackup(backup)}
   ORDER BY zaman`;
