import type { PrintJob } from '../../print/job';
import { boundPrinter, DAILY_SUMMARY } from '../../print/printers/bindings';
import { PRINTER_TYPE } from '../../print/printers/printer';
import { sendToPrinter } from '../printers/sending';

/** Sends a report to the daily summary's printer. While none is bound, the print server is tried. */
export const printReport = (job: PrintJob): Promise<boolean> =>
  sendToPrinter(
    boundPrinter(DAILY_SUMMARY) ?? { tipi: PRINTER_TYPE.SERVER, adi: '', adresi: '' },
    job,
  );
