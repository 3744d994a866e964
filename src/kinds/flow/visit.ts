import type { Numeral } from '../../base/numbers';
import type { Statement } from '../../platform/database';

/** A visit of the route: the documents made during it are for its customer, and lead back to the route. */
export interface Ziyaret {
  /** Row of `ROTA_TANIMLARI`. */
  id: number;
  cari_kodu: string;
  adres_no: Numeral;
}

export const ROUTE_PAGE = '/zpages/pelmor_satis/rota/rota/';

/** The visit that is under way. The route page begins it, and ends it when it is entered again. */
export let ziyaret: Ziyaret | undefined;

export function setZiyaret(visit: Ziyaret | undefined): void {
  ziyaret = visit;
}

/** Marks the visit as one on which something was done today: the local day, which downloads go by too. */
export const visitStamp = (): Statement[] =>
  ziyaret
    ? [
        {
          sql: "UPDATE ROTA_TANIMLARI SET son_islem_tarih = date('now', 'localtime') WHERE id = ?",
          args: [ziyaret.id],
        },
      ]
    : [];
