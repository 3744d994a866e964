import { render } from 'lit-html';
import { orderCards } from '../../src/kinds/marketplace/orderCards';
import type { SiparisBilgileri } from '../../src/services/marketplace/rows';

declare global {
  /** Microseconds from a loaded list to its layout, and how many cards that touches. */
  var redrawOne: (orders: SiparisBilgileri[]) => { time: number; touched: number };
}

const TIMES = 200;

globalThis.redrawOne = (orders) => {
  const place = document.body.appendChild(document.createElement('div'));
  const cards = orderCards(
    () => {},
    () => {},
  );
  const draw = (loaded: SiparisBilgileri[]) => {
    render(cards(loaded), place);
    return place.offsetHeight;
  };
  draw(orders);
  // Every load brings all orders anew. The newest one, which is in view, changes hands.
  const loads = Array.from({ length: TIMES }, (_, n) =>
    orders.map((order) => ({
      ...order,
      sip_toplayan_adi: order === orders.at(-1) ? `Toplayan ${n}` : null,
    })),
  );
  const changes = new MutationObserver(() => {});
  changes.observe(place, { subtree: true, childList: true, characterData: true, attributes: true });

  const start = performance.now();
  for (const loaded of loads) draw(loaded);
  const time = ((performance.now() - start) * 1000) / TIMES;

  const touched = new Set(
    changes.takeRecords().map(({ target }) => target.parentElement?.closest('li')),
  ).size;
  place.remove();
  return { time, touched };
};
