import { html, type TemplateResult } from 'lit-html';
import { ceviriGetir } from '../languages';
import { words } from '../languages/words';
import { actionBar } from './actionBar';
import { type NavbarParts, navbar } from './navbar';
import { openPopup } from './popup';
import './facts.less';

export interface Fact {
  label: string;
  value: string | number;
  /** Classes of the value. */
  look?: string;
  /** Stands after the value, such as a button. */
  beside?: TemplateResult | undefined;
}

/** Labels with their values, one below the other. */
export const facts = (list: readonly Fact[]): TemplateResult => html`
  <dl class="facts">
    ${list.map(
      ({ label, value, look = '', beside }) =>
        html`<div><dt>${label}</dt><dd class=${look}>${value}${beside}</dd></div>`,
    )}
  </dl>
`;

export interface FactsOptions {
  /** Text of the close button. */
  close?: string;
  color?: 'red';
  /** Further classes of the popup's element. */
  className?: string;
  /** What stands on a main button beside the one that closes. */
  main?: TemplateResult;
  /** Stands below the facts, and may close them. */
  below?: (close: () => void) => unknown;
}

/** Shows facts in a popup until the user closes it. True: with its main button. */
export async function showFacts(
  bar: NavbarParts,
  list: readonly Fact[],
  { close = ceviriGetir(words.turnOff), color, className = '', main, below }: FactsOptions = {},
): Promise<boolean> {
  const answer = await openPopup<true>(
    (popup) => () =>
      html`
      <div class="page">
        ${navbar(bar)}
        ${actionBar(html`
          <button
            type="button"
            class=${`button button-large ${main ? 'button-outline' : 'button-fill'} ${color ? `color-${color}` : ''}`}
            @click=${() => popup.close()}
          >
            ${close}
          </button>
          ${main && html`<button type="button" class="button button-fill button-large" @click=${() => popup.close(true)}>${main}</button>`}
        `)}
        <div class="page-content" tabindex="0">${facts(list)}${below?.(popup.close)}</div>
      </div>
    `,
    { className },
  );
  return answer === true;
}
