import type { Numeral } from '../../base/numbers';
import { isRecord } from '../../base/payload';
import type { O_EVRAK_TIPI } from '../../domain/enums';
import type { Header } from '../../domain/evrak';
import { type StoredKind, storedKinds } from '../../domain/storedKinds';
import type { SqlValue } from '../../platform/database';

/* How a document stands in its row of `doc2`. */

/** How far a stored document is on its way to the server. Only the first may still be changed. */
export const EVRAK_AKTARIM_DURUM = { AKTARILMADI: 0, BEKLIYOR: 1, AKTARILDI: 2 } as const;
export type EVRAK_AKTARIM_DURUM = (typeof EVRAK_AKTARIM_DURUM)[keyof typeof EVRAK_AKTARIM_DURUM];

/** The rows that the server lacks, taken or not. */
export const UNSENT = `evrakAktarimDurum IN (${EVRAK_AKTARIM_DURUM.AKTARILMADI}, ${EVRAK_AKTARIM_DURUM.BEKLIYOR})`;

/**
 * What has come of sending a document that the server lacks, as `reddedildi` keeps it. Null: it has never been
 * sent, or just now.
 */
export const OUTCOME = {
  /** It was refused, and has been changed since: it may be right now, or only half corrected. */
  CORRECTED: 0,
  /** It was refused as it stands. */
  REFUSED: 1,
  /** The server fails on it, and may have booked it. */
  FAILED: 2,
  /** Nobody has answered: it may be booked. `denemeSirasi` tells which has waited longest for its next try. */
  UNANSWERED: 3,
  /** A backup has brought it to a device that knows nothing of it: it may be booked. Its user sends it. */
  RESTORED: 4,
  /** The office has left it alone without an answer, in one run: so does a bad line. After a second it has failed. */
  SILENT: 5,
} as const;
export type OUTCOME = (typeof OUTCOME)[keyof typeof OUTCOME];

/** An upload has taken these, and no answer has come. What a backup has brought waits for its user to send it. */
export const IN_DOUBT = `(evrakAktarimDurum = ${EVRAK_AKTARIM_DURUM.BEKLIYOR} AND reddedildi IS NOT ${OUTCOME.RESTORED})`;

/** Whoever made it may correct it, whatever his rights. */
export const wasRefused = (outcome: OUTCOME | null): boolean =>
  outcome === OUTCOME.REFUSED || outcome === OUTCOME.CORRECTED;

/** The same in SQL, also once an upload has taken it again. */
export const WAS_EVER_REFUSED = `(reddedilmisti OR ifnull(reddedildi, -1) IN (${OUTCOME.REFUSED}, ${OUTCOME.CORRECTED}))`;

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
