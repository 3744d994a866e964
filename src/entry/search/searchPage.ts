import { html, nothing, type TemplateResult } from 'lit-html';
import { ceviriGetir } from '../../languages';
import { words } from '../../languages/words';
import { type StockGroup, stok_gruplari_getir } from '../../store/stock/stockGroups';
import type { StockListRequest, StockListRow } from '../../store/stock/stockSearch';
import type { listStocks } from '../../templates/stock/lookups';
import { askStockGroup } from '../../templates/stock/stockGroup';
import { texts as stockTexts } from '../../templates/stock/texts';
import { dbErrorHandler } from '../../ui/dialogs';
import { oneAtATime } from '../../ui/guard';
import { icon } from '../../ui/icon';
import { navbar } from '../../ui/navbar';
import { PAGE_SIZE, pagedList } from '../../ui/pagedList';
import type { Page } from '../../ui/screen';
import { searchField } from '../../ui/searchField';
import { getSearchPrefs, setupSearchPrefs } from './searchPrefs';
import './searchPage.less';

interface SearchPage {
  find(request: StockListRequest): ReturnType<typeof listStocks>;
  useCamera(): Promise<unknown>;
}

/** A stock list with the device's search options, a group filter and a camera button. */
export function searchPage(page: Page, { find, useCamera }: SearchPage) {
  const list = pagedList<StockListRow>(page.redraw);
  let text = '';
  let gruplar: StockGroup[] = [];
  let grup = { ana_grup_kodu: '', alt_grup_kodu: '' };

  const doSearch = (barkod?: string) => {
    const { target, criteria } = getSearchPrefs();
    const request = {
      ...grup,
      arama_text: barkod ?? text,
      arama_filtre_tipi: barkod ? ('2' as const) : target,
      arama_sekli: criteria,
      pageSize: PAGE_SIZE,
    };
    void list.search((pageIndex) => find({ ...request, pageIndex }));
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

  doSearch();

  const draw = (
    row: (stok: StockListRow) => TemplateResult,
    empty: string,
    beside: unknown = nothing,
  ) => {
    return html`
      ${navbar({
        title: ceviriGetir(words.pickStock),
        right: html`<button
          type="button"
          class="link icon-only"
          aria-label=${ceviriGetir(words.searchOptions)}
          @click=${() => once(() => setupSearchPrefs(() => doSearch()))}
        >
          ${icon('filter')}
        </button>`,
      })}
      <div class="toolbar toolbar-bottom bottom-bar">
        <div class="toolbar-inner">
          <button type="button" class="bottom-item" @click=${() => once(useCamera)}>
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
          ${beside}
        </div>
        ${list.draw(row, empty)}
      </div>
    `;
  };

  return { draw, once, searchBarcode: (barkod: string) => doSearch(barkod) };
}
