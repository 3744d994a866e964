/*
 * Gives the wizard pages their frame and their way forward. A page passes wizardStep its content
 * and a confirm function, often one made by leadsTo, which runs a check through askService and
 * then either shows the refusal or navigates. Failures of the service become refusals too, so
 * callers handle one kind of result.
 */
import { html, type TemplateResult } from 'lit-html';
import { ceviriGetir } from '../../languages';
import { failureText } from '../../platform/network/failure';
import type { Refusal } from '../../sync/account/newAccount';
import { showAlert } from '../../ui/dialogs';
import { oneAtATime } from '../../ui/guard';
import { logo } from '../../ui/logo';
import { barButton, navbar } from '../../ui/navbar';
import { type Draw, navigate, pressBack } from '../../ui/screen';
import { covered } from '../../ui/waiting';
import { texts } from './texts';
import './register.step.less';

/* What the four pages of the account wizard share. */

/** Waits for the service. When it gives no answer, that is the refusal. */
export const askService = <T>(ask: () => Promise<T>): Promise<T | Refusal> =>
  covered(ask).catch((error: unknown) => ({ text: ceviriGetir(failureText(error)) }));

/** Opens the next page, unless the check refuses. */
export const leadsTo = (page: string, check?: () => Promise<Refusal | undefined>) => async () => {
  // Without a check, refusal is undefined and the next page opens at once.
  const refusal = check && (await askService(check));
  if (refusal) await showAlert(refusal.text, refusal.title);
  else navigate(`/zpages/login/${page}/`);
};

export function wizardStep(
  heading: string,
  confirm: () => Promise<void>,
  content: () => TemplateResult,
): Draw {
  // The bar button and the form's submit share this guard. The hidden submit button lets the Enter
  // key submit a form with several fields.
  const run = oneAtATime(confirm);
  const submit = (event: Event) => {
    event.preventDefault();
    void run();
  };
  return () => html`
    ${navbar({
      title: logo(),
      left: html`<button type="button" class="link" @click=${pressBack}>${ceviriGetir(texts.previous)}</button>`,
      right: barButton('check', ceviriGetir(texts.next), run),
    })}
    <form class="page-content wizard-step" @submit=${submit}>
      <h2>${heading}</h2>
      ${content()}
      <button type="submit" hidden></button>
    </form>
  `;
}
