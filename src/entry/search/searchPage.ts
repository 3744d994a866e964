import { html, nothing, type TemplateResult } from 'lit-html';
import { ceviriGetir } from '../../languages';
import { words } from '../../languages/words';
import { type StockGroup, stok_gruplari_getir } from '../../store/stock/stockGroups';
import type { StockListRequest, StockListRow } from '../../store/stock/stockSearch';
import type { listStocks } from '../../templates/stock/lookups';
import { ALL_GROUPS, askStockGroup, type ChosenGroup } from '../../templates/stock/stockGroup';
import { dbErrorHandler } from '../../ui/dialogs';
import { oneAtATime } from '../../ui/guard';
import { icon } from '../../ui/icon';
import { navbar } from '../../ui/navbar';
import { PAGE_SIZE, pagedList } from '../../ui/pagedList';
import type { Page } from '../../ui/screen';
import { searchField } from '../../ui/searchField';
import { searchBar } from './controls';
import { getSearchPrefs, setupSearchPrefs } from './searchPrefs';
import './searchPage.less';

interface SearchPage {
  find(request: StockListRequest): ReturnType<typeof listStocks>;
  useCamera(): Promise<unknown>;
  /** In place of the usual question. */
  askGroup?(current: ChosenGroup): Promise<ChosenGroup>;
}

/** A stock list with the device's search options, a group filter and a camera button. */
export function searchPage(page: Page, { find, useCamera, askGroup }: SearchPage) {
  const list = pagedList<StockListRow>(page.redraw);
  let text = '';
  let gruplar: StockGroup[] = [];
  let grup = ALL_GROUPS;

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

  const stokgrupsecimlistesi = async (current: ChosenGroup) => {
    if (gruplar.length === 0) gruplar = await stok_gruplari_getir();
    return askStockGroup(gruplar, current);
  };
  const pickGroup = async () => {
    const chosen = await (askGroup ?? stokgrupsecimlistesi)(grup);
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
      ${searchBar(
        grup,
        () => once(useCamera),
        () => once(pickGroup),
      )}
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
