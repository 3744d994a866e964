import { html, type TemplateResult } from 'lit-html';

/** A row of a list of which one is chosen. */
export const radioRow = (
  name: string,
  text: string,
  isChosen: boolean,
  choose: () => void,
): TemplateResult => html`
  <li>
    <label class="item-radio item-radio-icon-start item-content">
      <input type="radio" name=${name} .checked=${isChosen} @change=${choose} />
      <i class="icon icon-radio"></i>
      <div class="item-inner"><div class="item-title">${text}</div></div>
    </label>
  </li>
`;
