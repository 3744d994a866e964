import { html } from 'lit-html';
import { ceviriGetir } from '../languages';
import { words } from '../languages/words';
import { languageSelect } from '../templates/account/languageSelect';
import { exitApp } from '../ui/leave';
import { listButton } from '../ui/listButton';
import { logo } from '../ui/logo';
import { navigate, type Screen } from '../ui/screen';
import { startLogin } from './login/login';
import { texts } from './welcome.texts';
import './welcome.less';

const welcome: Screen = () => () =>
  html`
  <div class="page-content welcome">
    ${logo()}
    <h1>${ceviriGetir(words.welcome)}</h1>
    <p>${ceviriGetir(texts.signInHint)}</p>
    <p class="quiet">${ceviriGetir(texts.signInHelp)}</p>
    <div class="list list-strong inset">
      <ul>
        ${listButton('user-plus', ceviriGetir(texts.register), () => navigate('/zpages/login/register/'))}
        ${listButton('right-to-bracket', ceviriGetir(words.signIn), () => startLogin('own'))}
        ${listButton('flask', ceviriGetir(texts.demoUser), () => startLogin('demo'))}
        ${languageSelect()}
        ${listButton('power-off', ceviriGetir(words.turnOff), exitApp)}
      </ul>
    </div>
  </div>
`;

export default welcome;
