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

  keepApplication(() => {});
  await vi.advanceTimersByTimeAsync(60_000);
  expect(register).toHaveBeenCalledTimes(3);
  kept();
  await vi.advanceTimersByTimeAsync(60_000);
  expect(register).toHaveBeenCalledTimes(3);
});

test.each([
  { what: 'a full device', usage: 95_000_000, told: 1 },
  { what: 'a lost connection', usage: 0, told: 0 },
])('what keeps the application off the device: $what', async ({ usage, told }) => {
  vi.useFakeTimers();
  const installing = Object.assign(new EventTarget(), { state: 'redundant' });
  const register = async () => {
    setTimeout(() => installing.dispatchEvent(new Event('statechange')), 10);
    return { installing };
  };
  vi.stubGlobal('navigator', {
    serviceWorker: { register, ready: new Promise(() => {}) },
    storage: { estimate: async () => ({ quota: 100_000_000, usage }) },
  });
  const onFull = vi.fn();
  keepApplication(onFull);
  await vi.advanceTimersByTimeAsync(100_000);
  expect(onFull).toHaveBeenCalledTimes(told);
});
