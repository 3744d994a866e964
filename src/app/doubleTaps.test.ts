import { expect, test, vi } from 'vitest';
import { watchDoubleTaps } from './doubleTaps';

const listeners: Record<string, (event: object) => void> = {};
vi.stubGlobal('document', {
  addEventListener: (type: string, listener: (event: object) => void) => {
    listeners[type] = listener;
  },
  // At the first tap a key stands beside the row; the field comes later.
  elementFromPoint: (x: number) => ({ closest: () => (x > 20 ? 'key' : 'row') }),
});
watchDoubleTaps();

type Tap = [on: 'row' | 'key' | 'field', timeStamp: number, clientX: number];
let start = 0;

/** Whether a tap came through to what lies there. */
function tap(pointerType: string, [on, timeStamp, clientX]: Tap, detail = 1): boolean {
  const stopPropagation = vi.fn();
  const target = { closest: () => on };
  const place = { clientX, clientY: 0, target };
  const event = { timeStamp: start + timeStamp, detail, ...place, stopPropagation };
  for (const type of ['pointerdown', 'mousedown', 'click']) {
    listeners[type]?.({ ...event, pointerType, isTrusted: true, preventDefault: () => {} });
  }
  return stopPropagation.mock.calls.length === 0;
}

test.each<[what: string, second: Tap, isHeard: boolean, pointerType?: string, detail?: number]>([
  ['presses the same again', ['row', 150, 0], true],
  ['presses nothing that has just come into view', ['field', 150, 0], false],
  ['does not when it is slow either', ['field', 460, 0], false],
  ['does not when it is a little off either', ['field', 120, 30], false],
  ['presses a neighbouring key', ['key', 150, 30], true],
  ['at another place is another tap', ['field', 150, 80], true],
  ['after a while is another tap', ['field', 700, 0], true],
  ['of a pen is one of a finger', ['field', 150, 0], false, 'pen'],
  ['with a mouse is meant', ['field', 150, 0], true, 'mouse'],
  ['with a mouse is not meant if it makes a double click', ['field', 150, 0], false, 'mouse', 2],
])('the second of two taps %s', (_, second, isHeard, pointerType = 'touch', detail = 1) => {
  start += 10_000;
  tap(pointerType, ['row', 0, 0]);
  expect(tap(pointerType, second, detail)).toBe(isHeard);
});

test.each([
  [2_100, false],
  [2_400, true],
])('a popup closes after two seconds: a tap there after %d ms', (timeStamp, isHeard) => {
  start += 10_000;
  tap('touch', ['row', 0, 0]);
  listeners['modal:closed']?.({ timeStamp: start + 2_000 });
  expect(tap('touch', ['field', timeStamp, 0])).toBe(isHeard);
});
