import { html, type TemplateResult } from 'lit-html';

/** The content of a page that can be pulled down; `app/pullToRefresh.ts` says what that downloads. */
export const pullable = (content: unknown): TemplateResult => html`
  <div class="page-content ptr-content">
    <div class="ptr-preloader"><div class="preloader"></div><div class="ptr-arrow"></div></div>
    ${content}
  </div>
`;
