import type { Numeral } from '../../base/numbers';
import { isRecord } from '../../base/payload';
import type { O_EVRAK_TIPI } from '../../domain/enums';
import type { Header } from '../../domain/evrak';
import { type StoredKind, storedKinds } from '../../domain/storedKinds';
import type { SqlValue } from '../../platform/database';

/*
 * How a document stands in its row of `doc2`. Its state is `evrakAktarimDurum` and, below that, `reddedildi`:
 *
 * state         who has set it                      what its user sees            what follows
 * ------------  ----------------------------------  ----------------------------  ------------------------------------
 * AKTARILMADI   storing it                          a document that he may        the next upload takes it
 *                                                   change, given the right
 *   REFUSED     the office names it as refused, or  that he has to correct it:    it goes up again with each upload,
 *               it is too large for any request     he may, whatever his rights   after what is new
 *   CORRECTED   a change of a refused one           a document that he may still  it goes up among the new ones
 *                                                   change, whatever his rights
 * BEKLIYOR      the upload that takes it            "Bekliyor"                    the office's answer
 *   UNANSWERED  its request has failed, or ended    "Bekliyor"                    it goes up again with each upload,
 *               with the page                                                     and before stock or balances come
 *   SILENT      sent alone it got no answer, while  "Bekliyor"                    the same, but the next time that it
 *               the office answers all else                                       fails alone it is FAILED
 *   FAILED      the office fails on it alone        that he can't change it, and  the same, until the office accepts or
 *                                                   to tell his company           refuses it
 *   RESTORED    a backup, on a device that knows    "Bekliyor"                    the next upload of its kind takes it;
 *               nothing of it                                                     no download asks about it
 * AKTARILDI     the office accepts it, or storing   "Gönderildi"                  it is deleted: at once, after some
 *               one that needs no upload                                          days or never
 *               (`storedAsSent`)                                                  (`gonderilen_evraklari_sakla`)
 *
 * What is BEKLIYOR may be booked, so nobody may change it, and from a state below that its size makes none REFUSED. A
 * list without sent documents leaves it out, but for FAILED and RESTORED. Neither taking a document nor accepting it
 * touches `reddedildi`, which then tells how it was before. One that was ever refused (`reddedilmisti`) goes up without
 * the order lines of which nothing was delivered. What the payment terminal has completed can only be voided there.
 * No upload takes what is open in an editor, is being voided (`lckFlg`) or names a new card that still waits.
 * A backup of this device brings back as REFUSED what was on its way in it, as CORRECTED what was refused since.
 */

export const EVRAK_AKTARIM_DURUM = { AKTARILMADI: 0, BEKLIYOR: 1, AKTARILDI: 2 } as const;
export type EVRAK_AKTARIM_DURUM = (typeof EVRAK_AKTARIM_DURUM)[keyof typeof EVRAK_AKTARIM_DURUM];

/** The rows that the server lacks, taken or not. */
export const UNSENT = `evrakAktarimDurum IN (${EVRAK_AKTARIM_DURUM.AKTARILMADI}, ${EVRAK_AKTARIM_DURUM.BEKLIYOR})`;

/** What has come of sending a document, as `reddedildi` keeps it; null if nothing yet. */
export const OUTCOME = {
  CORRECTED: 0,
  REFUSED: 1,
  FAILED: 2,
  UNANSWERED: 3,
  RESTORED: 4,
  SILENT: 5,
} as const;
export type OUTCOME = (typeof OUTCOME)[keyof typeof OUTCOME];

/** An upload has taken these, and no answer has come. What a backup has brought waits for its user to send it. */
export const IN_DOUBT = `(evrakAktarimDurum = ${EVRAK_AKTARIM_DURUM.BEKLIYOR} AND reddedildi IS NOT ${OUTCOME.RESTORED})`;

/** Whoever made it may correct it, whatever his rights. */
export const wasRefused = (outcome: OUTCOME | null): boolean =>
  outcome === OUTCOME.REFUSED || outcome === OUTCOME.CORRECTED;

/** What the store reads and writes of a document; everything else it keeps as it is. */
export interface StorableEvrak extends Header {
  /** The counter that its series and number came from. */
  seri_kaynak?: string;
  islem_tipi?: Numeral;
  sayim_evrak_no?: Numeral;
  sayim_sira_no?: Numeral;
  iade_seri?: string;
  iade_sira_no?: Numeral;
  is_qr_evrak?: boolean;
  stok_listesi?: readonly { miktar: number }[];
  islem_listesi?: readonly unknown[];
  /** The collection that is stored with a sale. */
  tahsilat?: Header;
}

export const sqlValue = (value: unknown): SqlValue =>
  typeof value === 'string' || typeof value === 'number' ? value : null;

export const isPair = (kind: StoredKind | undefined): boolean =>
  kind?.secondNumber === 'collection';

export const marks = (list: readonly unknown[]): string => list.map(() => '?').join(', ');

export function record(value: unknown): Record<string, unknown> {
  if (!isRecord(value)) throw new Error('This is no document');
  return value;
}

export const parse = (evrakDetay: string): Record<string, unknown> =>
  record(JSON.parse(evrakDetay));

export interface StoredDocument {
  id: number;
  tip: O_EVRAK_TIPI;
  durum: EVRAK_AKTARIM_DURUM;
  lckFlg: number;
  /** The server has refused it, perhaps as it was before its last change. */
  wasRefused: boolean;
  /** What it has added to its customer's balance, in TL. */
  cariHareket: number;
  /** What its customer owed before it; null: an older version has stored it. */
  oncekiBakiye: number | null;
  /** The code that its customer has now. A sent document names him as it went up. */
  cariKodu: string | null;
  /** Of a pair of sale and collection it is the sale, which has the other in `tahsilat`. */
  evrak: StorableEvrak;
}

/** `evrakDetay` for SQL that reads its members: one unreadable document would make it fail for all. */
export const READABLE_DETAIL = "iif(json_valid(evrakDetay), evrakDetay, '{}')";

/** `evrakDetay` with the printed mark. */
export const PRINTED_DETAIL = `json_set(evrakDetay, '$.yazdir', json('true'))`;

export const DOCUMENT = `id, evrakUUID, evrakTipi, evrakAktarimDurum, lckFlg, reddedildi, cariHareket, oncekiBakiye,
  evrakCariKodu, iif(sonradanYazdirildi, ${PRINTED_DETAIL}, evrakDetay) AS evrakDetay`;

export interface DocumentRow {
  id: number;
  evrakUUID: string;
  evrakTipi: O_EVRAK_TIPI;
  evrakAktarimDurum: EVRAK_AKTARIM_DURUM;
  lckFlg: number;
  reddedildi: OUTCOME | null;
  cariHareket: number;
  oncekiBakiye: number | null;
  evrakCariKodu: string | null;
  evrakDetay: string;
}

function unwrapped({ evrakTipi, evrakDetay }: DocumentRow): StorableEvrak {
  const stored = parse(evrakDetay);
  if (!isPair(storedKinds.get(evrakTipi))) return stored;
  // The printed mark is set on the pair.
  return { ...record(stored.satis), ...(stored.yazdir === true && { yazdir: true }) };
}

export const decode = (row: DocumentRow): StoredDocument => ({
  id: row.id,
  tip: row.evrakTipi,
  durum: row.evrakAktarimDurum,
  lckFlg: row.lckFlg,
  wasRefused: wasRefused(row.reddedildi),
  cariHareket: row.cariHareket,
  oncekiBakiye: row.oncekiBakiye,
  cariKodu: row.evrakCariKodu,
  evrak: unwrapped(row),
});
