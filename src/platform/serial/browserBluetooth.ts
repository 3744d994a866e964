import { chosen, DeviceError, NoDeviceAccess } from '../deviceError';
import { openPort } from './browserPort';
import type { BluetoothSide } from './link';

// A browser tells neither name nor address of a port, and lists its ports in another order at every
// start. So a device gets a number when the user first picks it, and is known by its port for one run.

const SERIAL_PORT_PROFILE = '00001101-0000-1000-8000-00805f9b34fb';
const LAST_NUMBER = 'bluetooth-devices';

const known = new Map<string, SerialPort>();

const addressOf = (port: SerialPort) => [...known].find(([, it]) => it === port)?.[0];

async function grantedPorts(): Promise<SerialPort[]> {
  if (!navigator.serial) throw new NoDeviceAccess('Bluetooth');
  const ports = await navigator.serial.getPorts();
  return ports.filter((port) => port.getInfo().bluetoothServiceClassId !== undefined);
}

const askForPort = () =>
  chosen(
    navigator.serial.requestPort({ filters: [{ bluetoothServiceClassId: SERIAL_PORT_PROFILE }] }),
  );

async function findPort(address: string): Promise<SerialPort | undefined> {
  const ports = await grantedPorts();
  const candidates = ports.length === 1 ? ports : ports.filter((port) => !addressOf(port));
  return known.get(address) ?? (candidates.length === 1 ? candidates[0] : askForPort());
}

export const browserBluetooth: BluetoothSide = {
  /** A browser doesn't tell whether the radio is on; connecting will. */
  isEnabled: async () => Boolean(navigator.serial),

  /** Only the browser's chooser may list the paired devices: the answer is the one picked there. */
  async devices() {
    const last = Number(localStorage.getItem(LAST_NUMBER));
    const ports = await grantedPorts();
    const port = last === 0 && ports.length === 1 ? ports[0] : await askForPort();
    if (!port) return [];
    const isOnlyOne = ports.length === 1 && ports[0] === port;
    const number = isOnlyOne ? Math.max(last, 1) : last + 1;
    const address = addressOf(port) ?? `BT-${number}`;
    if (!known.has(address)) localStorage.setItem(LAST_NUMBER, String(number));
    known.set(address, port);
    return [{ address, name: `Bluetooth ${address.slice('BT-'.length)}` }];
  },

  async open(address, events) {
    const port = await findPort(address);
    if (!port) throw new DeviceError('Bluetooth cihazı seçilmedi.');
    // If it was the wrong pick, the next attempt asks again.
    known.delete(address);
    const link = await openPort(port, events);
    known.set(address, port);
    return link;
  },
};
