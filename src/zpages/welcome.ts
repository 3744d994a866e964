import { html } from 'lit-html';
import { navigate, type Screen } from '../common/screen';
import { ceviriGetir } from '../languages';
import { languageSelect } from '../templates/languageSelect';
import { exitApp } from '../templates/leave';
import { listButton } from '../templates/listButton';
import { logo } from '../templates/logo';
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
