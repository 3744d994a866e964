import { getlocalstorage } from '../../base/storage';
import { onBarcodeScanEvent } from '../../domain/events';
import { type Extras, receiveBroadcasts } from '../../platform/broadcasts';

interface ScannerFamily {
  /** What its scanners broadcast with every read. */
  action: string;
  receive(extras: Extras): void;
}

const publish = (barcode_reader_source: string, read: unknown) =>
  onBarcodeScanEvent.publish({
    barcode_reader_source,
    barcode: typeof read === 'string' ? read : '',
  });

/** The built-in scanners that announce their reads, by the name under which one is registered. */
export const BarcodeScannerHandlers: Readonly<Record<string, ScannerFamily>> = {
  SE4500: {
    action: 'com.se4500.onDecodeComplete',
    receive: ({ se4500 }) => publish('SE4500', se4500),
  },
  NLSCAN: {
    action: 'nlscan.action.SCANNER_RESULT',
    receive: ({ SCAN_BARCODE1 }) => publish('NLSCAN', SCAN_BARCODE1),
  },
  UTESCAN: {
    action: 'android.intent.ACTION_DECODE_DATA',
    receive: ({ barcode_string }) => publish('UTESCAN', barcode_string),
  },
  MOBYDATA: {
    action: 'com.android.decodewedge.decode_action',
    receive(extras) {
      const read = extras['com.android.decode.intentwedge.barcode_string'];
      // It appends a line break to each read.
      if (typeof read === 'string') publish('MOBYDATA', read.replace('\n', ''));
    },
  },
};

/** The family of the scanner that is registered on this device; empty without one. */
export const registeredScanner = (): string => getlocalstorage('tanimli_barkod_okuyucu');

/** Listens to the registered scanner from now on. */
export async function listenToRegisteredScanner(): Promise<void> {
  const scanner = Object.hasOwn(BarcodeScannerHandlers, registeredScanner())
    ? BarcodeScannerHandlers[registeredScanner()]
    : undefined;
  if (scanner) await receiveBroadcasts(scanner.action, scanner.receive);
}
