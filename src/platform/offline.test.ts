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
  const storage = { estimate: async () => ({}) };
  vi.stubGlobal('navigator', { serviceWorker: { register, ready }, storage });

  keepApplication(() => {});
  await vi.advanceTimersByTimeAsync(60_000);
  expect(register).toHaveBeenCalledTimes(3);
  kept();
  await vi.advanceTimersByTimeAsync(60_000);
  expect(register).toHaveBeenCalledTimes(3);
});

const FULL = 95_000_000;

test.each([
  { what: 'a full device', usage: FULL, told: 1 },
  { what: 'a device without room for the worker itself', usage: FULL, refuses: true, told: 1 },
  { what: 'a lost connection', usage: 0, told: 0 },
  { what: 'nothing, but for a newer build', usage: FULL, active: {}, told: 0 },
])('what keeps the application off the device: $what', async ({ usage, active, refuses, told }) => {
  vi.useFakeTimers();
  const installing = Object.assign(new EventTarget(), { state: 'redundant' });
  const register = async () => {
    if (refuses) throw new TypeError('Failed to register');
    setTimeout(() => installing.dispatchEvent(new Event('statechange')), 10);
    return { installing, active };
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
