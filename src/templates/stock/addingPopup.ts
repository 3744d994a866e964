import { html, type TemplateResult } from 'lit-html';
import { words } from '../../languages/words';
import { confirmBar } from '../../ui/actionBar';
import { dbErrorHandler } from '../../ui/dialogs';
import { oneAtATime } from '../../ui/guard';
import { navbar } from '../../ui/navbar';
import { openPopup } from '../../ui/popup';

interface Adding {
  title: string;
  subtitle?: string;
  content(): TemplateResult;
  /** True closes the popup; on false it has said why not. */
  add(): Promise<boolean>;
}

/** A form that adds something to a stock card; undefined when the user cancels. */
export const addingPopup = ({ content, add, ...titles }: Adding): Promise<true | undefined> =>
  openPopup<true>((popup) => {
    const submit = oneAtATime(async () => {
      if (await add().catch(dbErrorHandler)) popup.close(true);
    });
    return () => html`
      <div class="page">
        ${navbar(titles)}
        ${confirmBar(popup, words.add, submit)}
        <div class="page-content">${content()}</div>
      </div>
    `;
  });
