import { html, type TemplateResult } from 'lit-html';
import { ceviriGetir, type Text } from '../languages';
import { words } from '../languages/words';
import { icon } from './icon';
import './actionBar.less';

/** The bottom bar of a page or popup, with its main button and any others. */
export const actionBar = (buttons: TemplateResult): TemplateResult => html`
  <div class="toolbar toolbar-bottom action-bar">
    <div class="toolbar-inner">${buttons}</div>
  </div>
`;

/** A smaller button beside the main one. */
export const sideButton = (sign: string, text: Text, act: () => unknown): TemplateResult => html`
  <button type="button" class="button button-outline stacked" @click=${act}>
    ${icon(sign)}${ceviriGetir(text)}
  </button>
`;

/** The bar of a popup that is either cancelled or confirmed; `coloured` makes the two red and green. */
export const confirmBar = (
  popup: { close(): void },
  text: Text,
  confirm: () => unknown,
  { coloured = false } = {},
): TemplateResult =>
  actionBar(html`
    <button type="button" class="button button-large ${coloured ? 'color-red' : ''}" @click=${() => popup.close()}>
      ${ceviriGetir(words.cancel)}
    </button>
    <button type="button" class="button button-fill button-large ${coloured ? 'color-green' : ''}" @click=${confirm}>
      ${ceviriGetir(text)}
    </button>
  `);
