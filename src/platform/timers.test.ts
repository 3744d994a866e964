/*
 * Checks with fake timers when createTimer begins a turn: one whole period after the last one
 * ended or after the latest start, and never during another.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createTimer } from './timers';

beforeEach(() => vi.useFakeTimers());
afterEach(() => vi.useRealTimers());

test('counts down anew from the end of each turn, also of one that failed', async () => {
  const log = vi.spyOn(console, 'error').mockImplementation(() => {});
  let finish = (_error?: Error): void => {};
  const work = vi.fn(
    () =>
      new Promise<void>((resolve, reject) => {
        finish = (error) => (error ? reject(error) : resolve());
      }),
  );
  const timer = createTimer(work);
  timer.start(1000);
  await vi.advanceTimersByTimeAsync(999);
  expect(work).not.toHaveBeenCalled();

  // Long work is never joined by a second turn, whoever starts the timer meanwhile.
  await vi.advanceTimersByTimeAsync(5000);
  // Only the new period is stored, as a turn is under way; the countdown of 2000 begins when that
  // turn fails.
  timer.start(2000);
  await vi.advanceTimersByTimeAsync(5000);
  expect(work).toHaveBeenCalledTimes(1);

  finish(new Error('tunnel'));
  await vi.advanceTimersByTimeAsync(1999);
  expect(work).toHaveBeenCalledTimes(1);
  await vi.advanceTimersByTimeAsync(1);
  expect(work).toHaveBeenCalledTimes(2);

  // The second turn is still open; its end finds no period to count down.
  timer.stop();
  finish();
  await vi.advanceTimersByTimeAsync(9000);
  expect(work).toHaveBeenCalledTimes(2);
  log.mockRestore();
});

test('starting over leaves one countdown', async () => {
  const work = vi.fn();
  const timer = createTimer(work);
  timer.start(1000);
  await vi.advanceTimersByTimeAsync(900);
  timer.start(1000);
  // 1800 have passed in all: the first countdown would have rung at 1000, the second is due at
  // 1900.
  await vi.advanceTimersByTimeAsync(900);
  expect(work).not.toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(100);
  expect(work).toHaveBeenCalledTimes(1);
  timer.stop();
});
