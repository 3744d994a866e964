// What the terminal and the relay of its server agree on.

/** A GET here is answered with the origins that the relay reaches. */
export const RELAY = '/relay';

/** Under this path the relay stands for an origin. */
export const relayPath = (origin: string): string => `${RELAY}/${origin.replace('://', '/')}`;

/** Marks a reply as the relay's own, so that it is not taken for the target's. */
export const RELAY_FAILURE = 'relay-failure';

export const RELAY_FAILURES = ['refused', 'unreachable', 'certificate'] as const;
export type RelayFailure = (typeof RELAY_FAILURES)[number];
