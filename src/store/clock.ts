import { readDate } from '../base/dates';
import { getlocalstorage, storageKeys } from '../base/storage';

const DAY = 86_400_000;

const noted = (key: string): number => readDate(getlocalstorage(key)).getTime();

/**
 * The server's time of the last download, where this device's clock contradicts it by more than a day: it has
 * fallen back behind it, or was already ahead then. A clock that was put right since isn't.
 */
export function contradictedTime(now = Date.now()): Date | undefined {
  // Each set notes since when it is known, by the server's clock; the whole download, when it ended by this one.
  const times = storageKeys('son_veri_tarihi_').map(noted);
  const server = Math.max(...times.filter((time) => time > readDate('2000-01-01').getTime()));
  if (!Number.isFinite(server)) return undefined;
  const here = noted('son_veri_tarihi');
  const wasAhead = here > server + DAY && now >= here;
  return wasAhead || now < server - DAY ? new Date(server) : undefined;
}
