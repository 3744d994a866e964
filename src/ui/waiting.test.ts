import { expect, test, vi } from 'vitest';
import { covered, isWaiting, suspendWaits } from './waiting';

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
