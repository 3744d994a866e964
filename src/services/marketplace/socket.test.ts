/*
 * Runs the marketplace socket against a mocked `openSocket` and a fake clock. What the module
 * publishes is collected in `heard`, while the mock's recorded calls give the address, the
 * callbacks and the abort signal of each attempt.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { onPazaryeriSocketEvent } from '../../domain/events';
import { glbPelmorUser } from '../../domain/user';
import { openSocket } from '../../platform/network/socket';
import { PazaryeriSocket } from './socket';

vi.mock('../../platform/network/socket');

const opened = vi.mocked(openSocket);
const heard = vi.fn();
// Subscribed once for both tests; the reset before each test clears the recorded calls, not the
// subscription.
onPazaryeriSocketEvent.subscribe(heard);

beforeEach(() => {
  vi.useFakeTimers();
  vi.resetAllMocks();
  // The ampersand would end the parameter after "a" if the name went into the query unencoded.
  Object.assign(glbPelmorUser, { kullanici_adi: 'a&b ç', yerel_sunucu_adresi: 'office:80' });
});
// Stops the keep-alive timer, which would otherwise go on into the next test.
afterEach(PazaryeriSocket.close);

test('an open socket is pinged, passes on what is JSON, and comes back after a drop', async () => {
  const send = vi.fn();
  opened.mockResolvedValue({ secure: false, send });
  PazaryeriSocket.init();
  await vi.advanceTimersByTimeAsync(30_000);
  expect(send.mock.calls).toEqual([['ping'], ['ping']]);

  const [address = '', options] = opened.mock.calls[0] ?? [];
  expect(new URL(address).searchParams.get('kullanici_adi')).toBe('a&b ç');
  options?.onMessage('pong');
  options?.onMessage('{"msgType":7,"more":1}');
  options?.onClose();
  // The drop leaves no socket, so the next tick opens one instead of sending a ping.
  await vi.advanceTimersByTimeAsync(15_000);
  expect(heard.mock.calls.flat()).toEqual([
    { msgType: 100 },
    { msgType: 7, more: 1 },
    { msgType: 101 },
    { msgType: 100 },
  ]);
});

test('an attempt that hangs is given up by the next one, and by closing', async () => {
  opened.mockReturnValue(new Promise(() => {}));
  PazaryeriSocket.init();
  await vi.advanceTimersByTimeAsync(15_000);
  PazaryeriSocket.close();
  await vi.advanceTimersByTimeAsync(60_000);
  // Two attempts, at 0 and 15 seconds; a third within the last 60 would mean that closing left the
  // timer running.
  expect(opened.mock.calls.map(([, { signal }]) => signal.aborted)).toEqual([true, true]);
});
