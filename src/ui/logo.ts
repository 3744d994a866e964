import { html, type TemplateResult } from 'lit-html';
import { application_name } from '../base/settings';
import './logo.less';

export const logo = (): TemplateResult => html`
  <span class="logo"><span class="logo-mark" aria-hidden="true"></span>${application_name}</span>
`;
