/*
 * Draws the card screen for the kinds listed in `SATISV2TIPLER`, on the document that is open when
 * the screen starts. Searches and group choices change one shared `listing`, from which the card
 * grid loads its pages. Steppers and scans change the document, and its totals event redraws the
 * screen. The basket popup and the back key's save answer both finish through the same `leadOn`.
 */
import { html, nothing } from 'lit-html';
import { dovizSembolGetir } from '../../base/numbers';
import type { BaseDocument } from '../../document/document';
import { glb_document } from '../../document/open';
import type { PreparedStock } from '../../document/types';
import { targetSelect } from '../../entry/search/controls';
import { basketBar } from '../../flow/catalogue/basketBar';
import { cardGrid } from '../../flow/catalogue/cardGrid';
import type { Card } from '../../flow/catalogue/cards';
import { cardView, stockFigures } from '../../flow/catalogue/cardView';
import { completeWhenIdle } from '../../flow/catalogue/completion';
import { groupBars, initGroups } from '../../flow/catalogue/groupBars';
import { inTurn, lineOf, stokMiktarDegistir, takeScans } from '../../flow/catalogue/quantities';
import { closeDocument, evrakIptal, openDocument } from '../../flow/editor';
import { documentCustomer } from '../../flow/lines/edocBadge';
import { ceviriGetir } from '../../languages';
import { words } from '../../languages/words';
import type { StockGroup } from '../../store/stock/stockGroups';
import { stockPicture } from '../../templates/stock/picture';
import { askConfirm, showAlert } from '../../ui/dialogs';
import { oneAtATime } from '../../ui/guard';
import { askLeave } from '../../ui/leave';
import { backButton, barButton, navbar } from '../../ui/navbar';
import { goBackTo, type Screen } from '../../ui/screen';
import { searchField } from '../../ui/searchField';
import { type Step, stepper } from '../../ui/stepper';
import { showBasket } from './basketPopup';
import { type Listing, SATISV2TIPLER, stoklari_yenile, withinStock } from './cardModes';
import './cardScreen.less';

function firstUnitCard(document: BaseDocument, stok: PreparedStock) {
  const value = lineOf(document, stok)?.miktar ?? 0;
  // Unlike in the basket, no `leastOf` holds the step up, so a card can be stepped from 1 down to
  // 0.
  const stok_miktar_degistir = (step: Step) =>
    inTurn(() =>
      stokMiktarDegistir(document, stok, withinStock(document, stok.depodaki_miktar, step)),
    );
  return html`
    <li class=${value > 0 ? 'stock-card taken' : 'stock-card'}>
      <strong>${stok.stok_adi}</strong>
      <p class="card-facts"><span>${stok.tmp_katsayi} ${stok.tmp_birim}</span>${stockFigures(document, stok)}</p>
      ${stockPicture(stok)}
      <b class="card-price">${stok.tmp_girilen_fiyat} ${dovizSembolGetir(stok.doviz_sembol)}</b>
      <div class="card-controls">
        ${stepper({ name: stok.stok_adi, unit: stok.tmp_birim, value, change: stok_miktar_degistir })}
      </div>
    </li>
  `;
}

/** A stock with colours or sizes gets the catalogue's card: its line must say which. */
function card(document: BaseDocument, it: Card): unknown {
  const [stok] = it.birimler;
  // A card without units gives undefined, which draws nothing.
  if (!stok || !it.is_rb_sec) return stok && firstUnitCard(document, stok);
  return cardView(document, it, lineOf(document, stok) !== undefined);
}

/** The older picture cards: each counts its stock's first unit, and the basket is a popup. */
export const cardScreen: Screen = (page) => {
  // Both are kept in constants, so later callbacks work on the document this screen was opened
  // for.
  const document = glb_document;
  const open = openDocument;
  const mode = document && SATISV2TIPLER[document.evrak.modul_tip];
  if (!document || !open || !mode) {
    // The message waits until the page is shown, and the screen still returns something to draw.
    page.onShow(() => showAlert('Bir hata oluştu ve işleme devam edilemiyor!'));
    return () => navbar({ title: '' });
  }

  const cards = cardGrid(page.redraw, page.signal, 'older-cards');
  let gruplar: readonly StockGroup[] = [];
  let listing: Listing = { text: '', target: '1', ana_grup_kodu: '', alt_grup_kodu: '' };
  // Follows each keystroke, while `listing.text` changes only when a search is started; typing
  // alone loads nothing.
  let typed = '';
  let showsSearch = false;

  const load = (change: Partial<Listing>) => {
    // The grid's callback holds this object and not `listing`, so further pages of a search keep
    // the filter they began with.
    const asked = { ...listing, ...change };
    listing = asked;
    cards.search((page_index) => stoklari_yenile(document, asked, page_index));
  };
  // A search by text clears the groups, and choosing a group clears the text, so the two do not
  // narrow each other.
  const search = (target = listing.target) =>
    load({ text: typed, target, ana_grup_kodu: '', alt_grup_kodu: '' });
  const chooseGroup = (group: Partial<Listing>) => {
    typed = '';
    showsSearch = false;
    load({ ...group, text: '' });
  };
  const openSearchbar = () => {
    showsSearch = !showsSearch;
    // The field exists only after the redraw, so the focus must come second. When the bar has just
    // been hidden, the query finds nothing and `?.` skips it.
    page.redraw();
    page.el.querySelector<HTMLElement>('.search-field input')?.focus();
  };

  takeScans(document, page);
  const leadOn = completeWhenIdle(open, mode.next);
  // A basket that is closed gives undefined, and `leadOn` is not called.
  const drawBasketBar = basketBar(
    document,
    async () => (await showBasket(document, mode.leadsOn)) && leadOn(),
  );
  // The back button asks about cancelling even when the basket is empty, and offers no saving.
  const satisv2_geridon = oneAtATime(async () => {
    if (!(await askConfirm('İşleminiz iptal edilecektir. Geri dönmek istiyor musunuz?'))) return;
    closeDocument();
    goBackTo(open.kind.pages.list);
  });
  page.onBackKey(async () => {
    // An empty document is left without a question. An answer other than exit or save keeps the
    // user on the screen.
    const answer = document.stok_listesi.length > 0 ? await askLeave() : 'exit';
    if (answer === 'exit') evrakIptal(open);
    if (answer === 'save') await leadOn();
  });
  document.onDipToplamChanged.subscribe(page.redraw, page.signal);
  // The groups load beside the cards. Until they arrive the list is empty, and a failure is logged
  // while the search goes on working.
  initGroups().then((groups) => {
    gruplar = groups;
    page.redraw();
  }, console.error);
  // An empty change loads the first listing: no text and no group.
  load({});

  const searchArea = () => html`
    <div class="older-search">
      ${searchField({
        hint: ceviriGetir(words.searchStock),
        initial: typed,
        typed: (text) => {
          typed = text;
        },
        search,
      })}
      ${targetSelect(listing.target, search)}
    </div>
  `;

  // Runs at every redraw and reads the variables above afresh, so changing one of them shows after
  // `page.redraw`.
  return () => {
    const head = [groupBars(gruplar, listing, chooseGroup), showsSearch ? searchArea() : nothing];
    return html`
      ${navbar({
        title: mode.title,
        subtitle: documentCustomer(document),
        left: backButton(satisv2_geridon),
        right: barButton('magnifying-glass', ceviriGetir(words.searchStock), openSearchbar),
      })}
      ${drawBasketBar()}
      ${cards.draw(head, (it) => card(document, it))}
    `;
  };
};
