/*
 * Builds the settings pages that tie a printer to a kind of print. `PAGES` describes the pages as
 * data, and one screen function draws whichever is named, with what is set now and a button to
 * change it. The button runs a chain of dialogs and then stores the outcome under keys derived
 * from the page's binding. Drawing reads the binding afresh, so the dialogs hand nothing to the
 * page directly.
 */
import { html, type TemplateResult } from 'lit-html';
import { getlocalstorage, setlocalstorage } from '../../base/storage';
import { ceviriGetir, type Text } from '../../languages';
import {
  type Binding,
  bindPrinter,
  boundPrinter,
  DAILY_SUMMARY,
  DOCUMENT_LABEL,
  keyOf,
  STATEMENT,
} from '../../print/printers/bindings';
import { PRINTER_TYPE, type Printer } from '../../print/printers/printer';
import { PRINT_TARGETS as T } from '../../print/targets';
import { actionBar } from '../../ui/actionBar';
import { askChoices, type ChoiceField } from '../../ui/askChoices';
import { type Fact, facts } from '../../ui/facts';
import { oneAtATime } from '../../ui/guard';
import { navbar } from '../../ui/navbar';
import type { Screen } from '../../ui/screen';
import { designsToPick, pickPrinter, typeName, yazici_tara } from './picking';
import { texts } from './texts';

interface PrinterPage {
  title: Text;
  binding: Binding;
  /** The `tip` codes of its designs. A report has none, and is asked for page end and head instead. */
  designs?: readonly number[];
  /**
   * Offers USB among the printer types; `change` filters it out otherwise.
   */
  usb?: true;
  /** What is stored of the design besides its name; its id when left out. */
  keeps?: 'tasarim';
  /**
   * The design is still asked for and stored, but `current` leaves it out of what it shows.
   */
  hidesDesign?: true;
}

const INVOICES = [0, 500];
const NOTES = [1, 501];

/**
 * `satisfies` checks each entry but keeps the keys as literal names, so `printerPage` accepts only
 * a page listed here.
 */
const PAGES = {
  yazici_fatura: { title: texts.invoicePage, binding: T.fatura, designs: INVOICES, usb: true },
  yazici_iade_fatura: { title: texts.returnInvoicePage, binding: T.faturaIade, designs: INVOICES },
  yazici_irsaliye: { title: texts.dispatchPage, binding: T.irsaliye, designs: NOTES, usb: true },
  yazici_iade_irsaliye: {
    title: texts.returnDispatchPage,
    binding: T.irsaliyeIade,
    designs: NOTES,
    usb: true,
  },
  yazici_malkabul: {
    title: texts.goodsReceiptPage,
    binding: T.malkabul,
    designs: NOTES,
    hidesDesign: true,
  },
  yazici_siparis: { title: texts.orderPage, binding: T.siparis, designs: NOTES, usb: true },
  yazici_makbuz: { title: texts.receiptPage, binding: T.makbuz, designs: [2, 502], usb: true },
  yazici_evrak_etiket: {
    title: texts.documentLabelPage,
    binding: DOCUMENT_LABEL,
    designs: [5],
    keeps: 'tasarim',
  },
  yazici_ekstre: { title: texts.statementPage, binding: STATEMENT },
  yazici_gunluk_ozet: { title: texts.dailySummaryPage, binding: DAILY_SUMMARY },
} satisfies Record<string, PrinterPage>;

/** The position of an option is its stored code. */
const REPORT_CODES = [
  {
    field: 'sayfasonu_islemi',
    label: texts.pageEnd,
    options: [texts.nextPage, texts.cut, texts.citizenPageEnd, texts.noPageEnd],
  },
  {
    field: 'yazicitip',
    label: texts.head,
    options: [texts.standardHead, texts.thermalHead, texts.dotMatrixHead],
  },
];

/**
 * Plain strings such as design names are passed as options too, and go through `ceviriGetir` like
 * the rest.
 */
