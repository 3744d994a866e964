import { html, type TemplateResult } from 'lit-html';
import type { Numeral } from '../../base/numbers';
import { ceviriGetir } from '../../languages';
import type { ChosenGroup } from '../../templates/stock/stockGroup';
import { texts as stockTexts } from '../../templates/stock/texts';
import { icon } from '../../ui/icon';
import { optionsOf } from '../../ui/select';
import { searchTargets, type Target } from './searchPrefs';
import { texts } from './texts';
import './controls.less';

/** Chooses what a search looks in. */
export const targetSelect = (
  chosen: Numeral,
  choose: (target: Target) => void,
): TemplateResult => html`
  <select
    class="search-kind"
    aria-label=${ceviriGetir(texts.searchIn)}
    @change=${({ target }: Event) => choose((target as HTMLSelectElement).value as Target)}
  >
    ${optionsOf(
      searchTargets.map(([value, name]) => ({ value, text: ceviriGetir(name) })),
      chosen,
    )}
  </select>
`;

/** The bar below a stock list: the camera, and the group filter. */
export const searchBar = (
  grup: ChosenGroup,
  useCamera: () => unknown,
  pickGroup: () => unknown,
): TemplateResult => html`
  <div class="toolbar toolbar-bottom bottom-bar">
    <div class="toolbar-inner">
      <button type="button" class="bottom-item" @click=${useCamera}>
        ${icon('camera')}<span>${ceviriGetir(stockTexts.useBarcode)}</span>
      </button>
      <button type="button" class=${`bottom-item${grup.ana_grup_kodu ? ' selected' : ''}`} @click=${pickGroup}>
        ${icon('layer-group')}<span>${ceviriGetir(stockTexts.searchByGroup)}</span>
      </button>
    </div>
  </div>
`;
