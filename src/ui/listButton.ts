import { html, type TemplateResult } from 'lit-html';
import { icon } from './icon';
import './listButton.less';

/** A row of a list that does something, or leads somewhere. */
export const listButton = (sign: string, text: string, act: () => unknown): TemplateResult => html`
  <li>
    <button type="button" class="item-link item-content list-button-row" @click=${act}>
      <div class="item-media">${icon(sign)}</div>
      <div class="item-inner"><div class="item-title">${text}</div></div>
    </button>
  </li>
`;
