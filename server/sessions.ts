import { createHmac, randomBytes, timingSafeEqual } from 'node:crypto';
import type { IncomingMessage, ServerResponse } from 'node:http';
import { RELAY } from '../src/platform/network/relayProtocol';

const COOKIE = 'terminal';
/** Hours. A terminal renews it by signing in again, which a dismissed user can't. */
const LIFETIME = 12;

export type Sessions = ReturnType<typeof createSessions>;

/** Who has signed in at a back office through this server. A restart forgets them all. */
export function createSessions() {
  const key = randomBytes(32);
  const seal = (end: string) => createHmac('sha256', key).update(end).digest('base64url');

  function isValid(value: string): boolean {
    const [end = '', given = ''] = value.split('.');
    const expected = Buffer.from(seal(end));
    const actual = Buffer.from(given);
    return (
      expected.length === actual.length &&
      timingSafeEqual(expected, actual) &&
      Number(end) > Date.now()
    );
  }

  /** For a page at this origin: a proxy may speak HTTPS for this server, and only the page knows. */
  function cookie(page = ''): string {
    const end = String(Date.now() + LIFETIME * 3_600_000);
    const limits = `Path=${RELAY}; Max-Age=${LIFETIME * 3600}; HttpOnly; SameSite=Strict`;
    return `${COOKIE}=${end}.${seal(end)}; ${limits}${page.startsWith('https:') ? '; Secure' : ''}`;
  }

  return {
    cookie,
    open: (response: ServerResponse, page?: string): void =>
      void response.setHeader('Set-Cookie', cookie(page)),

    has: ({ headers: { cookie = '' } }: Pick<IncomingMessage, 'headers'>): boolean =>
      cookie
        .split(';')
        .map((part) => part.trim().split(/=(.*)/))
        .some(([name, value = '']) => name === COOKIE && isValid(value)),
  };
}
