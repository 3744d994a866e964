/*
 * Search page for adding stocks to the open document. A tapped row and a camera scan lead to
 * `popupHandler`, while barcodes heard by `listenForBarcodes` go to `barkod_okut`. Each change of
 * the document's totals redraws the page, which keeps the sum and the marks on added stocks
 * current.
 */
import { html } from 'lit-html';
import { glb_document } from '../document/open';
import { popupHandler } from '../entry/line/addLine';
import { listenForBarcodes, scanWithCamera } from '../entry/scan/barcodes';
import { barkod_okut } from '../entry/scan/scanLine';
import { offeredTo } from '../entry/search/offered';
import { searchPage } from '../entry/search/searchPage';
import { sumText } from '../flow/editor/figures';
import { ceviriGetir } from '../languages';
import { words } from '../languages/words';
import { listStocks, lookUpBarcode } from '../templates/stock/lookups';
import { stockRow } from '../templates/stock/stockRow';
import { createWarningVibration, showAlert } from '../ui/dialogs';
import { navbar } from '../ui/navbar';
import type { Screen } from '../ui/screen';

/** The stocks that can be added to the open document. It stays open while they are. */
const screen: Screen = (page) => {
  const document = glb_document;
  if (!document) return () => html`${navbar({ title: '' })}`;

  const offered = offeredTo(document);
  const scanbarkodekle = async () => {
    const barkod = await scanWithCamera();
    const dovizi_olmayanlar_da_gelsin = !document.isTraded;
    // When the camera gives nothing, the lookup is skipped and the function ends without a
    // message.
    const found = barkod && (await lookUpBarcode({ barkod, dovizi_olmayanlar_da_gelsin }));
    if (!found) return;
    const { stok, miktar, is_terazi_barkod } = found;
    // For a scale barcode the quantity read from it is laid over the stock and reaches the popup
    // that way. For other barcodes `miktar` is left out.
    if (stok) return popupHandler(is_terazi_barkod ? { ...stok, miktar } : stok, barkod);
    createWarningVibration();
    await showAlert(ceviriGetir(words.stockNotFound));
  };

  document.onDipToplamChanged.subscribe(page.redraw, page.signal);
  listenForBarcodes(page.signal, barkod_okut);
  const list = searchPage(page, {
    // `offered` is a single promise that all searches share. The request is spread after it, so
    // the request wins where both set the same field.
    find: async (request) => listStocks({ ...(await offered), ...request }),
    useCamera: scanbarkodekle,
  });

  return () => {
    // Built anew on each draw, so a stock added in the meantime is marked at the next redraw.
    const added = new Set(document.stok_listesi.map(({ stok_kodu }) => stok_kodu));
    return list.draw(
      (stok) =>
        stockRow(
          stok,
          () => void list.once(() => popupHandler(stok)),
          added.has(stok.stok_kodu ?? ''),
        ),
      'Stok Bulunamadı!',
      html`<p class="list-total" ?hidden=${!document.options.fiyat_gosterilsin}>
            <span>Yekün:</span><b class="number">${sumText(document, 'yekun')}</b>
          </p>`,
    );
  };
};

export default screen;
