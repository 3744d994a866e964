import { callBridge, hasBridge, listenBridge } from './bridge';

export type Extras = Readonly<Record<string, unknown>>;

const receivers = new Map<string, (extras: Extras) => void>();

/**
 * Hears the system-wide broadcasts of one action for as long as the application runs. An action has one
 * receiver. Only a native shell hears any.
 */
export async function receiveBroadcasts(
  action: string,
  receive: (extras: Extras) => void,
): Promise<void> {
  if (!hasBridge() || receivers.has(action)) return;
  if (receivers.size === 0) {
    listenBridge('broadcast', (payload) => {
      const { action: sent, extras } = payload as { action: string; extras?: Extras };
      receivers.get(sent)?.(extras ?? {});
    });
  }
  receivers.set(action, receive);
  await callBridge('broadcast', 'receive', { action });
}
