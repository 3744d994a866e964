import { getlocalstorage, setlocalstorage } from '../../base/storage';
import { DB_TABLES, dataSets } from '../../store/import/dataSets';
import { tablo_adi_getir } from '../../store/tables';

/** Asked for from this date, a data set comes complete. */
export const START = '1900-01-01';

/**
 * The storage key of a data set's since-date. Deleted records have their own key: sharing the user
 * record's, they would never be downloaded.
 */
export const sinceKey = (veri_tipi: number): string =>
  `son_veri_tarihi_${veri_tipi === DB_TABLES.SILINEN_KAYITLAR ? 'SILINEN_KAYITLAR' : tablo_adi_getir(veri_tipi)}`;

/** A set's since-date; the start date until the set has arrived completely once. */
export function sinceOf(veri_tipi: number): string {
  const stored = getlocalstorage(sinceKey(veri_tipi));
  return stored && !stored.startsWith(START) ? stored : START;
}

/** The storage key of the since-date at which figures first arrived while documents were unsent. */
export const doubtKey = (veri_tipi: number): string => `${sinceKey(veri_tipi)}_bekleyen`;

/**
 * Has the next download bring all stocks and balances. Those here are about to get the moves of documents that
 * the server may have counted already, and would not send again for that.
 */
export function askFiguresAnew(): void {
  for (const { type, movedHere } of dataSets.values()) {
    if (movedHere) setlocalstorage(sinceKey(type), START);
  }
  // An interrupted set has other pages from the start date on.
  setlocalstorage('veri_indir_hata_sayfa', 0);
}
