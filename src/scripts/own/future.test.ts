/*
 * Checks that only the first settling of a deferred counts, and that an exception from the given
 * function is not turned into a rejection.
 */
import { expect, test, vi } from 'vitest';
import { Future } from './future';

test('a deferred is settled once, and its continuations run afterwards in their order', async () => {
  const heard: string[] = [];
  const note =
    (name: string) =>
    (...values: unknown[]) =>
      void heard.push(`${name} ${values}`);
  const kept = Future<number>();
  kept.resolve(1, 'a');
  kept.resolve(2, 'b');
  kept.done(note('done')).always(note('always'));
  // For `broken`, the promise made inside `done` rejects too and is logged once; `always` handles
  // the rejection, so silencing one call is enough.
  vi.spyOn(console, 'error').mockReturnValueOnce();
  const broken = Future().done(note('done')).always(note('always'));
  broken.reject('no');
  // Promise continuations are microtasks, so none has run before the first `await`.
  expect(heard).toEqual([]);

  await expect(broken).rejects.toBe('no');
  expect(heard).toEqual(['done 1,a', 'always 1,a', 'always no']);
});

test('what its function throws reaches the caller', () => {
  expect(() => Future(() => JSON.parse('{'))).toThrow(SyntaxError);
});
