import * as v from 'valibot';
import { formatYYYYMMDDTIME } from '../../base/dates';
import { anyRecord, json, read } from '../../base/schemas';
import type { Statement } from '../../platform/database';
import { db } from '../databases';

/*
 * A backup is a row with the whole document, and a journal of the lines that have changed since. A scan
 * appends one line to the journal, however long the document is.
 */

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

/** Writes the whole document, into a new row unless one is given. Answers with the id of the row. */
export async function backupEvrak(
  evrak: { sayim_tanim?: string; depo_adi?: string },
  id?: number,
): Promise<number> {
  const [row] = await db.batch([
    {
      sql: `INSERT INTO depo_sayim_yedekler (id, evrak_tarih, sayim_tanim, depo_adi, icerik)
            VALUES (?, ?, ?, ?, ?)
            ON CONFLICT (id) DO UPDATE SET evrak_tarih = excluded.evrak_tarih, icerik = excluded.icerik
            RETURNING id`,
      args: [
        id ?? null,
        now(),
        evrak.sayim_tanim ?? '',
        evrak.depo_adi ?? '',
        JSON.stringify(evrak),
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
     FROM depo_sayim_yedekler y ORDER BY 4 DESC, id DESC`,
  );

const Snapshot = json(
  v.looseObject({ uuid: v.optional(v.string()), stok_listesi: v.array(anyRecord) }),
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
    evrak.stok_listesi[Number(sira)] = line;
  }
  if (await db.row('SELECT 1 FROM doc2 WHERE evrakUUID = ?', [evrak.uuid ?? ''])) delete evrak.uuid;
  return evrak;
}
