/*
 * Shows a list of choices as a sheet and resolves with the `answer` of the one tapped. The sheet
 * is drawn once into an element of its own, which is handed to the framework and removed after
 * closing. A flag shared by all callers keeps a second sheet from opening over the first.
 */
import { html, nothing, render, type TemplateResult } from 'lit-html';
import { ceviriGetir } from '../languages';
import { words } from '../languages/words';
import { WITHOUT_ANIMATION } from './dialogs';
import { icon } from './icon';
import { myApp } from './screen';
import { suspendWaits } from './waiting';
import './choose.less';

export interface Choice<Answer> {
  icon: string;
  text: string;
  /** A second line in grey. */
  note?: string;
  color?: 'red';
  /**
   * Can be any value, also a function that the caller runs once the sheet has gone.
   */
  answer: Answer;
}

let isOpen = false;

/** An action sheet at the lower edge; undefined when the user cancels. */
export function choose<Answer>(
  choices: readonly Choice<Answer>[],
  title: string | TemplateResult = '',
): Promise<Answer | undefined> {
  // A double tap would open a second sheet.
  if (isOpen) return Promise.resolve(undefined);
  isOpen = true;
  return new Promise((resolve) => {
    // Set only by a tap on a choice, just before closing. Cancelling or closing another way leaves
    // it undefined.
    let answer: Answer | undefined;
    const el = document.createElement('div');
    el.className = 'actions-modal choices';
    const button = ({ icon: sign, text, note, color, answer: value }: Choice<Answer>) => html`
      <button
        type="button"
        class="choice ${color ?? ''}"
        @click=${() => {
          answer = value;
          modal.close();
        }}
      >
        ${icon(sign)}
        <span>${text}${note ? html`<span class="quiet">${note}</span>` : nothing}</span>
      </button>
    `;
    render(
      html`
        ${title ? html`<h2>${title}</h2>` : nothing}
        ${choices.map(button)}
        <button type="button" class="choice leave" @click=${() => modal.close()}>
          ${icon('xmark')}<span>${ceviriGetir(words.cancel)}</span>
        </button>
      `,
      el,
    );
    // The click handlers above already refer to `modal`; that works because they first run on a
    // tap, after this assignment.
    const modal = myApp.actions.create({ ...WITHOUT_ANIMATION, el });
    const resumeWaits = suspendWaits();
    // Cleared before the promise resolves on `closed`, so a caller may open the next sheet as soon
    // as it has its answer.
    modal.on('close', () => {
      isOpen = false;
    });
    modal.on('closed', () => {
      resumeWaits();
      resolve(answer);
      // The framework still uses the element during its `closed` event.
      setTimeout(() => {
        modal.destroy();
        el.remove();
      });
    });
    modal.open();
  });
}
