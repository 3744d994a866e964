import { html } from 'lit-html';
import type { BaseDocument } from '../../document/document';
import { scans } from '../../entry/scan/scanLine';
import { actionBar } from '../../ui/actionBar';
import { oneAtATime } from '../../ui/guard';
import { icon } from '../../ui/icon';
import type { Draw } from '../../ui/screen';
import './basketBar.less';

/** Below the picture cards from the start: coming with the first piece, it would take the next taps on "+". */
export function basketBar(document: BaseDocument, open: () => unknown): Draw {
  const openFilled = oneAtATime(async () => {
    // One with lines opens at once, so that a popup which a scan opens meanwhile lies over it.
    if (document.stok_listesi.length === 0) await scans.idle();
    if (document.stok_listesi.length > 0) await open();
  });
  // The tap may itself fill the basket, as it leaves a quantity: a button that is really disabled would miss it.
  return () =>
    actionBar(html`
      <button
        type="button"
        class="button button-fill button-large open-basket"
        aria-disabled=${document.stok_listesi.length === 0}
        @click=${openFilled}
      >
        ${icon('basket-shopping')}<span>Sepet (${document.stok_listesi.length} Ürün)</span>
      </button>
    `);
}
