import { isIPv6 } from 'node:net';
import { setTimeout as wait } from 'node:timers/promises';
import { fold } from '../src/base/text';

/** So many wrong passwords cost nothing: people mistype. */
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

/** No name is longer: what anybody sends must not fill the memory. */
const NAME_LENGTH = 100;

/** A back office may read a name in other letters as the same, and pass over those that it doesn't know. */
export const readAlike = (user: string): string =>
  fold(user.normalize('NFKD'))
    .replace(/[^0-9A-ZΑ-ΩА-Яء-ي]/g, '')
    .slice(0, NAME_LENGTH);

interface Account {
  /** Sign-ins that the back office hasn't answered yet: they may turn out to be guesses. */
  asked: number;
  /** When all that counted have been waited for. */
  free: number;
  /** What has counted since then, sealed. */
  guesses: Set<string>;
}

/**
 * Lets nobody guess passwords faster than by hand. It counts by user and address together: one company's phones
 * often share an address.
 */
export function createAttempts() {
  const accounts = new Map<string, Account>();
  const refusals = ({ free }: Account): number => Math.max(0, free - Date.now()) / PAUSE;
  const accountOf = (name: string): Account => {
    const account = accounts.get(name) ?? { asked: 0, free: 0, guesses: new Set() };
    accounts.set(name, account);
    return account;
  };

  /**
   * Runs a sign-in, which says whether it went well, when its turn comes; false if that takes too long. The same
   * password, sealed, counts once: a phone may have stored an old one. It takes its turn all the same, or whoever
   * tries many would see which of them somebody has used before.
   */
  return async (
    sender: string,
    user: string,
    signIn: () => Promise<boolean>,
    password = '',
  ): Promise<boolean> => {
    for (const [name, account] of accounts) {
      if (account.asked + refusals(account) === 0) accounts.delete(name);
    }
    const name = `${networkOf(sender)} ${readAlike(user)}`;
    let account = accountOf(name);
    const end = Date.now() + PATIENCE;
    while (account.asked + refusals(account) >= FREE) {
      // A slow back office is no reason to turn anybody away.
      if (Date.now() > end && refusals(account) > 0) return false;
      await wait(LOOK);
      // It may have been forgotten, and others be counted anew.
      account = accountOf(name);
    }
    account.asked += 1;
    try {
      if ((await signIn()) || account.guesses.has(password)) return true;
      account.free = Math.max(account.free, Date.now()) + PAUSE;
      if (password) account.guesses.add(password);
    } finally {
      account.asked -= 1;
    }
    return true;
  };
}
