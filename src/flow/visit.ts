import type { Numeral } from '../base/numbers';
import type { Changes } from '../store/documents/changes';
import type { Kind } from './kind';

/** A visit of the route: the documents made during it are for its customer, and lead back to the route. */
export interface Ziyaret {
  /** Row of `ROTA_TANIMLARI`. */
  id: number;
  cari_kodu: string;
  adres_no: Numeral;
  cari_adres_id: number;
}

export const ROUTE_PAGE = '/zpages/pelmor_satis/rota/rota/';

/** The visit that is under way. The route page begins it, and ends it when it is entered again. */
export let ziyaret: Ziyaret | undefined;

export function setZiyaret(visit: Ziyaret | undefined): void {
  ziyaret = visit;
}

/** The visit that a document of this kind counts for. */
export const visitOf = ({ stampsVisit }: Pick<Kind, 'stampsVisit'>): Ziyaret | undefined =>
  stampsVisit && ziyaret;

/** Marks the visit as done today: the local day, which downloads go by too. */
export function visitStamp(kind: Pick<Kind, 'stampsVisit'>): Changes {
  const visit = visitOf(kind);
  const sql = "UPDATE ROTA_TANIMLARI SET son_islem_tarih = date('now', 'localtime') WHERE id = ?";
  return { statements: visit ? [{ sql, args: [visit.id] }] : [] };
}
