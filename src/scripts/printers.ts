import { writeToUsbPrinter } from '../platform/usbPrinter';
import { connectedUsbPrinters } from '../print/transports/discovery';
import { showDeviceError } from '../templates/printers/sending';

export { isBluetoothEnabled, requestBluetoothPermission } from '../platform/bluetooth';
export { yazici_tara } from '../templates/printers/picking';

/** Sends a raw command to the first USB printer. */
export async function delmeasap(cmd: string): Promise<void> {
  const [first] = (await connectedUsbPrinters().catch(showDeviceError)) ?? [];
  if (first === undefined) return;
  await writeToUsbPrinter(first, cmd, 'command').catch(showDeviceError);
}

/** Packs pixels of 0 and 1 into bytes, the first in the highest bit, and answers with their Base64. */
export function prepare(pixels: readonly number[]): string {
  let bytes = '';
  for (let at = 0; at < pixels.length; at += 8) {
    const bits = pixels
      .slice(at, at + 8)
      .join('')
      .padEnd(8, '0');
    bytes += String.fromCharCode(Number.parseInt(bits, 2));
  }
  return btoa(bytes);
}
