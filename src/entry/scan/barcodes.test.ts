/*
 * Drives listenForBarcodes both ways, with broadcasts through onBarcodeScanEvent and with keys
 * through the keydown listener that watchKeys registers, and expects a read that arrives both ways
 * to be handed over once. The marks of taken reads, the typing state and the listeners live in the
 * imported modules and outlast a test, so each test aborts its page and no barcode is used in two
 * cases.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { onBarcodeScanEvent } from '../../domain/events';
import { listenForBarcodes } from './barcodes';
import { watchKeys } from './typedScans';

let onKeyDown: (event: unknown) => void;

beforeEach(() => {
  // Only performance is faked: repeats and typing speed are judged by performance.now() and
  // timeStamp, which now move just when a test advances them.
  vi.useFakeTimers({ toFake: ['performance'] });
  vi.advanceTimersByTime(5000);
  vi.stubGlobal('document', { querySelectorAll: () => [] });
  vi.stubGlobal('Event', class {});
  vi.stubGlobal('addEventListener', (_: string, listener: typeof onKeyDown) => {
    onKeyDown = listener;
  });
  watchKeys();
});

const broadcast = (barcode: string) =>
  onBarcodeScanEvent.publish({ barcode_reader_source: 'SE4500', barcode });

function type(barcode: string, target: { value: string } | null = null): void {
  for (const key of [...barcode, 'Enter']) {
    // For '8690001' Enter comes 7 * 20 = 140 ms after the first key, far below the 70 * 7 = 490 ms
    // allowed, so even in a field it counts as scanned.
    vi.advanceTimersByTime(20);
    const event = { preventDefault() {}, stopImmediatePropagation() {} };
    onKeyDown({ key, target, timeStamp: performance.now(), ...event });
    if (target && key !== 'Enter') target.value += key;
  }
}

test.each([
  ['a read that is broadcast, then typed', ['b A', 't A'], ['A']],
  ['a read that is typed, then broadcast', ['t A', 'b A'], ['A']],
  ['one that a Turkish keyboard types', ['b i', 't ı'], ['i']],
  ['the same item read twice, each both ways', ['b A', 't A', 'b A', 't A'], ['A', 'A']],
  ['the same, typed late', ['b A', 'b A', 't A', 't A'], ['A', 'A']],
  ['two items at once', ['b A', 'b B', 't A', 't B'], ['A', 'B']],
  ['a scanner that only types', ['t A', 't A'], ['A', 'A']],
  ['another scanner, later', ['b A', 'wait', 't A'], ['A', 'A']],
])('%s', (name, reads, expected) => {
  const page = new AbortController();
  const heard: string[] = [];
  // A dialog over the page that listens too must not make it two.
  listenForBarcodes(page.signal, () => {});
  listenForBarcodes(page.signal, (barkod) => heard.push(barkod[0] ?? ''));
  for (const read of reads) {
    const barcode = `${read.at(-1)} ${name}`;
    // Longer than the 1000 ms in which the other way still counts as the same read.
    if (read === 'wait') vi.advanceTimersByTime(1100);
    else if (read.startsWith('b')) broadcast(barcode);
    else type(barcode);
  }
  page.abort();
  expect(heard).toEqual(expected);
});

test('a field gives back what a read has typed into it that the page has taken', () => {
  const page = new AbortController();
  listenForBarcodes(page.signal, () => {});
  const field = {
    value: 'note',
    matches: (selector: string) => selector.startsWith(':is'),
    dispatchEvent() {},
    select() {},
    closest: () => null,
  };
  broadcast('8690001');
  type('8690001', field);
  expect(field.value).toBe('note');
  page.abort();
  // No page hears this one: the field is all there is.
  broadcast('8690002');
  type('8690002', field);
  expect(field.value).toBe('note8690002');
});
