/*
 * Offers the two languages as a select in a list row and applies a choice once the user has
 * confirmed it. The choice goes into local storage and the application is then restarted.
 */
import { html, type TemplateResult } from 'lit-html';
import { refreshApp } from '../../base/restart';
import { setlocalstorage } from '../../base/storage';
import { selected_lang } from '../../languages';
import { askConfirm } from '../../ui/dialogs';
import { icon } from '../../ui/icon';
import './languageSelect.less';

const options = [
  { code: 'tr', text: 'Türkçe' },
  { code: 'en', text: 'English' },
];

/** The language is fixed at start-up, so a change restarts the application. */
async function dil_sec(event: Event): Promise<void> {
  const select = event.target as HTMLSelectElement;
  if (await askConfirm('Dil değiştirilsin mi?')) {
    // Stored before the restart, which would otherwise begin without the new choice.
    setlocalstorage('selected_lang', select.value);
    await refreshApp();
  } else {
    // The select already shows the new choice when its change event fires, so a refusal has to put
    // the current language back.
    select.value = selected_lang;
  }
}

/** The row of a list in which the user picks the language. */
export const languageSelect = (): TemplateResult => html`
  <li>
    <label class="item-content select-row">
      <div class="item-media">${icon('language')}</div>
      <div class="item-inner">
        <div class="item-title">Dil</div>
        <select name="dil" class="item-after" @change=${dil_sec}>
          ${options.map(
            ({ code, text }) =>
              html`<option value=${code} ?selected=${code === selected_lang}>${text}</option>`,
          )}
        </select>
      </div>
    </label>
  </li>
`;