const choice = (label: Text, options: readonly Text[]): ChoiceField => ({
  label: ceviriGetir(label),
  options: options.map(ceviriGetir),
});

/** Design and type first, then the printer. Nothing is stored before the last dialog is confirmed. */
async function change({ binding, designs: tips, usb, keeps }: PrinterPage): Promise<void> {
  // Without `tips` the page is a report and the design question is skipped. On an empty result
  // `designsToPick` has already told the user, so the change just ends.
  const designs = tips && (await designsToPick(tips));
  if (designs?.length === 0) return;
  const types = Object.values(PRINTER_TYPE).filter((it) => usb || it !== PRINTER_TYPE.USB);
  const answers = await askChoices([
    ...(designs
      ? [
          choice(
            texts.template,
            designs.map(({ adi }) => adi),
          ),
        ]
      : []),
    choice(texts.printerType, types.map(typeName)),
  ]);
  // The type is the last field with or without a design question, so it is read from the end: [1,
  // 0] with a design, [0] without. Cancelling gives index -1, hence no type and no scan.
  const tipi = types[answers?.at(-1) ?? -1];
  // For a report the first answer is the type, but `designs` is undefined there, so no design
  // results.
  const design = designs?.[answers?.[0] ?? -1];
  const printers = tipi && (await yazici_tara(tipi));
  if (!printers) return;

  // Only a report on a Bluetooth printer is asked for these codes.
  const codes = !designs && tipi === PRINTER_TYPE.BLUETOOTH ? REPORT_CODES : [];
  const picked = await pickPrinter(
    printers,
    codes.map(({ label, options }) => choice(label, options)),
  );
  if (!picked) return;
  const store = (field: string, value: string | number) =>
    setlocalstorage(keyOf(binding, field), value);
  bindPrinter(binding, picked.printer);
  // `positions` runs parallel to `codes`: choosing `cut` and `standardHead` stores 1 under
  // `sayfasonu_islemi` and 0 under `yazicitip`.
  for (const [n, { field }] of codes.entries()) store(field, picked.positions[n] ?? 0);
  // The name goes under `sablon_adi`, which `current` reads back. The second key follows `keeps`:
  // `sablon_id` with the id by default, or `sablon_tasarim` with the design text itself for the
  // document label.
  if (design) {
    store('sablon_adi', design.adi);
    store(`sablon_${keeps ?? 'id'}`, design[keeps ?? 'id']);
  }
}

/** What is set: the printer, then its designs. */
export const printerFacts = (printer: Printer | undefined, designs: Fact[]): TemplateResult =>
  facts([
    {
      label: ceviriGetir(texts.printerType),
      value: printer ? typeName(printer.tipi) : 'Yazıcı ayarı yapılmadı',
    },
    { label: ceviriGetir(texts.printer), value: printer?.adi ?? '' },
    ...designs,
  ]);

export const changeBar = (onChange: () => unknown): TemplateResult =>
  actionBar(html`
    <button type="button" class="button button-fill button-large" @click=${onChange}>
      ${ceviriGetir(texts.change)}
    </button>
  `);

function current({ binding, designs, hidesDesign }: PrinterPage): TemplateResult {
  const printer = boundPrinter(binding);
  // Without a bound printer a stored design name is not shown.
  const value = printer ? getlocalstorage(keyOf(binding, 'sablon_adi')) : '';
  const design = { label: ceviriGetir(texts.template), value };
  return printerFacts(printer, designs && !hidesDesign ? [design] : []);
}

/** The page that binds a printer to one kind of print. */
export const printerPage =
  (name: keyof typeof PAGES): Screen =>
  (page) => {
    // Made once per opened page and outside the draw function, so that redraws go on using the
    // same guard.
    const onChange = oneAtATime(() => change(PAGES[name]), page.redraw);
    return () => html`
      ${navbar({ title: ceviriGetir(PAGES[name].title) })} ${changeBar(onChange)}
      <div class="page-content">${current(PAGES[name])}</div>
    `;
  };
