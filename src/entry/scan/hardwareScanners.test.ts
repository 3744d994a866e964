/*
 * Sends scanner broadcasts through the handheld put at window.terminalBridge and follows them to
 * the pages that listen. A family gets registered either by its first read or by its name in local
 * storage. Aborting a page ends its subscription to the event, while the receiver of the
 * registered family stays.
 */
import { afterAll, expect, test, vi } from 'vitest';
import { createHandheld } from '../../../peers/shell/handheld';
import { setlocalstorage } from '../../base/storage';
import { listenForBarcodes } from './barcodes';
import {
  BarcodeScannerHandlers,
  listenToRegisteredScanner,
  registerAllScanners,
  registeredScanner,
} from './hardwareScanners';

const handheld = createHandheld();
vi.stubGlobal('window', { terminalBridge: handheld });
afterAll(() => vi.unstubAllGlobals());

test('the family that reads is registered, and it alone is heard afterwards, once', async () => {
  const page = new AbortController();
  await registerAllScanners(page.signal, () => {});
  handheld.broadcast('nlscan.action.SCANNER_RESULT', { SCAN_BARCODE1: 'first' });
  // The abort stops the families that are not stored as registered, so the read has to come before
  // it.
  page.abort();
  expect(registeredScanner()).toBe('NLSCAN');

  await listenToRegisteredScanner();
  const heard: string[] = [];
  const editor = new AbortController();
  listenForBarcodes(editor.signal, (read) => heard.push(read));
  for (const { action } of Object.values(BarcodeScannerHandlers)) {
    // NLSCAN takes 'ours' from this; SE4500 would publish 'other' if it were still received.
    handheld.broadcast(action, { SCAN_BARCODE1: 'ours', se4500: 'other' });
  }
  editor.abort();
  expect(heard).toEqual(['ours']);
});

// The MOBYDATA read first loses one line break, which joins 12 and 3, and publish() then cuts the
// line break and Tab at its end.
test.each([
  ['', { se4500: '1' }, []],
  ['UNKNOWN', { se4500: '1' }, []],
  ['SE4500', { se4500: '8690504001232' }, ['8690504001232']],
  ['NLSCAN', { SCAN_BARCODE1: 'KOLI-1' }, ['KOLI-1']],
  ['UTESCAN', { barcode_string: '123\r\n' }, ['123']],
  ['MOBYDATA', { 'com.android.decode.intentwedge.barcode_string': '12\n3\n\t' }, ['123']],
])('a page hears the registered scanner, "%s", until it goes', async (family, extras, barcodes) => {
  setlocalstorage('tanimli_barkod_okuyucu', family);
  await listenToRegisteredScanner();
  const heard: string[] = [];
  const page = new AbortController();
  listenForBarcodes(page.signal, (read) => heard.push(read));
  const read = () => {
    for (const { action } of Object.values(BarcodeScannerHandlers)) {
      handheld.broadcast(action, extras);
      handheld.broadcast(action, {});
    }
  };
  read();
  page.abort();
  read();
  expect(heard).toEqual(barcodes);
});
