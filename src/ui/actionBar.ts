import { html, type TemplateResult } from 'lit-html';
import './actionBar.less';

/** The bottom bar of a page or popup, with its main button and any others. */
export const actionBar = (buttons: TemplateResult): TemplateResult => html`
  <div class="toolbar toolbar-bottom action-bar">
    <div class="toolbar-inner">${buttons}</div>
  </div>
`;
