/*
 * Runs `keepApplication` against stubbed browser globals and watches three results: how often it
 * registers the worker, whether it reports a full device, and which caches it leaves. The first
 * two tests move fake timers past its interval between tries; the last uses real ones. Globals and
 * timers are put back after each test, as the stubs differ from one to the next.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { keepApplication } from './offline';

afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

function stubCaches(isFull = false): void {
  const put = async () => {
    if (isFull) throw new DOMException('', 'QuotaExceededError');
  };
  // No `keys` here: the tests that use this stub have no `controller`, and without one the
  // clean-up returns before it lists caches.
  vi.stubGlobal('caches', { open: async () => ({ put }), delete: async () => true });
  vi.stubGlobal('document', { querySelector: () => null });
}

test('the application is fetched again until all of it is kept', async () => {
  vi.useFakeTimers();
  vi.spyOn(console, 'warn').mockReturnValue();
  let kept = () => {};
  const ready = new Promise<void>((resolve) => (kept = resolve));
  // The first try finds no server, the second is broken off: that fails without an error.
  const register = vi.fn().mockRejectedValueOnce(new TypeError('offline')).mockResolvedValue({});
  stubCaches();
  vi.stubGlobal('navigator', { serviceWorker: { register, ready } });

  keepApplication(() => {});
  // Tries fall at 0, 30 and 60 seconds, the last of them just within this step.
  await vi.advanceTimersByTimeAsync(60_000);
  expect(register).toHaveBeenCalledTimes(3);
  kept();
  await vi.advanceTimersByTimeAsync(60_000);
  expect(register).toHaveBeenCalledTimes(3);
});

test.each([
  { what: 'a full device', isFull: true, told: 1 },
  { what: 'a device without room for the worker itself', isFull: true, refuses: true, told: 1 },
  { what: 'a lost connection', told: 0 },
  { what: 'nothing, but for a newer build', isFull: true, active: {}, told: 0 },
])(
  'what keeps the application off the device: $what',
  async ({ isFull, active, refuses, told }) => {
    vi.useFakeTimers();
    const installing = Object.assign(new EventTarget(), { state: 'redundant' });
    const register = async () => {
      if (refuses) throw new TypeError('Failed to register');
      // Delayed, because the listener is added only after `register` has answered; an event sent
      // at once would be missed.
      setTimeout(() => installing.dispatchEvent(new Event('statechange')), 10);
      return { installing, active };
    };
    vi.stubGlobal('navigator', {
      serviceWorker: { register, ready: new Promise(() => {}) },
    });
    stubCaches(isFull);
    const onFull = vi.fn();
    keepApplication(onFull);
    // Time for four tries, at 0, 30, 60 and 90 seconds, since `ready` never resolves: a full
    // device is still told once.
    await vi.advanceTimersByTimeAsync(100_000);
    expect(onFull).toHaveBeenCalledTimes(told);
  },
);

test.each([
  { what: 'is dropped', registration: {}, left: ['2', '3'] },
  { what: 'stays while it is installed again', registration: { installing: {} } },
  { what: 'stays while it waits again', registration: { waiting: {} } },
  { what: 'stays when the page came past the worker', registration: {}, controller: null },
])('the cache of an earlier build $what', async (given) => {
  // The default replaces only `undefined`, so a `controller` of null stays null.
  const { registration, controller = {}, left = ['1', '2', '3'] } = given;
  const kept = new Set(['1', '2', '3']);
  vi.stubGlobal('document', { querySelector: () => ({ getAttribute: () => '2' }) });
  vi.stubGlobal('caches', {
    keys: async () => [...kept],
    // A cache holds just the file of its own name. The page's file is '2', so cache '2' is the
    // running build: '1' comes before it and goes, '3' stays.
    match: async (script: string, { cacheName = script } = {}) => script === cacheName || undefined,
    delete: async (name: string) => kept.delete(name),
  });
  const register = async () => ({ active: {} });
  const getRegistration = async () => registration;
  vi.stubGlobal('navigator', {
    serviceWorker: { register, getRegistration, controller, ready: Promise.resolve() },
  });
  keepApplication(() => {});
  // A real timer fires after the chain of resolved promises, so the clean-up has ended by then.
  await new Promise((resolve) => setTimeout(resolve));
  expect([...kept]).toEqual(left);
});
