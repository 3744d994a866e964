import { ceviriGetir } from '../languages';
import { words } from '../languages/words';
import { closeApp } from '../platform/device';
import { ask, showAlert } from './dialogs';
import { texts } from './texts';

/** Asks what becomes of what was entered on a page that the user is about to leave. */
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

/** Ends the application. A browser's tab is the user's to close. */
export async function exitApp(): Promise<void> {
  if (!(await closeApp())) await showAlert(ceviriGetir(texts.closeTab));
}
