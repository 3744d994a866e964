import { formatYYYYMMDDTIME, readDate } from '../base/dates';
import { getlocalstorage, type StorageValues, setlocalstorage } from '../base/storage';

const DAY = 86_400_000;

/** The server's time in its last answer to a download, and this device's time then. */
const SERVER = 'sunucu_saati';
const DEVICE = 'cihaz_saati';

/** The values that note what the server's clock says. */
export const notedClock = (serverTime: string) =>
  ({ [SERVER]: serverTime, [DEVICE]: formatYYYYMMDDTIME(new Date()) }) satisfies StorageValues;

const noted = (key: string): number => readDate(getlocalstorage(key)).getTime();

/** The earlier of this device's time and the server's last one: so much has passed, whichever clock is wrong. */
export const certainTime = (): number => Math.min(Date.now(), noted(SERVER) || Infinity);

/**
 * The server's time of the last download, where this device's clock contradicts it by more than a day: it has
 * fallen back behind it, or was already ahead then. A clock that was put right since isn't.
 */
export function contradictedTime(now = Date.now()): Date | undefined {
  const server = noted(SERVER);
  const here = noted(DEVICE);
  const wasAhead = here > server + DAY;
  // Once put right, it is right also when it gets to that time again.
  if (wasAhead && now < here) setlocalstorage(DEVICE, getlocalstorage(SERVER));
  const isAhead = wasAhead && now >= here;
  return isAhead || now < server - DAY ? new Date(server) : undefined;
}
