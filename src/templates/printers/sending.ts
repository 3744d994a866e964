import { isBluetoothEnabled } from '../../platform/bluetooth';
import { DeviceError } from '../../platform/deviceError';
import type { PrintJob } from '../../print/job';
import type { Printer } from '../../print/printers/printer';
import { send } from '../../print/transports/send';
import { showAlert } from '../../ui/dialogs';
import { covered } from '../../ui/waiting';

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
}

/** Sends a job behind a wait and tells how it went. True when delivered. */
export async function sendToPrinter(
  printer: Printer,
  job: PrintJob,
  { quiet = false, text, delivered }: SendOptions = {},
): Promise<boolean> {
  try {
    const done = await covered(async () => {
      const sent = await send(printer, job);
      await delivered?.();
      return text ?? sent;
    }, 'Evrak Yazdırılıyor...');
    if (done && !quiet) await showAlert(done);
    return true;
  } catch (error) {
    await showDeviceError(error);
    return false;
  }
}
