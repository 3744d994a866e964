import { html, type TemplateResult } from 'lit-html';
import './tabs.less';

/** A row of tabs. Their owner decides which one is shown. */
export const tabs = <Tab extends string>(
  names: readonly (readonly [tab: Tab, name: string])[],
  shown: Tab,
  show: (tab: Tab) => unknown,
): TemplateResult => html`
  <div class="page-tabs" role="tablist">
    ${names.map(
      ([tab, name]) =>
        html`<button type="button" role="tab" aria-selected=${tab === shown} @click=${() => tab !== shown && show(tab)}>${name}</button>`,
    )}
  </div>
`;
