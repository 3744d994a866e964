import * as v from 'valibot';
import { callBridge, hasBridge, listenBridge } from './bridge';

declare module './bridge' {
  interface BridgeCalls {
    'splash.hide'(): void;
  }
  interface BridgeEvents {
    'back-key': unknown;
    intent: unknown;
  }
}

/** A shell covers the page with its own picture until it is told this. */
export function hideSplashScreen(): void {
  if (hasBridge()) callBridge('splash.hide').catch(console.error);
}

export const onBackKey = (listener: () => void): void =>
  listenBridge('back-key', v.unknown(), () => listener());

/** What other applications send to this one; its shape is the sender's. */
export const onIntent = (listener: (intent: unknown) => void): void =>
  listenBridge('intent', v.unknown(), listener);
