import { getlocalstorage, removelocalstorage, setlocalstorage } from '../../base/storage';
import { onBarcodeScanEvent } from '../../domain/events';
import {
  type Extras,
  hasReceiver,
  receiveBroadcasts,
  stopBroadcasts,
} from '../../platform/broadcasts';

interface ScannerFamily {
  /** What its scanners broadcast with every read. */
  action: string;
  receive(extras: Extras): void;
}

/** Many are set to end a read with a line break or a Tab, as if they typed it. */
const publish = (barcode_reader_source: string, read: unknown) =>
  onBarcodeScanEvent.publish({
    barcode_reader_source,
    barcode: typeof read === 'string' ? read.replace(/[\r\n\t]+$/, '') : '',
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
      if (typeof read === 'string') publish('MOBYDATA', read.replace('\n', ''));
    },
  },
};

const REGISTERED = 'tanimli_barkod_okuyucu';

/** The family of the scanner that is registered on this device; empty without one. */
export const registeredScanner = (): string => getlocalstorage(REGISTERED);

export const barkodOkuyucuSil = (): void => removelocalstorage(REGISTERED);

/** Listens to the registered scanner from now on. */
export async function listenToRegisteredScanner(): Promise<void> {
  const scanner = Object.hasOwn(BarcodeScannerHandlers, registeredScanner())
    ? BarcodeScannerHandlers[registeredScanner()]
    : undefined;
  if (scanner) await receiveBroadcasts(scanner.action, scanner.receive);
}

/**
 * Listens to every family until the signal, and registers the one that delivers a read. That one is
 * still listened to afterwards.
 */
export async function registerAllScanners(
  signal: AbortSignal,
  onRegistered: () => void,
): Promise<void> {
  onBarcodeScanEvent.subscribe(({ barcode_reader_source }) => {
    if (!Object.hasOwn(BarcodeScannerHandlers, barcode_reader_source)) return;
    setlocalstorage(REGISTERED, barcode_reader_source);
    onRegistered();
  }, signal);
  const added = Object.entries(BarcodeScannerHandlers).filter(([, it]) => !hasReceiver(it.action));
  signal.addEventListener('abort', () => {
    for (const [family, { action }] of added) {
      if (family !== registeredScanner()) stopBroadcasts(action).catch(console.error);
    }
  });
  await Promise.all(added.map(([, { action, receive }]) => receiveBroadcasts(action, receive)));
}
