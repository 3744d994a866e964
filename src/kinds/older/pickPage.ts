/*
 * Builds a page that searches stocks for the open document and hands the picked one to the `add`
 * function it is given. Typed text, target and group live in local variables of the page; each
 * change ends in `search`, which turns them into a request and gives the list a new page loader.
 * Scans from the barcode listener and from the camera enter the same path, but with their own text
 * and target. The drawing function reads the document afresh, so the marks on added stocks follow
 * its lines.
 */
import { html } from 'lit-html';
import { CollectedSaleDocument } from '../../document/collectedSale';
import type { BaseDocument } from '../../document/document';
import { isDeposit } from '../../document/lines';
import { glb_document } from '../../document/open';
import { userNumber } from '../../domain/user';
import type { EntryStock } from '../../entry/line/lineEntry';
import { listenForBarcodes } from '../../entry/scan/barcodes';
import { offerUnknownBarcode } from '../../entry/scan/unknownBarcode';
import { searchBar, targetSelect } from '../../entry/search/controls';
import { offeredTo } from '../../entry/search/offered';
import { usualTarget } from '../../entry/search/searchPrefs';
import { ceviriGetir } from '../../languages';
import { words } from '../../languages/words';
import type { StockListRequest, StockListRow } from '../../store/stock/stockSearch';
import { listStocks } from '../../templates/stock/lookups';
import { ALL_GROUPS, stokgrupsecimlistesi_satis } from '../../templates/stock/stockGroup';
import { stockRow } from '../../templates/stock/stockRow';
import { createWarningVibration, dbErrorHandler } from '../../ui/dialogs';
import { oneAtATime } from '../../ui/guard';
import { navbar } from '../../ui/navbar';
import { type LoadPage, PAGE_SIZE, pagedList } from '../../ui/pagedList';
import type { Screen } from '../../ui/screen';
import { searchField } from '../../ui/searchField';
import { scanInto } from './pieces';
import '../../entry/search/searchPage.less';

/** The pages of a search. A barcode that finds nothing may be matched to a stock. */
function satisstoklistegetir(
  document: BaseDocument,
  request: StockListRequest,
): LoadPage<StockListRow> {
  // False for a search by another target, and an empty string for a blank barcode. Both are falsy,
  // so neither leads to an offer below.
  const barkod = request.arama_filtre_tipi === '2' && request.arama_text?.trim();
  // Once: after each download the same search is repeated.
  let mayMatch = userNumber('barkod_stok_ekle') === 1;
  return async (pageIndex) => {
    const offered = await offeredTo(document, document instanceof CollectedSaleDocument);
    const rows = await listStocks({ ...offered, ...request, pageIndex });
    // Only an empty first page counts as not found. An empty later page is just the end of the
    // list, and an undefined answer fails the comparison with 0.
    if (barkod && mayMatch && rows?.length === 0 && pageIndex === 0) {
      createWarningVibration();
      void offerUnknownBarcode(barkod);
    }
    mayMatch = false;
    return rows;
  };
}

/** The page on which stocks are picked for the open document. A scan searches, it does not add. */
export const pickPage =
  (
    add: (stok: EntryStock, document: BaseDocument) => Promise<void>,
    beside?: (document: BaseDocument) => unknown,
  ): Screen =>
  (page) => {
    // Held for the life of the page, so that searches, picks and the subscription below stay with
    // one document.
    const document = glb_document;
    if (!document) return () => navbar({ title: '' });

    const list = pagedList<StockListRow>(page.redraw, page.signal);
    let [typed, target, grup] = ['', usualTarget(), ALL_GROUPS];

    // The defaults are evaluated at each call, so `search()` uses what is typed and chosen at that
    // moment. A scanned barcode is passed in and leaves `typed` as it was.
    const search = (arama_text = typed, arama_filtre_tipi = target) => {
      const request = { ...grup, arama_text, arama_filtre_tipi, pageSize: PAGE_SIZE };
      void list.search(satisstoklistegetir(document, request));
    };
    const searchBarcode = (barkod: string) => search(barkod, '2');
    // One guard shared by picking a row, the camera and the group choice. With a guard for each,
    // two of them could run side by side.
    const once = oneAtATime((act: () => Promise<unknown>) => act().catch(dbErrorHandler));
    const pickGroup = async () => {
      grup = await stokgrupsecimlistesi_satis(grup);
      // Cancelled, it lists all there is.
      search(grup === ALL_GROUPS ? '' : typed);
    };

    listenForBarcodes(page.signal, searchBarcode);
    // The marks on the rows depend on the lines of the document, which can change without a new
    // search.
    document.onDipToplamChanged.subscribe(page.redraw, page.signal);
    search();

    return () => {
      // Deposit lines are left out, so a stock that is in the document merely as a deposit is not
      // marked as added.
      const lines = document.stok_listesi.filter((line) => !isDeposit(line));
      const added = new Set(lines.map(({ stok_kodu }) => stok_kodu));
      const row = (stok: StockListRow) =>
        stockRow(stok, () => void once(() => add(stok, document)), added.has(stok.stok_kodu ?? ''));
      return html`
        ${navbar({ title: ceviriGetir(words.pickStock) })}
        ${searchBar(
          grup,
          () => once(scanInto(searchBarcode)),
          () => once(pickGroup),
        )}
        <div class="page-content">
          <div class="list-head">
            ${searchField({
              hint: ceviriGetir(words.searchStock),
              typed: (text) => {
                typed = text;
              },
              search,
              scannedPast: true,
            })}
            ${targetSelect(target, (chosen) => {
              target = chosen;
              search();
            })}
            ${beside?.(document)}
          </div>
          ${list.draw(row, ceviriGetir(words.stockNotFound))}
        </div>
      `;
    };
  };
