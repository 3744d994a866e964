export {
  alertDialog,
  ask,
  askConfirm,
  askPassword,
  confirmationDialog,
  createWarningVibration,
  dbErrorHandler,
  hidePreloader,
  showAlert,
  showPreloader,
} from './dialogs';
export { injectCSS } from './injectCSS';
export { initKeypad } from './keypadField';
export { goBack, navigate } from './screen';
export { hidePreloader2, showPreloader2 } from './waiting';
