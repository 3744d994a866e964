/*
 * Forces a garbage collection to check that an ended surface, though still referenced, does not
 * keep alive the object that ended it.
 */
import { setFlagsFromString } from 'node:v8';
import { runInNewContext } from 'node:vm';
import { expect, test } from 'vitest';
import { createSurface } from './surface';

test('a screen that something still holds does not hold the one that has followed it', async () => {
  const { surface, end } = createSurface({} as HTMLElement);
  const open = () => {
    const next = { opened: end };
    next.opened();
    return new WeakRef(next);
  };
  const next = open();
  // What a task has looked at stays until its end.
  await new Promise((resolve) => setTimeout(resolve));
  // The flag exposes `gc` only in contexts created afterwards, hence the new one.
  setFlagsFromString('--expose-gc');
  runInNewContext('gc')();
  expect([surface.signal.aborted, next.deref()]).toEqual([true, undefined]);
});
