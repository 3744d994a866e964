/*
 * Draws a search field with its clear and cancel buttons, and keeps no state of its own. Typing
 * passes the whole text to the caller, both buttons empty the field through one helper, and Enter
 * leaves the field before the optional search runs.
 */
import { html, type TemplateResult } from 'lit-html';
import { ceviriGetir } from '../languages';
import { icon } from './icon';
import { texts } from './texts';
import './searchField.less';

interface SearchField {
  hint: string;
  /** What stands in it at first. */
  initial?: string;
  /**
   * Gets the full text after each input, and an empty string when a button clears the field.
   */
  typed(text: string): void;
  search?(): void;
  /** A barcode scanned while the field has the focus goes to the page instead. */
  scannedPast?: boolean;
}

/** A field to search with: as one types, or when Enter is pressed in it. */
export const searchField = ({
  hint,
  initial = '',
  typed,
  search,
  scannedPast,
}: SearchField): TemplateResult => {
  // Setting the value from code fires no input event, so the caller is told directly. The field is
  // returned so that the clear button can focus it again.
  const empty = ({ currentTarget }: Event) => {
    const field = (currentTarget as HTMLElement).closest('.search-field')?.querySelector('input');
    if (field) field.value = '';
    typed('');
    return field;
  };
  // `initial` is bound as an attribute, which is only a default: once the user has typed,
  // redrawing leaves his text alone.
  return html`
    <div class=${scannedPast ? 'search-field scanned-past' : 'search-field'}>
      ${icon('magnifying-glass')}
      <input
        type="text"
        enterkeyhint="search"
        autocomplete="off"
        placeholder=${hint}
        value=${initial}
        @input=${(event: Event) => typed((event.target as HTMLInputElement).value)}
        @keydown=${(event: KeyboardEvent) => {
          if (event.key !== 'Enter') return;
          // The soft keyboard would cover what is found.
          (event.target as HTMLInputElement).blur();
          search?.();
        }}
      />
      <button
        type="button"
        class="clear"
        aria-label=${ceviriGetir(texts.clear)}
        @mousedown=${(event: Event) => {
          // With the focus the other button would come into view, and this one would move away.
          event.preventDefault();
        }}
        @click=${(event: Event) => empty(event)?.focus()}
      >
        ${icon('xmark')}
      </button>
      <button
        type="button"
        class="leave"
        @click=${(event: Event) => {
          empty(event);
          (event.currentTarget as HTMLElement).blur();
        }}
      >
        Cancel
      </button>
    </div>
  `;
};
