/*
 * Draws a page for searching and tapping a stock. The typed text and the chosen field live in the
 * closure, and `doSearch` joins them with the caller's filter into one request for the paged list.
 * A tapped row goes to the caller's `pick`, which decides what happens next.
 */
import { html } from 'lit-html';
import { ceviriGetir } from '../../languages';
import { words } from '../../languages/words';
import type { StockListRequest, StockListRow } from '../../store/stock/stockSearch';
import { listStocks } from '../../templates/stock/lookups';
import { stockRow } from '../../templates/stock/stockRow';
import { navbar } from '../../ui/navbar';
import { PAGE_SIZE, pagedList } from '../../ui/pagedList';
import type { Draw, Page } from '../../ui/screen';
import { searchField } from '../../ui/searchField';
import { targetSelect } from './controls';
import type { Target } from './searchPrefs';

interface StockPicker {
  /** What is searched in at first. */
  target: Target;
  /**
   * Its text, searched field and page size are overwritten by those of the page.
   */
  filter?: StockListRequest;
  pick(stok: StockListRow): unknown;
  empty: string;
}

/** A page on which a stock is searched and tapped, apart from any document. */
export function stockPicker(page: Page, { target, filter, pick, empty }: StockPicker): Draw {
  const list = pagedList<StockListRow>(page.redraw);
  let [text, searched] = ['', target];
  const doSearch = () => {
    // Built once per search, so every further page of the list uses the same text and field,
    // whatever is typed in between.
    const request = {
      ...filter,
      arama_text: text,
      arama_filtre_tipi: searched,
      pageSize: PAGE_SIZE,
    };
    void list.search((pageIndex) => listStocks({ ...request, pageIndex }));
  };
  // Fills the list before anything is typed, with an empty search text.
  doSearch();

  return () => html`
    ${navbar({ title: ceviriGetir(words.pickStock) })}
    <div class="page-content">
      <div class="list-head">
        ${searchField({
          hint: ceviriGetir(words.searchStock),
          typed: (value) => {
            text = value;
          },
          search: doSearch,
        })}
        ${targetSelect(searched, (chosen) => {
          searched = chosen;
          doSearch();
        })}
      </div>
      ${list.draw((stok) => stockRow(stok, () => pick(stok)), empty)}
    </div>
  `;
}
