/*
 * Draws the quantity input with its two step buttons, and the row of unit buttons. Neither keeps
 * any state: both show the values passed in and report a change through write or choose, so the
 * caller has to store it and draw again.
 */
import { html, type TemplateResult } from 'lit-html';
import { toField } from '../../base/numbers';
import { exact } from '../../base/rounding';
import { quantityDecimals, readQuantity } from '../../domain/quantity';
import { ceviriGetir } from '../../languages';
import { words } from '../../languages/words';
import { icon } from '../../ui/icon';
import { shown } from '../../ui/stepper';
import './quantityFields.less';

/** A tap on a button leaves the focus, and with it the soft keyboard, where it is. */
const keepFocus = (event: Event): void => event.preventDefault();

export interface QuantityField {
  /** As it is typed. */
  miktar: string;
  isLocked?: boolean;
  /** Shown beside the label. */
  figures?: unknown;
  /**
   * Gets the text as typed, or a stepped number turned back into field text.
   */
  write(miktar: string): void;
}

/** The quantity that a popup begins with: typed, or counted up and down. */
export function quantityField({
  miktar,
  isLocked = false,
  figures = '',
  write,
}: QuantityField): TemplateResult {
  // Counts from the text given at the last draw; text that yields no number counts as 0. At 0.5
  // one step down makes -0.5, which Math.max raises to 0, so stepping never goes below zero.
  const step = (by: 1 | -1, sign: string, label: string) => html`
    <button
      type="button"
      aria-label=${label}
      ?disabled=${isLocked}
      @mousedown=${keepFocus}
      @click=${() => write(toField(Math.max(exact((Number(readQuantity(miktar)) || 0) + by), 0)))}
    >
      ${icon(sign)}
    </button>
  `;
  return html`
    <div class="line-quantity">
      <label class="label" for="line-quantity">${ceviriGetir(words.quantity)}${figures}</label>
      <div class="stepper-row">
        ${step(-1, 'minus', ceviriGetir(words.less))}
        <input
          id="line-quantity"
          type="text"
          class="number"
          inputmode="decimal"
          enterkeyhint="done"
          autocomplete="off"
          data-decimals=${quantityDecimals()}
          data-first
          ?disabled=${isLocked}
          .value=${shown(miktar)}
          @input=${(event: Event) => write((event.target as HTMLInputElement).value)}
        />
        ${step(1, 'plus', ceviriGetir(words.more))}
      </div>
    </div>
  `;
}

/**
 * A unit is known by its name alone. With secili undefined no button is pressed, and a tap on the
 * pressed one calls choose again.
 */
export const unitButtons = (
  birimler: readonly string[],
  secili: string | undefined,
  choose: (birim: string) => void,
): TemplateResult => html`
  <div class="line-units" role="group" aria-label=${ceviriGetir(words.unit)}>
    ${birimler.map(
      (birim) => html`
        <button
          type="button"
          aria-pressed=${birim === secili}
          @mousedown=${keepFocus}
          @click=${() => choose(birim)}
        >
          ${birim}
        </button>
      `,
    )}
  </div>
`;
