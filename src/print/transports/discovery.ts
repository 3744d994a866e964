/*
 * Finds the printers of one type, so that the user can choose among them. `findPrinters` looks up
 * a finder by type; each finder gives pairs of address and name, which become printers that carry
 * the type asked for. What the address holds depends on the type, and `send` relies on that later.
 */
import * as v from 'valibot';
import { asText, read } from '../../base/schemas';
import { ceviriGetir } from '../../languages';
import { bluetoothDevices, requestBluetoothPermission } from '../../platform/bluetooth';
import { DeviceError, failWith } from '../../platform/deviceError';
import type { PairedDevice } from '../../platform/serial/link';
import { NO_USB_PRINTER, offerUsbPrinters, usbPrinters } from '../../platform/usbPrinter';
import { PRINTER_TYPE, type Printer } from '../printers/printer';
import { askPrintServer } from './printServer';
import { texts } from './texts';

const PrinterList = v.object({
  status: v.literal('ok'),
  data: v.array(v.object({ yazici_adi: asText })),
});

const usbFailure = failWith('USB Yazıcı Taranırken Hata Oluştu!');

async function onBluetooth(): Promise<PairedDevice[]> {
  // Comes before the `catch` below, so that a refused permission keeps its own message and isn't
  // reported as unreachable Bluetooth.
  await requestBluetoothPermission();
  const devices = await bluetoothDevices().catch(failWith(ceviriGetir(texts.bluetoothUnreachable)));
  if (devices.length === 0) throw new DeviceError(ceviriGetir(texts.nothingPaired));
  return devices;
}

async function onServer(): Promise<PairedDevice[]> {
  const list = read(PrinterList, await askPrintServer('printer.get'));
  if (!list) throw new DeviceError(ceviriGetir(texts.serverWithoutPrinters));
  // The address is the position in the server's list: the second printer gets '1', from which
  // `printerUrl` makes `printer1.print`. A list in another order therefore leads a kept address to
  // another printer.
  return list.data.map(({ yazici_adi }, n) => ({ address: String(n), name: yazici_adi }));
}

/** The names of the connected USB printers; fails when there is none. */
export async function connectedUsbPrinters(): Promise<[string, ...string[]]> {
  const [first, ...others] = await usbPrinters().catch(usbFailure);
  if (first === undefined) throw new DeviceError(NO_USB_PRINTER);
  return [first, ...others];
}

async function onUsb(): Promise<PairedDevice[]> {
  // Has to be done before the list is read, so that a printer the user has just allowed is in it.
  await offerUsbPrinters().catch(usbFailure);
  // A USB printer is addressed by its name, so both members are the same.
  return (await connectedUsbPrinters()).map((name) => ({ address: name, name }));
}

const FINDERS = new Map<string, () => Promise<PairedDevice[]>>([
  [PRINTER_TYPE.BLUETOOTH, onBluetooth],
  [PRINTER_TYPE.SERVER, onServer],
  [PRINTER_TYPE.USB, onUsb],
]);

/** The printers of a type; only a print server's list may be empty. Fails with a `DeviceError`. */
export async function findPrinters(tipi: string): Promise<Printer[]> {
  const find = FINDERS.get(tipi);
  if (!find) throw new DeviceError('Bir hata ile karşılaşıldı!');
  return (await find()).map(({ address, name }) => ({
    tipi,
    adi: name || address,
    adresi: address,
  }));
}
