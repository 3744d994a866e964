import { isRecord } from '../../base/payload';
import { LCK_FLG, O_EVRAK_TIPI } from '../../domain/enums';
import { storedKinds } from '../../domain/storedKinds';
import { countAccepted } from '../accepted';
import { db } from '../databases';
import { openRows } from './documents';
import {
  DOCUMENT,
  type DocumentRow,
  EVRAK_AKTARIM_DURUM,
  OUTCOME,
  PRINTED_DETAIL,
  parse,
  UNSENT,
} from './row';

const { AKTARILMADI, BEKLIYOR, AKTARILDI } = EVRAK_AKTARIM_DURUM;
const { REFUSED, FAILED, UNANSWERED, RESTORED } = OUTCOME;

/** A document as the server gets it. */
export interface QueuedDocument {
  [field: string]: unknown;
  pelmor_evrak_id: number;
  uuid: string;
  aktarim_durum: EVRAK_AKTARIM_DURUM;
}

/**
 * Of a customer who is not on the device, in any header of a document: the server reads a number, or none of
 * the documents.
 */
const NO_ADDRESS = ['"cari_adres_no":""', '"cari_adres_no":0'] as const;

/** The server has the id of a line's VAT, and its amount. */
function dropRates(evrak: Record<string, unknown>): void {
  for (const header of [evrak, evrak.satis]) {
    const lines = isRecord(header) ? header.stok_listesi : undefined;
    if (Array.isArray(lines)) for (const line of lines) delete line?.kdv_oran;
  }
}

/** A row that can't be read is skipped, so that the others are still sent. */
function queued(rows: readonly DocumentRow[]): QueuedDocument[] {
  return rows.flatMap((row) => {
    try {
      const { id, evrakUUID: uuid, evrakAktarimDurum: aktarim_durum } = row;
      const evrak = parse(row.evrakDetay.replaceAll(...NO_ADDRESS));
      for (const header of [evrak, evrak.satis].filter(isRecord)) {
        for (const field of storedKinds.get(row.evrakTipi)?.deviceFields ?? [])
          delete header[field];
      }
      dropRates(evrak);
      return [{ ...evrak, pelmor_evrak_id: id, uuid, aktarim_durum }];
    } catch (error) {
      console.error(`Document ${row.id} can't be read`, error);
      return [];
    }
  });
}

const WAITING = `FROM doc2 WHERE evrakTipi = ? AND ${UNSENT}`;
/** How it has failed before; 0 is not at all. */
const FAILURE = `iif(reddedildi IN (${REFUSED}, ${FAILED}, ${UNANSWERED}), reddedildi, 0)`;
const IN_TURN = `${FAILURE}, denemeSirasi, id`;
/** As it goes up: a document that has been up before says so, also when it was given back. */
const SENT = `id, evrakUUID, evrakTipi, lckFlg, evrakDetay,
  iif(reddedildi IS NULL, evrakAktarimDurum, ${BEKLIYOR}) AS evrakAktarimDurum`;

/**
 * Takes documents of a type for an upload, all or those picked. From here on they can't be changed. Only about
 * as many bytes as `limit` are read: more would hold up the screen. `pick` hears whether others wait, and how
 * these have failed before: 0 is not at all.
 */
export function gonderilecek_evraklari_getir(
  tip: O_EVRAK_TIPI,
  heldBack: readonly number[] = [],
  pick = (read: QueuedDocument[], _isMore: boolean, _failure: number) => read,
  limit = Number.POSITIVE_INFINITY,
): Promise<QueuedDocument[]> {
  return db.transaction(async (tx) => {
    const all = await tx.rows<{ id: number; size: number; failure: number }>(
      `SELECT id, octet_length(evrakDetay) AS size, ${FAILURE} AS failure ${WAITING}
         AND lckFlg & ? = 0 AND id NOT IN (SELECT value FROM json_each(?)) ORDER BY ${IN_TURN}`,
      [tip, LCK_FLG.PAVO_CANCEL_SALE_LCK, JSON.stringify([...openRows, ...heldBack])],
    );
    // What the server has not taken before may upset it again: it goes after the others, and not with them.
    const failure = all[0]?.failure ?? 0;
    const waiting = all.filter((it) => it.failure === failure);
    const later = all.length - waiting.length;
    let read: QueuedDocument[] = [];
    // Those that can't be read must not keep the others waiting.
    while (read.length === 0 && waiting.length > 0) {
      const ids: number[] = [];
      for (let size = 0; size <= limit && waiting.length > 0; ) {
        const next = waiting.shift();
        ids.push(next?.id ?? 0);
        size += next?.size ?? 0;
      }
      read = queued(
        await tx.rows<DocumentRow>(
          `SELECT ${SENT} FROM doc2 WHERE id IN (SELECT value FROM json_each(?)) ORDER BY ${IN_TURN}`,
          [JSON.stringify(ids)],
        ),
      );
    }
    const list = pick(read, waiting.length + later > 0, failure);
    await tx.run(
      'UPDATE doc2 SET evrakAktarimDurum = ? WHERE id IN (SELECT value FROM json_each(?))',
      [BEKLIYOR, JSON.stringify(list.map(({ pelmor_evrak_id }) => pelmor_evrak_id))],
    );
    return list;
  });
}

