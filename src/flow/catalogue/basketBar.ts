import { html, type TemplateResult } from 'lit-html';
import { actionBar } from '../../ui/actionBar';
import { icon } from '../../ui/icon';
import './basketBar.less';

/** Below the picture cards from the start: coming with the first piece, it would take the next taps on "+". */
export const basketBar = (count: number, open: () => unknown): TemplateResult =>
  actionBar(html`
    <button
      type="button"
      class="button button-fill button-large open-basket"
      ?disabled=${count === 0}
      @click=${open}
    >
      ${icon('basket-shopping')}<span>Sepet (${count} Ürün)</span>
    </button>
  `);
