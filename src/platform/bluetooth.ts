import * as v from 'valibot';
import { askBridge, callBridge, hasBridge } from './bridge';
import { readDevice } from './device';

declare module './bridge' {
  interface BridgeCalls {
    'bluetooth.disconnect'(): void;
    /** Anything but "granted" is a no. */
    'permissions.request'(args: { permission: string }): string;
  }
}

const REFUSED = 'Bluetooth yazıcı ile çalışılabilmesi için yetkinin verilmesi gerekmektedir!';
const FAILED = 'Tanımlanmayan bir hata oluştu!';

/** From this version on the user is asked for each. */
const ASKING_VERSION = 12;
const PERMISSIONS = ['BLUETOOTH_SCAN', 'BLUETOOTH_CONNECT'];

/**
 * Frees the one serial link, which printers and scales share, and makes sure that the user lets the
 * application connect. Rejects with the message to show when it may not.
 */
export async function requestBluetoothPermission(): Promise<void> {
  // Without a native shell there is nobody to ask; whoever connects then learns that there is no link.
  if (!hasBridge()) return;
  await callBridge('bluetooth.disconnect').catch(() => {});
  if (!(await isAsking())) return;
  for (const permission of PERMISSIONS) {
    const answer = await askBridge('permissions.request', { permission }, v.string()).catch(
      (error) => {
        console.error(error);
        throw new Error(FAILED);
      },
    );
    if (answer !== 'granted') throw new Error(REFUSED);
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
