import * as v from 'valibot';
import { formatYYYYMMDDTIME } from '../../base/dates';
import { anyRecord, json, read } from '../../base/schemas';
import { O_EVRAK_TIPI } from '../../domain/enums';
import { userText } from '../../domain/user';
import type { Statement } from '../../platform/database';
import { db } from '../databases';
import { marks, type StorableEvrak } from './row';

/*
 * What is in an editor is backed up, as the page may be ended without warning. A backup is a row with the
 * whole document, and a journal of the lines that have changed since: a scan appends one line to it, however
 * long the document is. Those of counts and consumption documents stay until these are stored.
 */

/** The types whose backups the user can take up from a list. */
const LISTED = [O_EVRAK_TIPI.DEPO_SAYIM, O_EVRAK_TIPI.SARF_EVRAK] as const;

export interface CountBackup {
  id: number;
  /** Of the last change. */
  evrak_tarih: string;
  sayim_tanim: string | null;
  depo_adi: string | null;
}

const now = (): string => formatYYYYMMDDTIME(new Date());

const clearJournal = (id: number): Statement => ({
  sql: 'DELETE FROM depo_sayim_yedek_satirlari WHERE yedek_id = ?',
  args: [id],
});

/** Which document is in an editor. */
export interface Edited {
  tip: O_EVRAK_TIPI;
  /** Of its row, if it is stored already. */
  id?: number | undefined;
}

/** Writes the whole document, into a new row unless one is given. Answers with the id of the row. */
export async function backupEvrak(
  evrak: object & { sayim_tanim?: string; depo_adi?: string },
  id?: number,
  edited?: Edited,
): Promise<number> {
  const [row] = await db.batch([
    {
      sql: `INSERT INTO depo_sayim_yedekler
              (id, evrak_tarih, sayim_tanim, depo_adi, icerik, evrakTipi, evrakId, kullanici_adi)
            VALUES (?, ?, ?, ?, ?, ?, ?, ?)
            ON CONFLICT (id) DO UPDATE SET evrak_tarih = excluded.evrak_tarih, icerik = excluded.icerik,
              evrakTipi = excluded.evrakTipi, evrakId = excluded.evrakId
            RETURNING id`,
      args: [
        id ?? null,
        now(),
        evrak.sayim_tanim ?? '',
        evrak.depo_adi ?? '',
        JSON.stringify(evrak),
        edited?.tip ?? null,
        edited?.id ?? null,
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
  await db.batch(
    lines.map(([sira, line]) => ({
      sql: `INSERT INTO depo_sayim_yedek_satirlari (yedek_id, sira, evrak_tarih, icerik)
            VALUES (?, ?, ?, ?)`,
      args: [id, sira, now(), JSON.stringify(line)],
    })),
  );
}

export const removeBackupEvrak = (id: number): Statement[] => [
  { sql: 'DELETE FROM depo_sayim_yedekler WHERE id = ?', args: [id] },
  clearJournal(id),
];

export async function deleteBackup(id: number): Promise<void> {
  await db.batch(removeBackupEvrak(id));
}

/** The newest first. */
export const listBackups = (): Promise<CountBackup[]> =>
  db.rows(
    `SELECT id, sayim_tanim, depo_adi,
       IFNULL((SELECT evrak_tarih FROM depo_sayim_yedek_satirlari WHERE yedek_id = y.id
               ORDER BY id DESC LIMIT 1), evrak_tarih) AS evrak_tarih
     FROM depo_sayim_yedekler y WHERE evrakTipi IS NULL OR evrakTipi IN (${marks(LISTED)})
     ORDER BY 4 DESC, id DESC`,
    LISTED,
  );

/** The document has left its editor. */
export const leaveBackup = (id: number, { tip }: Edited): Promise<unknown> =>
  db.batch(
    LISTED.some((it) => it === tip)
      ? [{ sql: 'UPDATE depo_sayim_yedekler SET evrakTipi = NULL WHERE id = ?', args: [id] }]
      : removeBackupEvrak(id),
  );

export interface InterruptedDraft extends Edited {
  backup: number;
  evrak: StorableEvrak;
}

/** The document that this user had in an editor when the last run ended, unless it was stored all the same. */
export async function interruptedDraft(): Promise<InterruptedDraft | undefined> {
  const rows = await db.rows<{ id: number; evrakTipi: O_EVRAK_TIPI; evrakId: number | null }>(
    `SELECT id, evrakTipi, evrakId FROM depo_sayim_yedekler
     WHERE evrakTipi IS NOT NULL AND kullanici_adi = ? ORDER BY id DESC`,
    [userText('kullanici_adi')],
  );
  let found: InterruptedDraft | undefined;
  for (const { id: backup, evrakTipi: tip, evrakId } of rows) {
    const edited = { tip, id: evrakId ?? undefined };
    const evrak = found ? undefined : await readBackup(backup);
    // Without its uuid a new document is stored, and only its backup was left.
    if (evrak && (evrakId !== null || evrak.uuid)) found = { ...edited, backup, evrak };
    else await leaveBackup(backup, edited);
  }
  return found;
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
  // The payment terminal's journal remembers a sale longer than its row stays.
  const isStored = await db.row(
    `SELECT 1 FROM doc2 WHERE evrakUUID = ?1
     UNION SELECT 1 FROM terminal_odemeleri WHERE uuid = ?1 AND islendi = 1`,
    [evrak.uuid ?? ''],
  );
  if (isStored) delete evrak.uuid;
  return evrak;
}
