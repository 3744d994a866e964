import type { Numeral } from '../base/numbers';
import { dovizGetir } from '../entry/header/currency';

export { dovizGetir, dovizTLGetir } from '../entry/header/currency';
export { f9MaliyetRaporGoster } from '../entry/line/priceAnalysis';
export { scanbarcode } from '../entry/scan/cameraScan';
export { BarcodeScannerHandlers } from '../entry/scan/hardwareScanners';
export { hariciStokEkle } from '../entry/search/pickStock';
export { getSearchPrefs, setSearchPrefs, setupSearchPrefs } from '../entry/search/searchPrefs';
export { teraziBilgiPopup } from '../entry/weighing/weighingTools';
export { valideteNumaricValue } from './own/numericCheck';

/** Chooses the currency on the start page that is shown; none, if the id is unknown. */
export function dovizSec(doviz_id: Numeral): void {
  const select = document.querySelector<HTMLSelectElement>('.page-current #dovizlistesecim');
  if (!select) return;
  select.value = String(dovizGetir(doviz_id)?.id ?? -1);
  select.dispatchEvent(new Event('change', { bubbles: true }));
}
