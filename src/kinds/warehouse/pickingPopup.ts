import { html } from 'lit-html';
import { getlocalstorage, setlocalstorage } from '../../base/storage';
import { ceviriGetir, type Text } from '../../languages';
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
import { texts as flowTexts } from '../flow/texts';
import type { BranchOrders, Order } from '../orders/selection';
import { pickingDesign, pickingRecord } from './pickingList';
import { texts } from './texts';
// The list is folded to plain Latin letters, as on paper.
import '@fontsource/anonymous-pro/latin-400.css';
import '@fontsource/anonymous-pro/latin-700.css';
import './pickingPopup.less';

const PAPER = '.picking-list .design-preview';
const FONT_SIZE = { key: 'report-preview-modal-font-size', least: 6, usual: 16, most: 24 };
/** Until the user chooses a size: the usual one, or less where a row of 48 letters would not fit. */
const FITTING_SIZE = `min(${FONT_SIZE.usual}px, (100vw - 32px) / 26.5)`;

/** True when the printer has it. */
async function printDepoSevkPlanliReport(
  record: PrintRecord,
  design: TemplateDesign,
): Promise<boolean> {
  const printer = boundPrinter(PRINT_TARGETS.sevkOnizleme);
  if (printer) return sendToPrinter(printer, testprint(record, design), { quiet: true });
  await showPrintFailure(noPrinter('Depo Sevk Ön İzleme'));
  return false;
}

/** Shows what has to be picked for some branch orders, and offers to print it. */
export async function showPickingList(
  selected: BranchOrders,
  orders: readonly Order[],
): Promise<void> {
  const rows = await waitForRows(() => online_sube_siparis_detaylar(selected));
  if (!rows) return;
  const record = pickingRecord(selected, rows);
  const design = pickingDesign(orders);
  const paper = paperPreview(templateLines(record, design));
  const setSize = (size: string) =>
    injectCSS('injected-report-preview-modal', `${PAPER} { font-size: ${size} }`);
  const chosen = Number.parseInt(getlocalstorage(FONT_SIZE.key), 10);
  setSize(chosen ? `${chosen}px` : FITTING_SIZE);

  await openPopup((popup) => {
    const resizer = (step: number, sign: string, text: Text) => {
      const resize = () => {
        const shown = getComputedStyle(popup.el.querySelector(PAPER) ?? popup.el).fontSize;
        const wanted = Math.round(Number.parseFloat(shown)) + step;
        const size = Math.min(Math.max(wanted, FONT_SIZE.least), FONT_SIZE.most);
        setlocalstorage(FONT_SIZE.key, size);
        setSize(`${size}px`);
      };
      return html`
        <button type="button" class="button button-large icon-only" aria-label=${ceviriGetir(text)} @click=${resize}>
          ${icon(sign)}
        </button>
      `;
    };
    const print = oneAtATime(async () => {
      if (await printDepoSevkPlanliReport(record, design)) popup.close();
    });
    return () => html`
      <div class="page">
        ${navbar({ title: 'Depo Sevk Raporu' })}
        ${actionBar(html`
          ${resizer(-1, 'magnifying-glass-minus', texts.smallerText)}
          ${resizer(1, 'magnifying-glass-plus', texts.largerText)}
          <button type="button" class="button button-fill button-large" @click=${print}>
            ${icon('print')}<span>${ceviriGetir(flowTexts.printDocument)}</span>
          </button>
        `)}
        <div class="page-content picking-list">${paper}</div>
      </div>
    `;
  });
}