/** An upload has taken them and no answer has come, or a restore has brought them and nobody knows. */
const IN_DOUBT = `(evrakAktarimDurum = ${BEKLIYOR}
  OR evrakAktarimDurum = ${AKTARILMADI} AND reddedildi IS ${RESTORED})`;

export const unansweredTypes = async (): Promise<O_EVRAK_TIPI[]> =>
  (
    await db.rows<{ tip: O_EVRAK_TIPI }>(
      `SELECT DISTINCT evrakTipi AS tip FROM doc2 WHERE ${IN_DOUBT}`,
    )
  ).map(({ tip }) => tip);

/** The other documents of a type. */
export const answered = async (tip: O_EVRAK_TIPI): Promise<number[]> =>
  (
    await db.rows<{ id: number }>(`SELECT id FROM doc2 WHERE evrakTipi = ? AND NOT ${IN_DOUBT}`, [
      tip,
    ])
  ).map(({ id }) => id);

/** All documents of a type that the server does not have yet, taken or not. */
export const gonderilecek_evraklari_getir2 = async (tip: O_EVRAK_TIPI): Promise<QueuedDocument[]> =>
  queued(await db.rows<DocumentRow>(`SELECT ${DOCUMENT} ${WAITING} ORDER BY id`, [tip]));

/** The server has refused these: they can be changed again, and are no different for having been sent. */
export async function evrak_red_isaretle(ids: readonly number[]): Promise<void> {
  await db.run(
    `UPDATE doc2 SET evrakAktarimDurum = ?, reddedildi = ${REFUSED}, denemeSirasi = NULL,
       evrakDetay = iif(sonradanYazdirildi, ${PRINTED_DETAIL}, evrakDetay), sonradanYazdirildi = NULL
     WHERE id IN (SELECT value FROM json_each(?)) AND evrakAktarimDurum = ?`,
    [AKTARILMADI, JSON.stringify(ids), BEKLIYOR],
  );
}

/** It went up before, and what became of it then nobody has said. */
export const mayBeBooked = async (id: number | undefined): Promise<boolean> =>
  (await db.row('SELECT 1 FROM doc2 WHERE id = ? AND reddedildi IN (?, ?)', [
    id ?? 0,
    FAILED,
    UNANSWERED,
  ])) !== undefined;

/** On these the server fails. It may have booked them: they can't be changed until it says so. */
export async function evrak_hata_isaretle(ids: readonly number[]): Promise<void> {
  await db.run(
    `UPDATE doc2 SET reddedildi = ${FAILED}, denemeSirasi = NULL
     WHERE id IN (SELECT value FROM json_each(?)) AND evrakAktarimDurum = ?`,
    [JSON.stringify(ids), BEKLIYOR],
  );
}

/**
 * Nobody has answered for these. One of them may be why: next time they go after all others, which it would hold up
 * for ever.
 */
export async function evrak_yanitsiz_isaretle(ids: readonly number[]): Promise<void> {
  await db.run(
    `UPDATE doc2 SET reddedildi = ${UNANSWERED},
       denemeSirasi = (SELECT ifnull(max(denemeSirasi), 0) + 1 FROM doc2)
     WHERE id IN (SELECT value FROM json_each(?)) AND evrakAktarimDurum = ?`,
    [JSON.stringify(ids), BEKLIYOR],
  );
}

/** Documents that an upload has taken which then ended with the page. */
export const interruptedUploads = async (tip: O_EVRAK_TIPI): Promise<number[]> =>
  (
    await db.rows<{ id: number }>(
      `SELECT id FROM doc2
       WHERE evrakTipi = ? AND evrakAktarimDurum = ? AND ${FAILURE} = 0`,
      [tip, BEKLIYOR],
    )
  ).map(({ id }) => id);

/** The server has accepted these: they are marked as sent, or deleted. */
export async function evrak_aktarim_isaretle(ids: readonly number[], sil: boolean): Promise<void> {
  if (ids.length === 0) return;
  const list = 'id IN (SELECT value FROM json_each(?))';
  const mark = sil
    ? { sql: `DELETE FROM doc2 WHERE ${list}`, args: [JSON.stringify(ids)] }
    : {
        sql: `UPDATE doc2 SET evrakAktarimDurum = ? WHERE ${list}`,
        args: [AKTARILDI, JSON.stringify(ids)],
      };
  await db.batch([mark, ...countAccepted(['CARI_HESAPLAR', 'stok_miktar'])]);
}

/** The same for documents of the marketplace, named by their series and number. */
export async function pazaryeri_aktarim_gonderildi_isaretle(
  evraklar: readonly { seri: string; sira: number | string }[],
  sil: boolean,
): Promise<void> {
  // Other documents may have the same number, and the server does not speak of them here.
  const rows = await db.rows<{ id: number }>(
    `SELECT doc2.id FROM json_each(?) JOIN doc2
       ON evrakSeri1 = value ->> 'seri' AND evrakSira1 = value ->> 'sira'
     WHERE evrakTipi IN (?, ?)`,
    [JSON.stringify(evraklar), O_EVRAK_TIPI.PAZARYERI_SATIS, O_EVRAK_TIPI.PAZARYERI_IADE],
  );
  await evrak_aktarim_isaretle(
    rows.map(({ id }) => id),
    sil,
  );
}
