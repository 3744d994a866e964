import * as v from 'valibot';
import { askBridge, callBridge, hasBridge } from './bridge';

/** Starts a screen of another application. What that answers arrives through `onIntent`. */
export interface Intent {
  action: string;
  package: string;
  type: string;
  flags: readonly number[];
  extras: Readonly<Record<string, string>>;
}

declare module './bridge' {
  interface BridgeCalls {
    'intent.canLaunch'(args: { package: string }): boolean;
    'intent.start'(intent: Intent): void;
  }
}

export const FLAG_ACTIVITY_NEW_TASK = 0x10000000;

/** Whether an application is installed. A browser can launch none. */
export const canLaunch = async (name: string): Promise<boolean> =>
  hasBridge() && askBridge('intent.canLaunch', { package: name }, v.boolean()).catch(() => false);

export const startActivity = (intent: Intent): Promise<void> => callBridge('intent.start', intent);
