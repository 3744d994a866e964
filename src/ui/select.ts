import { html, type TemplateResult } from 'lit-html';
import { live } from 'lit-html/directives/live.js';
import type { Numeral } from '../base/numbers';
import { icon } from './icon';
import { navigate } from './screen';

export interface Option {
  value: Numeral | null;
  text: string | null;
}

/** The options of a select. Every redraw selects `chosen` again, whatever the user picked. */
export const optionsOf = (list: readonly Option[], chosen: Numeral): TemplateResult[] =>
  list.map(
    ({ value, text }) =>
      html`<option value=${value} .selected=${live(String(value) === String(chosen))}>${text}</option>`,
  );

/** Opens the options of the select beside it as a list that can be searched. */
export const searchLink = (id: string, hint: string): TemplateResult => html`
  <button
    type="button"
    id=${id}
    class="search-link"
    aria-label=${hint}
    data-input-placeholder=${hint}
    @click=${() => navigate(`/zpages/smart_select/${id}`)}
  >
    ${icon('magnifying-glass')}
  </button>
`;
