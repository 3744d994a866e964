/*
 * Drives paged lists through searches, page ends and downloads without a page in the document. A
 * stub replaces the browser's observer, so a test decides when the end of a list comes into view,
 * and a download is simulated by publishing its event. The reloads that follow hand back no
 * promise, so their outcome is polled for.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { GLOBAL_EVENTS } from '../domain/events';
import { followCards, onCardsRecoded } from '../store/cards/following';
import { PAGE_SIZE, pagedList } from './pagedList';

let endComesIntoView = (): void => {};
beforeEach(() => {
  vi.stubGlobal(
    'IntersectionObserver',
    class {
      disconnect = vi.fn();
      constructor(seen: (entries: object[]) => void) {
        // The list builds its observer as it is created, so this reaches the list made last.
        endComesIntoView = () => seen([{ isIntersecting: true }]);
      }
    },
  );
});

test('a list stands still until the newest search has found its rows', async () => {
  const redraw = vi.fn();
  const list = pagedList<string>(redraw);
  let answer = (_rows: string[]): void => {};
  // The loader runs within the call, so `answer` is already the resolver of this unfinished
  // search.
  const older = list.search(() => new Promise((resolve) => (answer = resolve)));
  expect(redraw).not.toHaveBeenCalled();
  await list.search(async () => ['new']);
  redraw.mockClear();
  answer(['old']);
  await older;
  expect(redraw).not.toHaveBeenCalled();
});

test('after a download a list has the new rows, and keeps those that have not changed', async () => {
  const redraw = vi.fn();
  const page = new AbortController();
  const list = pagedList<{ id: number; name: string }>(redraw, page.signal);
  let name = 'old';
  await list.search(async () =>
    Array.from({ length: PAGE_SIZE }, (_, id) => ({ id, name: id === 1 ? name : 'same' })),
  );
  const rows = () => {
    let seen: readonly { name: string }[] = [];
    // The body is called at once with the current rows, so nothing needs rendering.
    list.drawAs((all) => (seen = all), '');
    return seen;
  };
  const before = rows();
  name = 'new';
  redraw.mockClear();
  GLOBAL_EVENTS.onDownloadComplete.publish({});
  await expect.poll(() => redraw.mock.calls.length).toBe(1);
  const after = rows();
  expect(after).toHaveLength(PAGE_SIZE);
  // Compared by identity: a reloaded row with the same JSON text keeps its old object, so only row
  // 1 differs.
  expect(after.filter((row, n) => row !== before[n])).toEqual([{ id: 1, name: 'new' }]);
});

test('while a download runs, rows follow their cards, and one that is held elsewhere too does so once', async () => {
  const list = pagedList<{ cari_kodu: string }>(vi.fn(), new AbortController().signal);
  const rows = [{ cari_kodu: 'A' }, { cari_kodu: 'B' }];
  await list.search(async () => rows);
  // Row 0 is now followed twice. Recoded twice, it would go from A to B and back to A.
  followCards(() => rows[0], new AbortController().signal);
  const recodings = [
    { from: 'A', to: 'B' },
    { from: 'B', to: 'A' },
  ];
  onCardsRecoded.publish({ register: 'customers', recodings, values: {} });
  expect(rows).toEqual([{ cari_kodu: 'B' }, { cari_kodu: 'A' }]);
});

test('the pages of a list are asked for in their order, also when a download ends meanwhile', async () => {
  const redraw = vi.fn();
  const list = pagedList<number>(redraw, new AbortController().signal);
  const asked: number[] = [];
  await list.search(async (pageIndex) => {
    asked.push(pageIndex);
    return Array(PAGE_SIZE).fill(pageIndex);
  });
  endComesIntoView();
  await expect.poll(() => redraw.mock.calls.length).toBe(2);
  GLOBAL_EVENTS.onDownloadComplete.publish({});
  // Ignored while the reload runs, so page 2 is not asked for; the reload repeats 0 and 1, the two
  // pages held.
  endComesIntoView();
  await expect.poll(() => asked).toEqual([0, 1, 0, 1]);
});

test('a search that a download overtakes begins at its top', async () => {
  const list = pagedList<number>(vi.fn(), new AbortController().signal);
  // Starts the window at row 40, so reaching 0 proves that the reload took over the search's
  // return to the top.
  list.drawn.jump(2 * PAGE_SIZE);
  void list.search(async () => Array(PAGE_SIZE).fill(0));
  GLOBAL_EVENTS.onDownloadComplete.publish({});
  await expect.poll(() => list.drawn.first).toBe(0);
});
