import { html } from 'lit-html';
import { ceviriGetir } from '../languages';
import { languageSelect } from '../templates/account/languageSelect';
import { exitApp } from '../ui/leave';
import { listButton } from '../ui/listButton';
import { logo } from '../ui/logo';
import { navigate, type Screen } from '../ui/screen';
import { startLogin } from './login/login';

const welcome: Screen = () => () =>
  html`
  <div class="page-content welcome">
    ${logo()}
    <h1>${ceviriGetir('welcome')}</h1>
    <p>${ceviriGetir('signInHint')}</p>
    <p class="quiet">${ceviriGetir('signInHelp')}</p>
    <div class="list list-strong inset">
      <ul>
        ${listButton('user-plus', ceviriGetir('register'), () => navigate('/zpages/login/register/'))}
        ${listButton('right-to-bracket', ceviriGetir('signIn'), () => startLogin('own'))}
        ${listButton('flask', ceviriGetir('demoUser'), () => startLogin('demo'))}
        ${languageSelect()}
        ${listButton('power-off', ceviriGetir('turnOff'), exitApp)}
      </ul>
    </div>
  </div>
`;

export default welcome;
