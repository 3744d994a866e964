/*
 * Runs `LabelQueue` against an in-memory store with copies that the tests finish or fail by hand.
 * `queueOfThree` records a promise for each copy sent and leaves out the gap between copies, while
 * `afterRestart` reads back what was saved. Comparing the two shows what a restart would still
 * print at a chosen moment.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { db } from '../../store/databases';
import { getLabelPrintDoc } from '../../store/documents/labelQueueBackup';
import { wipePelmorData } from '../../store/import/wipe';
import { openMemoryStore } from '../../store/memoryStore';
import { LabelQueue } from './queue';

/** A queue of two copies of A and one of B, whose copies end when the test says so. */
async function queueOfThree() {
  await openMemoryStore();
  const copies: { barkod: string; done(): void; fail(): void }[] = [];
  const queue = new LabelQueue(
    ({ barkod }) => new Promise<void>((done, fail) => copies.push({ barkod, done, fail })),
    async () => {},
  );
  await queue.add({ ...LABEL, barkod: 'A', count: 2 });
  await queue.add({ ...LABEL, barkod: 'B', count: 1 });
  // The loop saves before it sends the next copy, so that copy appears only some time after the
  // last one ended. Waiting for copy n + 1 therefore also proves that copy n was counted and
  // saved.
  const copy = (n: number) => vi.waitUntil(() => copies[n], { interval: 1, timeout: 5000 });
  return { queue, copies, copy };
}

const LABEL = {
  data: '',
  stok_adi: '',
  stok_kodu: '',
  url: 'printer',
  bluetoothAddr: '',
  depo: '',
};

/**
 * Gives count and barcode by row, such as "2A,1B", or undefined when nothing is saved.
 */
const afterRestart = async () =>
  (await getLabelPrintDoc())?.map((it) => `${it.count}${it.barkod}`).join();

test('a restart or a sign-out goes on after the last printed copy; a failed one is not counted', async () => {
  const { queue, copy } = await queueOfThree();
  // Not awaited: it resolves only when the loop stops, and the loop waits for copies that are
  // ended below.
  const running = queue.start();
  expect(() => queue.admit()).toThrow('çalışırken');
  (await copy(0)).done();
  await copy(1);
  expect(await afterRestart()).toBe('1A,1B');
  await wipePelmorData();
  expect(await afterRestart()).toBe('1A,1B');
  (await copy(1)).done();
  (await copy(2)).fail();
  await running;
  expect(await afterRestart()).toBe('1B');
  expect(() => queue.admit()).toThrow('hata');

  // The failed copy left B with its count of 1, so a new start sends it again as the fourth copy.
  const again = queue.start();
  (await copy(3)).done();
  await again;
  expect([queue.state, await afterRestart()]).toEqual(['completed', undefined]);
});

test('a copy on its way counts for its own row, whatever is done during a pause', async () => {
  const { queue, copies, copy } = await queueOfThree();
  const [a] = queue.items;
  if (!a) throw new Error('Not queued');
  const running = queue.start();
  // `move` does nothing while printing, so the pause has to come first.
  await queue.pause();
  queue.move(a, 1);
  // The old loop still waits for its copy, so this only sets the state back and sends no second
  // one.
  await queue.start();
  expect(copies).toHaveLength(1);
  (await copy(0)).done();
  await copy(1);
  // A now stands second but still loses the copy, as the count goes by item and not by position.
  expect(await afterRestart()).toBe('1B,1A');

  const [b = a] = queue.items;
  await queue.pause();
  (await copy(1)).done();
  await running;
  // B was printed to its end during the pause, so there is nothing to drop and A stays untouched.
  await queue.remove(b);
  expect([queue.state, await afterRestart()]).toEqual(['held', '1A']);
});

test('what has no printer is passed over, and stays for the back office', async () => {
  const { queue, copy } = await queueOfThree();
  const [a] = queue.items;
  if (!a) throw new Error('Not queued');
  // With neither address the row is skipped, so the first copy sent is B's.
  a.url = '';
  const running = queue.start();
  const { barkod, done } = await copy(0);
  done();
  await running;
  expect([barkod, queue.state, queue.sadece_evrak, await afterRestart()]).toEqual([
    'B',
    'held',
    true,
    '2A',
  ]);
});

test('after cancelling, the end of a copy changes nothing', async () => {
  const { queue, copies, copy } = await queueOfThree();
  const running = queue.start();
  await queue.clear();
  // The item has left the queue, so even a failure sets no error state.
  (await copy(0)).fail();
  await running;
  expect([queue.state, copies.length, await afterRestart()]).toEqual(['none', 1, undefined]);
});

test('labels that come while one is being saved are saved together, or refused together', async () => {
  const { queue } = await queueOfThree();
  // Counts the writes to the database: four labels added at once must need just one.
  const save = vi.spyOn(db, 'batch');
  onTestFinished(() => save.mockRestore());
  const addAll = (barcodes: string) =>
    Promise.allSettled([...barcodes].map((barkod) => queue.add({ ...LABEL, barkod, count: 1 })));
  await addAll('CDEF');
  expect([save.mock.calls.length, await afterRestart()]).toEqual([1, '2A,1B,1C,1D,1E,1F']);

  save.mockRejectedValueOnce(new Error('Full'));
  const outcomes = await addAll('GH');
  expect(outcomes.map(({ status }) => status)).toEqual(['rejected', 'rejected']);
  // Only the labels of the refused save are taken back; those saved before stay in order.
  expect(queue.items.map(({ barkod }) => barkod).join('')).toBe('ABCDEF');
});
