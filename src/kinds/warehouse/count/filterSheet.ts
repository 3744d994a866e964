/*
 * Shows a popup sheet with one text field that edits the caller's filter object in place. What is
 * entered goes into filter.text, but the caller's lines are only told to follow through apply, on
 * submitting or clearing.
 */
import { html } from 'lit-html';
import { formFields, textField } from '../../../ui/fields';
import { muteTypedScans } from '../../../ui/mutedScans';
import { openPopup } from '../../../ui/popup';
import './filterSheet.less';

const SEARCHED = 'Stok Adı, Stok Kodu veya Stok Barkodu';

/** Lets the user change `filter.text`, and calls `apply` when the lines are to follow it. */
export async function openFilterSheet(filter: { text: string }, apply: () => void): Promise<void> {
  await openPopup(
    (sheet) => {
      // The text must be emptied first, since both the redraw and apply read it. The sheet stays
      // open, so another text can be entered at once.
      const clear = () => {
        filter.text = '';
        sheet.redraw();
        apply();
      };
      const submit = (event: Event) => {
        // Without this the browser would send the form itself and load the page anew.
        event.preventDefault();
        apply();
        sheet.close();
      };
      muteTypedScans(sheet.signal);
      // Waits until the sheet is shown, because an input that is not yet displayed cannot take the
      // focus.
      sheet.onShow(() => sheet.el.querySelector('input')?.focus());
      // Handing back a function lets each redraw read filter.text afresh, which is how clearing
      // empties the field.
      return () => html`
        <form @submit=${submit}>
          <header>
            <h2>Filtreleme Seçenekleri</h2>
            <button type="button" class="button" @click=${() => sheet.close()}>Kapat</button>
          </header>
          ${formFields(
            textField({
              id: 'filter_text',
              label: SEARCHED,
              placeholder: SEARCHED,
              value: filter.text,
              write: (text) => {
                filter.text = text;
              },
            }),
          )}
          <footer>
            <button type="button" class="button button-large button-outline red" @click=${clear}>Temizle</button>
            <button type="submit" class="button button-large button-fill">Uygula</button>
          </footer>
        </form>
      `;
    },
    { sheet: true, className: 'filter-sheet' },
  );
}
