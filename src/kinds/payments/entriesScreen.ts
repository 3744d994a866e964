/*
 * Builds the page on which the entries of an open collection or payment out are added, changed and
 * completed. It works on the list inside the open draft: a new entry is pushed to it and noted as
 * a change, and the next draw shows it in the total as well. Completing, saving and discarding are
 * handed to the flow, while the customer's balance is read on the side when the page is built.
 */
import { html } from 'lit-html';
import { inLira } from '../../domain/money';
import { evrakTamamla } from '../../flow/complete';
import { noteChange } from '../../flow/draftBackup';
import { closeDocument, openDocument } from '../../flow/editor';
import { kaydedilsin_mi } from '../../flow/saveOrDiscard';
import { ceviriGetir } from '../../languages';
import { words } from '../../languages/words';
import { riskOf } from '../../store/customers/lookups';
import { type EntryRules, odemeliste_hareketekle } from '../../templates/payments/addEntry';
import { entryList } from '../../templates/payments/entryList';
import { actionBar } from '../../ui/actionBar';
import { dbErrorHandler } from '../../ui/dialogs';
import { oneAtATime } from '../../ui/guard';
import { icon } from '../../ui/icon';
import { askLeave } from '../../ui/leave';
import { backButton, navbar } from '../../ui/navbar';
import { goBack, type Screen } from '../../ui/screen';
import { Receipt, type ReceiptEvrak } from './draft';
import { texts } from './texts';
import './entriesScreen.less';

/**
 * An unknown customer, or one without a balance, is shown with 0.
 */
async function balanceOf(cari_kodu: string): Promise<string> {
  const cari = await riskOf(cari_kodu);
  return inLira(Number(cari?.bakiye ?? 0));
}

/** The editor of a collection or a payment out. */
export const entriesScreen =
  (rules: EntryRules, customerLine: (evrak: ReceiptEvrak) => string): Screen =>
  (page) => {
    // Kept in a constant so that all handlers below go on with the document this page was built
    // for, even if openDocument changes later.
    const open = openDocument;
    const draft = open?.draft;
    // With no document open, or one that isn't a Receipt, the page is only an empty navbar and no
    // handler is set up.
    if (!open || !(draft instanceof Receipt)) return () => navbar({ title: '' });
    const evrak: ReceiptEvrak = draft.evrak;
    const changed = () => {
      noteChange(draft);
      page.redraw();
    };
    // The list is handed over once, as the very array of the draft. That is why add pushes to it:
    // a new array in evrak.islem_listesi would not be the one given here.
    const entries = entryList(evrak.islem_listesi, changed);

    // Undefined until the read is done; the template shows a spinner for that long.
    let balance: string | undefined;
    balanceOf(draft.cari_kodu).then((text) => {
      balance = text;
      page.redraw();
    }, dbErrorHandler);

    // A cancelled entry dialog gives nothing, and the draft stays unmarked. Unlike changed, this
    // doesn't redraw by itself but gives page.redraw to oneAtATime.
    const add = oneAtATime(async () => {
      const entry = await odemeliste_hareketekle(rules);
      if (!entry) return;
      evrak.islem_listesi.push(entry);
      noteChange(draft);
    }, page.redraw);
    const complete = oneAtATime(() => evrakTamamla(open));
    const saveOrDiscard = oneAtATime(() => kaydedilsin_mi(open, complete));
    // An empty receipt is left without a question. After 'save' the handler returns without
    // closing anything itself, and any answer but 'exit' keeps the document open.
    page.onBackKey(async () => {
      const answer = evrak.islem_listesi.length === 0 ? 'exit' : await askLeave();
      if (answer === 'save') await complete();
      if (answer !== 'exit') return;
      closeDocument();
      goBack();
    });

    return () => html`
      ${navbar({
        title: ceviriGetir(open.kind.editor.title(draft)),
        left: backButton(saveOrDiscard),
      })}
      ${actionBar(html`
        <button type="button" class="button button-outline button-large receipt-action" @click=${add}>
          ${icon('plus')}<span>${ceviriGetir(texts.addEntry)}</span>
        </button>
        <button type="button" class="button button-fill button-large receipt-action" @click=${complete}>
          ${icon('check')}<span>${ceviriGetir(texts.complete)}</span>
        </button>
      `)}
      <div class="page-content receipt">
        <p class="receipt-customer">
          <span class="quiet">${ceviriGetir(words.customer)}</span>
          <strong>${customerLine(evrak)}</strong>
        </p>
        <div class="receipt-entries">${entries()}</div>
        <dl class="receipt-sums">
          <div>
            <dt class="quiet">${ceviriGetir(texts.balance)}</dt>
            <dd class="number">${balance ?? html`<div class="spinner"></div>`}</dd>
          </div>
          <div>
            <dt class="quiet">${ceviriGetir(texts.total)}</dt>
            <dd class="number">${inLira(draft.total)}</dd>
          </div>
        </dl>
      </div>
    `;
  };
