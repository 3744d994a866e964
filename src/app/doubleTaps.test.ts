import { expect, test, vi } from 'vitest';
import { watchDoubleTaps } from './doubleTaps';

const listeners: Record<string, (event: object) => void> = {};
vi.stubGlobal('document', {
  addEventListener: (type: string, listener: (event: object) => void) => {
    listeners[type] = listener;
  },
});
watchDoubleTaps();

type Tap = [on: 'row' | 'field', timeStamp: number, clientX: number];
let start = 0;

/** Whether a tap came through to what lies there. */
function tap(pointerType: string, [on, timeStamp, clientX]: Tap): boolean {
  const stopPropagation = vi.fn();
  const target = { closest: () => on };
  const event = { timeStamp: start + timeStamp, clientX, clientY: 0, target, stopPropagation };
  for (const type of ['pointerdown', 'mousedown', 'click']) {
    listeners[type]?.({ ...event, pointerType, preventDefault: () => {} });
  }
  return stopPropagation.mock.calls.length === 0;
}

test.each<[what: string, second: Tap, isHeard: boolean, pointerType?: string]>([
  ['presses the same again', ['row', 150, 0], true],
  ['presses nothing that has just come into view', ['field', 150, 0], false],
  ['at another place is another tap', ['field', 150, 80], true],
  ['after a while is another tap', ['field', 600, 0], true],
  ['with a mouse is meant', ['field', 150, 0], true, 'mouse'],
])('the second of two taps %s', (_, second, isHeard, pointerType = 'touch') => {
  start += 10_000;
  tap(pointerType, ['row', 0, 0]);
  expect(tap(pointerType, second)).toBe(isHeard);
});
