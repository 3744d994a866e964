/*
 * Draws the entry screen, from which a user can sign in, register or start the demo. Whether the
 * demo is offered comes from a build setting or, failing that, from an answer that arrives after
 * the first drawing and causes another one.
 */
import { html, nothing } from 'lit-html';
import { NAMES_ACCOUNT_SERVICE, NAMES_DEMO } from '../base/settings';
import { ceviriGetir } from '../languages';
import { words } from '../languages/words';
import { servesDemo } from '../platform/network/route';
import { languageSelect } from '../templates/account/languageSelect';
import { exitApp } from '../ui/leave';
import { listButton } from '../ui/listButton';
import { logo } from '../ui/logo';
import { navigate, type Screen } from '../ui/screen';
import { startLogin } from './login/login';
import { texts } from './welcome.texts';
import './welcome.less';

/** Whatever the build names no server for is the demo's. */
const welcome: Screen = (page) => {
  let hasDemo = NAMES_DEMO;
  // Asked only when the build names no demo. Until the answer comes the demo button is missing,
  // and so is the register button unless the build names an account service.
  if (!hasDemo) {
    void servesDemo().then((does) => {
      hasDemo = does;
      // hasDemo is a plain variable, so the buttons change only with this drawing.
      page.redraw();
    });
  }
  return () => html`
  <div class="page-content welcome">
    ${logo()}
    <h1>${ceviriGetir(words.welcome)}</h1>
    <p>${ceviriGetir(texts.signInHint)}</p>
    <p class="quiet">${ceviriGetir(texts.signInHelp)}</p>
    <div class="list list-strong inset">
      <ul>
        ${hasDemo || NAMES_ACCOUNT_SERVICE ? listButton('user-plus', ceviriGetir(texts.register), () => navigate('/zpages/login/register/')) : nothing}
        ${listButton('right-to-bracket', ceviriGetir(words.signIn), () => startLogin('own'))}
        ${hasDemo ? listButton('flask', ceviriGetir(texts.demoUser), () => startLogin('demo')) : nothing}
        ${languageSelect()}
        ${listButton('power-off', ceviriGetir(words.turnOff), exitApp)}
      </ul>
    </div>
  </div>
`;
};

export default welcome;
