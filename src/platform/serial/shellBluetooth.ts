import * as v from 'valibot';
import { askBridge, callBridge, listenBridge } from '../bridge';
import { inTime } from '../deviceError';
import {
  type BluetoothSide,
  type LinkEvents,
  type PairedDevice,
  passOn,
  ShellLinkEvent,
} from './link';

declare module '../bridge' {
  interface BridgeCalls {
    'bluetooth.isEnabled'(): boolean;
    /** Every paired device, printer or not. */
    'bluetooth.list'(): PairedDevice[];
    /** Rejects when Bluetooth is off, too. */
    'bluetooth.connect'(args: { address: string }): void;
    /** Drops what was received so far. */
    'bluetooth.clear'(): void;
    'bluetooth.write'(args: { bytes: number[] }): void;
    'bluetooth.disconnect'(): void;
  }
  interface BridgeEvents {
    bluetooth: ShellLinkEvent;
  }
}

const Devices = v.array(v.object({ address: v.string(), name: v.nullish(v.string(), '') }));

let user: LinkEvents | undefined;
let listening = false;

/** Ends the shell's link, also one that it has kept over a reload of the page. */
export async function disconnectShell(): Promise<void> {
  user = undefined;
  await inTime(callBridge('bluetooth.disconnect'), 5000).catch(() => {});
}

export const shellBluetooth: BluetoothSide = {
  isEnabled: () => inTime(askBridge('bluetooth.isEnabled', undefined, v.boolean())),

  devices: () => inTime(askBridge('bluetooth.list', undefined, Devices)),

  async open(address, events) {
    if (!listening) listenBridge('bluetooth', ShellLinkEvent, (event) => passOn(event, user));
    listening = true;
    await inTime(callBridge('bluetooth.connect', { address }));
    user = events;
    await inTime(callBridge('bluetooth.clear')).catch(() => {});
    return {
      write: (bytes) => callBridge('bluetooth.write', { bytes: [...bytes] }),
      close: disconnectShell,
    };
  },
};
