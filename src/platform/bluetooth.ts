import * as v from 'valibot';
import { askBridge, hasBridge } from './bridge';
import { readDevice } from './device';
import { DeviceError, failWith, inTime } from './deviceError';
import { browserBluetooth } from './serial/browserBluetooth';
import { linkLost, type PairedDevice } from './serial/link';
import { disconnectShell, shellBluetooth } from './serial/shellBluetooth';

/*
 * Printers and scales share one Bluetooth link and get it in turn from `withBluetooth`; what only listens gives it
 * back when it is `wanted`. Its two sides, Web Serial and the shell, stand in `serial/`.
 */

declare module './bridge' {
  interface BridgeCalls {
    /** Anything but "granted" is a no. */
    'permissions.request'(args: { permission: string }): string;
  }
}

const REFUSED = 'Bluetooth yazıcı ile çalışılabilmesi için yetkinin verilmesi gerekmektedir!';
const FAILED = 'Tanımlanmayan bir hata oluştu!';
const UNREACHABLE = 'Bluetooth cihazına bağlanılamadı. Açık ve yakında olduğundan emin olunuz.';

/** From this version of Android on the user is asked for each of these permissions. */
const ASKING_VERSION = 12;
const PERMISSIONS = ['BLUETOOTH_SCAN', 'BLUETOOTH_CONNECT'];

/** The one Bluetooth link, which printers and scales share, for the time that a user has it. */
export interface BluetoothLink {
  write(bytes: Uint8Array<ArrayBuffer>): Promise<void>;
  /** Aborted when another user waits. A print ends first; what only listens must give way. */
  readonly wanted: AbortSignal;
  /** Aborted when the device has gone. */
  readonly lost: AbortSignal;
}

const side = () => (hasBridge() ? shellBluetooth : browserBluetooth);

let last: { wanted: AbortController; done: Promise<unknown> } | undefined;

/** Runs the work when all earlier users are done with the link. */
function inTurn<T>(work: (wanted: AbortSignal) => Promise<T>): Promise<T> {
  last?.wanted.abort();
  const wanted = new AbortController();
  const result = Promise.resolve(last?.done).then(() => work(wanted.signal));
  last = { wanted, done: result.catch(() => {}) };
  return result;
}

export const isBluetoothEnabled = (): Promise<boolean> =>
  side()
    .isEnabled()
    .catch(() => false);

/** The paired devices. In a browser this may open its chooser, so call it right after a tap. */
export const bluetoothDevices = (): Promise<PairedDevice[]> => side().devices();

/**
 * Connects, does the work, and disconnects whatever became of it. Fails with a `DeviceError` when there
 * is no connection, and when it was lost before the end.
 */
export function withBluetooth(
  address: string,
  work: (link: BluetoothLink) => Promise<void>,
  onData: (bytes: Uint8Array) => void = () => {},
): Promise<void> {
  return inTurn(async (wanted) => {
    await askPermissions();
    const lost = new AbortController();
    const link = await side()
      .open(address, { onData, onLost: () => lost.abort(linkLost()) })
      .catch(failWith(UNREACHABLE));
    const write: BluetoothLink['write'] = async (bytes) => {
      lost.signal.throwIfAborted();
      await inTime(link.write(bytes).catch(() => Promise.reject(linkLost())));
    };
    await work({ write, wanted, lost: lost.signal }).finally(link.close);
    lost.signal.throwIfAborted();
  });
}

/**
 * Frees the link and makes sure that the user lets the application connect. Rejects with the message to
 * show when it may not.
 */
export const requestBluetoothPermission = (): Promise<void> => inTurn(askPermissions);

async function askPermissions(): Promise<void> {
  // A browser asks for each device, in its chooser.
  if (!hasBridge()) return;
  await disconnectShell();
  if (!(await isAsking())) return;
  for (const permission of PERMISSIONS) {
    const answer = await askBridge('permissions.request', { permission }, v.string()).catch(
      (error) => {
        console.error(error);
        throw new DeviceError(FAILED);
      },
    );
    if (answer !== 'granted') throw new DeviceError(REFUSED);
  }
}

async function isAsking(): Promise<boolean> {
  const { platform, version } = await readDevice().catch(() => ({
    platform: '',
    version: '',
  }));
  const major = Number.parseInt(version, 10);
  if (!platform || Number.isNaN(major)) return false;
  return platform.toLowerCase() !== 'android' || major >= ASKING_VERSION;
}
