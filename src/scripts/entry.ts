import type { Numeral } from '../base/numbers';
import { dovizGetir } from '../entry/header/currency';
import { pickAddress } from '../entry/header/form';
import { nextNumber } from '../store/documents/counters';
import { goBack } from '../ui/screen';

export { dovizGetir, dovizTLGetir } from '../entry/header/currency';
export { popupHandler } from '../entry/line/addLine';
export { f9MaliyetRaporGoster } from '../entry/line/priceAnalysis';
export { scanbarcode } from '../entry/scan/cameraScan';
export { BarcodeScannerHandlers } from '../entry/scan/hardwareScanners';
export { hariciStokEkle } from '../entry/search/pickStock';
export { getSearchPrefs, setSearchPrefs, setupSearchPrefs } from '../entry/search/searchPrefs';
export { teraziBilgiPopup } from '../entry/weighing/weighingTools';
export { valideteNumaricValue } from './own/numericCheck';

/** Writes the next series and number of a counter into the start page that is shown. */
export async function ss_kod_getir(refpage: string): Promise<void> {
  const { seri, sira } = await nextNumber(refpage);
  for (const [id, value] of Object.entries({ seri_no: seri, sira_no: sira })) {
    const field = document.querySelector<HTMLInputElement>(`.page-current #${id}`);
    if (!field) continue;
    field.value = String(value);
    for (const type of ['input', 'change']) field.dispatchEvent(new Event(type, { bubbles: true }));
  }
}

/** Chooses the currency on the start page that is shown; none, if the id is unknown. */
export function dovizSec(doviz_id: Numeral): void {
  const select = document.querySelector<HTMLSelectElement>('.page-current #dovizlistesecim');
  if (!select) return;
  select.value = String(dovizGetir(doviz_id)?.id ?? -1);
  select.dispatchEvent(new Event('change', { bubbles: true }));
}

/** Chooses an address for the header that the user goes back to. */
export function cariadressec(cari_adres_id: Numeral, cari_kodu: string, adres_no: Numeral): void {
  pickAddress({ cari_kodu, adres_no, cari_adres_id });
  goBack();
}
