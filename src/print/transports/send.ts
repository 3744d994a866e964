import { ceviriGetir } from '../../languages';
import { confirmByTouch } from '../../platform/device';
import { DeviceError } from '../../platform/deviceError';
import { writeToUsbPrinter } from '../../platform/usbPrinter';
import type { QueuedLabel } from '../../store/documents/labelQueueBackup';
import { clearTurkishChar, outputText, type PrintJob } from '../job';
import { PRINTER_TYPE, type Printer } from '../printers/printer';
import { documentPieces, sendPieces } from './bluetooth';
import { printerUrl, printOnServer } from './printServer';
import { texts } from './texts';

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
      await printOnServer(printerUrl(adresi), text);
      return HANDED_OVER;
    case PRINTER_TYPE.USB:
      await writeToUsbPrinter(adresi, text);
      return undefined;
    default:
      throw new DeviceError('Yazıcı ayarı yapılmadı');
  }
}

type LabelTarget = Pick<QueuedLabel, 'url' | 'bluetoothAddr'>;

/** Where a printer takes labels. Fails for a USB printer, whose name is no place on the print server. */
export function labelTarget({ tipi, adresi }: Printer): LabelTarget {
  if (tipi === PRINTER_TYPE.BLUETOOTH) return { url: '', bluetoothAddr: adresi };
  if (tipi === PRINTER_TYPE.SERVER) return { url: printerUrl(adresi), bluetoothAddr: '' };
  throw new DeviceError(ceviriGetir(texts.noLabelsOnUsb));
}

/** For a serial link, where the Turkish letters that have no byte would become question marks. */
const asLines = (labels: readonly string[]): string[] =>
  labels.map((label) => `${label.replace(/[ĞğİıŞş]/g, clearTurkishChar)}\n`);

async function sendOverBluetooth(
  address: string,
  labels: readonly string[],
  gap: number,
  written?: () => void,
) {
  await sendPieces(address, asLines(labels), gap, written);
  confirmByTouch();
}

/** As `send`, for labels, which are not folded: all copies of one before the next. */
export async function sendLabels(
  printer: Printer,
  labels: readonly string[],
  copies = 1,
): Promise<string | undefined> {
  const { url, bluetoothAddr } = labelTarget(printer);
  const pieces = labels.flatMap((label) => Array.from({ length: copies }, () => label));
  if (pieces.length === 0) return undefined;
  let printed = 0;
  const count = () => {
    printed += 1;
  };
  try {
    if (!url) {
      await sendOverBluetooth(bluetoothAddr, pieces, GAP.label, count);
      return undefined;
    }
    // One after the other, so that the last one's time doesn't run while the first is on paper.
    for (const label of pieces) await printOnServer(url, label).then(count);
    return HANDED_OVER;
  } catch (error) {
    if (!(error instanceof DeviceError) || pieces.length === 1) throw error;
    const figures = `${ceviriGetir(texts.labelsPrinted)} ${printed} / ${pieces.length}`;
    throw new DeviceError(`${error.message}\n${figures}`, { cause: error.cause });
  }
}

/** One copy of a queued item, in one request or over one connection. */
export async function sendQueuedCopy({ data, url, bluetoothAddr }: QueuedLabel): Promise<void> {
  const labels = [data].flat();
  if (url) await printOnServer(url, labels.join(''));
  else if (bluetoothAddr) await sendOverBluetooth(bluetoothAddr, labels, GAP.queue);
  else throw new DeviceError('Yazıcı ayarı yapılmadı');
}
