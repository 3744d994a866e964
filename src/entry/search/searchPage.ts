/*
 * Builds the pages on which stocks are searched, around a shared core. `foundStocks` holds the
 * typed text and the paged list, and asks its `options` callback for the rest of the request at
 * each search. `stockPicker` feeds it a fixed filter and a locally chosen field, while
 * `searchPage` feeds it the device's preferences and the chosen group. Both run a first search
 * while the page is being set up and then search again whenever a choice changes.
 */
import { html, nothing, type TemplateResult } from 'lit-html';
import { ceviriGetir } from '../../languages';
import { words } from '../../languages/words';
import { type StockGroup, stok_gruplari_getir } from '../../store/stock/stockGroups';
import type { StockListRequest, StockListRow } from '../../store/stock/stockSearch';
import { listStocks } from '../../templates/stock/lookups';
import { ALL_GROUPS, askStockGroup, type ChosenGroup } from '../../templates/stock/stockGroup';
import { stockRow } from '../../templates/stock/stockRow';
import { dbErrorHandler } from '../../ui/dialogs';
import { oneAtATime } from '../../ui/guard';
import { barButton, navbar } from '../../ui/navbar';
import { PAGE_SIZE, pagedList } from '../../ui/pagedList';
import type { Draw, Page } from '../../ui/screen';
import { searchField } from '../../ui/searchField';
import { searchBar, targetSelect } from './controls';
import { getSearchPrefs, setupSearchPrefs, type Target } from './searchPrefs';
import './searchPage.less';

/**
 * Has the result type of `listStocks`, so a page can bring its own source of rows.
 */
type Find = (request: StockListRequest) => ReturnType<typeof listStocks>;

/** A list of stocks with its search field. `options` are read at each search. */
function foundStocks(page: Page, find: Find, options: () => StockListRequest) {
  const list = pagedList<StockListRow>(page.redraw, page.signal);
  let text = '';
  const doSearch = (instead?: StockListRequest) => {
    // Later spreads win: `options` can replace the typed text, and `instead` overrides everything
    // for this one search.
    const request = { arama_text: text, ...options(), pageSize: PAGE_SIZE, ...instead };
    // `request` is fixed here, so further pages of the list keep to the same search even if the
    // user has typed on meanwhile.
    void list.search((pageIndex) => find({ ...request, pageIndex }));
  };
  const field = (scannedPast = false) =>
    searchField({
      hint: ceviriGetir(words.searchStock),
      // Typing only records the text; the list changes when a search is run.
      typed: (value) => {
        text = value;
      },
      // Wrapped so that no argument of the field's callback can end up as `instead`.
      search: () => doSearch(),
      scannedPast,
    });
  return { list, doSearch, field };
}

interface StockPicker {
  /** What is searched in at first. */
  target: Target;
  /**
   * Goes into each search, but the field chosen on the page replaces its `arama_filtre_tipi`.
   */
  filter?: StockListRequest;
  pick(stok: StockListRow): unknown;
  empty: string;
}

/** A page on which a stock is searched and tapped, apart from any document. */
export function stockPicker(page: Page, { target, filter, pick, empty }: StockPicker): Draw {
  let searched = target;
  const { list, doSearch, field } = foundStocks(page, listStocks, () => ({
    ...filter,
    arama_filtre_tipi: searched,
  }));
  doSearch();

  return () => html`
    ${navbar({ title: ceviriGetir(words.pickStock) })}
    <div class="page-content">
      <div class="list-head">
        ${field()}
        ${targetSelect(searched, (chosen) => {
          searched = chosen;
          doSearch();
        })}
      </div>
      ${list.draw((stok) => stockRow(stok, () => pick(stok)), empty)}
    </div>
  `;
}

interface SearchPage {
  find: Find;
  useCamera(): Promise<unknown>;
  /** In place of the usual question. */
  askGroup?(current: ChosenGroup): Promise<ChosenGroup>;
}

/** A stock list with the device's search options, a group filter and a camera button. */
export function searchPage(page: Page, { find, useCamera, askGroup }: SearchPage) {
  let gruplar: StockGroup[] = [];
  let grup = ALL_GROUPS;
  // Preferences and group are read when a search starts, so a change to either needs only a
  // `doSearch` to take effect.
  const { list, doSearch, field } = foundStocks(page, find, () => {
    const { target, criteria } = getSearchPrefs();
    return { ...grup, arama_filtre_tipi: target, arama_sekli: criteria };
  });

  // One guard for all buttons and rows: a second tap starts nothing else either.
  const once = oneAtATime((act: () => Promise<unknown>) => act().catch(dbErrorHandler));

  const stokgrupsecimlistesi = async (current: ChosenGroup) => {
    // The groups are loaded at the first question and kept for the page's life; an empty answer is
    // loaded again next time.
    if (gruplar.length === 0) gruplar = await stok_gruplari_getir();
    return askStockGroup(gruplar, current);
  };
  const pickGroup = async () => {
    const chosen = await (askGroup ?? stokgrupsecimlistesi)(grup);
    // Without an answer the current group stays and no search is run.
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
        right: barButton('filter', ceviriGetir(words.searchOptions), () =>
          once(() => setupSearchPrefs(() => doSearch())),
        ),
      })}
      ${searchBar(
        grup,
        () => once(useCamera),
        () => once(pickGroup),
      )}
      <div class="page-content">
        <div class="list-head">
          ${field(true)}
          ${beside}
        </div>
        ${list.draw(row, empty)}
      </div>
    `;
  };

  // `once` is handed out so that the caller's rows can share the guard of the buttons.
  return {
    draw,
    once,
    // Searches by barcode ('2') whatever field the device prefers. Neither the typed text nor the
    // preference is changed, so the next ordinary search goes by those again.
    searchBarcode: (barkod: string) => doSearch({ arama_text: barkod, arama_filtre_tipi: '2' }),
  };
}
