export type Subscriber<Payload> = (payload: Payload) => void;

export interface Channel<Payload = void> {
  /** Until the signal is aborted. A function is in the list once, however often it subscribes. */
  subscribe(fn: Subscriber<Payload>, signal?: AbortSignal): void;
  unsubscribe(fn: Subscriber<Payload>): void;
  /** In place of all who have subscribed so far. */
  singleSubscribe(fn: Subscriber<Payload>): void;
  /** Calls the subscribers in order. One that throws is logged; the others still run. */
  publish(payload: Payload): void;
}

export function makePubSubContext<Payload = void>(): Channel<Payload> {
  const subscribers = new Set<Subscriber<Payload>>();
  return {
    subscribe(fn, signal) {
      if (signal?.aborted) return;
      subscribers.add(fn);
      signal?.addEventListener('abort', () => subscribers.delete(fn), { once: true });
    },
    unsubscribe(fn) {
      subscribers.delete(fn);
    },
    singleSubscribe(fn) {
      subscribers.clear();
      subscribers.add(fn);
    },
    publish(payload) {
      // Iterates over a copy: a subscriber that resubscribes while it is called would loop for ever.
      for (const fn of [...subscribers]) {
        if (!subscribers.has(fn)) continue;
        try {
          fn(payload);
        } catch (error) {
          console.error('A subscriber failed', error);
        }
      }
    },
  };
}

/** For what subscribes while it works: its signal ends with it. */
export async function during<T>(work: (signal: AbortSignal) => Promise<T>): Promise<T> {
  const ended = new AbortController();
  try {
    return await work(ended.signal);
  } finally {
    ended.abort();
  }
}
