import { randomBytes } from 'node:crypto';
import type { ServerResponse } from 'node:http';
import { cookieFor, cookiesOf, type Sender } from './cookies';

const COOKIE = 'terminal';
/** Seconds. A terminal signs in again by itself, which a dismissed user can't. */
const LIFETIME = 12 * 3600;
/** Seconds that it lives without a request. */
const REST = 3600;

/** Who has signed in, and with which passwords, sealed. */
export interface Owner {
  user: string;
  passwords: readonly string[];
}
export const ANYBODY: Owner = { user: '', passwords: [] };

export type Sessions = ReturnType<typeof createSessions>;

/** Who has signed in at a back office through this server. A restart forgets them all. */
export function createSessions() {
  const sessions = new Map<string, { owner: Owner; end: number; used: number }>();

  const isOver = ({ end, used }: { end: number; used: number }): boolean =>
    Date.now() > Math.min(end, used + REST * 1000);

  const namesOf = (sender: Sender): string[] => cookiesOf(sender, COOKIE);

  function cookie(page?: string, owner = ANYBODY): string {
    for (const [name, session] of sessions) if (isOver(session)) sessions.delete(name);
    const name = randomBytes(32).toString('base64url');
    sessions.set(name, { owner, end: Date.now() + LIFETIME * 1000, used: Date.now() });
    return cookieFor(COOKIE, name, LIFETIME, page);
  }

  return {
    cookie,
    open: (response: ServerResponse, page?: string, owner?: Owner): void =>
      void response.appendHeader('Set-Cookie', cookie(page, owner)),

    ownerOf(sender: Sender): Owner | undefined {
      const session = namesOf(sender)
        .map((name) => sessions.get(name))
        .find((known) => known && !isOver(known));
      if (session) session.used = Date.now();
      return session?.owner;
    },

    close(sender: Sender): void {
      for (const name of namesOf(sender)) sessions.delete(name);
    },
  };
}
