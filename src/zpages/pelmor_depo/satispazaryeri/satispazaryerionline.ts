/*
 * Shows the marketplace orders and keeps them current while the page is open. liveOrders holds the
 * rows, the failure text and the loading flag in one state object, which the screen reads on each
 * draw. Loads are started by showing the page, by socket messages, by the refresh button, by
 * siparisSec through the function handed to it, and by a timer set after a reply. They all go
 * through siparisleriYukle, where the newest call wins. Subscriptions and the timer end with
 * page.signal.
 */
import { html, nothing } from 'lit-html';
import { onPazaryeriSocketEvent } from '../../../domain/events';
import { userText } from '../../../domain/user';
import { siparisSec } from '../../../kinds/marketplace/claim';
import { keepConnected } from '../../../kinds/marketplace/connection';
import { filterCount, pazaryeri_filters } from '../../../kinds/marketplace/filters';
import { finishClosings } from '../../../kinds/marketplace/interrupted';
import { orderCards } from '../../../kinds/marketplace/orderCards';
import { PAGES } from '../../../kinds/marketplace/pages';
import { loadFailure } from '../../../kinds/marketplace/replies';
import { ringBell } from '../../../platform/device';
import { PazaryeriService } from '../../../services/marketplace/client';
import type { SiparisBilgileri } from '../../../services/marketplace/rows';
import { PAZARYERI_SOCKET_MSG_TYPES, PazaryeriSocket } from '../../../services/marketplace/socket';
import { onWaitingChanged } from '../../../sync/upload/documentUpload';
import { unsentInLists } from '../../../templates/sync/syncMenu';
import { actionBar, sideButton } from '../../../ui/actionBar';
import { showAlert } from '../../../ui/dialogs';
import { oneAtATime } from '../../../ui/guard';
import { icon } from '../../../ui/icon';
import { navbar } from '../../../ui/navbar';
import { goBack, navigate, type Page, type Screen } from '../../../ui/screen';
import { isUncovered } from '../../../ui/waiting';
import './satispazaryerionline.less';

/**
 * Milliseconds from one reply to the next load. The timer is set after the reply, so a slow server
 * stretches the interval instead of piling up requests.
 */
const RELOAD = 20_000;

/** The orders of one opening of the page, kept current. */
function liveOrders(page: Page) {
  const state = {
    siparisler: undefined as SiparisBilgileri[] | undefined,
    failure: '',
    isLoading: false,
  };
  // Number of the newest load. With loads 3 and 4 both under way, the reply to 3 finds latest at 4
  // and is dropped, even if it comes in last.
  let latest = 0;
  let timer: ReturnType<typeof setTimeout> | undefined;
  page.signal.addEventListener('abort', () => clearTimeout(timer));

  async function siparisleriYukle(isAskedFor = false): Promise<void> {
    if (page.signal.aborted) return;
    const own = ++latest;
    // A load from the socket or the button replaces the one the timer would have started.
    clearTimeout(timer);
    state.isLoading = true;
    page.redraw();
    const reply = await PazaryeriService.siparisler_getir();
    if (own !== latest || page.signal.aborted) return;

    // Must be read before state.failure is overwritten below. If one timed load fails and the next
    // fails too, the second finds the old text and opens no dialog; after a success the text is
    // empty, so a new failure is told again.
    const isNews = isAskedFor || !state.failure;
    // A failed load keeps the rows of the last good one, so the cards stay in view under the
    // failure notice.
    state.siparisler = reply.data ?? state.siparisler;
    state.failure = reply.data ? '' : loadFailure(reply);
    state.isLoading = false;
    page.redraw();
    // The timer passes no argument, so isAskedFor falls back to false and a timed load counts as
    // one nobody asked for.
    timer = setTimeout(siparisleriYukle, RELOAD);
    if (reply.data) void finishClosings(reply.data);
    // A failure that lasts stands above the cards, and is not told again.
    if (state.failure && isNews && isUncovered()) void showAlert(state.failure);
  }

  page.onShow(() => {
    const { DISCONNECTED, NEW_ORDER_RECEIVED } = PAZARYERI_SOCKET_MSG_TYPES;
    onPazaryeriSocketEvent.subscribe(({ msgType }) => {
      // A lost connection changes just the mark in the navbar, so a redraw is enough. Other
      // message types load the orders anew, and a new order rings first.
      if (msgType === DISCONNECTED) return page.redraw();
      if (msgType === NEW_ORDER_RECEIVED) ringBell();
      void siparisleriYukle();
    }, page.signal);
    void siparisleriYukle();
  });
  // The pages that are opened from here wait for the socket too.
  keepConnected(page);
  return { state, siparisleriYukle };
}

