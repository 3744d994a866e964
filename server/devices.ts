import { randomBytes } from 'node:crypto';
import { cookieFor, cookiesOf, type Sender } from './cookies';
import { seal } from './seal';

const COOKIE = 'device';
/** Seconds. */
const LIFETIME = 400 * 24 * 3600;

/**
 * Knows a device again on which a user has signed in: somebody else's wrong passwords behind the same address
 * must not hold him up. It vouches for that user alone, so that nobody can guess for others there. A restart
 * forgets them all.
 */
export function createDevices() {
  const sealed = (name: string, user: string): string => `${name}.${seal(`${name} ${user}`)}`;

  return {
    /** The device's own name, if this user has signed in there. */
    nameOf: (sender: Sender, user: string): string | undefined =>
      cookiesOf(sender, COOKIE).find((value) => value === sealed(value.split('.')[0] ?? '', user)),

    cookie: (user: string, page?: string): string =>
      cookieFor(COOKIE, sealed(randomBytes(16).toString('base64url'), user), LIFETIME, page),
  };
}
