import { html, nothing, type TemplateResult } from 'lit-html';
import { DEPOZITO_CINS_ID } from '../../document/lines';
import type { StockListRow } from '../../store/stock/stockSearch';

/** A stock in a list that one is picked from. */
export const stockRow = (
  { stok_kodu, stok_adi, stok_cins_id }: StockListRow,
  pick: () => void,
  isAdded = false,
): TemplateResult => html`
  <li>
    <button type="button" class=${`stock-row${isAdded ? ' added' : ''}`} @click=${pick}>
      <span class="quiet">${stok_kodu}</span>
      <b>
        ${stok_cins_id === DEPOZITO_CINS_ID ? html`<span class="mark blue">DEPOZİTO</span> ` : nothing}
        ${stok_adi}
      </b>
    </button>
  </li>
`;
