import { html, nothing, type TemplateResult } from 'lit-html';
import { ceviriGetir } from '../../languages';
import { words } from '../../languages/words';
import { followCards } from '../../store/cards/following';
import { actionBar } from '../../ui/actionBar';
import { createWarningVibration, dbErrorHandler } from '../../ui/dialogs';
import { oneAtATime } from '../../ui/guard';
import { icon } from '../../ui/icon';
import { navbar } from '../../ui/navbar';
import { openPopup, type Popup } from '../../ui/popup';
import { ADD_BUTTON, ADD_POPUP, OPENING, takeTyped, whenQuiet } from '../scan/typedScans';
import type { EntryStock } from './lineEntry';
import type { Currency } from './lineForm';
import { texts } from './texts';
import '../../ui/fields.less';
import './addPopup.less';

/** What is particular to a popup that adds a stock. */
export interface AddForm {
  /** It follows its card while the popup is open: the office may give that another code. */
  stok: Pick<EntryStock, 'stok_adi'>;
  /** The field marked with `data-first` gets the focus: the last of them that is not locked. */
  fields(): TemplateResult;
  /** True closes the popup; on false it has already shown the reason. */
  add(): boolean | Promise<boolean>;
  /** Only where the line has a price. */
  takePrice?: ((fiyat: string, doviz: Currency) => void) | undefined;
}

export interface AddPopup extends Pick<AddForm, 'takePrice'> {
  readonly el: HTMLElement;
  /** When it was ready for use; undefined while it is still opening. */
  since?: number;
  /** Aborted when it has closed. */
  readonly signal: AbortSignal;
  /** Says, with a beep, that a barcode was not taken because this popup is open. */
  refuseScan(barkod: string): void;
}

const opened: AddPopup[] = [];

/** The popup that is adding a stock now. */
export const addPopupInView = (): AddPopup | undefined => opened.at(-1);

const isCovered = (): boolean =>
  document.querySelector(':is(.dialog, .sheet-modal, .actions-modal).modal-in') !== null;

/** Resolves when no dialog or sheet is open that would hide a popup. Beeps if it has to wait. */
export async function whenUncovered(): Promise<void> {
  if (isCovered()) createWarningVibration();
  while (isCovered()) {
    await new Promise((resolve) => {
      document.addEventListener('modal:closed', resolve, { once: true });
    });
    // Lets the code that awaits the answer run first: it may open another dialog.
    await new Promise((resolve) => setTimeout(resolve));
  }
}

/** Resolves when the popup is shown and ready for input. */
export async function openAddPopup(prepare: (popup: Popup<never>) => AddForm): Promise<void> {
  void openPopup<never>((popup) => drawing(popup, prepare(popup)), {
    className: ADD_POPUP,
    small: true,
  });
  const own = addPopupInView();
  own?.el.classList.add(OPENING);
  // A scanner that is typing into the page below finishes there.
  await whenQuiet();
  if (!own) return;
  own.el.classList.remove(OPENING);
  const first = [...own.el.querySelectorAll<HTMLElement>('[data-first]:not(:disabled)')].at(-1);
  (first ?? own.el.querySelector<HTMLElement>(`.${ADD_BUTTON}`))?.focus();
  own.since = performance.now();
  if (first instanceof HTMLInputElement) takeTyped(first);
}

function drawing(popup: Popup<never>, form: AddForm): () => TemplateResult {
  let refused = '';
  const own: AddPopup = {
    el: popup.el,
    signal: popup.signal,
    takePrice: form.takePrice,
    refuseScan(barkod) {
      createWarningVibration();
      refused = barkod;
      popup.redraw();
    },
  };
  opened.push(own);
  followCards(() => form.stok, popup.signal);
  popup.signal.addEventListener('abort', () => opened.splice(opened.indexOf(own), 1));

  const add = oneAtATime(async () => {
    refused = '';
    popup.redraw();
    try {
      if (await form.add()) popup.close();
    } catch (error) {
      void dbErrorHandler(error);
    }
  }, popup.redraw);
  return () => html`
    <div class="page">
      ${navbar({ title: ceviriGetir(texts.addStock) })}
      ${actionBar(html`
        <button type="button" class="button button-large" @click=${() => popup.close()}>
          ${ceviriGetir(words.cancel)}
        </button>
        <button
          type="button"
          class=${`button button-fill button-large ${ADD_BUTTON}`}
          ?disabled=${add.running}
          @click=${add}
        >
          ${icon('check')}<span>${ceviriGetir(words.add)}</span>
        </button>
      `)}
      <div class="page-content">
        <h2>${form.stok.stok_adi}</h2>
        ${
          refused
            ? html`<p class="refused" role="alert">
                <strong>${refused}</strong> ${ceviriGetir(texts.scanRefused)}
              </p>`
            : nothing
        }
        ${form.fields()}
      </div>
    </div>
  `;
}
