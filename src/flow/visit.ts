import { formatYYYYMMDD } from '../base/dates';
import type { Header } from '../domain/evrak';
import { followCards } from '../store/cards/following';
import type { Changes } from '../store/changes';
import type { Ziyaret } from '../store/customers/route';
import type { Kind } from './kind';

export const ROUTE_PAGE = '/zpages/pelmor_satis/rota/rota/';

/**
 * The visit of the route that is under way: the documents made during it are for its customer, and lead back
 * to the route. That page begins it, and ends it when it is entered again.
 */
export let ziyaret: Ziyaret | undefined;

followCards(() => ziyaret);

export function setZiyaret(visit: Ziyaret | undefined): void {
  ziyaret = visit;
}

/** The visit that a document counts for. Another customer's may be corrected meanwhile. */
export const visitOf = (
  { stampsVisit }: Pick<Kind, 'stampsVisit'>,
  { cari_kodu }: Header,
): Ziyaret | undefined => (stampsVisit && ziyaret?.cari_kodu === cari_kodu ? ziyaret : undefined);

/** Marks the visit as done today. Stored on a later day, it must not count for that day's visit. */
export function visitStamp(...document: Parameters<typeof visitOf>): Changes {
  const visit = visitOf(...document);
  const sql = `UPDATE ROTA_TANIMLARI SET son_islem_tarih = ?1
    WHERE id = ?2 AND ?1 = date('now', 'localtime')`;
  return { statements: visit ? [{ sql, args: [formatYYYYMMDD(new Date()), visit.id] }] : [] };
}
