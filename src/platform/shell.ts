import * as v from 'valibot';
import { callBridge, hasBridge, listenBridge } from './bridge';

declare module './bridge' {
  interface BridgeCalls {
    'splash.hide'(): void;
  }
  interface BridgeEvents {
    'back-key': unknown;
    intent: Received;
  }
}

/** What another application sends to this one. */
const Received = v.looseObject({
  /** Its package, as the system names it: what an intent says of itself proves nothing. */
  sender: v.string(),
});
type Received = v.InferOutput<typeof Received>;

/** A shell covers the page with its own picture until it is told this. */
export function hideSplashScreen(): void {
  if (hasBridge()) callBridge('splash.hide').catch(console.error);
}

export const onBackKey = (listener: () => void): void =>
  listenBridge('back-key', v.unknown(), () => listener());

/** But for its sender, its shape is the sender's. */
export const onIntent = (listener: (intent: Received) => void): void =>
  listenBridge('intent', Received, listener);
