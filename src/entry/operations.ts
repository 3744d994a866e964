/*
 * Gathers entry functions from several modules under one import path, and adds dovizSec, which
 * sets the currency select from code.
 */
import type { Numeral } from '../base/numbers';
import { dovizGetir } from './header/currency';

export { dovizGetir, dovizTLGetir } from './header/currency';
export { valideteNumaricValue } from './line/numericCheck';
export { f9MaliyetRaporGoster } from './line/priceAnalysis';
export { scanbarcode } from './scan/cameraScan';
export { BarcodeScannerHandlers } from './scan/hardwareScanners';
export { hariciStokEkle } from './search/pickStock';
export { getSearchPrefs, setSearchPrefs, setupSearchPrefs } from './search/searchPrefs';
export { teraziBilgiPopup } from './weighing/weighingTools';

/** Chooses the currency on the start page that is shown; none, if the id is unknown. */
export function dovizSec(doviz_id: Numeral): void {
  const select = document.querySelector<HTMLSelectElement>('.page-current #dovizlistesecim');
  if (!select) return;
  select.value = String(dovizGetir(doviz_id)?.id ?? -1);
  // Setting value from code fires no change event, so one is sent for the listeners; it bubbles to
  // reach those on parent elements.
  select.dispatchEvent(new Event('change', { bubbles: true }));
}
