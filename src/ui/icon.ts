import { html, type TemplateResult } from 'lit-html';

/** A sign of the icon font, by its name there. It says nothing to a screen reader. */
export const icon = (name: string): TemplateResult =>
  html`<i class="fa-solid fa-${name}" aria-hidden="true"></i>`;
