import { isRecord } from '../../base/payload';
import { LCK_FLG, type O_EVRAK_TIPI } from '../../domain/enums';
import { storedKinds } from '../../domain/storedKinds';
import { countAccepted } from '../accepted';
import { db } from '../databases';
import { openRows } from './documents';
import {
  DOCUMENT,
  type DocumentRow,
  EVRAK_AKTARIM_DURUM,
  IN_DOUBT,
  OUTCOME,
  PRINTED_DETAIL,
  parse,
  UNSENT,
} from './row';

const { AKTARILMADI, BEKLIYOR, AKTARILDI } = EVRAK_AKTARIM_DURUM;
const { REFUSED, FAILED, UNANSWERED, SILENT } = OUTCOME;
/** An upload has found out that it fails by itself. */
const FAILS_ALONE = `ifnull(reddedildi, 0) IN (${FAILED}, ${SILENT})`;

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

/**
 * Nothing of its order line was delivered. A branch says by a 0 that what was shipped has not arrived, and a marketplace
 * line may have been given as another item.
 */
const isUndelivered = (line: Record<string, unknown>): boolean =>
  Number(line.miktar) === 0 &&
  !Number(line.alt_miktar) &&
  (line.asil_sip_miktar === undefined || Number(line.sip_miktar) === 0);

/** The office may have dropped such a line from its order, and refuses whatever names it. */
function dropUndelivered(evrak: Record<string, unknown>): void {
  const lines = Array.isArray(evrak.stok_listesi) ? evrak.stok_listesi.filter(isRecord) : [];
  const delivered = lines.filter((line) => !isUndelivered(line));
  if (delivered.length > 0) evrak.stok_listesi = delivered;
}

/** Of a line: what the server knows better, or can't use. It has the id of the VAT, and its amount. */
function dropDeviceFields(evrak: Record<string, unknown>): void {
  for (const header of [evrak, evrak.satis]) {
    const lines = isRecord(header) ? header.stok_listesi : undefined;
    if (!Array.isArray(lines)) continue;
    for (const line of lines.filter(isRecord)) {
      delete line.kdv_oran;
      delete line.siparis_fiyatsiz;
    }
  }
}

interface QueuedRow extends DocumentRow {
  /** Only read for an upload. */
  reddedilmisti?: number;
}

/** A row that can't be read is skipped, so that the others are still sent. */
function queued(rows: readonly QueuedRow[]): QueuedDocument[] {
  return rows.flatMap((row) => {
    try {
      const { id, evrakUUID: uuid, evrakAktarimDurum: aktarim_durum } = row;
      const evrak = parse(row.evrakDetay.replaceAll(...NO_ADDRESS));
      const kind = storedKinds.get(row.evrakTipi);
      for (const header of [evrak, evrak.satis].filter(isRecord)) {
        for (const field of kind?.deviceFields ?? []) delete header[field];
      }
      if (kind?.deliversOrders && row.reddedilmisti) dropUndelivered(evrak);
      dropDeviceFields(evrak);
      return [{ ...evrak, pelmor_evrak_id: id, uuid, aktarim_durum }];
    } catch (error) {
      console.error(`Document ${row.id} can't be read`, error);
      return [];
    }
  });
}

const WAITING = `evrakTipi = ?1 AND ${UNSENT}`;
/** As it goes up: a document that has been up before says so, also when it was given back. */
const SENT = `id, evrakUUID, evrakTipi, lckFlg, evrakDetay, reddedilmisti,
  iif(reddedildi IS NULL, evrakAktarimDurum, ${BEKLIYOR}) AS evrakAktarimDurum`;

/**
 * Takes the first of these documents of a type for an upload, one at least and as many as fit into a request of `size`
 * bytes, where they stand as a text in a JSON text. From here on they can't be changed. `rest` has the others.
 */
export const takeDocuments = (
  tip: O_EVRAK_TIPI,
  ids: readonly number[],
  size = Number.POSITIVE_INFINITY,
): Promise<{ documents: QueuedDocument[]; rest: readonly number[] }> =>
  db.transaction(async (tx) => {
    // Only what may fit is read to be measured.
    const rows = await tx.rows<QueuedRow>(
      `WITH near AS (
         SELECT key AS place, n.value AS taken,
           sum(octet_length(evrakDetay)) OVER (ORDER BY key) - octet_length(evrakDetay) AS before
         FROM json_each(?3) n CROSS JOIN doc2 ON doc2.id = n.value
         WHERE ${WAITING} AND lckFlg & ?2 = 0 AND doc2.id NOT IN (SELECT value FROM json_each(?4))),
       measured AS (
         SELECT place, taken, row_number() OVER (ORDER BY place) AS nth,
           sum(octet_length(json_quote(evrakDetay))) OVER (ORDER BY place) AS total
         FROM near CROSS JOIN doc2 ON id = taken WHERE before <= ?5)
       SELECT ${SENT} FROM measured CROSS JOIN doc2 ON id = taken
       WHERE total <= ?5 OR nth = 1 ORDER BY place`,
      [tip, LCK_FLG.PAVO_CANCEL_SALE_LCK, JSON.stringify(ids), JSON.stringify([...openRows]), size],
    );
    const documents = queued(rows);
    await tx.run(
      `UPDATE doc2 SET evrakAktarimDurum = ?, denemeSirasi = (SELECT ifnull(max(denemeSirasi), 0) + 1 FROM doc2)
       WHERE id IN (SELECT value FROM json_each(?))`,
      [BEKLIYOR, JSON.stringify(documents.map(({ pelmor_evrak_id }) => pelmor_evrak_id))],
    );
    const last = rows.at(-1)?.id;
    return { documents, rest: last === undefined ? [] : ids.slice(ids.indexOf(last) + 1) };
  });

