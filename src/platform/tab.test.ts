/*
 * Moves a fake clock over midnight and counts how often onNewDay calls back while the page is in
 * view, hidden, or held up by `isFree`.
 */
import { expect, test, vi } from 'vitest';
import { onNewDay } from './tab';

test('a new day is told once, as soon as somebody can see it', () => {
  // Half a minute before midnight: the look at 00:00:30 is the first to see the new date.
  vi.useFakeTimers({ now: new Date(2026, 2, 5, 23, 59, 30) });
  const page = Object.assign(new EventTarget(), { hidden: false });
  vi.stubGlobal('document', page);
  const told = vi.fn();
  const watch = new AbortController();
  onNewDay(told, watch.signal);

  vi.advanceTimersByTime(3_600_000);
  expect(told).toHaveBeenCalledTimes(1);
  page.hidden = true;
  vi.advanceTimersByTime(30 * 3_600_000);
  // The look that was pending runs once more, finds the page hidden and sets no other timer.
  expect([told.mock.calls.length, vi.getTimerCount()]).toEqual([1, 0]);
  page.hidden = false;
  page.dispatchEvent(new Event('visibilitychange'));
  expect(told).toHaveBeenCalledTimes(2);

  watch.abort();
  vi.advanceTimersByTime(30 * 3_600_000);
  expect(told).toHaveBeenCalledTimes(2);
});

test('days that begin while something is in the way are told as one, right after it', () => {
  vi.useFakeTimers({ now: new Date(2026, 2, 6, 23, 59, 30) });
  vi.stubGlobal('document', Object.assign(new EventTarget(), { hidden: false }));
  const told = vi.fn();
  let isFree = false;
  onNewDay(told, undefined, () => isFree);
  // Three midnights pass; from the first on it looks again every second, so one second is enough
  // below.
  vi.advanceTimersByTime(50 * 3_600_000);
  expect(told).not.toHaveBeenCalled();
  isFree = true;
  vi.advanceTimersByTime(1_000);
  expect(told).toHaveBeenCalledTimes(1);
  vi.advanceTimersByTime(3_600_000);
  expect(told).toHaveBeenCalledTimes(1);
});
