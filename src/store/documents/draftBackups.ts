import * as v from 'valibot';
import { formatYYYYMMDDTIME } from '../../base/dates';
import { anyRecord, json, read } from '../../base/schemas';
import type { O_EVRAK_TIPI } from '../../domain/enums';
import { typesWhere } from '../../domain/storedKinds';
import { userText } from '../../domain/user';
import type { Statement } from '../../platform/database';
import type { Ziyaret } from '../customers/route';
import { db } from '../databases';
import { EVRAK_AKTARIM_DURUM, marks, type StorableEvrak } from './row';

/*
 * What is in an editor is backed up, as the page may be ended without warning. A backup is a row with the
 * whole document, and a journal of the lines that have changed since: a scan appends one line to it, however
 * long the document is. Those of counts and consumption documents stay until these are stored.
 */

/** The types whose backups the user can take up from a list. */
const LISTED = typesWhere(({ listsBackups }) => listsBackups);

export interface CountBackup {
  id: number;
  /** Of the last change. */
  evrak_tarih: string;
  sayim_tanim: string | null;
  depo_adi: string | null;
  /** It is an edit of a document that has been sent as it was: 0 or 1. */
  isSent: number;
}

const now = (): string => formatYYYYMMDDTIME(new Date());

const clearJournal = (id: number): Statement => ({
  sql: 'DELETE FROM depo_sayim_yedek_satirlari WHERE yedek_id = ?',
  args: [id],
});

const ORPHANED_LINES: Statement = {
  sql: `DELETE FROM depo_sayim_yedek_satirlari
        WHERE yedek_id NOT IN (SELECT id FROM depo_sayim_yedekler)`,
  args: [],
};

/** What is in an editor. */
export interface Edited {
  tip: O_EVRAK_TIPI;
  /** The uuid of the stored document that it is an edit of. */
  original?: string | undefined;
  /** The visit that it is made on. */
  ziyaret?: Ziyaret | undefined;
}

/** Writes the whole document, into a new row unless one is given. Answers with the id of the row. */
export async function backupEvrak(
  evrak: object & { sayim_tanim?: string; depo_adi?: string },
  id?: number,
  { tip, ziyaret, original }: Partial<Edited> = {},
): Promise<number> {
  const [row] = await db.batch([
    {
      sql: `INSERT INTO depo_sayim_yedekler
              (id, evrak_tarih, sayim_tanim, depo_adi, icerik, evrakTipi, ziyaret, evrakUUID, kullanici_adi)
            VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?)
            ON CONFLICT (id) DO UPDATE SET evrak_tarih = excluded.evrak_tarih, icerik = excluded.icerik,
              evrakTipi = excluded.evrakTipi, ziyaret = excluded.ziyaret, evrakUUID = excluded.evrakUUID
            RETURNING id`,
      args: [
        id ?? null,
        now(),
        evrak.sayim_tanim ?? '',
        evrak.depo_adi ?? '',
        JSON.stringify(evrak),
        tip ?? null,
        ziyaret ? JSON.stringify(ziyaret) : null,
        original ?? null,
        userText('kullanici_adi'),
      ],
    },
    ...(id === undefined ? [] : [clearJournal(id)]),
  ]);
  return Number(row?.rows[0]?.id);
}

/** Notes what stands at these positions of the document now. */
export async function backupLines(
  id: number,
  lines: readonly (readonly [sira: number, line: object])[],
): Promise<void> {
  await db.writeAside(
    lines.map(([sira, line]) => ({
      sql: `INSERT INTO depo_sayim_yedek_satirlari (yedek_id, sira, evrak_tarih, icerik)
            VALUES (?, ?, ?, ?)`,
      args: [id, sira, now(), JSON.stringify(line)],
    })),
  );
}

export const removeBackupEvrak = (id: number): Statement[] => [
  { sql: 'DELETE FROM depo_sayim_yedekler WHERE id = ?', args: [id] },
  ORPHANED_LINES,
];

export async function deleteBackup(id: number): Promise<void> {
  await db.batch(removeBackupEvrak(id));
}

/** The newest first. */
export const listBackups = (): Promise<CountBackup[]> =>
  db.rows(
    `SELECT id, sayim_tanim, depo_adi,
       IFNULL((SELECT evrak_tarih FROM depo_sayim_yedek_satirlari WHERE yedek_id = y.id
               ORDER BY id DESC LIMIT 1), evrak_tarih) AS evrak_tarih,
       evrakUUID IS NOT NULL AND NOT EXISTS (
         SELECT 1 FROM doc2 WHERE evrakUUID = y.evrakUUID AND evrakAktarimDurum = ?) AS isSent
     FROM depo_sayim_yedekler y WHERE evrakTipi IS NULL OR evrakTipi IN (${marks(LISTED)})
     ORDER BY 4 DESC, id DESC`,
    [EVRAK_AKTARIM_DURUM.AKTARILMADI, ...LISTED],
  );

