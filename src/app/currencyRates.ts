import { html, type TemplateResult } from 'lit-html';
import { formatNumeric } from '../base/numbers';
import { ceviriGetir } from '../languages';
import { cachedData } from '../store/referenceCache';
import { refreshCurrencies } from '../templates/sync/download';
import { facts } from '../ui/facts';
import { icon } from '../ui/icon';
import { texts } from './texts';
import './currencyRates.less';

let refreshing = false;

/** Asks the back office for today's rates; the list then shows what the device holds. */
async function onPariteleriYenileClicked(redraw: () => void): Promise<void> {
  refreshing = true;
  redraw();
  try {
    await refreshCurrencies();
  } finally {
    refreshing = false;
    redraw();
  }
}

function rates(): TemplateResult {
  if (refreshing) return html`<div class="spinner"></div>`;
  const { DOVIZ } = cachedData;
  if (DOVIZ.length === 0) return html`<p class="quiet">${ceviriGetir(texts.noCurrencies)}</p>`;
  return facts(
    DOVIZ.map(({ sembol, carpan }) => ({
      label: sembol ?? '',
      value: formatNumeric(String(carpan ?? '')),
      look: 'number',
    })),
  );
}

/** The currency rates in the side panel, folded away until they are wanted. */
export const currencyRates = (redraw: () => void): TemplateResult => html`
  <details class="rates">
    <summary>
      <span class="item-media">${icon('coins')}</span>${ceviriGetir(texts.currencyRates)}${icon('chevron-down')}
    </summary>
    ${rates()}
    <button
      type="button"
      class="button button-fill button-large color-green"
      ?disabled=${refreshing}
      @click=${() => onPariteleriYenileClicked(redraw)}
    >
      ${ceviriGetir(texts.refreshRates)}
    </button>
  </details>
`;
