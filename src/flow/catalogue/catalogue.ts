/*
 * Shows the stocks as picture cards by group and search, and lets the user fill the open document
 * from them. What he has searched and loaded is kept per document outside the page, so a new page
 * for the same document takes it up again instead of loading anew. Searches run through
 * `doSearch`, which replaces the search and hands the card grid a fresh loader. Quantities live in
 * the document: a change of its totals redraws the page, and the lines are matched to the cards by
 * stock code.
 */
import { html, nothing } from 'lit-html';
import { guard } from 'lit-html/directives/guard.js';
import type { BaseDocument } from '../../document/document';
import { glb_document } from '../../document/open';
import type { StokItem } from '../../document/types';
import { setupSearchPrefs } from '../../entry/search/searchPrefs';
import { ceviriGetir } from '../../languages';
import { words } from '../../languages/words';
import type { StockGroup } from '../../store/stock/stockGroups';
import { oneAtATime } from '../../ui/guard';
import { askLeave } from '../../ui/leave';
import { barButton, navbar } from '../../ui/navbar';
import { navigate, type Page, type Screen } from '../../ui/screen';
import { searchField } from '../../ui/searchField';
import { evrakIptal, onDocumentClosed, openDocument } from '../editor';
import { documentCustomer } from '../lines/edocBadge';
import { basketBar } from './basketBar';
import { type CardGrid, cardGrid } from './cardGrid';
import { type Card, type CardSearch, cardPages } from './cards';
import { cardView } from './cardView';
import { completeWhenIdle } from './completion';
import { groupBars, initGroups } from './groupBars';
import { isSold, takeScans } from './quantities';
import './catalogue.less';

/** Where the user is in the catalogue: he finds it so again when he comes back from the basket. */
interface Browsing {
  /**
   * The page that was opened last. It is replaced at each visit, as the loaded cards outlive the
   * page they were first drawn on.
   */
  page: Page;
  cards: CardGrid;
  gruplar: readonly StockGroup[];
  search: CardSearch;
  showsSearch: boolean;
  /** Scrolls to where he was. */
  scrollBack?: () => void;
}

/**
 * Keyed weakly, so that the state does not keep a document in memory.
 */
const browsed = new WeakMap<BaseDocument, Browsing>();

function begin(document: BaseDocument, page: Page): Browsing {
  // The grid lives until a document is closed, not just as long as the page. The signal also ends
  // this subscription itself.
  const closed = new AbortController();
  onDocumentClosed.subscribe(() => closed.abort(), closed.signal);
  // `browsing.page` is read at the time of the redraw, so cards that arrive later reach the page
  // then on show.
  const browsing: Browsing = {
    page,
    cards: cardGrid(() => browsing.page.redraw(), closed.signal),
    gruplar: [],
    search: { text: '', ana_grup_kodu: '', alt_grup_kodu: '' },
    showsSearch: false,
  };
  browsed.set(document, browsing);
  browsing.cards.search(cardPages(document, browsing.search));
  // The catalogue can be used before the groups are there; if they fail to load, it goes on
  // without them.
  initGroups().then((gruplar) => {
    browsing.gruplar = gruplar;
    browsing.page.redraw();
  }, console.error);
  return browsing;
}

function linesByStock(document: BaseDocument): Map<string, StokItem[]> {
  const lines = new Map<string, StokItem[]>();
  for (const line of document.stok_listesi.filter((it) => isSold(document, it))) {
    // A stock may have several lines, such as one for each unit; they stay in the document's
    // order.
    lines.set(line.stok_kodu, [...(lines.get(line.stok_kodu) ?? []), line]);
  }
  return lines;
}

/** The editor for fingers: picture cards by group and search, each with its quantity. */
export const catalogue: Screen = (page) => {
  const document = glb_document;
  const open = openDocument;
  if (!document || !open) return () => navbar({ title: '' });

  const browsing = browsed.get(document) ?? begin(document, page);
  browsing.page = page;
  // What stands in the search field, which may be ahead of the text last searched for.
  let typed = browsing.search.text;

  const doSearch = (change: Partial<CardSearch> = {}, keepsCards = false) => {
    browsing.search = { ...browsing.search, text: typed, ...change };
    browsing.cards.search(cardPages(document, browsing.search), keepsCards);
  };
  const chooseGroup = (group: Partial<CardSearch>) => {
    // Cleared before `doSearch` reads it, so that a group is shown whole. A group code that
    // `group` leaves out keeps its last value.
    typed = '';
    browsing.showsSearch = false;
    doSearch(group);
  };
  const toggleSearchbar = () => {
    browsing.showsSearch = !browsing.showsSearch;
    page.redraw();
    // The field exists only once it is drawn, so the focus comes after the redraw. When the search
    // was just hidden, nothing is found and nothing happens.
    page.el.querySelector<HTMLElement>('.search-field input')?.focus();
  };
  const setPrefs = oneAtATime(() => setupSearchPrefs(() => doSearch({}, true)));

  takeScans(document, page);
  const complete = completeWhenIdle(open);
  // With an answer other than these two, the user stays and the document remains open.
  page.onBackKey(async () => {
    const answer = await askLeave();
    if (answer === 'exit') evrakIptal(open);
    if (answer === 'save') await complete();
  });
  page.onShow(() => browsing.scrollBack?.());
  document.onDipToplamChanged.subscribe(page.redraw, page.signal);

  const searchArea = () => html`
    <div class="catalogue-search">
      ${searchField({
        hint: ceviriGetir(words.searchStock),
        initial: typed,
        typed: (text) => {
          typed = text;
        },
        search: () => typed !== browsing.search.text && doSearch(),
      })}
      ${barButton('filter', ceviriGetir(words.searchOptions), setPrefs)}
    </div>
  `;
  const showBasket = () => {
    // The position is read from the page on show, so it has to be noted before leaving.
    browsing.scrollBack = browsing.cards.mark();
    navigate(`/zpages/document_body_2_basket/${open.id ?? ''}`);
  };
  const drawBasketBar = basketBar(document, showBasket);
  const head = () => [
    groupBars(browsing.gruplar, browsing.search, chooseGroup),
    browsing.showsSearch ? searchArea() : nothing,
  ];

  return () => {
    const lines = linesByStock(document);
    // Only a card whose lines have changed is drawn again.
    const card = (it: Card) => {
      const own = lines.get(it.stok_kodu) ?? [];
      // Lines of 2 in unit 1 and 3 in unit 2 give "1:2,2:3". As text, equal states compare as
      // equal, which new arrays would not.
      const state = own.map(({ birim_id, miktar }) => `${birim_id}:${miktar}`).join();
      return guard([it, state], () => cardView(document, it, own.length > 0));
    };
    return html`
      ${navbar({
        title: ceviriGetir(open.kind.editor.title(document)),
        subtitle: documentCustomer(document),
        right: barButton('magnifying-glass', ceviriGetir(words.searchStock), toggleSearchbar),
      })}
      ${drawBasketBar()}
      ${browsing.cards.draw(head(), card)}
    `;
  };
};
