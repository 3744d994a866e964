import { beforeEach, expect, test, vi } from 'vitest';
import { PAGE_SIZE, pagedList } from './pagedList';

beforeEach(() => {
  vi.stubGlobal(
    'IntersectionObserver',
    class {
      disconnect = vi.fn();
    },
  );
});

test('a list stands still until the newest search has found its rows', async () => {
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

test('a list that is refreshed keeps the rows that have not changed', async () => {
  const list = pagedList<{ id: number; name: string }>(vi.fn());
  let name = 'old';
  await list.search(async () =>
    Array.from({ length: PAGE_SIZE }, (_, id) => ({ id, name: id === 1 ? name : 'same' })),
  );
  const rows = () => {
    let seen: readonly { name: string }[] = [];
    list.drawAs((all) => (seen = all), '');
    return seen;
  };
  const before = rows();
  name = 'new';
  await list.refresh();
  const after = rows();
  expect(after).toHaveLength(PAGE_SIZE);
  expect(after.filter((row, n) => row !== before[n])).toEqual([{ id: 1, name: 'new' }]);
});
