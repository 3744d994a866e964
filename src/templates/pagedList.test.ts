/*
 * Checks that a paged list ignores a late answer: an older search is held open until a newer one
 * has finished.
 */
import { expect, test, vi } from 'vitest';
import { pagedList } from './pagedList';

test('what an older search still finds is not shown', async () => {
  vi.stubGlobal('IntersectionObserver', class {});
  const redraw = vi.fn();
  const list = pagedList<string>(redraw);
  let answer = (_rows: string[]): void => {};
  const older = list.search(() => new Promise((resolve) => (answer = resolve)));
  await list.search(async () => ['new']);
  // Forgets the newer search's own redraws, so that only the late answer is judged.
  redraw.mockClear();
  answer(['old']);
  await older;
  expect(redraw).not.toHaveBeenCalled();
});
