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
import { optionsOf } from '../../ui/select';
import { searchTargets, type Target } from './searchPrefs';
import './stockPicker.less';

interface StockPicker {
  /** What is searched in at first. */
  target: Target;
  filter?: StockListRequest;
  pick(stok: StockListRow): unknown;
  empty: string;
}

/** A page on which a stock is searched and tapped, apart from any document. */
export function stockPicker(page: Page, { target, filter, pick, empty }: StockPicker): Draw {
  const list = pagedList<StockListRow>(page.redraw);
  const targets = searchTargets.map(([value, name]) => ({ value, text: ceviriGetir(name) }));
  let [text, searched] = ['', target];
  const doSearch = () => {
    const request = {
      ...filter,
      arama_text: text,
      arama_filtre_tipi: searched,
      pageSize: PAGE_SIZE,
    };
    void list.search((pageIndex) => listStocks({ ...request, pageIndex }));
  };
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
        <select
          class="search-kind"
          aria-label="Arama Kriteri"
          @change=${(event: Event) => {
            searched = (event.target as HTMLSelectElement).value as Target;
            doSearch();
          }}
        >
          ${optionsOf(targets, searched)}
        </select>
      </div>
      ${list.draw((stok) => stockRow(stok, () => pick(stok)), empty)}
    </div>
  `;
}
