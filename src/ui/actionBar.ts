import { html, type TemplateResult } from 'lit-html';
import './actionBar.less';

/** What a page or popup is for, in reach of the thumb: its main button, and what else there is. */
export const actionBar = (buttons: TemplateResult): TemplateResult => html`
  <div class="toolbar toolbar-bottom action-bar">
    <div class="toolbar-inner">${buttons}</div>
  </div>
`;
