/*
 * Draws the waiting orders as a growing list of cards and reports an order that is tapped twice.
 * The outer function runs once and keeps the number of cards shown and the last tap in its
 * closure; the function it returns runs at each draw. Calling the outer one at each draw would
 * lose both.
 */
import { html, nothing, type TemplateResult } from 'lit-html';
import { guard } from 'lit-html/directives/guard.js';
import { repeat } from 'lit-html/directives/repeat.js';
import { formatNumeric } from '../../base/numbers';
import type { SiparisBilgileri } from '../../services/marketplace/rows';
import { whenInView } from '../../ui/whenInView';
import { applyFilters, pazaryeri_filters } from './filters';
import { platformMark } from './pieces';
import './orderCards.less';

/** Cards that are drawn at first, and that are added when the user scrolls to their end. */
const CARDS = 20;
/**
 * Milliseconds between two event timestamps; a gap of exactly 250 already starts a new count.
 */
const DOUBLE_TAP = 250;

const sipDurumBadgeGetir = (picker: string | null): TemplateResult =>
  picker
    ? html`<span class="mark held">TOPLANIYOR: ${picker}</span>`
    : html`<span class="mark green">BEKLİYOR</span>`;

/** What draws the waiting orders. `pick` gets the guid of one that was tapped twice. */
export function orderCards(
  pick: (sip_guid: string) => unknown,
  redraw: () => void,
): (orders: readonly SiparisBilgileri[]) => TemplateResult {
  let end = CARDS;
  // With 45 matching orders the list shows 20, then 40, then all 45: the slice stops at the end of
  // the array, and no marker is drawn once the limit reaches its length.
  const more = whenInView(() => {
    end += CARDS;
    redraw();
  });

  let last = { sip_guid: '', timeStamp: 0, taps: 0 };
  const tapped = ({ timeStamp }: MouseEvent, sip_guid: string) => {
    // A tap on another card starts again at 1, so quick taps on two neighbours pick neither.
    const goesOn = sip_guid === last.sip_guid && timeStamp - last.timeStamp < DOUBLE_TAP;
    last = { sip_guid, timeStamp, taps: goesOn ? last.taps + 1 : 1 };
    // Tests for exactly 2, so taps at 0, 200 and 400 ms count 1, 2, 3 and pick once.
    if (last.taps === 2) pick(sip_guid);
  };

  // Runs again for a card only when a value listed in its guard changes. A new field that can
  // change while the card stands must be added there, or the card keeps showing the old one.
  const card = (order: SiparisBilgileri) => html`
    <li>
      <button type="button" class="order-card" @click=${(event: MouseEvent) => tapped(event, order.sip_guid)}>
        <span>
          ${order.is_iade ? html`<span class="mark red">İADE</span>` : nothing}
          ${sipDurumBadgeGetir(order.sip_toplayan_adi)}
        </span>
        <span>
          <strong>#${order.sip_no}</strong>
          ${order.is_iade ? nothing : html`<strong class="number">${formatNumeric(order.sip_tutar)} ₺</strong>`}
        </span>
        <span><span class="quiet">${order.sip_tarih}</span>${platformMark(order.sip_kaynak)}</span>
      </button>
    </li>
  `;

  return (orders) => {
    const shown = applyFilters(orders, pazaryeri_filters);
    return html`
      <ol class="order-cards">
        ${repeat(
          shown.slice(0, end),
          ({ is_iade, sip_id }) => `${is_iade} ${sip_id}`,
          (order) =>
            guard([order.sip_guid, order.sip_toplayan_adi, order.sip_tutar, order.sip_tarih], () =>
              card(order),
            ),
        )}
      </ol>
      ${end < shown.length ? more(end) : nothing}
    `;
  };
}
