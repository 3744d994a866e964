/*
 * Shows the movements of a customer's account as a table in a popup and prints them as a receipt.
 * A `Ledger` describes one kind of movement, and its columns serve both the table and the paper,
 * so the two show the same cells in the same order. The print button leads through `printLedger`,
 * which can also be called without the popup. It looks for the statement printer first and builds
 * the receipt only when there is one.
 */
import { html, nothing, type TemplateResult } from 'lit-html';
import { fixed } from '../../base/numbers';
import { getlocalstorage } from '../../base/storage';
import { ceviriGetir, type Text } from '../../languages';
import { words } from '../../languages/words';
import { accountReceipt, type ReceiptLayout } from '../../print/fixed/receipt';
import type { PrintJob } from '../../print/job';
import { boundPrinter, keyOf, STATEMENT } from '../../print/printers/bindings';
import { actionBar } from '../../ui/actionBar';
import { showAlert } from '../../ui/dialogs';
import { oneAtATime } from '../../ui/guard';
import { icon } from '../../ui/icon';
import { navbar } from '../../ui/navbar';
import { PAGE_SIZE } from '../../ui/pagedList';
import { openPopup } from '../../ui/popup';
import { rowWindow } from '../../ui/rowWindow';
import { table } from '../../ui/table';
import { sendToPrinter } from '../printers/sending';
import { texts } from './texts';
import './ledger.less';

export interface Ledger<Row> {
  title: Text;
  /** A cell that is a number is shown as it is, and printed with two decimals. */
  columns: readonly { title: Text; cell(row: Row): string | number; isNumber?: true }[];
  /** Its columns are those of the table. */
  receipt: ReceiptLayout;
}

/** Prints movements on the statement printer. `onStart` runs when there is one. */
export async function printLedger<Row>(
  ledger: Ledger<Row>,
  cari_adi: string,
  rows: readonly Row[],
  onStart?: () => void,
): Promise<void> {
  // Looked up for each print, so a printer bound in the meantime is found.
  const printer = boundPrinter(STATEMENT);
  if (!printer) return showAlert(ceviriGetir(texts.noStatementPrinter));
  // Comes after the check for a printer: without one the caller is not told to start, and the
  // popup stays open behind the alert.
  onStart?.();
  await sendToPrinter(printer, receiptOf(ledger, cari_adi, rows));
}

/** Shows the movements of a customer's account in a table. `about` says whose they are, and of when. */
export async function showLedger<Row>(
  ledger: Ledger<Row>,
  cari_adi: string,
  rows: readonly Row[],
  about: TemplateResult,
): Promise<void> {
  const { title, columns } = ledger;
  await openPopup((popup) => {
    // The popup closes as soon as a printer is found, before the sending, and does not wait for
    // the paper.
    const print = oneAtATime(() => printLedger(ledger, cari_adi, rows, () => popup.close()));
    // Shares the popup's redraw, so that the table can show further rows of a long ledger.
    const drawn = rowWindow(PAGE_SIZE, popup.redraw);
    return () => html`
      <div class="page">
        ${navbar({ title: ceviriGetir(title) })}
        ${actionBar(html`
          <button type="button" class="button button-outline button-large" @click=${() => popup.close()}>
            Kapat
          </button>
          <button type="button" class="button button-fill button-large" @click=${print}>
            ${icon('print')}<span>Yazdır</span>
          </button>
        `)}
        <div class="page-content">
          <p class="ledger-about">${about}</p>
          <div class="ledger">${table(rows, { columns }, drawn)}</div>
          ${rows.length === 0 ? html`<p class="no-rows">${ceviriGetir(words.noResult)}</p>` : nothing}
        </div>
      </div>
    `;
  });
}

function receiptOf<Row>(
  { receipt, columns }: Ledger<Row>,
  cari_adi: string,
  rows: readonly Row[],
): PrintJob {
  // The settings belong to the statement printer and are read for each receipt, so a changed one
  // applies to the next print.
  const setting = (field: string) => Number(getlocalstorage(keyOf(STATEMENT, field)));
  // 250.5 is printed as 250.50. Going by the type of the value and not by `isNumber`, it leaves an
  // amount that arrives as text as it is.
  const printed = (cell: string | number) => (typeof cell === 'number' ? fixed(cell, 2) : cell);
  // Each row becomes a list of cells in the order of the columns, which the layout of the receipt
  // has to match.
  return accountReceipt(
    receipt,
    cari_adi,
    rows.map((row) => columns.map(({ cell }) => printed(cell(row)))),
    { sayfasonuislemi: setting('sayfasonu_islemi'), yazicitip: setting('yazicitip') },
  );
}
