import { html, nothing, type TemplateResult } from 'lit-html';
import { live } from 'lit-html/directives/live.js';
import type { Numeral } from '../base/numbers';
import { emptyPicker } from '../languages/words';
import { icon } from './icon';
import { type Option, optionsOf, searchLink } from './select';
import './fields.less';

interface Field {
  /** Also its `name`, and the `data-field` by which a style sheet gives it a width. */
  id: string;
  label: string;
  locked?: boolean | undefined;
}

interface InputField extends Field {
  value: string;
  /** Called on every key; keep the text, since a redraw shows `value` again. */
  write(value: string): void;
  placeholder?: string | undefined;
  maxLength?: number | undefined;
  /** The soft keyboard begins with capitals, as for codes. */
  capitals?: boolean;
  /** How many the number can have, where that is known. */
  decimals?: boolean | number;
}

interface SelectField extends Field {
  value: Numeral;
  options: readonly Option[];
  write(value: string): void;
  /** Adds a button that opens the options as a searchable list. */
  search?: { id: string; hint: string } | undefined;
}

interface PickField extends Field {
  /** Undefined while nothing is picked. */
  value: string | undefined;
  open(): unknown;
}

/** A field that shows and changes one member of a record. */
export const bound = <Key extends string>(record: Record<Key, string>, id: Key, label: string) => ({
  id,
  label,
  value: record[id],
  write(value: string) {
    record[id] = value;
  },
});

/** Lays fields out, one a row unless a style sheet gives them a smaller `flex-basis`. */
export const formFields = (...fields: unknown[]): TemplateResult =>
  html`<div class="form-fields">${fields}</div>`;

const labelled = ({ id, label }: Field, control: TemplateResult, beside: unknown = nothing) => html`
  <div class="form-field" data-field=${id}>
    <label><span class="label">${label}</span>${control}</label>
    ${beside}
  </div>
`;

const input = (field: InputField, type: string, inputmode: string, max?: string): TemplateResult =>
  labelled(
    field,
    html`<input
      id=${field.id}
      name=${field.id}
      type=${type}
      inputmode=${inputmode}
      data-decimals=${typeof field.decimals === 'number' ? field.decimals : nothing}
      maxlength=${field.maxLength || nothing}
      max=${max ?? nothing}
      autocomplete="off"
      autocapitalize=${field.capitals ? 'characters' : nothing}
      placeholder=${field.placeholder ?? ''}
      ?disabled=${field.locked}
      .value=${live(field.value)}
      @input=${(event: Event) => field.write((event.target as HTMLInputElement).value)}
    />`,
  );

export const textField = (field: InputField): TemplateResult => input(field, 'text', 'text');

export const passwordField = (field: InputField): TemplateResult =>
  input(field, 'password', 'text');

/** The value is the text as typed, maybe with a decimal comma: read it with `fromField`, and the same decimals. */
export const numberField = (field: InputField): TemplateResult =>
  input(field, 'text', (field.decimals ?? false) === false ? 'numeric' : 'decimal');

export const phoneField = (field: InputField): TemplateResult => input(field, 'tel', 'tel');

/** The value is YYYY-MM-DD, or empty. Without a last day, a year takes six digits. */
export const dateField = (field: InputField): TemplateResult =>
  input(field, 'date', 'text', '9999-12-31');

/** A text of several lines. */
export const noteField = (field: InputField): TemplateResult =>
  labelled(
    field,
    html`<textarea
      id=${field.id}
      name=${field.id}
      placeholder=${field.placeholder ?? ''}
      ?disabled=${field.locked}
      .value=${live(field.value)}
      @input=${(event: Event) => field.write((event.target as HTMLTextAreaElement).value)}
    ></textarea>`,
  );

export const selectField = (field: SelectField): TemplateResult =>
  labelled(
    field,
    html`<select
      id=${field.id}
      name=${field.id}
      ?disabled=${field.locked}
      @change=${(event: Event) => field.write((event.target as HTMLSelectElement).value)}
    >
      ${optionsOf(field.options, field.value)}
    </select>`,
    field.search && !field.locked ? searchLink(field.search.id, field.search.hint) : nothing,
  );

/** A field whose value is picked elsewhere, such as in a popup. */
export const pickField = ({ id, label, locked, value, open }: PickField): TemplateResult => html`
  <button type="button" id=${id} class="form-field pick" ?disabled=${locked} @click=${open}>
    <span class="label">${label}</span>
    <span class=${value === undefined ? 'value open' : 'value'}>${value ?? emptyPicker()}</span>
    ${locked ? nothing : icon('chevron-right')}
  </button>
`;
