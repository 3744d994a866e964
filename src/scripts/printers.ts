import * as v from 'valibot';
import type { O_EVRAK_TIPI } from '../domain/enums';
import { writeToUsbPrinter } from '../platform/usbPrinter';
import { type PrintJob, TEXT } from '../print/job';
import * as saved from '../print/printers/savedPrinters';
import * as builders from '../print/record/builders';
import { readPrinted } from '../print/record/stored';
import type { PrintRecord } from '../print/record/values';
import { TemplateDesign } from '../print/template/design';
import * as escPos from '../print/template/escPos';
import { connectedUsbPrinters } from '../print/transports/discovery';
import { db } from '../store/databases';
import { evrak_getir } from '../store/documents/documents';
import * as printing from '../templates/printers/evrakPrint';
import * as picking from '../templates/printers/picking';
import { sendToPrinter, showDeviceError } from '../templates/printers/sending';
import { state } from './own/state';
import { type Callback, told } from './own/told';

export { isBluetoothEnabled, requestBluetoothPermission } from '../platform/bluetooth';
export { yazicilariKaydet } from '../print/printers/savedPrinters';

/** The printers in the settings, with the name of their type. */
export const kayitliYazicilariGetir = () => saved.labelled(saved.kayitliYazicilariGetir());

/** Looks for the printers of a type. After a failure, which the user is told, there is no callback. */
export async function yazici_tara(
  tipi: number | string,
  succeeded?: (printers: readonly { address: string; name: string }[]) => void,
): Promise<void> {
  const found = await picking.yazici_tara(String(tipi));
  if (found) succeeded?.(found.map(({ adi, adresi }) => ({ address: adresi, name: adi })));
}

/** A template design, as the back office writes it, filled with a record. */
export const testprint = (record: PrintRecord, tasarim: unknown): PrintJob =>
  escPos.testprint(record, v.parse(TemplateDesign, tasarim));

/** The print record of a stored document: of this one, or of the newest of its type. */
export async function getTmpTax(
  o_evrak_tipi: O_EVRAK_TIPI,
  docid?: number | null,
): Promise<PrintRecord> {
  const newest = () =>
    db.row<{ id: number }>('SELECT MAX(id) AS id FROM doc2 WHERE evrakTipi = ?', [o_evrak_tipi]);
  const stored = await evrak_getir(docid ?? (await newest())?.id ?? 0);
  if (!stored) throw new Error('There is no such document');
  return builders.getTmpTax(readPrinted(stored.evrak), stored);
}

/** Prints a record, which may have been changed, with the printer and the design of a print kind. */
export const evrak_print = (
  tmptaxobject: PrintRecord,
  evrak_tipi: number | string,
  ...callbacks: Callback[]
): Promise<boolean> =>
  told((options) => printing.evrak_print(tmptaxobject, evrak_tipi, options), ...callbacks);

/** Sends `glb_print_data` as it stands. */
export function evrak_send_to_printer(
  yazici_tipi: number | string,
  adresi: string,
  ...callbacks: Callback[]
): Promise<boolean> {
  const { glb_print_data: data } = state;
  const job: PrintJob = typeof data === 'string' ? [{ type: TEXT, data }] : data;
  const printer = { tipi: String(yazici_tipi), adi: '', adresi };
  return told((options) => sendToPrinter(printer, job, options), ...callbacks);
}

/** Sends a raw command to the first USB printer. */
export async function delmeasap(cmd: string): Promise<void> {
  const [first] = (await connectedUsbPrinters().catch(showDeviceError)) ?? [];
  if (first === undefined) return;
  await writeToUsbPrinter(first, cmd, 'command').catch(showDeviceError);
}

/** Packs pixels of 0 and 1 into bytes, the first in the highest bit, and answers with their Base64. */
export function prepare(pixels: readonly number[]): string {
  let bytes = '';
  for (let at = 0; at < pixels.length; at += 8) {
    const bits = pixels
      .slice(at, at + 8)
      .join('')
      .padEnd(8, '0');
    bytes += String.fromCharCode(Number.parseInt(bits, 2));
  }
  return btoa(bytes);
}
