/*
 * Drives watchDoubleTaps without a browser: the listeners it registers are collected by event
 * type, and the tests call them with made-up events. Time is made up too, since the mock of
 * whenPainted leaves it to the test to say when something was painted. The watcher is registered
 * once and keeps its state from test to test, so openPage moves the clock on and starts from a
 * fresh tap.
 */
import { expect, test, vi } from 'vitest';
import { onBarcodeScanEvent } from '../domain/events';
import { watchDoubleTaps } from './doubleTaps';

const listeners: Record<string, (event: object) => unknown> = {};
let painted = (_: number): void => {};
let isUnasked = false;
vi.mock('../platform/timers', () => ({
  whenPainted: () =>
    new Promise<number>((resolve) => {
      // The latest call replaces the resolver, so a test that needs an earlier one has to keep it.
      painted = resolve;
    }),
}));
vi.mock('../ui/dialogs', () => ({ UNASKED: 'unasked' }));
vi.mock('../ui/screen', () => ({ myApp: { emit() {} } }));
vi.mock('./backKey', () => ({ openModal: () => ({ classList: { contains: () => isUnasked } }) }));
const addEventListener = (type: string, listener: (typeof listeners)[string]) => {
  listeners[type] = listener;
};
vi.stubGlobal('addEventListener', addEventListener);
vi.stubGlobal('document', { addEventListener });
// Comes after the stubs, because it registers its listeners at once.
watchDoubleTaps();

type Tap = [timeStamp: number, clientX: number];
let start = 0;

/** Whether a tap came through to what lies there. */
function tap([timeStamp, clientX]: Tap, pointerType = 'touch', detail = 1): boolean {
  const stopPropagation = vi.fn();
  const event = { timeStamp: start + timeStamp, detail, clientX, clientY: 0, isTrusted: true };
  // In the order of a real tap: pointerdown makes it the latest tap, by which the other three are
  // judged.
  for (const type of ['pointerdown', 'mousedown', 'mouseup', 'click']) {
    listeners[type]?.({ ...event, pointerType, stopPropagation, preventDefault: () => {} });
  }
  // pointerdown is only noted, so a tap that is held back counts three stops and one that comes
  // through none.
  const held = stopPropagation.mock.calls.length;
  // A part of it would still do something.
  expect([0, 3]).toContain(held);
  return held === 0;
}

/** After a tap at 0, a page is painted 1,000 ms later. */
async function openPage(): Promise<void> {
  start += 10_000;
  isUnasked = false;
  tap([0, 0]);
  listeners['page:afterin']?.({});
  painted(start + 1_000);
  // Lets the watcher go on past its own await, so that it has noted the time of painting before
  // the test taps.
  await Promise.resolve();
}

// The page is painted at 1,000 ms. A tap at 1,390 comes 390 ms later, under the 400, and 40 pixels
// are within the 48, so it is held back; 410 ms or 60 pixels let it through. At 990 the difference
// is -10, which holds it back wherever it lies.
test.each<[what: string, second: Tap, isHeard: boolean, pointerType?: string, detail?: number]>([
  ['where the first was', [1_390, 0], false],
  ['a little beside it', [1_390, 40], false],
  ['at another place', [1_010, 60], true],
  ['once the page can have been seen', [1_410, 0], true],
  ['from before the page was painted, at any place', [990, 200], false],
  ['of a pen', [1_390, 0], false, 'pen'],
  ['of a mouse', [1_390, 0], true, 'mouse'],
  ['of a mouse that makes it a double click', [1_390, 0], false, 'mouse', 2],
])('a page that has just been painted meets a tap %s', async (_, second, isHeard, ...how) => {
  await openPage();
  expect(tap(second, ...how)).toBe(isHeard);
});

test('two quick taps on the page itself are two, and a third on its opener is none', async () => {
  await openPage();
  // Both are measured from the tap before the painting, not from each other, so 200 pixels away
  // they pass though only 150 ms apart.
  expect([tap([1_150, 200]), tap([1_300, 200])]).toEqual([true, true]);
  await openPage();
  expect([tap([1_100, 0]), tap([1_250, 0]), tap([1_390, 0])]).toEqual([false, false, false]);
});

test('a page that is not painted yet takes no tap', async () => {
  await openPage();
  // Until the painting is reported its time counts as infinite, so even a tap 4 seconds later is
  // too early.
  listeners['modal:closed']?.({});
  expect(tap([5_000, 200])).toBe(false);
});

test('what appears while the page below is being painted is not seen with it', async () => {
  await openPage();
  listeners['modal:closed']?.({});
  // Kept because the next event replaces the resolver; this older painting must then no longer
  // count.
  const paintedBelow = painted;
  listeners['modal:open']?.({});
  paintedBelow(start + 2_000);
  await Promise.resolve();
  expect(tap([3_000, 200])).toBe(false);
  painted(start + 4_000);
  await Promise.resolve();
  expect(tap([5_000, 200])).toBe(true);
});

test('nobody was tapping where a key or a scan has brought something into view', async () => {
  await openPage();
  // Forgets the earlier tap, so there is no place left to be near to, even 10 ms after the
  // painting.
  listeners.keydown?.({});
  expect(tap([1_010, 0])).toBe(true);
  await openPage();
  onBarcodeScanEvent.publish({ barcode_reader_source: '', barcode: '1' });
  expect(tap([1_010, 0])).toBe(true);
});

test.each([
  [1_690, false],
  [1_710, true],
])('what comes unasked meets a tap anywhere after %d ms', async (timeStamp, isHeard) => {
  await openPage();
  // Set after openPage, which resets it. At 1,690 ms, 690 have passed of the 700 in which distance
  // doesn't matter.
  isUnasked = true;
  expect(tap([timeStamp, 200])).toBe(isHeard);
});
