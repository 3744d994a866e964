import { ceviriGetir } from '../languages';
import { words } from '../languages/words';
import { closeApp } from '../platform/device';
import { ask, showAlert } from './dialogs';
import { texts } from './texts';

/** Asks whether to save or discard the input before a page is left. */
export const askLeave = (): Promise<'stay' | 'exit' | 'save' | undefined> =>
  ask({
    title: ceviriGetir(words.notice),
    text: ceviriGetir(texts.whatToDo),
    buttons: [
      { text: ceviriGetir(texts.stay), answer: 'stay' },
      { text: ceviriGetir(texts.exit), answer: 'exit' },
      { text: ceviriGetir(texts.save), answer: 'save', strong: true },
    ],
  });

/** Asks before input is lost that can't be saved as it is. */
export const askDiscard = async (): Promise<boolean> =>
  (await ask({
    title: ceviriGetir(words.notice),
    text: ceviriGetir(texts.notSaved),
    buttons: [
      { text: ceviriGetir(texts.stay), answer: false, strong: true },
      { text: ceviriGetir(texts.exit), answer: true, color: 'red' },
    ],
  })) === true;

/** Class of a popup whose input the back key does not discard without asking. */
export const ASKS_ON_LEAVE = 'asks-on-leave';

const typed = new WeakSet<EventTarget>();

/** Follows what is typed and chosen in all fields. */
export function watchInput(): void {
  document.addEventListener('input', ({ target }) => target && typed.add(target));
}

/** Whether a form holds something that the user has entered. A search is soon repeated. */
export const hasInput = (form: HTMLElement): boolean =>
  [...form.querySelectorAll('.form-field :is(input, select, textarea)')].some((it) =>
    typed.has(it),
  );

/** Exits the application. In a browser only the user can close the tab. */
export async function exitApp(): Promise<void> {
  if (!(await closeApp())) await showAlert(ceviriGetir(texts.closeTab));
}
