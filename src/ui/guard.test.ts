import { expect, test, vi } from 'vitest';
import { showAlert } from './dialogs';
import { oneAtATime } from './guard';

vi.mock('./dialogs', () => ({ showAlert: vi.fn() }));

test('calls are ignored while the action runs; a failure is shown and frees it', async () => {
  vi.spyOn(console, 'error').mockReturnValueOnce();
  const action = vi.fn(async (n: number) => n).mockRejectedValueOnce(new Error('expected'));
  const drawn: boolean[] = [];
  const guarded = oneAtATime(action, (): void => void drawn.push(guarded.running));
  expect(await Promise.all([guarded(1), guarded(2)])).toEqual([undefined, undefined]);
  expect(showAlert).toHaveBeenCalledOnce();
  expect(await guarded(3)).toBe(3);
  expect(action.mock.calls).toEqual([[1], [3]]);
  expect(drawn).toEqual([true, false, true, false]);
});
