import type { Numeral } from '../base/numbers';
import { dovizGetir } from '../entry/header/currency';
import { choosePicked, pickAddress, pickForNextHeader } from '../entry/header/form';
import { scanWithCamera } from '../entry/scan/cameraScan';
import { setupSearchPrefs as openSearchPrefs } from '../entry/search/searchPrefs';
import {
  type Numara,
  nextNumber,
  seriesWithout,
  ss_local_getir2,
} from '../store/documents/counters';
import { goBack } from '../ui/screen';

export { dovizGetir, dovizTLGetir } from '../entry/header/currency';
export { popupHandler } from '../entry/line/addLine';
export { BarcodeScannerHandlers } from '../entry/scan/hardwareScanners';
export { hariciStokEkle } from '../entry/search/pickStock';
export { getSearchPrefs, setSearchPrefs } from '../entry/search/searchPrefs';
export { teraziBilgiPopup } from '../entry/weighing/weighingTools';
export { valideteNumaricValue } from './own/numericCheck';
export { f9MaliyetRaporGoster } from './own/priceAnalysis';

/** `fn_search` gets what stands in the search field of the page in view. */
export const setupSearchPrefs = (fn_search: (text: string) => unknown): Promise<void> =>
  openSearchPrefs(() =>
    fn_search(
      document.querySelector<HTMLInputElement>('.page-current .search-field input')?.value ?? '',
    ),
  );

function showNumber({ seri, sira }: Numara): void {
  for (const [id, value] of Object.entries({ seri_no: seri, sira_no: sira })) {
    const field = document.querySelector<HTMLInputElement>(`.page-current #${id}`);
    if (!field) continue;
    field.value = String(value);
    for (const type of ['input', 'change']) field.dispatchEvent(new Event(type, { bubbles: true }));
  }
}

/** Writes the next series and number of a counter into the start page that is shown. */
export async function ss_kod_getir(refpage: string): Promise<void> {
  showNumber(await nextNumber(refpage));
}

/** The same for a counter that is not in KODYONETIMI. Answers with both as JSON. */
export function ss_local_getir(refpage: string): string {
  const { seri, sira } = ss_local_getir2(refpage);
  const next = { seri: seri || seriesWithout(refpage), sira: sira || 1 };
  showNumber(next);
  return JSON.stringify(next);
}

/** Chooses the currency on the start page that is shown; none, if the id is unknown. */
export function dovizSec(doviz_id: Numeral): void {
  const select = document.querySelector<HTMLSelectElement>('.page-current #dovizlistesecim');
  if (!select) return;
  select.value = String(dovizGetir(doviz_id)?.id ?? -1);
  select.dispatchEvent(new Event('change', { bubbles: true }));
}

/** Chooses the customer for the header that the user goes back to. His other terms are those of his card. */
export async function carisec(
  _cari_id: unknown,
  cari_kodu: string,
  _cari_adi?: unknown,
  _iskonto_kodu?: unknown,
  _fiyat_liste_no?: unknown,
  cari_odemeplan_no?: number | null,
): Promise<void> {
  pickForNextHeader({ cari_kodu, cari_odemeplan_no });
  await choosePicked();
  goBack();
}

/** Chooses an address for the header that the user goes back to. */
export async function cariadressec(
  cari_adres_id: Numeral,
  cari_kodu: string,
  adres_no: Numeral,
): Promise<void> {
  pickAddress({ cari_kodu, adres_no, cari_adres_id });
  await choosePicked();
  goBack();
}

/** Reads a barcode with the camera into a field of the page, as if it had been typed. */
export async function scanbarcode(outputelement: string): Promise<void> {
  const barkod = await scanWithCamera();
  const field = document.getElementById(outputelement) as HTMLInputElement | null;
  if (!barkod || !field) return;
  field.value = barkod;
  field.dispatchEvent(new Event('change', { bubbles: true }));
}
