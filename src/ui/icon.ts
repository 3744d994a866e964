import { html, type TemplateResult } from 'lit-html';

/** An icon of the font by its name, hidden from screen readers. */
export const icon = (name: string): TemplateResult =>
  html`<i class="fa-solid fa-${name}" aria-hidden="true"></i>`;
