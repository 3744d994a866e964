import { expect, test, vi } from 'vitest';
import { pagedList } from './pagedList';

test('a list stands still until the newest search has found its rows', async () => {
  vi.stubGlobal(
    'IntersectionObserver',
    class {
      disconnect = vi.fn();
    },
  );
  const redraw = vi.fn();
  const list = pagedList<string>(redraw);
  let answer = (_rows: string[]): void => {};
  const older = list.search(() => new Promise((resolve) => (answer = resolve)));
  expect(redraw).not.toHaveBeenCalled();
  await list.search(async () => ['new']);
  redraw.mockClear();
  answer(['old']);
  await older;
  expect(redraw).not.toHaveBeenCalled();
});
