import { html, type TemplateResult } from 'lit-html';
import { icon } from '../../ui/icon';
import './foldingRow.less';

/** A name and an amount, with more below them on a tap. One such row is open at a time. */
export const foldingRow = (
  name: string,
  amount: string,
  more: TemplateResult,
): TemplateResult => html`
  <details class="folding-row" name="folding-row">
    <summary>
      <strong>${name}</strong><span class="number">${amount}</span>${icon('chevron-down')}
    </summary>
    ${more}
  </details>
`;
