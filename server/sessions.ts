import { randomBytes } from 'node:crypto';
import type { ServerResponse } from 'node:http';
import { cookieFor, cookiesOf, type Sender } from './cookies';

const COOKIE = 'terminal';
/** Seconds. A terminal signs in again by itself, which a dismissed user can't. */
const LIFETIME = 12 * 3600;
/** Seconds that it lives without a request. */
const REST = 3600;

export type Sessions = ReturnType<typeof createSessions>;

/** Who has signed in at a back office through this server. A restart forgets them all. */
export function createSessions() {
  const sessions = new Map<string, { end: number; used: number }>();

  const isOver = ({ end, used }: { end: number; used: number }): boolean =>
    Date.now() > Math.min(end, used + REST * 1000);

  const namesOf = (sender: Sender): string[] => cookiesOf(sender, COOKIE);

  function cookie(page?: string): string {
    for (const [name, session] of sessions) if (isOver(session)) sessions.delete(name);
    const name = randomBytes(32).toString('base64url');
    sessions.set(name, { end: Date.now() + LIFETIME * 1000, used: Date.now() });
    return cookieFor(COOKIE, name, LIFETIME, page);
  }

  return {
    cookie,
    open: (response: ServerResponse, page?: string): void =>
      void response.appendHeader('Set-Cookie', cookie(page)),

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