/** The document has left its editor: only what the user can take up from the list stays. */
export const leaveBackup = (id: number): Promise<unknown> =>
  db.batch([
    {
      sql: `UPDATE depo_sayim_yedekler SET evrakTipi = NULL
            WHERE id = ? AND evrakTipi IN (${marks(LISTED)})`,
      args: [id, ...LISTED],
    },
    { sql: 'DELETE FROM depo_sayim_yedekler WHERE id = ? AND evrakTipi IS NOT NULL', args: [id] },
    ORPHANED_LINES,
  ]);

/** Once a document is stored, what was interrupted of it before must not come back. */
export const forgetInterrupted = (uuid: string): Statement[] => [
  {
    sql: `DELETE FROM depo_sayim_yedekler WHERE evrakUUID = ?1 OR
            IIF(evrakTipi IS NOT NULL AND json_valid(icerik), icerik ->> 'uuid', NULL) = ?1`,
    args: [uuid],
  },
  ORPHANED_LINES,
];

/** A header that was changed beside an interrupted edit stays changed when that goes on. */
export const headerOfEdits = (uuid: string, changed: object): Statement => ({
  sql: `UPDATE depo_sayim_yedekler SET icerik = json_patch(icerik, ?)
        WHERE evrakUUID = ? AND json_valid(icerik)`,
  args: [JSON.stringify(changed), uuid],
});

/** The document is deleted: what is left of an edit repeats nothing any more. */
export const originalDeleted = (uuid: string): Statement => ({
  sql: 'UPDATE depo_sayim_yedekler SET evrakUUID = NULL WHERE evrakUUID = ?',
  args: [uuid],
});

export interface BackedUpDraft extends Omit<Edited, 'original'> {
  backup: number;
  /** The row that it is an edit of; 0 when that can't be changed any more. */
  id?: number | undefined;
  evrak: StorableEvrak;
}

/** The backups of what this user had in an editor when the last run ended, the newest first. */
export async function interruptedBackups(): Promise<number[]> {
  const rows = await db.rows<{ id: number }>(
    `SELECT id FROM depo_sayim_yedekler
     WHERE evrakTipi IS NOT NULL AND kullanici_adi = ? ORDER BY id DESC`,
    [userText('kullanici_adi')],
  );
  return rows.map(({ id }) => id);
}

/** A document as it was last seen; undefined when it can't be read. */
export async function readDraft(backup: number): Promise<BackedUpDraft | undefined> {
  const row = await db.row<{ tip: O_EVRAK_TIPI; ziyaret: string | null; id: number | null }>(
    `SELECT y.evrakTipi AS tip, y.ziyaret, IIF(y.evrakUUID IS NULL, NULL, IFNULL(d.id, 0)) AS id
     FROM depo_sayim_yedekler y
     LEFT JOIN doc2 d ON d.evrakUUID = y.evrakUUID AND d.evrakAktarimDurum = ?
     WHERE y.id = ?`,
    [EVRAK_AKTARIM_DURUM.AKTARILMADI, backup],
  );
  const evrak = row && (await readBackup(backup));
  if (!evrak) return undefined;
  const ziyaret = row.ziyaret ? JSON.parse(row.ziyaret) : undefined;
  return { backup, tip: row.tip, ziyaret, id: row.id ?? undefined, evrak };
}

/** Undefined too when a new document was stored after all, and only its backup was left. */
export async function interruptedDraft(backup: number): Promise<BackedUpDraft | undefined> {
  const draft = await readDraft(backup);
  return draft?.id === undefined && !draft?.evrak.uuid ? undefined : draft;
}

const Snapshot = json(
  v.looseObject({ uuid: v.optional(v.string()), stok_listesi: v.optional(v.array(anyRecord)) }),
);

/**
 * The document as it was last seen; undefined when it can't be read. It has no `uuid` when a stored
 * document has the same: the server would take it for a repeat of that one.
 */
export async function readBackup(id: number): Promise<Record<string, unknown> | undefined> {
  const [whole, journal] = await db.batch([
    { sql: 'SELECT icerik FROM depo_sayim_yedekler WHERE id = ?', args: [id] },
    {
      sql: 'SELECT sira, icerik FROM depo_sayim_yedek_satirlari WHERE yedek_id = ? ORDER BY id',
      args: [id],
    },
  ]);
  const evrak = read(Snapshot, whole?.rows[0]?.icerik);
  if (!evrak) return undefined;
  for (const { sira, icerik } of journal?.rows ?? []) {
    const line = read(json(anyRecord), icerik);
    if (!line) return undefined;
    if (evrak.stok_listesi) evrak.stok_listesi[Number(sira)] = line;
  }
  // Its row may be gone since it was sent. The payment terminal's journal remembers what older versions have sent.
  const isStored = await db.row(
    `SELECT 1 FROM doc2 WHERE evrakUUID = ?1 UNION SELECT 1 FROM bitenler WHERE ad = ?1
     UNION SELECT 1 FROM terminal_odemeleri WHERE uuid = ?1 AND islendi = 1`,
    [evrak.uuid ?? ''],
  );
  if (isStored) delete evrak.uuid;
  return evrak;
}
