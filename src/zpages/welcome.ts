import { html } from 'lit-html';
import { navigate, type Screen } from '../common/screen';
import { ceviriGetir } from '../languages';
import { icon } from '../templates/icon';
import { languageSelect } from '../templates/languageSelect';
import { exitApp } from '../templates/leave';
import { logo } from '../templates/logo';
import { startLogin } from './login/login';

const welcome: Screen = () => {
  const entry = (sign: string, text: string, act: () => unknown) => html`
    <li>
      <button type="button" class="item-link item-content list-button-row" @click=${act}>
        <div class="item-media">${icon(sign)}</div>
        <div class="item-inner"><div class="item-title">${text}</div></div>
      </button>
    </li>
  `;
  return () => html`
    <div class="page-content welcome">
      ${logo()}
      <h1>${ceviriGetir('welcome')}</h1>
      <p>${ceviriGetir('signInHint')}</p>
      <p class="quiet">${ceviriGetir('signInHelp')}</p>
      <div class="list list-strong inset">
        <ul>
          ${entry('user-plus', ceviriGetir('register'), () => navigate('/zpages/login/register/'))}
          ${entry('right-to-bracket', ceviriGetir('signIn'), () => startLogin('own'))}
          ${entry('flask', ceviriGetir('demoUser'), () => startLogin('demo'))}
          ${languageSelect()}
          ${entry('power-off', ceviriGetir('turnOff'), exitApp)}
        </ul>
      </div>
    </div>
  `;
};

export default welcome;
