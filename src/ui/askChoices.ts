import { html, nothing } from 'lit-html';
import { application_name } from '../base/settings';
import { ask, cancelOrOk } from './dialogs';
import { formFields, selectField } from './fields';

export interface ChoiceField {
  label: string;
  options: readonly string[];
}

/**
 * Asks in one dialog for a choice out of each list, the first being preselected, and answers with their
 * positions; nothing when the user cancels.
 */
export async function askChoices(
  fields: readonly ChoiceField[],
  heading = '',
): Promise<number[] | undefined> {
  const positions = fields.map(() => 0);
  const field = ({ label, options }: ChoiceField, n: number) =>
    selectField({
      id: `choice-${n}`,
      label,
      value: 0,
      options: options.map((text, value) => ({ value, text })),
      write: (value) => {
        positions[n] = Number(value);
      },
    });
  const content = html`
    <div class="dialog-choices">
      ${heading ? html`<strong>${heading}</strong>` : nothing} ${formFields(fields.map(field))}
    </div>
  `;
  return (await ask({ title: application_name, text: '', content, buttons: cancelOrOk() }))
    ? positions
    : undefined;
}
