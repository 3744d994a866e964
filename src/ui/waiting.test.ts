/*
 * Checks the order of waits and modals by state alone: the tests open and end layers step by step
 * and read `isWaiting` in between.
 */
import { expect, test, vi } from 'vitest';
import { covered, coveredUntilBack, isWaiting, liftWait, suspendWaits } from './waiting';

// Each change of the layers looks up the cover element; given null, drawing stops there, so no
// page is needed.
vi.stubGlobal('document', { getElementById: () => null });

test('a modal lies over the wait that opened it, and under one that it starts', async () => {
  const seen: boolean[] = [];
  const look = async () => void seen.push(isWaiting());
  const work = covered(async () => {
    await look();
    const closeModal = suspendWaits();
    await look();
    await covered(look);
    await look();
    closeModal();
    await look();
    throw new Error('expected');
  });
  await expect(work).rejects.toThrow('expected');
  expect([...seen, isWaiting()]).toEqual([true, false, true, false, true, false]);
});

test('the back key lifts only the wait for work that needs nobody', async () => {
  let finish = (_: string): void => {};
  const print = new Promise<string>((resolve) => {
    finish = resolve;
  });
  const waited = coveredUntilBack(print, 'printing');
  const saved = covered(async () => {
    // The save has no `lift`, and only the topmost layer is asked, so the print below keeps its
    // wait too.
    liftWait();
    return isWaiting();
  });
  expect(await saved).toBe(true);
  expect(isWaiting()).toBe(true);
  liftWait();
  expect(await waited).toBeUndefined();
  expect(isWaiting()).toBe(false);
  finish('done');
  // Lifting ended the wait and not the print, so the same promise still gives its result.
  expect(await coveredUntilBack(print, 'printing')).toEqual({ result: 'done' });
});