/** All documents of a type, taken for an upload. */
export const gonderilecek_evraklari_getir = async (tip: O_EVRAK_TIPI): Promise<QueuedDocument[]> =>
  (await takeDocuments(tip, (await documentsInTurn(tip)).flat())).documents;

export const unansweredTypes = async (): Promise<O_EVRAK_TIPI[]> =>
  (
    await db.rows<{ tip: O_EVRAK_TIPI }>(
      `SELECT DISTINCT evrakTipi AS tip FROM doc2 WHERE ${IN_DOUBT}`,
    )
  ).map(({ tip }) => tip);

/**
 * The documents of a type that a run sends: what has not been tried yet, and what has and is still here, the longest
 * untried first. Or those of them that wait for an answer: last, what the server fails on. An upload that ended with
 * the page has had no answer either.
 */
export const documentsInTurn = (tip: O_EVRAK_TIPI, onlyInDoubt = false): Promise<number[][]> =>
  db.transaction(async (tx) => {
    await tx.run(
      `UPDATE doc2 SET reddedildi = ${UNANSWERED}
       WHERE evrakTipi = ? AND ${IN_DOUBT} AND NOT ${FAILS_ALONE}`,
      [tip],
    );
    const hasFailed = onlyInDoubt
      ? FAILS_ALONE
      : `evrakAktarimDurum = ${BEKLIYOR} OR denemeSirasi IS NOT NULL`;
    const rows = await tx.rows<{ id: number; hasFailed: number }>(
      `SELECT id, ${hasFailed} AS hasFailed
       FROM doc2 WHERE ${WAITING} AND lckFlg & ?2 = 0 ${onlyInDoubt ? `AND ${IN_DOUBT}` : ''}
       ORDER BY denemeSirasi, id`,
      [tip, LCK_FLG.PAVO_CANCEL_SALE_LCK],
    );
    return [0, 1].map((last) =>
      rows.filter(({ hasFailed }) => hasFailed === last).map(({ id }) => id),
    );
  });

/** All documents of a type that the server does not have yet, taken or not. */
export const gonderilecek_evraklari_getir2 = (tip: O_EVRAK_TIPI): Promise<QueuedDocument[]> =>
  unsentWith(tip, ['']);

/** Those of them that have one of these texts. */
export const unsentWith = async (
  tip: O_EVRAK_TIPI,
  texts: readonly string[],
): Promise<QueuedDocument[]> =>
  queued(
    await db.rows<DocumentRow>(
      `SELECT ${DOCUMENT} FROM doc2 WHERE ${WAITING}
         AND EXISTS (SELECT 1 FROM json_each(?) WHERE instr(evrakDetay, value)) ORDER BY id`,
      [tip, JSON.stringify(texts.map((text) => JSON.stringify(text).slice(1, -1)))],
    ),
  );

/** The server has refused these: they can be changed again, and are no different for having been sent. */
export async function evrak_red_isaretle(ids: readonly number[]): Promise<void> {
  await db.run(
    `UPDATE doc2 SET evrakAktarimDurum = ?, reddedildi = ${REFUSED}, reddedilmisti = 1,
       evrakDetay = iif(sonradanYazdirildi, ${PRINTED_DETAIL}, evrakDetay), sonradanYazdirildi = NULL
     WHERE id IN (SELECT value FROM json_each(?)) AND evrakAktarimDurum = ?`,
    [AKTARILMADI, JSON.stringify(ids), BEKLIYOR],
  );
}

/** What had come of sending a document before it was taken. */
export const outcomeOf = async (id: number | undefined): Promise<OUTCOME | null | undefined> =>
  (
    await db.row<{ reddedildi: OUTCOME | null }>('SELECT reddedildi FROM doc2 WHERE id = ?', [
      id ?? 0,
    ])
  )?.reddedildi;

/**
 * Nobody has said what has become of these. They may be booked, and can't be changed until the server says so. What
 * fails by itself counts as that until then.
 */
export async function evrak_yanitsiz_isaretle(
  ids: readonly number[],
  outcome: typeof FAILED | typeof UNANSWERED | typeof SILENT,
): Promise<void> {
  await db.run(
    `UPDATE doc2 SET reddedildi = ?
     WHERE id IN (SELECT value FROM json_each(?)) AND evrakAktarimDurum = ?
       AND (NOT ${FAILS_ALONE} OR ? = ${FAILED})`,
    [outcome, JSON.stringify(ids), BEKLIYOR, outcome],
  );
}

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
