/*
 * Checks how the panel's decision, the service's reply and plain silence decide whether a cancel
 * goes on, under policies 3 and 4. The faked service publishes socket events before it replies,
 * and a fake clock passes the wait at once.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { onPazaryeriSocketEvent } from '../../domain/events';
import { layOver } from '../../domain/user';
import { PazaryeriService } from '../../services/marketplace/client';
import { ask } from '../../ui/dialogs';
import { mayCancel } from './approval';

vi.mock('../../ui/waiting', () => ({ covered: (work: () => unknown) => work() }));
vi.mock('../../ui/dialogs');

beforeEach(() => void vi.useFakeTimers());

test.each([
  [3, 'true', 1, true],
  [3, 'false', 1, false],
  [3, 'timeout', 1, true],
  [3, undefined, 1, true],
  [3, undefined, 99, false],
  [3, 'maybe', 1, false],
  [4, 'true', 1, true],
  [4, 'true', 99, true],
  [4, 'timeout', 1, false],
  [4, undefined, 1, false],
])('policy %i, the panel says %s before the reply %i: %s', async (policy, data, status, goesOn) => {
  layOver({ iptal_islem_pazaryeri_satis: policy });
  vi.spyOn(PazaryeriService, 'dremlak_onay').mockImplementation(async (_, messageUUID) => {
    // The opposite verdict under a foreign id goes first, so a case fails if ids aren't compared.
    onPazaryeriSocketEvent.publish({ msgType: 2, messageUUID: 'another', data: String(!goesOn) });
    if (data) onPazaryeriSocketEvent.publish({ msgType: 2, messageUUID, data });
    return { status };
  });
  const decided = mayCancel('?');
  // Only a good reply without a decision needs the clock moved on; the rest must settle without
  // waiting.
  await vi.advanceTimersByTimeAsync(data || status !== 1 ? 0 : 125_000);
  expect(await decided).toBe(goesOn);
  expect(vi.getTimerCount()).toBe(0);
});

test('a decision that comes after silence has approved is shown, once', async () => {
  layOver({ iptal_islem_pazaryeri_satis: 3 });
  // Clears the dialogs counted in earlier tests.
  vi.resetAllMocks();
  const asked = vi.spyOn(PazaryeriService, 'dremlak_onay').mockResolvedValue({ status: 1 });
  const decided = mayCancel('?');
  await vi.advanceTimersByTimeAsync(125_000);
  expect([await decided, vi.mocked(ask).mock.calls]).toEqual([true, []]);
  // The id is made inside the code under test, so it is read from the recorded call.
  const late = { msgType: 2, messageUUID: asked.mock.calls[0]?.[1], data: 'false' };
  onPazaryeriSocketEvent.publish(late);
  onPazaryeriSocketEvent.publish(late);
  expect(ask).toHaveBeenCalledOnce();
});
