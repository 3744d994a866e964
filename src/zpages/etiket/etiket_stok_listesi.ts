/*
 * Stock search from which the label screen takes its product. Searches go through
 * `stoksec_etiket_bas`, which limits the rows and treats barcode searches apart. A pick puts the
 * stock code into `labelScreen.left`, which the label screen sets before coming here, and goes
 * back.
 */
import { scanWithCamera } from '../../entry/scan/barcodes';
import { searchPage } from '../../entry/search/searchPage';
import { ceviriGetir } from '../../languages';
import { words } from '../../languages/words';
import { barcodeOwners } from '../../store/stock/stockFigures';
import type { StockListRequest } from '../../store/stock/stockSearch';
import { labelScreen } from '../../templates/labels/labelForm';
import { listStocks } from '../../templates/stock/lookups';
import { stokgrupsecimlistesi_satis } from '../../templates/stock/stockGroup';
import { stockRow } from '../../templates/stock/stockRow';
import { PAGE_SIZE } from '../../ui/pagedList';
import { goBack, type Screen } from '../../ui/screen';

const MOST_ROWS = 200;

async function stoksec_etiket_bas(searched: StockListRequest) {
  const request = { ...searched, dovizi_olmayanlar_da_gelsin: true };
  const { pageIndex = 0, arama_filtre_tipi, arama_text = '' } = request;
  // Pages that would start at row 200 or later are empty, which ends a long list. If a page held
  // 50 rows, pages 0 to 3 would load and page 4 would not.
  if (pageIndex * PAGE_SIZE >= MOST_ROWS) return [];
  if (arama_filtre_tipi !== '2' || arama_text.trim() === '') return listStocks(request);
  // Here only a whole barcode finds its stock.
  const stok_kodlari = await barcodeOwners(arama_text.trim());
  // The text is emptied because the codes now do the narrowing, and the barcode would otherwise be
  // searched for a second time. Without an owner the answer is empty at once, with no request for
  // an empty list of codes.
  return stok_kodlari.length > 0 ? listStocks({ ...request, arama_text: '', stok_kodlari }) : [];
}

function scanbarcode_etiket_islem_ok(stok_kodu: string): void {
  // Without a waiting label form there is nowhere to put the code, and the page just goes back.
  if (labelScreen.left) labelScreen.left.stok_kodu = stok_kodu;
  goBack();
}

const etiket_stok_listesi: Screen = (page) => {
  const list = searchPage(page, {
    find: stoksec_etiket_bas,
    askGroup: stokgrupsecimlistesi_satis,
    async useCamera() {
      const barkod = await scanWithCamera();
      if (barkod) list.searchBarcode(barkod);
    },
  });
  return () =>
    list.draw(
      (stok) => stockRow(stok, () => scanbarcode_etiket_islem_ok(stok.stok_kodu ?? '')),
      ceviriGetir(words.stockNotFound),
    );
};

export default etiket_stok_listesi;
