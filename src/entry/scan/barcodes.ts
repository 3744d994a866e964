import { onBarcodeScanEvent } from '../../domain/events';
import { isRepeated, markTaken } from './sameRead';
import { hearTypedScans } from './typedScans';

export { scanWithCamera } from './cameraScan';
export { whenQuiet } from './typedScans';

/** `isBuiltIn`: it comes from the registered scanner of the device. */
export type Handler = (barkod: string, isBuiltIn?: boolean) => void;

/** Receives what the registered scanner of the device reads, whatever lies over the page. */
export function hearBuiltInScanner(signal: AbortSignal, handler: (barkod: string) => void): void {
  onBarcodeScanEvent.subscribe(({ barcode }) => {
    if (!barcode || isRepeated('broadcast', barcode)) return;
    markTaken('broadcast', barcode);
    handler(barcode);
  }, signal);
}

/**
 * Receives every barcode that is read while no field takes it: by the registered scanner of the device, or
 * by one that types like a keyboard. What such a scanner types into a barcode field belongs to the field.
 */
export function listenForBarcodes(signal: AbortSignal, handler: Handler): void {
  hearBuiltInScanner(signal, (barkod) => handler(barkod, true));
  hearTypedScans(signal, handler);
}

/**
 * Collects the barcodes that a scanner types on a page without a field for them, whichever field has the
 * focus; not while a dialog or a popup lies over it. The fields that `past` selects get back what they held.
 */
export function collectBarcodes(signal: AbortSignal, handler: Handler, past = ''): void {
  hearTypedScans(signal, handler, { fields: true, past });
}
