import { fold } from '../../base/text';

/*
 * Some built-in scanners both broadcast and type what they read. The second of the two is no read of its own.
 */

type Way = 'broadcast' | 'typed';

/** Milliseconds in which the other of the two follows. */
const SPAN = 1000;

/** When each barcode was last taken. A keyboard in another language or case types other letters. */
const taken = { broadcast: new Map<string, number>(), typed: new Map<string, number>() };

/** Whether a read that began then was already taken the other way. */
export function isRepeated(way: Way, barkod: string, since = performance.now()): boolean {
  const other = taken[way === 'typed' ? 'broadcast' : 'typed'].get(fold(barkod));
  return other !== undefined && since - other < SPAN;
}

export function markTaken(way: Way, barkod: string): void {
  const now = performance.now();
  for (const [known, at] of taken[way]) if (now - at > SPAN) taken[way].delete(known);
  taken[way].set(fold(barkod), now);
}
