import { html, type TemplateResult } from 'lit-html';
import { ceviriGetir, type Text } from '../languages';
import { dbErrorHandler } from './dialogs';
import { oneAtATime } from './guard';
import { icon } from './icon';
import { askLeave, hasInput } from './leave';
import { barButton, navbar } from './navbar';
import { goBack, type Page } from './screen';
import { texts } from './texts';
import './formPage.less';

export const heading = (text: Text): TemplateResult =>
  html`<h2 class="form-heading">${ceviriGetir(text)}</h2>`;

interface FormBar {
  title: Text;
  save(): Promise<unknown>;
  /** The back key offers to save. Undefined: once something was entered. */
  asksOnLeave?: boolean | undefined;
}

/** Returns what draws the title bar of a form, whose check mark saves it. */
export function formBar(page: Page, { title, save, asksOnLeave }: FormBar): () => TemplateResult {
  const run = oneAtATime(() => {
    page.el.querySelector<HTMLElement>('.form-field :focus')?.blur();
    return save().catch(dbErrorHandler);
  });
  if (asksOnLeave !== false) {
    page.onBackKey(async () => {
      const answer = asksOnLeave || hasInput(page.el) ? await askLeave() : 'exit';
      if (answer === 'exit') goBack();
      if (answer === 'save') await run();
    });
  }
  return () =>
    navbar({
      title: ceviriGetir(title),
      right: barButton('check', ceviriGetir(texts.save), run),
    });
}

/** A button between the fields of a form. */
export const formButton = (sign: string, text: Text, act: () => unknown): TemplateResult => html`
  <button type="button" class="button button-outline button-large form-action" @click=${act}>
    ${icon(sign)}<span>${ceviriGetir(text)}</span>
  </button>
`;
