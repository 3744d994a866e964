/*
 * Draws the side panel and keeps the settings behind their password. Each call of drawPanel
 * renders the whole panel again from the current texts and rates, and the rates get drawPanel
 * itself as their callback. The settings entry leads through ayarlarGiris, which navigates only
 * after the password check.
 */
import { html, render } from 'lit-html';
import { userText } from '../domain/user';
import { ceviriGetir } from '../languages';
import { words } from '../languages/words';
import { isDemoUser } from '../sync/account/account';
import { showMyAccount } from '../templates/account/account';
import { logoff } from '../templates/account/session';
import { askPassword, showAlert } from '../ui/dialogs';
import { listButton } from '../ui/listButton';
import { logo } from '../ui/logo';
import { myApp, navigate } from '../ui/screen';
import { currencyRates } from './currencyRates';
import { texts } from './texts';
import './panel.less';

/** Opens the settings, or one of their pages, after asking for their password if there is one. */
export async function ayarlarGiris(page = '/zpages/ayarlar/ayarlar/'): Promise<void> {
  const password = userText('ayarlar_sifre');
  if (password) {
    // The demo account's password is no secret, any other user's is.
    const hint = isDemoUser() ? ` (${ceviriGetir(texts.demoPassword)} ${password})` : '';
    const typed = await askPassword(ceviriGetir(texts.settingsPassword) + hint);
    // Undefined means that the dialog was left without an answer, which ends quietly. An empty
    // answer goes on to the comparison and is reported as wrong.
    if (typed === undefined) return;
    if (typed !== password) return showAlert(ceviriGetir(words.wrongPassword));
  }
  navigate(page);
}

/**
 * Made once and kept between drawings. drawPanel can be passed before its definition because
 * function declarations are hoisted.
 */
const rates = currencyRates(drawPanel);

export function drawPanel(): void {
  const panel = document.querySelector<HTMLElement>('.panel-left');
  if (!panel) return;
  const entry = (sign: string, text: string, act: () => unknown) =>
    listButton(sign, text, () => {
      // Closes first, so that what the entry opens doesn't appear behind the panel.
      myApp.panel.close('left');
      act();
    });
  render(
    html`
      <div class="page"><div class="page-content side-panel">
        ${logo()}
        <div class="list">
          <ul>
            ${entry('gear', ceviriGetir(words.settings), () => ayarlarGiris())}
            ${entry('circle-user', ceviriGetir(texts.userInformation), showMyAccount)}
          </ul>
        </div>
        ${rates()}
        <div class="list panel-bottom">
          <ul>
            ${entry('right-from-bracket', ceviriGetir(texts.signOut), logoff)}
          </ul>
        </div>
      </div></div>
    `,
    panel,
  );
}
