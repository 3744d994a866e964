import { DeviceError } from '../../platform/deviceError';
import { writeToUsbPrinter } from '../../platform/usbPrinter';
import { outputText, type PrintJob } from '../job';
import { PRINTER_TYPE, type Printer } from '../printers/printer';
import { documentPieces, sendPieces } from './bluetooth';
import { printOnServer } from './printServer';

const HANDED_OVER = 'Evrak Yazıcıya Gönderildi';

/** Milliseconds between two Bluetooth pieces. */
const GAP = { document: 100, label: 500, queue: 0 };

/**
 * Sends a job, and resolves with what tells the user so, if the printer's type has such a text. Fails
 * with a `DeviceError`, whose message is to be shown.
 */
export async function send({ tipi, adresi }: Printer, job: PrintJob): Promise<string | undefined> {
  const text = outputText(job);
  switch (tipi) {
    case PRINTER_TYPE.BLUETOOTH:
      await sendPieces(adresi, documentPieces(text), GAP.document);
      return 'Yazdırma İşlemi Tamamlandı';
    case PRINTER_TYPE.SERVER:
      await printOnServer(adresi, text);
      return HANDED_OVER;
    case PRINTER_TYPE.USB:
      await writeToUsbPrinter(adresi, text);
      return undefined;
    default:
      throw new DeviceError('Yazıcı ayarı yapılmadı');
  }
}

/**
 * As `send`, for labels, which are not folded: all copies of one before the next. Every printer that is
 * not a Bluetooth one is the print server's.
 */
export async function sendLabels(
  { tipi, adresi }: Printer,
  labels: readonly string[],
  { copies = 1, fromQueue = false } = {},
): Promise<string | undefined> {
  const pieces = labels.flatMap((label) => Array.from({ length: copies }, () => label));
  if (pieces.length === 0) return undefined;
  if (tipi === PRINTER_TYPE.BLUETOOTH) {
    const lines = pieces.map((label) => `${label}\n`);
    await sendPieces(adresi, lines, fromQueue ? GAP.queue : GAP.label);
    return undefined;
  }
  await Promise.all(pieces.map((label) => printOnServer(adresi, label)));
  return HANDED_OVER;
}
