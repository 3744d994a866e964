import { html } from 'lit-html';
import { formatNumeric } from '../base/numbers';
import type { BaseDocument } from '../document/document';
import { glb_document } from '../document/open';
import { SIPARISDISI_STOK_KONTROL_TIP } from '../document/options';
import { userNumber } from '../domain/user';
import { popupHandler } from '../entry/line/addLine';
import { listenForBarcodes, scanWithCamera } from '../entry/scan/barcodes';
import { barkod_okut, rangeOf } from '../entry/scan/scanLine';
import { getSearchPrefs, setupSearchPrefs } from '../entry/search/searchPrefs';
import { ceviriGetir } from '../languages';
import { words } from '../languages/words';
import { type StockGroup, stok_gruplari_getir } from '../store/stock/stockGroups';
import type { StockFilter, StockListRow } from '../store/stock/stockSearch';
import { listStocks, lookUpBarcode } from '../templates/stock/lookups';
import { askStockGroup } from '../templates/stock/stockGroup';
import { stockRow } from '../templates/stock/stockRow';
import { texts as stockTexts } from '../templates/stock/texts';
import { createWarningVibration, dbErrorHandler, showAlert } from '../ui/dialogs';
import { oneAtATime } from '../ui/guard';
import { icon } from '../ui/icon';
import { navbar } from '../ui/navbar';
import { PAGE_SIZE, pagedList } from '../ui/pagedList';
import type { Screen } from '../ui/screen';
import { searchField } from '../ui/searchField';
import { texts } from './document_stokekle.texts';
import './document_stokekle.less';

/** The filter that a document puts on every stock search. */
async function offeredTo(document: BaseDocument): Promise<StockFilter> {
  const { evrak, rules, options, stok_listesi } = document;
  const onlyOrdered =
    options.is_siparis &&
    options.siparisdisi_stok_kontrol_tip === SIPARISDISI_STOK_KONTROL_TIP.EKLEME;
  const cariTeminSartlari = await rangeOf(document);
  return {
    stok_kodlari: onlyOrdered ? stok_listesi.map(({ stok_kodu }) => stok_kodu) : [],
    miktari_olanlar_listelensin:
      rules.isUnloading === true ||
      (rules.offersStockInHand === true && userNumber('miktari_olan_stoklar_listelensin') === 1),
    depo_kodu: evrak.depoid ?? '',
    ...(cariTeminSartlari && { cariTeminSartlari }),
  };
}

/** The stocks that can be added to the open document. It stays open while they are. */
const screen: Screen = (page) => {
  const document = glb_document;
  if (!document) return () => html`${navbar({ title: '' })}`;

  const offered = offeredTo(document);
  const list = pagedList<StockListRow>(page.redraw);
  let text = '';
  let gruplar: StockGroup[] = [];
  let grup = { ana_grup_kodu: '', alt_grup_kodu: '' };

  const doSearch = () => {
    const { target, criteria } = getSearchPrefs();
    const request = {
      ...grup,
      arama_text: text,
      arama_filtre_tipi: target,
      arama_sekli: criteria,
      pageSize: PAGE_SIZE,
    };
    void list.search(async (pageIndex) =>
      listStocks({ ...(await offered), ...request, pageIndex }),
    );
  };

  // One guard for all buttons and rows: a second tap starts nothing else either.
  const once = oneAtATime((act: () => Promise<unknown>) => act().catch(dbErrorHandler));

  const stokgrupsecimlistesi = async () => {
    if (gruplar.length === 0) gruplar = await stok_gruplari_getir();
    const chosen = await askStockGroup(gruplar, grup);
    if (!chosen) return;
    grup = chosen;
    doSearch();
  };

  const scanbarkodekle = async () => {
    const barkod = await scanWithCamera();
    const found = barkod && (await lookUpBarcode({ barkod }));
    if (!found) return;
    const { stok, miktar, is_terazi_barkod } = found;
    if (stok) return popupHandler(is_terazi_barkod ? { ...stok, miktar } : stok, barkod);
    createWarningVibration();
    await showAlert(ceviriGetir(words.stockNotFound));
  };

  document.onDipToplamChanged.subscribe(page.redraw, page.signal);
  listenForBarcodes(page.signal, barkod_okut);
  doSearch();

  return () => {
    const added = new Set(document.stok_listesi.map(({ stok_kodu }) => stok_kodu));
    return html`
      ${navbar({
        title: ceviriGetir(words.pickStock),
        right: html`<button
          type="button"
          class="link icon-only"
          aria-label=${ceviriGetir(texts.searchOptions)}
          @click=${() => once(() => setupSearchPrefs(doSearch))}
        >
          ${icon('filter')}
        </button>`,
      })}
      <div class="toolbar toolbar-bottom bottom-bar">
        <div class="toolbar-inner">
          <button type="button" class="bottom-item" @click=${() => once(scanbarkodekle)}>
            ${icon('camera')}<span>${ceviriGetir(stockTexts.useBarcode)}</span>
          </button>
          <button
            type="button"
            class=${`bottom-item${grup.ana_grup_kodu ? ' selected' : ''}`}
            @click=${() => once(stokgrupsecimlistesi)}
          >
            ${icon('layer-group')}<span>${ceviriGetir(stockTexts.searchByGroup)}</span>
          </button>
        </div>
      </div>
      <div class="page-content">
        <div class="list-head">
          ${searchField({
            hint: ceviriGetir(words.searchStock),
            typed: (value) => {
              text = value;
            },
            search: doSearch,
            scannedPast: true,
          })}
          <p class="list-total" ?hidden=${!document.options.fiyat_gosterilsin}>
            <span>Yekün:</span><b class="number">${formatNumeric(document.dip_toplam.yekun)} ${document.evrak.doviz_sembol}</b>
          </p>
        </div>
        ${list.draw(
          (stok) =>
            stockRow(
              stok,
              () => void once(() => popupHandler(stok)),
              added.has(stok.stok_kodu ?? ''),
            ),
          'Stok Bulunamadı!',
        )}
      </div>
    `;
  };
};

export default screen;
