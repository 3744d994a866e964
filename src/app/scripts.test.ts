/*
 * Tests how the stored scripts are run at start: in order of their ids, with a limit on how long a
 * silent one is waited for. Signature checking and the script runner are mocked, so the code
 * stored for a script is just a name that tells the mock how to behave. The names that reach the
 * runner are gathered in `run`.
 */
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { Unchangeable } from '../base/replaceable';
import { runScript } from '../platform/scripts';
import { db } from '../store/databases';
import { openMemoryStore } from '../store/memoryStore';
import { loadExecutables } from './scripts';

vi.mock('../base/signature', () => ({ checkedScript: async (code: string) => code }));
vi.mock('../platform/scripts');

/**
 * The class of the error decides: after `Unchangeable` the next script still runs, after another
 * error none does.
 */
const FAULTS = {
  refused: new Unchangeable("showAlert can't be replaced"),
  broken: new Error('broken'),
};
const run: string[] = [];

/** Stores scripts that do as they are named, and answers with what is logged. */
async function storeScripts(...names: string[]) {
  for (const name of names) await db.run('INSERT INTO EXECUTABLES (code) VALUES (?)', [name]);
  return vi.spyOn(console, 'error').mockReturnValue();
}

beforeEach(async () => {
  await openMemoryStore();
  run.length = 0;
  vi.mocked(runScript).mockImplementation(async (name) => {
    run.push(name);
    // Never settles, like a script whose service doesn't answer.
    if (name === 'silent') return new Promise(() => {});
    if (name in FAULTS) throw FAULTS[name as keyof typeof FAULTS];
  });
});

test('a script that replaces what it may not is named and holds up no other, one that fails ends the run', async () => {
  const log = await storeScripts('refused', 'fine', 'broken', 'never');
  await loadExecutables();
  expect(run).toEqual(['refused', 'fine', 'broken']);
  expect(log.mock.calls).toEqual([
    ['Stored script 1 failed', FAULTS.refused],
    ['Stored script 3 failed', FAULTS.broken],
  ]);
});

test('the menu waits five seconds for scripts that ask a silent service, however many', async () => {
  await storeScripts('silent', 'silent', 'fine');
  // Switched on after the store is filled, so that the clock stands still only for the run itself.
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const menu = vi.fn();
  // Goes on once the first script has begun, when both its own limit and that of the whole run are
  // already counting.
  await new Promise<void>((begun) => {
    vi.mocked(runScript).mockImplementationOnce((name) => {
      run.push(name);
      begun();
      return new Promise(() => {});
    });
    void loadExecutables().then(menu);
  });
  // 4900 ms is just short of the 5000 ms limit and 5100 ms just past it. The second silent script
  // has barely begun by then, yet the menu is released.
  await vi.advanceTimersByTimeAsync(4900);
  expect(menu).not.toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(200);
  expect(menu).toHaveBeenCalledOnce();
  // At 10100 ms the second script has been given up too, and the third has run behind the menu.
  await vi.advanceTimersByTimeAsync(5000);
  expect(run).toEqual(['silent', 'silent', 'fine']);
});
