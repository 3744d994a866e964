import { chosen, DeviceError, NoDeviceAccess } from '../deviceError';
import { openPort } from './browserPort';
import type { LinkEvents, SerialLink } from './link';

/** Opens the USB serial device with these ids. The browser asks the user unless it knows just one. */
export async function openWiredPort(
  usbVendorId: number,
  usbProductId: number,
  events: LinkEvents,
): Promise<SerialLink> {
  if (!navigator.serial) throw new NoDeviceAccess('USB');
  const granted = (await navigator.serial.getPorts()).filter((port) => {
    const info = port.getInfo();
    return info.usbVendorId === usbVendorId && info.usbProductId === usbProductId;
  });
  const filters = [{ usbVendorId, usbProductId }];
  const port =
    granted.length === 1 ? granted[0] : await chosen(navigator.serial.requestPort({ filters }));
  if (!port) throw new DeviceError('USB cihazı seçilmedi.');
  return openPort(port, events);
}
