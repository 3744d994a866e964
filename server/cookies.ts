import type { IncomingMessage } from 'node:http';
import { RELAY } from '../src/platform/network/relayProtocol';

/** All that a terminal is known by. */
export type Sender = Pick<IncomingMessage, 'headers'>;

export const cookiesOf = ({ headers: { cookie = '' } }: Sender, wanted: string): string[] =>
  cookie
    .split(';')
    .map((part) => part.trim().split(/=(.*)/))
    .flatMap(([name, value = '']) => (name === wanted ? [value] : []));

/** For a page at this origin: a proxy may speak HTTPS for this server, and only the page knows. */
export function cookieFor(name: string, value: string, seconds: number, page = ''): string {
  const limits = `Path=${RELAY}; Max-Age=${seconds}; HttpOnly; SameSite=Strict`;
  return `${name}=${value}; ${limits}${page.startsWith('https:') ? '; Secure' : ''}`;
}
