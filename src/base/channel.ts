export type Subscriber<Payload, Sender = undefined> = (sender: Sender, payload: Payload) => void;

export interface Channel<Payload, Sender = undefined> {
  /** A function is in the list once, however often it subscribes. */
  subscribe(fn: Subscriber<Payload, Sender>): void;
  unsubscribe(fn: Subscriber<Payload, Sender>): void;
  /** Takes the place of all others. */
  singleSubscribe(fn: Subscriber<Payload, Sender>): void;
  /** Calls everybody in turn. One that throws is logged and harms nobody else. */
  publish(sender: Sender, payload: Payload): void;
}

export function makePubSubContext<Payload, Sender = undefined>(): Channel<Payload, Sender> {
  const subscribers = new Set<Subscriber<Payload, Sender>>();
  return {
    subscribe(fn) {
      subscribers.add(fn);
    },
    unsubscribe(fn) {
      subscribers.delete(fn);
    },
    singleSubscribe(fn) {
      subscribers.clear();
      subscribers.add(fn);
    },
    publish(sender, payload) {
      // Over a copy: one that leaves and joins again while it is called would be called for ever.
      for (const fn of [...subscribers]) {
        if (!subscribers.has(fn)) continue;
        try {
          fn(sender, payload);
        } catch (error) {
          console.error('A subscriber failed', error);
        }
      }
    },
  };
}
