/*
 * Notes a server time while the faked clock shows `here`, then checks whether `contradictedTime`
 * answers with a date for `now`. Each case starts from cleared storage, since the verdict depends
 * on what was noted before.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { readDate } from '../base/dates';
import { clearStorage, setlocalstorage } from '../base/storage';
import { contradictedTime, notedClock } from './clock';

test.each([
  // Of the last answer, by the server's clock and by this one; now.
  { clock: 'right', server: '2026-12-27 08:00:00', here: '2026-12-27 08:01', now: '2027-02-01' },
  { clock: 'back', server: '2026-12-27', here: '2026-12-27', now: '2020-01-01', wrong: true },
  { clock: 'ahead', server: '2026-12-27', here: '2027-01-06', now: '2027-01-07', wrong: true },
  { clock: 'put right since', server: '2026-12-27', here: '2027-01-06', now: '2026-12-28' },
  {
    clock: 'put right long ago',
    server: '2026-12-27',
    here: '2027-01-06',
    asked: '2026-12-28',
    now: '2027-01-07',
  },
  {
    clock: 'in another time zone',
    server: '2026-12-27 08:00',
    here: '2026-12-27 20:00',
    now: '2026-12-26 21:00',
  },
  { clock: 'of a device that has asked nobody yet', now: '2020-01-01' },
])('a clock that is $clock', ({ server, here, asked, now, wrong = false }) => {
  onTestFinished(() => void vi.useRealTimers());
  clearStorage();
  if (server) {
    vi.setSystemTime(readDate(here));
    for (const [key, value] of Object.entries(notedClock(server))) setlocalstorage(key, value);
  }
  // Asking has a side effect: 28 December lies before the noted 6 January, so the server's time
  // replaces the device's. Without this call 7 January would be reported, as in the case 'ahead'.
  if (asked) contradictedTime(readDate(asked).getTime());
  expect(contradictedTime(readDate(now).getTime()) !== undefined).toBe(wrong);
});
