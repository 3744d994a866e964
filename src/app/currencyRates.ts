/*
 * Draws the cached currencies as a collapsible list, with a button that downloads them again. The
 * outer function sets up the refresh and the function it returns does the drawing; the spinner and
 * the disabled button both follow the refresh's running flag.
 */
import { html, type TemplateResult } from 'lit-html';
import { formatNumeric } from '../base/numbers';
import { ceviriGetir } from '../languages';
import { cachedData } from '../store/referenceCache';
import { refreshCurrencies } from '../templates/sync/download';
import { facts } from '../ui/facts';
import { oneAtATime } from '../ui/guard';
import { icon } from '../ui/icon';
import { texts } from './texts';
import './currencyRates.less';

function rates(refreshing: boolean): TemplateResult {
  if (refreshing) return html`<div class="spinner"></div>`;
  // Read anew at each drawing, so a redraw after a refresh shows what the cache holds by then.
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

/** The currency rates in the side panel, collapsed at first. Returns what draws them. */
export function currencyRates(redraw: () => void): () => TemplateResult {
  // Made once, outside the returned function: a new guard for each drawing would forget that a
  // download is running.
  const onPariteleriYenileClicked = oneAtATime(refreshCurrencies, redraw);
  return () => html`
  <details class="rates">
    <summary>
      <span class="item-media">${icon('coins')}</span>${ceviriGetir(texts.currencyRates)}${icon('chevron-down')}
    </summary>
    ${rates(onPariteleriYenileClicked.running)}
    <button
      type="button"
      class="button button-fill button-large color-green"
      ?disabled=${onPariteleriYenileClicked.running}
      @click=${() => onPariteleriYenileClicked()}
    >
      ${ceviriGetir(texts.refreshRates)}
    </button>
  </details>
`;
}
