import { ceviriGetir } from '../languages';
import { closeApp } from '../platform/device';
import { ask, showAlert } from './dialogs';

/** Asks what becomes of what was entered on a page that the user is about to leave. */
export const askLeave = (): Promise<'stay' | 'exit' | 'save' | undefined> =>
  ask({
    title: ceviriGetir('notice'),
    text: ceviriGetir('whatToDo'),
    buttons: [
      { text: ceviriGetir('stay'), answer: 'stay' },
      { text: ceviriGetir('exit'), answer: 'exit' },
      { text: ceviriGetir('save'), answer: 'save', strong: true },
    ],
  });

/** Ends the application. A browser's tab is the user's to close. */
export async function exitApp(): Promise<void> {
  if (!(await closeApp())) await showAlert(ceviriGetir('closeTab'));
}
