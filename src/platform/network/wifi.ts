import * as v from 'valibot';
import { askBridge } from '../bridge';

declare module '../bridge' {
  interface BridgeCalls {
    'wifi.gateway'(): string;
    'wifi.address'(): string;
  }
}

/** The gateway of the Wi-Fi network; empty where it is not known, as in every browser. */
export const wifiGateway = (): Promise<string> =>
  askBridge('wifi.gateway', undefined, v.string()).catch(() => '');

/** This device's own address there; likewise. */
export const wifiAddress = (): Promise<string> =>
  askBridge('wifi.address', undefined, v.string()).catch(() => '');
