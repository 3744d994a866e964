import type { Changes } from '../store/changes';
import type { Ziyaret } from '../store/customers/route';
import type { Kind } from './kind';

export const ROUTE_PAGE = '/zpages/pelmor_satis/rota/rota/';

/**
 * The visit of the route that is under way: the documents made during it are for its customer, and lead back
 * to the route. That page begins it, and ends it when it is entered again.
 */
export let ziyaret: Ziyaret | undefined;

export function setZiyaret(visit: Ziyaret | undefined): void {
  ziyaret = visit;
}

/** The visit that a document of this kind counts for. */
export const visitOf = ({ stampsVisit }: Pick<Kind, 'stampsVisit'>): Ziyaret | undefined =>
  stampsVisit && ziyaret;

/** Marks a visit as done today: the local day, which downloads go by too. */
export function visitStamp(visit: Ziyaret | undefined): Changes {
  const sql = "UPDATE ROTA_TANIMLARI SET son_islem_tarih = date('now', 'localtime') WHERE id = ?";
  return { statements: visit ? [{ sql, args: [visit.id] }] : [] };
}
