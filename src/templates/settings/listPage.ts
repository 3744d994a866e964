/*
 * Gives the settings popups a common frame with a title, a close button and the content below. The
 * caller passes in the function that closes its popup and may add a second button, as the backup
 * list does for choosing files.
 */
import { html, nothing, type TemplateResult } from 'lit-html';
import { ceviriGetir } from '../../languages';
import { words } from '../../languages/words';
import { actionBar } from '../../ui/actionBar';
import { navbar } from '../../ui/navbar';

/** The page of a popup that lists something, with its close button and maybe another. */
export const listPage = (
  title: string,
  close: () => void,
  content: unknown,
  button: unknown = nothing,
): TemplateResult => html`
  <div class="page">
    ${navbar({ title })}
    ${actionBar(html`
      <button type="button" class="button button-fill button-large color-red" @click=${() => close()}>
        ${ceviriGetir(words.close)}
      </button>
      ${button}
    `)}
    <div class="page-content">${content}</div>
  </div>
`;

/**
 * Stands in as the content of `listPage` when a list is empty. The text is inserted as text, so
 * markup in it is not interpreted.
 */
export const nothingListed = (text: string): TemplateResult =>
  html`<div class="block text-align-center"><b>${text}</b></div>`;
