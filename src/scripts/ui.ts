import { application_name } from '../base/settings';
import { ask } from '../ui/dialogs';

export {
  ask,
  askConfirm,
  askPassword,
  confirmationDialog,
  createWarningVibration,
  dbErrorHandler,
  hidePreloader,
  showAlert,
  showPreloader,
} from '../ui/dialogs';
export { injectCSS } from '../ui/injectCSS';
export { initKeypad } from '../ui/keypadField';
export { goBack, mainView, myApp, navigate } from '../ui/screen';
export { hidePreloader2, showPreloader2 } from '../ui/waiting';
export { drawMenu as anamenuyetkileri } from '../zpages/workgroup';

/** A message that must be confirmed. */
export async function alertDialog(text: string): Promise<true> {
  await ask({ text, protect: true, buttons: [{ text: 'Tamam', answer: true, strong: true }] });
  return true;
}

/** A message whose one button reads `text`. */
export async function nnalert(message: string, text: string): Promise<void> {
  await ask({ title: application_name, text: message, buttons: [{ text, answer: true }] });
}

/** The soft keyboard closes when its field loses the focus. */
export function keyboardClose(): void {
  document.querySelector<HTMLElement>('input:focus, textarea:focus')?.blur();
}

/** Keeps a double tap from acting twice, on a button that a script has added. */
export function disableButtonFor(elem: Element, ms?: number): void {
  elem.classList.add('disabled');
  setTimeout(() => elem.classList.remove('disabled'), ms || 400);
}

export function PBEnable(): void {
  for (const button of document.querySelectorAll('.popup.modal-in .button')) {
    button.classList.remove('disabled');
  }
}

/** Disables nothing: the actions of popups guard themselves. */
export const PBDisable = <T>(action: () => T): T => action();
