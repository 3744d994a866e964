import { html, noChange, type TemplateResult } from 'lit-html';
import { Directive, directive, type PropertyPart } from 'lit-html/directive.js';
import { isNumeric, toField } from '../base/numbers';
import { givenQuantity, quantityDecimals, readQuantity } from '../domain/quantity';
import { ceviriGetir } from '../languages';
import { words } from '../languages/words';
import { icon } from './icon';
import './stepper.less';

const MOST = 100_000;

/** Works the new quantity out from the one that holds when its turn comes: quick taps add up. */
export type Step = (now: number) => number;

export interface Stepper {
  /** What is counted, for screen readers. */
  name: string;
  unit: string;
  value: number;
  /** The stepper keeps showing `value` until its owner draws another. */
  change(step: Step): unknown;
}

const allowed = (quantity: number, now: number): number =>
  givenQuantity(Math.min(Math.max(quantity, 0), MOST), now);

/**
 * The text of a field that somebody may be typing in. What he types stays, and a new text is selected as the old one
 * was: his next key replaces it.
 */
class Shown extends Directive {
  private text = '';

  render(_: string): unknown {
    return noChange;
  }

  override update({ element }: PropertyPart, [text]: [string]): unknown {
    const field = element as HTMLInputElement;
    const isFocused = field.matches(':focus');
    const isTyped = isFocused && field.value !== this.text;
    if (text !== this.text && !isTyped) {
      field.value = text;
      if (isFocused) field.select();
    }
    this.text = text;
    return noChange;
  }
}
export const shown = directive(Shown);

/** A quantity that is counted up and down, or typed. */
export function stepper({ name, unit, value, change }: Stepper): TemplateResult {
  const button = (by: 1 | -1, sign: string, label: string) => html`
    <button type="button" aria-label=${label} @click=${() => change((now) => allowed(now + by, now))}>
      ${icon(sign)}
    </button>
  `;
  const typed = ({ target }: Event) => {
    const field = target as HTMLInputElement;
    if (field.value === toField(value)) return;
    const text = readQuantity(field.value, value) || '0';
    field.value = toField(value);
    if (isNumeric(text) && Number(text) >= 0) change((now) => allowed(Number(text), now));
  };
  return html`
    <div class=${value > 0 ? 'count-stepper counted' : 'count-stepper'} role="group" aria-label=${name}>
      ${button(-1, 'minus', ceviriGetir(words.less))}
      <label .style=${`--digits: ${toField(value).length}`}>
        <input
          type="text"
          inputmode="decimal"
          enterkeyhint="done"
          autocomplete="off"
          data-decimals=${quantityDecimals(value)}
          .value=${shown(toField(value))}
          @change=${typed}
          @keydown=${({ key, target }: KeyboardEvent) => {
            if (key === 'Enter') (target as HTMLElement).blur();
          }}
        />
        <span>${unit}</span>
      </label>
      ${button(1, 'plus', ceviriGetir(words.more))}
    </div>
  `;
}

/** Has a quantity that is still being typed count, as if its field had been left. */
export const countTyped = (): unknown =>
  document.querySelector('.count-stepper input:focus')?.dispatchEvent(new Event('change'));
