import { html, nothing, type TemplateResult } from 'lit-html';
import { ceviriGetir } from '../languages';
import { words } from '../languages/words';
import { icon } from './icon';
import { isNoticed, noticeInBar } from './notice';
import { pressBack } from './screen';
import './navbar.less';

export interface NavbarParts {
  title: string | TemplateResult;
  subtitle?: string | TemplateResult;
  /** In place of the back button. */
  left?: TemplateResult;
  right?: TemplateResult | undefined;
}

/** An icon in the bar. */
export const barButton = (name: string, label: string, act: () => unknown): TemplateResult =>
  html`<button type="button" class="link icon-only" aria-label=${label} @click=${act}>${icon(name)}</button>`;

/** For a page on which it does something else than the back key. */
export const backButton = (act: () => unknown): TemplateResult =>
  barButton('arrow-left', ceviriGetir(words.back), act);

/** The bar on top of a page; its back button does what the back key does. */
export const navbar = ({ title, subtitle, left, right }: NavbarParts): TemplateResult => html`
  <div class="navbar">
    <div class="navbar-bg"></div>
    <div class="navbar-inner">
      <div class="left">
        ${left ?? backButton(pressBack)}
      </div>
      <div class=${isNoticed() ? 'title noticed' : 'title'}>
        ${title}${subtitle ? html`<span class="subtitle">${subtitle}</span>` : nothing}
      </div>
      ${noticeInBar()} ${right ? html`<div class="right">${right}</div>` : nothing}
    </div>
  </div>
`;
