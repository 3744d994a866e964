import { afterEach, expect, test, vi } from 'vitest';
import { keepApplication } from './offline';

afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

test('the application is fetched again until all of it is kept', async () => {
  vi.useFakeTimers();
  vi.spyOn(console, 'warn').mockReturnValue();
  let kept = () => {};
  const ready = new Promise<void>((resolve) => (kept = resolve));
  // The first try finds no server, the second is broken off: that fails without an error.
  const register = vi.fn().mockRejectedValueOnce(new TypeError('offline')).mockResolvedValue({});
  vi.stubGlobal('navigator', { serviceWorker: { register, ready } });

  keepApplication();
  await vi.advanceTimersByTimeAsync(60_000);
  expect(register).toHaveBeenCalledTimes(3);
  kept();
  await vi.advanceTimersByTimeAsync(60_000);
  expect(register).toHaveBeenCalledTimes(3);
});
