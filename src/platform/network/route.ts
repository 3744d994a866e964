import * as v from 'valibot';
import { originsOf, RELAY, RELAY_HOST, type RelayOffer, relayPath } from './relayProtocol';

const KEPT = 'relay-origins';
/** Milliseconds for a server that has answered before. Out of reach, it must not hold up what doesn't need it. */
const PATIENCE = 3000;
/** Begins what is kept of a host that the relay doesn't list. */
const UNLISTED = 'none:';

const Origins = v.array(v.pipe(v.string(), v.url()));
const Offer = v.object({ origins: Origins, signedIn: v.boolean(), demo: v.boolean() });
type Offer = RelayOffer & {
  /** False: any web server may serve the terminal, and has no relay. */
  relays: boolean;
};
const NOTHING: Offer = { relays: false, origins: [], signedIn: false, demo: false };

function keptOrigins(): string[] {
  const kept = localStorage.getItem(KEPT)?.split(' ');
  return v.is(Origins, kept) ? kept : [];
}

/** What was last known stands in when there is no answer: a terminal often starts offline. */
async function askOffer(host: string): Promise<Offer> {
  const known = keptOrigins();
  const isOfHost = (kept: string): boolean =>
    kept === UNLISTED + host || originsOf(host, [kept]).length > 0;
  let offer: Offer;
  try {
    const response = await fetch(RELAY, {
      headers: { [RELAY_HOST]: host },
      ...(known.some(isOfHost) && { signal: AbortSignal.timeout(PATIENCE) }),
    });
    offer =
      response.status === 404
        ? NOTHING
        : { ...v.parse(Offer, await response.json()), relays: true };
  } catch {
    // Whoever is out of reach can't say that he wants a sign-in.
    return { ...NOTHING, origins: originsOf(host, known), signedIn: true };
  }
  try {
    const others = known.filter((kept) => !isOfHost(kept));
    const own = offer.origins.length > 0 ? offer.origins : [UNLISTED + host];
    localStorage.setItem(KEPT, [...others, ...own].join(' '));
  } catch {
    // A full device must still send.
  }
  return offer;
}

const asked = new Map<string, Promise<Offer>>();

/** After a failed connection the server is asked again: what it offered may have been the reason. */
export const forgetRoutes = (): void => asked.clear();

function offered(host: string): Promise<Offer> {
  const offer = asked.get(host) ?? askOffer(host);
  asked.set(host, offer);
  return offer;
}

/** Whoever asks for the first time waits for the answer as long as for any other. */
const until = (signal: AbortSignal): Promise<never> =>
  new Promise((_, reject) => {
    if (signal.aborted) reject(signal.reason);
    signal.addEventListener('abort', () => reject(signal.reason), { once: true });
  });

/** Whether the server of this page plays the demo's back office. */
export const servesDemo = async (): Promise<boolean> => (await offered('')).demo;

/** The relay knows a terminal by its last sign-in, which a restart of the server forgets. */
let signInAgain: () => Promise<unknown> = async () => {};
export function renewSignInWith(signIn: typeof signInAgain): void {
  signInAgain = signIn;
}
let renewing: Promise<unknown> | undefined;
let renewals = 0;
export const countRenewals = (): number => renewals;
/**
 * `before`: how many there were when the refused request set out. One that has come since will do: another would
 * end it, and refuse what goes by it.
 */
export async function renewSignIn(before: number): Promise<void> {
  if (renewals > before) return;
  renewing ??= signInAgain().finally(() => {
    renewing = undefined;
    renewals++;
    forgetRoutes();
  });
  await renewing;
}

/** Nobody is signed in any more: the relay takes nothing from this device until somebody is. */
export const signOutOfRelay = (): Promise<unknown> =>
  fetch(RELAY, { method: 'DELETE' }).catch(() => {});

export interface Route {
  url: string;
  /** Every leg that leaves a machine is encrypted, to a host whose certificate is checked. */
  secure: boolean;
  /** The relay takes nothing but a sign-in yet. */
  signedOut?: true;
  /** The page's server has a relay, but none to this address. */
  unlisted?: true;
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
export async function browserRoute(url: URL, signal: AbortSignal): Promise<Route> {
  if (!globalThis.location) return directRoute(url);
  const offer = await Promise.race([offered(url.host), until(signal)]);
  const known = offer.origins.map((origin) => new URL(origin));
  const target = known.find(isEncrypted) ?? (isEncrypted(url) ? undefined : known[0]);
  if (target) {
    const isLocal = ['localhost', '127.0.0.1', '[::1]'].includes(location.hostname);
    return {
      url: onOwnServer(url, relayPath(target.origin)),
      secure: isEncrypted(target) && (isEncrypted(location) || isLocal),
      ...(!offer.signedIn && { signedOut: true }),
    };
  }
  const isOwn = url.host === location.host;
  if (isOwn && isEncrypted(location)) return { url: onOwnServer(url), secure: true };
  return { ...directRoute(url), ...(offer.relays && !isOwn && { unlisted: true }) };
}
