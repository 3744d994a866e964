import { type BoundDesign, groupDesigns, parseDesign, tasarim_getir } from './designs';
import { type FixedLayout, printinvoice, printinvoice2, printtransfer } from './fixed/catalogues';
import { renderFixed } from './fixed/render';
import type { PrintJob } from './job';
import { boundPrinter, transferGroups } from './printers/bindings';
import type { Printer } from './printers/printer';
import type { PrintRecord } from './record/values';
import { PrintRefused } from './refused';
import { PRINT_KIND, type Print, printOf } from './targets';
import { testprint, testprint_decorator } from './template/escPos';

/*
 * How a document gets to paper: a builder turns a copy of it into the flat record that designs name
 * (`record/builders.ts`); printer and design are found by the print code; a template design goes through one layout
 * with an emitter for paper and one for the preview, a fixed one is written onto a sheet; the job is a value, which
 * `transports/send.ts` sends by the printer's type.
 */

const LAYOUTS: Readonly<Record<Print['layout'], FixedLayout>> = {
  invoice: printinvoice,
  collection: printinvoice2(true),
  payment: printinvoice2(false),
  transfer: printtransfer,
};

/** Whether this device has a printer for a print kind. Its returns go by the same one. */
export function hasPrinter(code: number): boolean {
  if (code === PRINT_KIND.DEPOSEVK) return transferGroups.record() !== undefined;
  const print = printOf(code);
  return print !== undefined && boundPrinter(print.target) !== undefined;
}

export interface Printout {
  printer: Printer;
  job: PrintJob;
}

/** Answers with one of the groups, or with nothing when the user cancels. */
export type GroupChoice = (groups: readonly BoundDesign[]) => Promise<BoundDesign | undefined>;

export const noPrinter = (name: string) =>
  new PrintRefused(
    `${name} için yazıcı ayarı yapılmamış. Önce ayarlar menüsünden yazıcı ayarı yapınız`,
  );

/**
 * Finds printer and design for a print kind, and renders the record. Nothing when the user cancels;
 * `PrintRefused` says what is missing.
 */
export async function preparePrint(
  record: PrintRecord,
  code: number,
  chooseGroup: GroupChoice,
): Promise<Printout | undefined> {
  if (code === PRINT_KIND.DEPOSEVK) return prepareTransfer(record, chooseGroup);
  const print = printOf(code);
  if (!print) throw new PrintRefused(`Bu evrak yazdırılamaz: ${code} kodlu bir baskı yok.`);
  const isReturn = Number(record.normal_iade ?? 0) !== 0;
  const { name, target } = (isReturn && print.returns) || print;
  const printer = boundPrinter(target);
  if (!printer) throw noPrinter(name);

  const isInvoice = code === PRINT_KIND.FATURA;
  const design = await tasarim_getir(target.hedef_yazici)
    .then(parseDesign)
    .catch((cause: unknown) => {
      if (isInvoice) throw cause;
      throw new PrintRefused(
        `${name} için yazıcı tasarımı seçimi yapılmamış. Lütfen yöneticinizle iletişime geçiniz!`,
        { cause },
      );
    });
  const printed =
    code === PRINT_KIND.MALKABUL && isReturn ? { ...record, satinalma_iade: true } : record;
  const job =
    'fixed' in design
      ? renderFixed(LAYOUTS[print.layout], design.fixed, printed)
      : await (isInvoice ? testprint_decorator : testprint)(printed, design.template);
  return { printer, job };
}

async function prepareTransfer(
  record: PrintRecord,
  chooseGroup: GroupChoice,
): Promise<Printout | undefined> {
  if (!hasPrinter(PRINT_KIND.DEPOSEVK)) throw noPrinter('Deposevk');
  const groups = await groupDesigns();
  if (groups.length === 0) {
    throw new PrintRefused(
      'Deposevk grubu bulunamadı. Lütfen sistem yöneticinizle iletişime geiçiniz!',
    );
  }
  const group = await chooseGroup(groups);
  if (!group) return undefined;
  const printer = transferGroups.printer(group.grup_adi);
  if (!printer) {
    throw new PrintRefused(
      'Lütfen ayarlar menüsünden seçili deposevk grubu ile bir yazıcı eşleştiriniz!',
    );
  }
  const design = parseDesign(group);
  const job =
    'fixed' in design
      ? renderFixed(printtransfer, design.fixed, record)
      : testprint(record, design.template);
  return { printer, job };
}
