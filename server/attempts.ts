import { isIPv6 } from 'node:net';
import { setTimeout as wait } from 'node:timers/promises';

/** So many refused sign-ins cost nothing: people mistype. */
const FREE = 10;
/** Milliseconds for each further one. */
const PAUSE = 10_000;
/** Milliseconds. Who waits longer is turned away, before the terminal gives up. */
const PATIENCE = 15_000;
const LOOK = 250;

/** Somebody may have all addresses of a network of version 6. */
const networkOf = (client: string): string =>
  isIPv6(client)
    ? [...(client.split('::')[0] ?? '').split(':'), 0, 0, 0].slice(0, 4).join(':')
    : client;

interface Client {
  /** Sign-ins that the back office hasn't answered yet. */
  asked: number;
  /** When all that were refused have been waited for. */
  free: number;
}

/** Lets nobody guess passwords faster than by hand. Only sign-ins that were refused make others wait. */
export function createAttempts() {
  const clients = new Map<string, Client>();
  const refusals = ({ free }: Client): number => Math.max(0, free - Date.now()) / PAUSE;

  /** Runs a sign-in, which says whether it went well, when its turn comes; false if that takes too long. */
  return async (sender: string, signIn: () => Promise<boolean>): Promise<boolean> => {
    for (const [name, client] of clients) {
      if (client.asked + refusals(client) === 0) clients.delete(name);
    }
    const name = networkOf(sender);
    const client = clients.get(name) ?? { asked: 0, free: 0 };
    clients.set(name, client);
    const end = Date.now() + PATIENCE;
    while (client.asked + refusals(client) >= FREE) {
      if (Date.now() > end) return false;
      await wait(LOOK);
    }
    client.asked += 1;
    try {
      if (!(await signIn())) client.free = Math.max(client.free, Date.now()) + PAUSE;
    } finally {
      client.asked -= 1;
    }
    return true;
  };
}
