/*
 * Carries a user through signing in and signing out, and ends a completed sign-in or sign-out with
 * a restart of the application. A sign-in form is checked before anything is sent, and the outcome
 * then decides between an alert and the restart. Signing out starts with a warning built from what
 * is still unfinished on this device; the restart comes later, through the events that
 * `watchSignOut` listens to. It therefore has to be subscribed before a sign-out begins.
 */
import { refreshApp } from '../../base/restart';
import { application_name } from '../../base/settings';
import type { PazaryeriEvrak } from '../../document/marketplace';
import { storedKinds } from '../../domain/storedKinds';
import { ceviriGetir } from '../../languages';
import { words } from '../../languages/words';
import { failureText } from '../../platform/network/failure';
import { openClosings } from '../../store/documents/closings';
import { countUnsentWork } from '../../store/documents/waiting';
import {
  kickPelmorUser,
  type LoginForm,
  loginRefusal,
  onSignOut,
  signIn,
} from '../../sync/account/account';
import { ask, cancelOrOk, dbErrorHandler, hidePreloader, showAlert } from '../../ui/dialogs';
import { covered, hidePreloader2, showPreloader2 } from '../../ui/waiting';
import { askTerminalAgain, openPaymentsText } from '../payments/openPayments';
import { texts as paymentTexts } from '../payments/texts';
import { texts } from './texts';

/** Signs in and restarts the application, or says why not. */
export async function onlinelogindevice(form: LoginForm): Promise<void> {
  const refusal = loginRefusal(form);
  if (refusal) return showAlert(refusal);

  // Not the waiting dialog: the back key would close it and allow a second sign-in.
  const result = await covered(() => signIn(form), 'Yükleniyor...');
  // Without a connection two alerts follow each other, the general one and then the cause. The
  // form stays open, as no restart is reached.
  if (result.outcome === 'noConnection') {
    await showAlert(ceviriGetir(texts.connectionError));
    return showAlert(ceviriGetir(failureText(result.error)));
  }
  if (result.outcome === 'wrongCredentials') return showAlert(ceviriGetir(texts.wrongCredentials));
  // Both outcomes left here go on to the restart: a sign-in that could not be stored shows its
  // database error in place of the greeting.
  if (result.outcome === 'notStored') await dbErrorHandler(result.error);
  else await showAlert(ceviriGetir(texts.signedIn));
  await refreshApp();
}

/** The user signs out. */
export async function logoff(): Promise<void> {
  const { waiting, refused } = await countUnsentWork([...storedKinds.keys()]);
  // Refused work counts as unsent too: 2 waiting and 1 refused are announced as 3.
  const unsent = waiting + refused;
  const closings = (await openClosings<PazaryeriEvrak>()).map(({ evrak }) => `#${evrak.sip_no}`);
  const payments = await openPaymentsText();
  const text = [
    unsent > 0 && `${unsent} ${ceviriGetir(texts.staysUnsent)}`,
    closings.length > 0 && `${closings.join(', ')} ${ceviriGetir(texts.perhapsClosed)}`,
    payments,
    ceviriGetir(texts.confirmSignOut),
  ];
  const asking = { text: ceviriGetir(paymentTexts.askTerminal), answer: 'ask' } as const;
  const answer = await ask<boolean | 'ask'>({
    title: application_name,
    text: text.filter(Boolean).join('\n\n'),
    buttons: payments ? [asking, ...cancelOrOk()] : cancelOrOk(),
    vertical: payments !== '',
  });
  if (answer === true) return kickPelmorUser(false);
  // Only `true` signs out. A cancelled dialog ends here and the user stays signed in.
  if (answer !== 'ask') return;
  await askTerminalAgain();
  // Starts over, because the terminal's answer may have changed the payments: counts and texts are
  // read again before the user confirms.
  await logoff();
}

/** Blocks the screen during a sign-out, whoever started it, and restarts the application after it. */
export function watchSignOut(): void {
  onSignOut.subscribe(({ done, show_alert }) => {
    if (done) return void restart(show_alert);
    hidePreloader();
    showPreloader2();
  });
}

async function restart(show_alert: boolean): Promise<void> {
  hidePreloader2();
  if (show_alert) await showAlert(ceviriGetir(texts.userDisabled), ceviriGetir(words.information));
  await refreshApp();
}
