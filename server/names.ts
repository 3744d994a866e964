import type { IncomingMessage } from 'node:http';
import { isIP } from 'node:net';
import { hostname } from 'node:os';

/**
 * Whether a request was sent to a name of this server. Any other may be a foreign page's, whose name was
 * pointed here so that the browser takes both for one. An address can't be pointed elsewhere.
 */
export function knowsNames(listed: readonly string[]) {
  const machine = hostname().toLowerCase();
  const names = new Set(['localhost', machine, `${machine}.local`, ...listed]);
  return ({ headers: { host = '' } }: IncomingMessage): boolean => {
    if (!URL.canParse(`http://${host}`)) return false;
    const { hostname: name } = new URL(`http://${host}`);
    return isIP(name.replace(/^\[|\]$/g, '')) > 0 || names.has(name) || name.endsWith('.localhost');
  };
}
