// What the terminal and the relay of its server agree on.

/** A GET here is answered with what the server offers, a DELETE ends what a sign-in has opened. */
export const RELAY = '/relay';

/** The header that names the host for which a GET asks: the server lists its hosts for nobody. */
export const RELAY_HOST = 'relay-host';

export interface RelayOffer {
  /** The origins at that host that the relay reaches. */
  origins: string[];
  /** Whoever asks has signed in through this server: others reach nothing but a back office's sign-in. */
  signedIn: boolean;
  /** The server plays the demo's back office. */
  demo: boolean;
}

/** Under this path the relay stands for an origin. */
export const relayPath = (origin: string): string => `${RELAY}/${origin.replace('://', '/')}`;

/** The origins that an address means; people type it without a scheme. */
export const originsOf = (address: string, listed: readonly string[]): string[] =>
  listed.filter((origin) => {
    const typed = `${new URL(origin).protocol}//${address}`;
    return URL.canParse(typed) && new URL(typed).href === `${origin}/`;
  });

/** How a terminal signs in at a back office: the method, its record, and the data type in that. */
export const SIGN_IN = {
  path: '/pelmorapi.asmx/pelmor_veri_indir',
  record: 'veri_indir_dto',
  veri_tipi: -1,
} as const;

/** A print server's methods: they take texts of any kind, and judge no password. */
export const PRINTING = /^\/printer(?:\d+\.print|\.get)$/;

/** The account service's methods: whoever calls them can't have signed in yet. */
export const SIGN_UP_PATHS = [
  '/controller.asmx/dbNameController',
  '/controller.asmx/kx4CloudController',
  '/createPelmor.asmx/insertDB',
] as const;

/** Marks a reply as the relay's own, so that it is not taken for the target's. */
export const RELAY_FAILURE = 'relay-failure';

export const RELAY_FAILURES = [
  'refused',
  'signedOut',
  'tooMany',
  'unreachable',
  'certificate',
] as const;
export type RelayFailure = (typeof RELAY_FAILURES)[number];
