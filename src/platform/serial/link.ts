import * as v from 'valibot';
import { DeviceError } from '../deviceError';

/** An open serial connection, whoever provides it. */
export interface SerialLink {
  write(bytes: Uint8Array<ArrayBuffer>): Promise<void>;
  /** Sends what is still on its way, and frees the device. Never fails. */
  close(): Promise<void>;
}

export interface LinkEvents {
  /** Bytes come as the line delivers them: a frame may be split, or joined to the next. */
  onData(bytes: Uint8Array): void;
  /** The device has gone. A write that seemed to succeed may not have reached it. */
  onLost(): void;
}

/** `LinkEvents` as the shell sends them. */
export const ShellLinkEvent = v.variant('type', [
  v.object({ type: v.literal('data'), bytes: v.array(v.number()) }),
  v.object({ type: v.literal('lost') }),
]);
export type ShellLinkEvent = v.InferOutput<typeof ShellLinkEvent>;

export function passOn(event: ShellLinkEvent, user: LinkEvents | undefined): void {
  if (event.type === 'data') user?.onData(Uint8Array.from(event.bytes));
  else user?.onLost();
}

export interface PairedDevice {
  address: string;
  name: string;
}

/** The browser's or the shell's way to Bluetooth devices. */
export interface BluetoothSide {
  isEnabled(): Promise<boolean>;
  devices(): Promise<PairedDevice[]>;
  open(address: string, events: LinkEvents): Promise<SerialLink>;
}

export const linkLost = () => new DeviceError('Cihazla bağlantı koptu.');

export const pause = (milliseconds: number): Promise<void> =>
  new Promise((resolve) => setTimeout(resolve, milliseconds));
