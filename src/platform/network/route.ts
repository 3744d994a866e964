import * as v from 'valibot';
import { RELAY, relayPath } from './relayProtocol';

const KEPT = 'relay-origins';
/** Milliseconds. A server that is out of reach must not hold up requests that don't need it. */
const PATIENCE = 3000;

const Origins = v.array(v.pipe(v.string(), v.url()));

function keptOrigins(): string[] {
  const kept = localStorage.getItem(KEPT)?.split(' ');
  return v.is(Origins, kept) ? kept : [];
}

/** The list of the last answer stands in when there is none: a terminal often starts offline. */
async function askOrigins(): Promise<string[]> {
  let origins: string[];
  try {
    const response = await fetch(RELAY, { signal: AbortSignal.timeout(PATIENCE) });
    // Any web server may serve the terminal, and has no relay.
    origins = response.status === 404 ? [] : v.parse(Origins, await response.json());
  } catch {
    return keptOrigins();
  }
  try {
    localStorage.setItem(KEPT, origins.join(' '));
  } catch {
    // A full device must still send.
  }
  return origins;
}

let listed: Promise<string[]> | undefined;

/** After a failed connection the list is asked for again: it may have been the reason. */
export function forgetRoutes(): void {
  listed = undefined;
}

export interface Route {
  url: string;
  /** Every leg that leaves a machine is encrypted, to a host whose certificate is checked. */
  secure: boolean;
}

const isEncrypted = ({ protocol }: { protocol: string }): boolean => /^(https|wss):/.test(protocol);

export const directRoute = (url: URL): Route => ({ url: url.href, secure: isEncrypted(url) });

/** The same request to the server of this page, under a path. */
function onOwnServer({ protocol, pathname, search }: URL, prefix = ''): string {
  const own = protocol.startsWith('ws') ? location.origin.replace('http', 'ws') : location.origin;
  return own + prefix + pathname + search;
}

/**
 * How a browser reaches an address: through the relay if that lists its host, else directly. Users type
 * addresses without a scheme, so plain becomes encrypted where the host is known to be; never the reverse.
 */
export async function browserRoute(url: URL): Promise<Route> {
  if (!globalThis.location) return directRoute(url);
  listed ??= askOrigins();
  const origins = (await listed).map((origin) => new URL(origin));
  const known = origins.filter(({ protocol, host }) => {
    const asListed = new URL(url);
    asListed.protocol = protocol;
    return asListed.host === host;
  });
  const target = known.find(isEncrypted) ?? (isEncrypted(url) ? undefined : known[0]);
  if (target) {
    const isLocal = ['localhost', '127.0.0.1', '[::1]'].includes(location.hostname);
    return {
      url: onOwnServer(url, relayPath(target.origin)),
      secure: isEncrypted(target) && (isEncrypted(location) || isLocal),
    };
  }
  const isOwn = url.host === location.host && isEncrypted(location);
  return isOwn ? { url: onOwnServer(url), secure: true } : directRoute(url);
}
