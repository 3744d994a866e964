/*
 * Runs readSecret, writeSecret and readDevice against a stubbed shell bridge whose `call` rejects,
 * stays silent or answers oddly. Fake timers let the wait for a silent shell pass at once. A
 * failing key store yields undefined, whereas a device without a usable answer is an error.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { DeviceUnknown, readDevice } from './device';
import { readSecret, writeSecret } from './secrets';

const never = () => new Promise(() => {});
const fail = () => Promise.reject(new Error('broken'));

let call: ReturnType<typeof vi.fn>;
beforeEach(() => {
  vi.useFakeTimers();
  call = vi.fn();
  vi.stubGlobal('window', { terminalBridge: { call } });
  vi.stubGlobal('localStorage', { getItem: () => 'of the web view' });
  vi.stubGlobal('navigator', { userAgent: '', platform: 'Linux' });
  vi.spyOn(console, 'warn').mockReturnValue();
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

/**
 * The handlers are attached before the clock moves: a promise that rejects during those ten
 * seconds would otherwise count as unhandled.
 */
const inTime = async <T>(asked: Promise<T>) => {
  const settled = asked.then(
    (value) => value,
    (error: unknown) => error,
  );
  await vi.advanceTimersByTimeAsync(10_000);
  return settled;
};

test.each([
  ['fails', fail],
  ['is silent', never],
  ['has lost its key', async () => ''],
  ['has nothing', async () => null],
])('a key store that %s keeps no secret', async (_, answer) => {
  call.mockImplementation(answer);
  expect(await inTime(readSecret('parola'))).toBeUndefined();
});

test('a secret that was emptied is not a lost one', async () => {
  const kept = new Map<string, string>();
  call.mockImplementation(async (_service, method, { name, secret }) =>
    method === 'set' ? void kept.set(name, secret) : kept.get(name),
  );
  // A bare '' from the store reads as undefined in the test above, but here the emptied secret
  // must come back as ''.
  for (const secret of ['secret', '']) {
    await writeSecret('parola', secret);
    expect(await readSecret('parola')).toBe(secret);
  }
});

test('what a shell leaves out of the device, the web view knows; one that says nothing is named', async () => {
  call.mockResolvedValue({ uuid: 'HH-1', serial: null, model: '' });
  expect(await readDevice()).toMatchObject({ uuid: 'HH-1', serial: '', model: '-' });
  call.mockResolvedValue({ uuid: null });
  expect(await readDevice()).toMatchObject({ uuid: 'of the web view' });
  // A rejection, silence, a string in place of the object, and a number as the uuid.
  for (const answer of [fail, never, async () => 'HH-1', async () => ({ uuid: 7 })]) {
    call.mockImplementation(answer);
    const error = await inTime(readDevice());
    expect(error).toBeInstanceOf(DeviceUnknown);
    expect(String(error)).toContain('device.info');
  }
});
