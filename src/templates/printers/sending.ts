import { ceviriGetir } from '../../languages';
import { isBluetoothEnabled } from '../../platform/bluetooth';
import { DeviceError } from '../../platform/deviceError';
import type { PrintJob } from '../../print/job';
import type { Printer } from '../../print/printers/printer';
import { send } from '../../print/transports/send';
import { showAlert } from '../../ui/dialogs';
import { showNotice } from '../../ui/notice';
import { coveredUntilBack } from '../../ui/waiting';
import { texts } from './texts';

/** For `catch`: shows why a device has failed. */
export async function showDeviceError(error: unknown): Promise<undefined> {
  if (!(error instanceof DeviceError)) throw error;
  if (error.cause) console.error(error.cause);
  await showAlert(error.message);
  return undefined;
}

/** False, after saying so, when Bluetooth is off. */
export async function checkBluetooth(): Promise<boolean> {
  const isOn = await isBluetoothEnabled();
  if (!isOn) await showAlert('Bluetooth Bağlantınızı Kontrol Ediniz!');
  return isOn;
}

export interface SendOptions {
  /** Tells only of a failure. */
  quiet?: boolean;
  /** Tells of the delivery, in place of the printer's own text. */
  text?: string | undefined;
  /** Runs once the printer has it all, before the user is told. */
  delivered?(): Promise<void>;
  /** The user has gone on before the printer answered, and is told later. */
  goesOn?(delivered: Promise<boolean>): void;
}

/**
 * Waits for a print behind a cover, which the back key lifts: a print server may answer minutes later, or
 * never. Then this resolves with nothing, and the user is told when it has ended.
 */
export async function waitForPrinter<T>(
  print: Promise<T>,
  title: string,
): Promise<{ result: T } | undefined> {
  const ended = await coveredUntilBack(print, title);
  if (!ended) {
    const about = ceviriGetir(texts.printout);
    print
      .then(() => showNotice({ about, state: ceviriGetir(texts.printed), look: 'good' }))
      .catch(showDeviceError)
      .catch(console.error);
  }
  return ended;
}

/** Sends a job behind a wait and tells how it went. True when delivered, as far as is known by then. */
export async function sendToPrinter(
  printer: Printer,
  job: PrintJob,
  { quiet = false, text, delivered, goesOn }: SendOptions = {},
): Promise<boolean> {
  const print = send(printer, job).then(async (sent) => {
    await delivered?.();
    return text ?? sent;
  });
  try {
    const ended = await waitForPrinter(print, 'Evrak Yazdırılıyor...');
    if (ended?.result && !quiet) await showAlert(ended.result);
    if (!ended) {
      goesOn?.(
        print.then(
          () => true,
          () => false,
        ),
      );
    }
    return ended !== undefined;
  } catch (error) {
    await showDeviceError(error);
    return false;
  }
}
