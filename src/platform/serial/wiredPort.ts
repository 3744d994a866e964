import { callBridge, hasBridge, listenBridge } from '../bridge';
import { chosen, DeviceError, inTime, NoDeviceAccess } from '../deviceError';
import { openPort } from './browserPort';
import { type LinkEvents, passOn, type SerialLink, ShellLinkEvent } from './link';

interface UsbIds {
  usbVendorId: number;
  usbProductId: number;
}

declare module '../bridge' {
  interface BridgeCalls {
    /** Asks the user if need be; rejects when he refuses. */
    'usbSerial.requestPermission'(ids: UsbIds): void;
    /** At 9600 baud, 8 data bits, no parity, 1 stop bit. */
    'usbSerial.open'(ids: UsbIds): void;
    'usbSerial.close'(): void;
  }
  interface BridgeEvents {
    usbSerial: ShellLinkEvent;
  }
}

type Reading = Pick<SerialLink, 'close'>;

let user: LinkEvents | undefined;
let listening = false;

async function closeInShell(): Promise<void> {
  user = undefined;
  await inTime(callBridge('usbSerial.close'), 5000).catch(() => {});
}

async function openInShell(ids: UsbIds, events: LinkEvents): Promise<Reading> {
  if (!listening) listenBridge('usbSerial', ShellLinkEvent, (event) => passOn(event, user));
  listening = true;
  // The shell keeps a device open over a reload of the page.
  await closeInShell();
  await callBridge('usbSerial.requestPermission', ids);
  await inTime(callBridge('usbSerial.open', ids));
  user = events;
  return { close: closeInShell };
}

/** The browser asks the user unless it knows just one such device. */
async function openInBrowser(ids: UsbIds, events: LinkEvents): Promise<Reading> {
  if (!navigator.serial) throw new NoDeviceAccess('USB');
  const granted = (await navigator.serial.getPorts()).filter((port) => {
    const { usbVendorId, usbProductId } = port.getInfo();
    return usbVendorId === ids.usbVendorId && usbProductId === ids.usbProductId;
  });
  const port =
    granted.length === 1
      ? granted[0]
      : await chosen(navigator.serial.requestPort({ filters: [ids] }));
  if (!port) throw new DeviceError('USB cihazı seçilmedi.');
  return openPort(port, events);
}

/** Begins to read the USB serial device with these ids. */
export const openWiredPort = (ids: UsbIds, events: LinkEvents): Promise<Reading> =>
  hasBridge() ? openInShell(ids, events) : openInBrowser(ids, events);
