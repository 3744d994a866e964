import { html, nothing } from 'lit-html';
import { fromField, toField } from '../base/numbers';
import { ask, cancelOrOk, startTyping } from './dialogs';

export interface ValueField {
  value: number | string;
  label?: string;
  placeholder?: string;
  /** Typed on the number keys, with a comma or a point before the decimals. */
  number?: boolean;
  /** How many it can have, where that is known. */
  decimals?: number;
}

export interface ValuesQuestion {
  title: string;
  text?: string;
  fields: readonly ValueField[];
}

/**
 * Asks for values in one dialog and answers with their texts, a number written with a point; nothing
 * when the user cancels. Enter confirms.
 */
export async function askValues({
  title,
  text = '',
  fields,
}: ValuesQuestion): Promise<string[] | undefined> {
  const typed = fields.map(({ value, number }) => (number ? toField(value) : String(value)));
  const follow =
    (n: number, number = false) =>
    (event: Event) => {
      const input = event.target as HTMLInputElement;
      const clean = number ? input.value.replace(/[^\d.,-]/g, '') : input.value;
      if (clean !== input.value) input.value = clean;
      typed[n] = clean;
    };
  const field = ({ label, placeholder, number, decimals }: ValueField, n: number) => html`
    <label>
      ${label ?? nothing}
      <input
        type="text"
        class=${number ? 'number' : ''}
        inputmode=${number ? 'decimal' : 'text'}
        data-decimals=${decimals ?? nothing}
        enterkeyhint="done"
        autocomplete="off"
        placeholder=${placeholder ?? ''}
        aria-label=${label ?? placeholder ?? title}
        .value=${typed[n]}
        @input=${follow(n, number)}
      />
    </label>
  `;
  const inRows = fields.length > 1 && fields.every(({ label = '' }) => label.length < 8);
  const confirmed = await ask({
    title,
    text,
    content: html`<div class="dialog-values ${inRows ? 'in-rows' : ''}">${fields.map(field)}</div>`,
    onShow: startTyping,
    buttons: cancelOrOk(),
  });
  if (!confirmed) return undefined;
  return typed.map((value, n) =>
    fields[n]?.number ? fromField(value, fields[n]?.decimals) : value,
  );
}
