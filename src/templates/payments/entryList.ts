/*
 * Lists payment entries as folding rows, each with a delete button. It works on the caller's own
 * array and changes it in place; it doesn't redraw, so whoever passes `removed` has to draw the
 * list again.
 */
import { html, type TemplateResult } from 'lit-html';
import { repeat } from 'lit-html/directives/repeat.js';
import { formatNumeric } from '../../base/numbers';
import { ODEME_CINSI } from '../../domain/enums';
import { KURUS } from '../../domain/money';
import { FIRMA_CEKI, type PaymentEntry } from '../../domain/payments';
import { ceviriGetir, type Text } from '../../languages';
import { words } from '../../languages/words';
import { askConfirm } from '../../ui/dialogs';
import { oneAtATime } from '../../ui/guard';
import { icon } from '../../ui/icon';
import { foldingRow } from './foldingRow';
import { texts } from './texts';

/**
 * A cheque has two codes, one for a customer's and one for the company's own, and the name shown
 * tells them apart.
 */
const NAMES: Readonly<Record<number, Text>> = {
  [ODEME_CINSI.Nakit]: texts.cash,
  [ODEME_CINSI.Çek]: texts.customerCheque,
  [ODEME_CINSI.Senet]: texts.bill,
  [FIRMA_CEKI]: texts.companyCheque,
  [ODEME_CINSI['Havale Sözü']]: texts.transfer,
  [ODEME_CINSI['Kredi Kartı']]: texts.card,
};

/** Draws the entries, newest first, and lets the user delete one from `entries`. */
export function entryList(
  entries: PaymentEntry[],
  removed: (entry: PaymentEntry) => void,
): () => TemplateResult {
  const remove = oneAtATime(async (entry: PaymentEntry) => {
    if (!(await askConfirm(ceviriGetir(words.askDelete)))) return;
    // The position is looked up after the question, not before, as the array may have changed
    // while it stood.
    entries.splice(entries.indexOf(entry), 1);
    removed(entry);
  });
  const row = (entry: PaymentEntry) =>
    foldingRow(
      `${ceviriGetir(NAMES[entry.cinsi] ?? '')} :`,
      `${formatNumeric(Number(entry.meblag), KURUS)} ${entry.doviz_sembol ?? 'TL'}`,
      html`<button type="button" class="button button-outline red" @click=${() => remove(entry)}>
        ${icon('trash')}${ceviriGetir(words.remove)}
      </button>`,
    );
  // `toReversed` makes a copy, so `entries` keeps its order. The entry object itself is the key,
  // so the same object must not be in the array twice.
  return () => html`${repeat(entries.toReversed(), (entry) => entry, row)}`;
}
