/*
 * Passes the shell's one `broadcast` event on to the receiver registered for its action.
 */
import * as v from 'valibot';
import { callBridge, hasBridge, listenBridge } from './bridge';

/**
 * Missing or null `extras` become `{}`, so a receiver can read keys without a check.
 */
const Broadcast = v.object({
  action: v.string(),
  extras: v.nullish(v.record(v.string(), v.unknown()), {}),
});

declare module './bridge' {
  interface BridgeCalls {
    'broadcast.receive'(args: { action: string }): void;
    'broadcast.stop'(args: { action: string }): void;
  }
  interface BridgeEvents {
    broadcast: v.InferOutput<typeof Broadcast>;
  }
}

export type Extras = Readonly<Record<string, unknown>>;

const receivers = new Map<string, (extras: Extras) => void>();
let listening = false;

export const hasReceiver = (action: string): boolean => receivers.has(action);

/**
 * Hears the system-wide broadcasts of one action until that is stopped. An action has one
 * receiver. Only a native shell hears any.
 */
export async function receiveBroadcasts(
  action: string,
  receive: (extras: Extras) => void,
): Promise<void> {
  if (!hasBridge() || receivers.has(action)) return;
  if (!listening) {
    // The receiver is looked up on each event, so one listener serves all actions, and a stopped
    // action is ignored.
    listenBridge('broadcast', Broadcast, (sent) => receivers.get(sent.action)?.(sent.extras));
  }
  listening = true;
  // Registered before the shell is called, so a broadcast that arrives during the wait finds its
  // receiver.
  receivers.set(action, receive);
  await callBridge('broadcast.receive', { action });
}

export async function stopBroadcasts(action: string): Promise<void> {
  // `delete` returns false for an action without a receiver, and the shell is then not called.
  if (receivers.delete(action)) await callBridge('broadcast.stop', { action });
}
