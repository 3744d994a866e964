/*
 * Fetches the lines of the selected branch orders, lays them out as they print, and shows them in
 * a popup with buttons for text size and printing. showPickingList turns the rows and orders into
 * a record and a design. openModal passes that same pair to the preview and to the printer, so
 * both work from one source. The text size is kept in local storage and reaches the page through
 * an injected style rule.
 */
import { html } from 'lit-html';
import { getlocalstorage, setlocalstorage } from '../../base/storage';
import type { BranchOrders, Order } from '../../flow/orders/selection';
import { ceviriGetir, type Text } from '../../languages';
import { words } from '../../languages/words';
import { noPrinter } from '../../print/dispatch';
import { templateLines } from '../../print/preview';
import { boundPrinter } from '../../print/printers/bindings';
import type { PrintRecord } from '../../print/record/values';
import { PRINT_TARGETS } from '../../print/targets';
import type { TemplateDesign } from '../../print/template/design';
import { testprint } from '../../print/template/escPos';
import { online_sube_siparis_detaylar } from '../../sync/online/orderLines';
import { showPrintFailure } from '../../templates/printers/evrakPrint';
import { paperPreview } from '../../templates/printers/preview';
import { sendToPrinter } from '../../templates/printers/sending';
import { waitForRows } from '../../templates/sync/onlineOrders';
import { actionBar } from '../../ui/actionBar';
import { oneAtATime } from '../../ui/guard';
import { icon } from '../../ui/icon';
import { injectCSS } from '../../ui/injectCSS';
import { navbar } from '../../ui/navbar';
import { openPopup } from '../../ui/popup';
import { pickingDesign, pickingRecord } from './pickingList';
import { texts } from './texts';
// The list is folded to plain Latin letters, as on paper.
import '@fontsource/anonymous-pro/latin-400.css';
import '@fontsource/anonymous-pro/latin-700.css';

/**
 * Sizes are in pixels. `least` and `most` bound only the steps of the two buttons; a stored or
 * fitted size is used as it is until a button is pressed.
 */
const FONT_SIZE = { key: 'report-preview-modal-font-size', least: 6, usual: 16, most: 24 };
const PAPER = { letters: 48, margins: 32, letterWidthInEm: 0.545 };

/** The usual size, or less where a row would not fit. A screen may round each letter up to a pixel. */
function fittingSize(): number {
  // Rounds down to whole pixels before dividing, because a letter may be drawn up to a pixel
  // wider. At a width of 360: (360 - 32) / 48 = 6.83 becomes 6, and 6 / 0.545 = 11.01 gives size
  // 11.
  const letter = Math.floor((document.body.clientWidth - PAPER.margins) / PAPER.letters);
  return Math.min(Math.floor(letter / PAPER.letterWidthInEm), FONT_SIZE.usual);
}

/** True when the printer has it. */
async function printDepoSevkPlanliReport(
  record: PrintRecord,
  design: TemplateDesign,
): Promise<boolean> {
  const printer = boundPrinter(PRINT_TARGETS.sevkOnizleme);
  if (printer) return sendToPrinter(printer, testprint(record, design), { quiet: true });
  // Without a bound printer the failure is shown and false goes back, which keeps the popup open.
  await showPrintFailure(noPrinter('Depo Sevk Ön İzleme'));
  return false;
}

/** Shows what has to be picked for some branch orders, and offers to print it. */
export async function showPickingList(
  selected: BranchOrders,
  orders: readonly Order[],
): Promise<void> {
  const rows = await waitForRows(() => online_sube_siparis_detaylar(selected));
  if (rows) await openModal(pickingRecord(selected, rows), pickingDesign(orders));
}

/** Shows a record as a design prints it, and offers to print it. */
export async function openModal(record: PrintRecord, design: TemplateDesign): Promise<void> {
  const paper = paperPreview(templateLines(record, design));
  // A stored text without a leading number parses to NaN, which like 0 is falsy and gives way to
  // the fitted size.
  let size = Number.parseInt(getlocalstorage(FONT_SIZE.key), 10) || fittingSize();
  const applySize = () =>
    injectCSS(
      'injected-report-preview-modal',
      `.picking-list .design-preview { font: ${size}px/1.4 'Anonymous Pro', monospace }`,
    );
  // Has to run before the popup opens, or the list would first appear without its size.
  applySize();

  await openPopup((popup) => {
    const resizer = (step: number, sign: string, text: Text) => {
      const resize = () => {
        // Keeps the size within 6 to 24: at 24 a further step up gives min(25, 24) = 24.
        size = Math.min(Math.max(size + step, FONT_SIZE.least), FONT_SIZE.most);
        setlocalstorage(FONT_SIZE.key, size);
        applySize();
      };
      return html`
        <button type="button" class="button button-large icon-only" aria-label=${ceviriGetir(text)} @click=${resize}>
          ${icon(sign)}
        </button>
      `;
    };
    const print = oneAtATime(async () => {
      // Closes only after a successful print, so that a failed one can be tried again from the
      // same list.
      if (await printDepoSevkPlanliReport(record, design)) popup.close();
    });
    return () => html`
      <div class="page">
        ${navbar({ title: 'Depo Sevk Raporu' })}
        ${actionBar(html`
          ${resizer(-1, 'magnifying-glass-minus', texts.smallerText)}
          ${resizer(1, 'magnifying-glass-plus', texts.largerText)}
          <button type="button" class="button button-fill button-large" @click=${print}>
            ${icon('print')}<span>${ceviriGetir(words.print)}</span>
          </button>
        `)}
        <div class="page-content picking-list">${paper}</div>
      </div>
    `;
  });
}
