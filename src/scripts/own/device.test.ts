/*
 * Checks the repeated pairing with a mocked `postJson` and a store in memory: how often it asks,
 * how it fails and what it remembers.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { setUpUser } from '../../document/fixture';
import { postJson } from '../../platform/network/http';
import { openMemoryStore } from '../../store/memoryStore';
import { ForcePairDevice, IsPaired } from './device';

vi.mock('../../platform/network/http', () => ({ postJson: vi.fn() }));
const post = vi.mocked(postJson);

test('a forced pairing gives up after 99 requests, and is remembered when it succeeds', async () => {
  await openMemoryStore();
  setUpUser({ pavo_cihaz_seri_no: 'P1', pavo_cihaz_ip: '10.0.0.5' });
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  // The loop sleeps between requests, so fake time has to run beside it; one started without the
  // other would never settle.
  const force = () => Promise.all([ForcePairDevice(), vi.advanceTimersByTimeAsync(200_000)]);
  post.mockResolvedValue({ HasError: true, Message: 'Eşleştirme talebi reddedildi' });
  await expect(force()).rejects.toThrow();
  // A run that failed must leave no trace of a pairing.
  expect([post.mock.calls.length, IsPaired()]).toEqual([99, false]);
  post.mockResolvedValue({ HasError: false });
  await force();
  expect(IsPaired()).toBe(true);
});
