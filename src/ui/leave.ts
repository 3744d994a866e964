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

/** Exits the application. In a browser only the user can close the tab. */
export async function exitApp(): Promise<void> {
  if (!(await closeApp())) await showAlert(ceviriGetir(texts.closeTab));
}