/** The orders and returns that wait at the back office. */
const screen: Screen = (page) => {
  const title = 'Pazaryeri Satış';
  // Without a default warehouse code the page draws its title bar, tells why and goes back. The
  // return comes before liveOrders, so no load, timer or socket is started.
  if (!userText('varsayilan_kaynak_depo_kodu')) {
    const refusal =
      'Varsayılan depo kodu bulunmayan kullanıcı ile Pazaryeri Satış ekranı kullanılamaz!';
    page.onShow(() => showAlert(refusal).then(goBack));
    return () => navbar({ title });
  }

  const { state, siparisleriYukle } = liveOrders(page);
  const pick = oneAtATime(async (guid: string) => {
    // The row is looked up at the moment of the pick, as a reload may have replaced the list since
    // the card was drawn.
    const siparis = state.siparisler?.find(({ sip_guid }) => sip_guid === guid);
    if (siparis) await siparisSec(siparis, siparisleriYukle);
    else await showAlert('Tanımlanamayan Bir Hata Oluştu! Lütfen Siparişleri Yenileyiniz!');
  });
  const cards = orderCards(pick, page.redraw);
  // Passing true marks the load as asked for, so a lasting failure is told again to a user who
  // pressed the button.
  const refresh = oneAtATime(() => siparisleriYukle(true), page.redraw);

  let unsent = 0;
  const count = async () => {
    const { waiting, refused } = await unsentInLists();
    // Both kinds count as unsent: 2 waiting and 1 refused give "Evrak Listesi (3)", while 0 leaves
    // the brackets out.
    unsent = waiting + refused;
    page.redraw();
  };
  page.onShow(count);
  onWaitingChanged.subscribe(() => void count().catch(console.error), page.signal);

  const right = () => html`
    <span
      class=${`connection ${PazaryeriSocket.isOpen ? 'open' : ''}`}
      role="img"
      aria-label=${PazaryeriSocket.isOpen ? 'Bağlı' : 'Bağlı değil'}
    ></span>
    <button type="button" class="link icon-only filter-link" aria-label="Filtre" @click=${() => navigate(PAGES.filter)}>
      ${icon('filter')}<b>${filterCount(pazaryeri_filters) || nothing}</b>
    </button>
  `;
  // The failure goes first, since old rows may still be there beside it. Before the first reply
  // siparisler is undefined, not empty, so the page doesn't claim that there are no orders.
  const notice = ({ siparisler, failure }: typeof state) => {
    if (failure) return html`<p class="orders-notice bad" role="alert">${failure}</p>`;
    if (siparisler?.length === 0) return html`<p class="no-rows">Bekleyen Sipariş Bulunamadı!</p>`;
    return html`<p class="orders-notice quiet">Toplamak için siparişe iki kez dokununuz.</p>`;
  };

  return () => html`
    ${navbar({ title, right: right() })}
    ${actionBar(html`
      ${sideButton('list', `Evrak Listesi${unsent ? ` (${unsent})` : ''}`, () => navigate(PAGES.list))}
      <button type="button" class="button button-fill button-large" ?disabled=${refresh.running} @click=${refresh}>
        ${icon('rotate')}<span>Yenile</span>
      </button>
    `)}
    <div class="page-content">${notice(state)} ${cards(state.siparisler ?? [])}</div>
    ${state.isLoading ? html`<div class="orders-loading"><div class="spinner"></div></div>` : nothing}
  `;
};

export default screen;
