import * as v from 'valibot';
import { askBridge, callBridge, hasBridge } from './bridge';
import { chosen, DeviceError, failWith, inTime, NoDeviceAccess } from './deviceError';

declare module './bridge' {
  interface BridgeCalls {
    'usbPrinter.list'(): { printername: string }[];
    'usbPrinter.connect'(args: { name: string }): void;
    /** A character of the text is a byte. */
    'usbPrinter.print'(args: { name: string; text: string }): void;
    'usbPrinter.command'(args: { name: string; text: string }): void;
  }
}

export const NO_USB_PRINTER = 'USB Yazıcı Bulunamadı!';
const FAILED = 'USB yazıcıya yazdırılamadı. Yazıcıyı ve kablosunu kontrol ediniz.';

const PRINTER_CLASS = 7;
/** Milliseconds. A printer takes bytes only as fast as it prints them. */
const PATIENCE = 60_000;

/** One byte a character; what has no byte becomes a question mark. */
export const bytesOf = (text: string): Uint8Array<ArrayBuffer> =>
  Uint8Array.from(text.replace(/[^\0-\xff]/gu, '?'), (character) => character.charCodeAt(0));

/** Where a device takes print data, if it is a printer. */
function printerEndpoint({ configurations }: USBDevice) {
  for (const { configurationValue, interfaces } of configurations) {
    for (const { interfaceNumber, alternates } of interfaces) {
      for (const { alternateSetting, interfaceClass, endpoints } of alternates) {
        const out = endpoints.find(({ type, direction }) => type === 'bulk' && direction === 'out');
        if (interfaceClass === PRINTER_CLASS && out) {
          return { configurationValue, interfaceNumber, alternateSetting, out: out.endpointNumber };
        }
      }
    }
  }
  return undefined;
}

/** The serial number tells two printers of one model apart. */
const nameOf = ({ productName, serialNumber, vendorId, productId }: USBDevice): string =>
  `${productName || `USB ${vendorId}-${productId}`} ${serialNumber ?? ''}`.trim();

export const hasUsb = (): boolean => hasBridge() || Boolean(navigator.usb);

function browserUsb(): USB {
  if (!navigator.usb) throw new NoDeviceAccess('USB');
  return navigator.usb;
}

/** A browser lists only the printers that the user has picked in its chooser. Call right after a tap. */
export async function offerUsbPrinters(): Promise<void> {
  if (hasBridge()) return;
  await chosen(browserUsb().requestDevice({ filters: [{ classCode: PRINTER_CLASS }] }));
}

/** The names of the connected printers. */
export async function usbPrinters(): Promise<string[]> {
  if (!hasBridge()) return (await browserUsb().getDevices()).filter(printerEndpoint).map(nameOf);
  const Printers = v.array(v.object({ printername: v.string() }));
  const printers = await inTime(askBridge('usbPrinter.list', undefined, Printers));
  return printers.map(({ printername }) => printername);
}

async function writeInBrowser(name: string, text: string): Promise<void> {
  const device = (await browserUsb().getDevices()).find((it) => nameOf(it) === name);
  const endpoint = device && printerEndpoint(device);
  if (!endpoint) throw new DeviceError(NO_USB_PRINTER);
  // It stays open, and opening it again does no harm.
  await device.open();
  if (device.configuration?.configurationValue !== endpoint.configurationValue) {
    await device.selectConfiguration(endpoint.configurationValue);
  }
  await device.claimInterface(endpoint.interfaceNumber);
  if (endpoint.alternateSetting !== 0) {
    await device.selectAlternateInterface(endpoint.interfaceNumber, endpoint.alternateSetting);
  }
  const bytes = bytesOf(text);
  try {
    const { status, bytesWritten } = await inTime(
      device.transferOut(endpoint.out, bytes),
      PATIENCE,
    );
    if (status !== 'ok' || bytesWritten < bytes.length) throw new Error(`Transfer: ${status}`);
  } catch (error) {
    // Else the rest would come out when paper is put in, long after the failure was shown.
    device.close().catch(console.error);
    throw error;
  }
}

async function writeInShell(name: string, text: string, as: 'print' | 'command'): Promise<void> {
  await inTime(callBridge('usbPrinter.connect', { name }));
  await inTime(callBridge(`usbPrinter.${as}`, { name, text }), PATIENCE);
}

/** Resolves when the printer has taken all of the text. Fails with a `DeviceError`. */
export function writeToUsbPrinter(
  name: string,
  text: string,
  as: 'print' | 'command' = 'print',
): Promise<void> {
  const written = hasBridge() ? writeInShell(name, text, as) : writeInBrowser(name, text);
  return written.catch(failWith(FAILED));
}
