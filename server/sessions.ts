import { randomBytes } from 'node:crypto';
import type { IncomingMessage, ServerResponse } from 'node:http';
import { RELAY } from '../src/platform/network/relayProtocol';

const COOKIE = 'terminal';
/** Seconds. A terminal signs in again by itself, which a dismissed user can't. */
const LIFETIME = 12 * 3600;
/** Seconds that it lives without a request. */
const REST = 3600;

/** All that a session is known by. */
export type Sender = Pick<IncomingMessage, 'headers'>;

export type Sessions = ReturnType<typeof createSessions>;

/** Who has signed in at a back office through this server. A restart forgets them all. */
export function createSessions() {
  const sessions = new Map<string, { end: number; used: number }>();

  const isOver = ({ end, used }: { end: number; used: number }): boolean =>
    Date.now() > Math.min(end, used + REST * 1000);

  const namesOf = ({ headers: { cookie = '' } }: Sender): string[] =>
    cookie
      .split(';')
      .map((part) => part.trim().split(/=(.*)/))
      .flatMap(([name, value = '']) => (name === COOKIE ? [value] : []));

  /** For a page at this origin: a proxy may speak HTTPS for this server, and only the page knows. */
  function cookie(page = ''): string {
    for (const [name, session] of sessions) if (isOver(session)) sessions.delete(name);
    const name = randomBytes(32).toString('base64url');
    sessions.set(name, { end: Date.now() + LIFETIME * 1000, used: Date.now() });
    const limits = `Path=${RELAY}; Max-Age=${LIFETIME}; HttpOnly; SameSite=Strict`;
    return `${COOKIE}=${name}; ${limits}${page.startsWith('https:') ? '; Secure' : ''}`;
  }

  return {
    cookie,
    open: (response: ServerResponse, page?: string): void =>
      void response.setHeader('Set-Cookie', cookie(page)),

    has: (sender: Sender): boolean =>
      namesOf(sender).some((name) => {
        const session = sessions.get(name);
        if (!session || isOver(session)) return false;
        session.used = Date.now();
        return true;
      }),

    close(sender: Sender): void {
      for (const name of namesOf(sender)) sessions.delete(name);
    },
  };
}
