/*
 * Draws the orders that a query has found, either as a plain scrolling list or as a table with
 * search, sorting and page buttons. Both share `row`, whose checkbox ticks an order. Nothing is
 * kept here: page, sorting, search text and ticks live in the `OrderList`. Each handler changes
 * that list and then calls `redraw`, without which the change would not show.
 */
import { html, nothing, type TemplateResult } from 'lit-html';
import { live } from 'lit-html/directives/live.js';
import { ceviriGetir } from '../../languages';
import { words } from '../../languages/words';
import { icon } from '../../ui/icon';
import type { PagedList } from '../../ui/pagedList';
import { optionsOf } from '../../ui/select';
import type { Column, OrderList } from './orderList';
import { texts } from './texts';
import './listView.less';

const PAGE_SIZES = [5, 10, 20, 50].map((size) => ({ value: String(size), text: `${size} Satır` }));

/**
 * Groups thousands with a comma, whatever the device's language: 1234 reads 1,234.
 */
const count = new Intl.NumberFormat('en').format;

const row =
  <O>(list: OrderList<O>, columns: readonly Column<O>[], redraw: () => void) =>
  (order: O) => {
    const toggle = () => {
      list.toggle(order);
      redraw();
    };
    // A tap changes the checkbox before anything is drawn, so `live` compares with the box itself
    // and not with the value drawn last.
    return html`
      <label class="order-row">
        <input type="checkbox" .checked=${live(list.ticks.has(order))} @change=${toggle} />
        ${columns.map(({ text }) => html`<span>${text(order)}</span>`)}
      </label>
    `;
  };

/** The orders below the titles of their columns. `scrolled` has them page by page. */
export const plainList = <O>(
  list: OrderList<O> | undefined,
  scrolled: PagedList<O>,
  columns: readonly Column<O>[],
  redraw: () => void,
): TemplateResult => html`
  <div class="order-row order-titles">
    <span>${ceviriGetir(texts.tick)}</span>
    ${columns.map(({ title }) => html`<span>${ceviriGetir(title)}</span>`)}
  </div>
  ${
    list
      ? scrolled.draw((order) => html`<li>${row(list, columns, redraw)(order)}</li>`, '')
      : html`<p class="no-rows">${ceviriGetir(texts.searchFirst)}</p>`
  }
`;

/** One page of the orders, with what searches, sorts and turns them. */
export function orderTable<O>(
  list: OrderList<O>,
  columns: readonly Column<O>[],
  redraw: () => void,
): TemplateResult {
  // Read afresh at each draw. `ticks` is the list's own set, so clearing it below clears the ticks
  // on every page, also those of orders that the search hides.
  const { page, sorted, ticks } = list;
  const { all, found, pages, first, last } = list.counts;
  const act = (change: () => void) => () => {
    change();
    redraw();
  };
  // Typing alone changes nothing; the text takes effect on Enter, and the list then goes back to
  // its first page.
  const search = ({ key, target }: KeyboardEvent) => {
    if (key !== 'Enter' || !(target instanceof HTMLInputElement)) return;
    // The soft keyboard would cover what is found.
    target.blur();
    list.search(target.value);
    redraw();
  };
  // The list works out the new page: from page 3 with 10 rows to 20 rows a page leads to page 2,
  // so row 21 stays in view.
  const resize = ({ target }: Event) => {
    list.resize(Number((target as HTMLSelectElement).value));
    redraw();
  };
  // A second press on the same column reverses the order. Columns are compared by identity, so
  // each draw has to pass the same column objects, or the arrow is lost and the order never turns.
  const title = (column: Column<O>) => html`
    <button type="button" aria-pressed=${sorted?.column === column} @click=${act(() => list.sortBy(column))}>
      ${ceviriGetir(column.title)}
      ${sorted?.column === column ? icon(sorted.descending ? 'caret-down' : 'caret-up') : nothing}
    </button>
  `;
  // Serves the numbers as well as the back and forward buttons. Those two may point to page 0 or
  // past the last one, and are disabled then; `list.page` itself checks no bounds.
  const turn = (text: string | number, to: number) => html`
    <button
      type="button"
      class="button button-outline"
      aria-current=${to === page ? 'page' : nothing}
      ?disabled=${to < 1 || to > pages}
      @click=${act(() => {
        list.page = to;
      })}
    >
      ${text}
    </button>
  `;
  // The first, the last, and one between them: more don't fit beside the two buttons.
  const numbers = new Set([1, Math.max(Math.min(Math.max(page, 2), pages - 1), 1), pages]);

  // Of 9 pages, page 5 offers 1, 5 and 9, and page 1 offers 1, 2 and 9. With a single page all
  // three fall together, and the set keeps one.
  return html`
    <div class="order-table">
      <div class="table-tools">
        <span>${ticks.size > 0 ? `${count(ticks.size)} Satır Seçildi` : 'Satır seçiniz'}</span>
        <button type="button" class="button button-outline" @click=${act(() => ticks.clear())}>
          Seçimleri Temizle
        </button>
      </div>
      <div class="table-tools">
        <select aria-label="Satır" @change=${resize}>${optionsOf(PAGE_SIZES, list.pageSize)}</select>
        <input type="text" enterkeyhint="search" aria-label="Ara:" placeholder="Ara:" .value=${list.searchText} @keydown=${search} />
      </div>
      <div class="table-titles">${columns.map(title)}</div>
      ${found > 0 ? list.shown.map(row(list, columns, redraw)) : html`<p class="no-rows">${ceviriGetir(words.noResult)}</p>`}
      <p class="table-info quiet">
        ${count(found)} Sonuçtan ${count(first)}-${count(last)} Arası Gösteriliyor
        ${found < all ? `(${count(all)} Sonuçtan Filtrelendi)` : nothing}
      </p>
      <div class="table-tools page-numbers">
        ${turn('Geri', page - 1)} ${[...numbers].map((to) => turn(to, to))} ${turn('İleri', page + 1)}
      </div>
    </div>
  `;
}
