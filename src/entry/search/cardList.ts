import { html, nothing } from 'lit-html';
import { ceviriGetir, type Text } from '../../languages';
import { words } from '../../languages/words';
import { type CardName, type CardQuery, findCards } from '../../store/stock/cardSearch';
import { SEARCH_TARGETS, type SearchTarget } from '../../store/stock/stockSearch';
import { type ListPlace, PAGE_SIZE, pagedList } from '../../ui/pagedList';
import type { Page } from '../../ui/screen';
import { searchField } from '../../ui/searchField';
import { targetSelect } from './controls';
import { usualTarget } from './searchPrefs';

interface CardList {
  /** Makes the query of what is typed and of the field that is chosen to be searched. */
  query(text: string, target: SearchTarget): CardQuery;
  /** There is no choice of the field. */
  fixedTarget?: boolean;
  pick(card: CardName): unknown;
  empty: Text;
}

export interface CardSearch {
  text: string;
  /** Index into `SEARCH_TARGETS`. */
  mode: number;
  /** Where its list was left. */
  place?: ListPlace | undefined;
}

export const newCardSearch = (): CardSearch => ({ text: '', mode: Number(usualTarget()) });

/** A searched list of stock cards. It writes what is typed and chosen into `state`. */
export function cardList(page: Page, options: CardList, state = newCardSearch()) {
  const list = pagedList<CardName>(page.redraw, page.signal);
  const search = () => {
    const query = options.query(state.text, SEARCH_TARGETS[state.mode] ?? 'stok_adi');
    void list.search((pageIndex) => findCards(query, pageIndex, PAGE_SIZE), state.place);
    state.place = undefined;
  };
  const searchFor = (next: CardSearch) => {
    Object.assign(state, next);
    const field = page.el.querySelector<HTMLInputElement>('.search-field input');
    if (field) field.value = state.text;
    search();
  };
  page.onShow(() => searchFor(state));

  const typed = (text: string) => {
    state.text = text;
    if (text === '') search();
  };
  const modes = () =>
    targetSelect(state.mode, (mode) => searchFor({ ...state, mode: Number(mode) }));
  const row = (card: CardName) => html`
    <li>
      <button type="button" class="stock-row" @click=${() => options.pick(card)}>
        <span class="quiet">(${card.stok_kodu})</span> <b>${card.stok_adi}</b>
      </button>
    </li>
  `;
  return {
    search,
    /** For the way back from a page that the list opens. */
    left: (): CardSearch => ({ ...state, place: list.place() }),
    searchBarcode: (text: string) => searchFor({ text, mode: SEARCH_TARGETS.indexOf('bar_kodu') }),
    draw: () => html`
      <div class="list-head">
        ${searchField({ hint: ceviriGetir(words.searchStock), typed, search })}
        ${options.fixedTarget ? nothing : modes()}
      </div>
      ${list.draw(row, ceviriGetir(options.empty))}
    `,
  };
}
