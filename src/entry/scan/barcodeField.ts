import { html, type TemplateResult } from 'lit-html';
import { createRef, ref } from 'lit-html/directives/ref.js';
import { userNumber } from '../../domain/user';
import { ceviriGetir } from '../../languages';
import { words } from '../../languages/words';
import type { Page } from '../../ui/screen';
import { type Handler, listenForBarcodes, whenQuiet } from './barcodes';
import { registeredScanner } from './hardwareScanners';

export interface BarcodeField {
  draw(): TemplateResult;
  /** Makes it ready for the next scan, unless something lies over the page. */
  focus(): Promise<void>;
}

/**
 * The field of a page into which a scanner types. It takes the focus whenever the page is free, and the
 * soft keyboard opens only for a finger in it. The device's own scanner needs no field.
 */
export function barcodeField(page: Page, read: Handler): BarcodeField {
  const field = createRef<HTMLInputElement>();
  const isRegistered = registeredScanner() !== '';

  const focus = async () => {
    const isFree = () =>
      !page.signal.aborted && !document.querySelector('.modal-in') && !isRegistered;
    if (!isFree() || document.activeElement === field.value) return;
    await whenQuiet();
    if (isFree()) field.value?.focus();
  };
  const onKeyDown = (event: KeyboardEvent) => {
    const input = event.target as HTMLInputElement;
    if (event.key !== 'Enter') return;
    const barkod = input.value.trim();
    input.value = '';
    input.inputMode = 'none';
    if (barkod) read(barkod);
  };
  const openKeyboard = ({ target }: Event) => {
    const input = target as HTMLInputElement;
    const inputMode = userNumber('yetki_barkod_ara_numerik') === 1 ? 'numeric' : 'text';
    if (input.inputMode === inputMode) return;
    // The keyboard of a field that has the focus already stays as it is.
    input.blur();
    input.inputMode = inputMode;
  };

  listenForBarcodes(page.signal, read);
  document.addEventListener('modal:closed', focus, { signal: page.signal });

  return {
    focus,
    draw: () => html`
      <input
        ${ref(field)}
        type="text"
        class="barcode-field"
        placeholder=${ceviriGetir(words.barcode)}
        aria-label=${ceviriGetir(words.barcode)}
        inputmode="none"
        enterkeyhint="go"
        autocomplete="off"
        autocapitalize="off"
        spellcheck="false"
        @keydown=${onKeyDown}
        @pointerdown=${openKeyboard}
        @blur=${({ target }: Event) => {
          (target as HTMLInputElement).inputMode = 'none';
        }}
      />
    `,
  };
}
