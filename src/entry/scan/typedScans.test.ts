/*
 * Feeds single keys to the listener that watchKeys registers and looks at what hearTypedScans
 * hands to a page. The typing state is shared by the whole module and measured in faked time, so
 * pauses between keys are made by advancing the clock.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { hearTypedScans, watchKeys } from './typedScans';

let onKeyDown: (event: unknown) => void;
let heard: string[];
let page: AbortController;

beforeEach(() => {
  vi.useFakeTimers({ toFake: ['performance'] });
  vi.stubGlobal('addEventListener', (_: string, listener: typeof onKeyDown) => {
    onKeyDown = listener;
  });
  watchKeys();
  heard = [];
  page = new AbortController();
  // Vitest runs a function returned here after the test; it takes the listener out of the shared
  // set.
  return () => page.abort();
});

function type(keys: readonly string[], target: unknown = null): void {
  for (const key of keys) {
    vi.advanceTimersByTime(10);
    const event = { preventDefault() {}, stopImmediatePropagation() {} };
    onKeyDown({ key, target, timeStamp: performance.now(), ...event });
  }
}

const openPage = () => hearTypedScans(page.signal, (barkod) => heard.push(barkod));

// A pause over 250 ms ends a scan. After 10 ms '869' and '0001' are joined, even if the field has
// left the page in between; after 300 ms the beginning is discarded.
test.each([
  ['outside of fields', 10, false, '8690001'],
  ['into a field that goes with its page', 10, true, '8690001'],
  ['and given up long before', 300, false, '0001'],
  ['into a field, and given up long before', 300, true, '0001'],
])('a barcode begun %s, %d ms before a page opens', (_, pause, inField, barkod) => {
  const field = { isConnected: true, value: '', matches: () => true };
  type([...'869'], inField ? field : null);
  vi.advanceTimersByTime(pause);
  field.isConnected = false;
  openPage();
  type([...'0001', 'Enter']);
  expect(heard).toEqual([barkod]);
});

test.each([
  ['a field that it passes', true, ['1234'], 'FAT'],
  ['a field that keeps it', false, [], 'FAT1234'],
])('a number scanned into %s', (_, isPassed, numbers, value) => {
  vi.stubGlobal('document', { querySelectorAll: () => [] });
  vi.stubGlobal('Event', class {});
  hearTypedScans(page.signal, (barkod) => heard.push(barkod), { past: 'input' });
  const field = {
    value: 'FAT',
    matches: (selector: string) => selector.startsWith(':is') || (selector === 'input' && isPassed),
    dispatchEvent() {},
    select() {},
    closest: () => null,
  };
  type(['1'], field);
  // The listener remembered 'FAT' at the first key; the browser's part, writing the characters, is
  // done by hand.
  field.value = 'FAT1234';
  type([...'234', 'Enter'], field);
  expect([heard, field.value]).toEqual([numbers, value]);
});
