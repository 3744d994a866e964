/*
 * Supplies the steps for choosing a printer and a print design in dialogs. A caller scans for the
 * printers of a type, then hands the list to the picker, which can ask further questions in the
 * same dialog. Cancelling, an empty printer list and a device failure already shown all come back
 * as undefined, and missing designs as an empty list, so a caller tests the result and stops
 * without a message of its own.
 */
import { ceviriGetir } from '../../languages';
import { PRINTER_TYPE, type Printer } from '../../print/printers/printer';
import { findPrinters } from '../../print/transports/discovery';
import { texts as transportTexts } from '../../print/transports/texts';
import { db } from '../../store/databases';
import { bindAll, compose } from '../../store/sql';
import { askChoices, type ChoiceField } from '../../ui/askChoices';
import { showAlert } from '../../ui/dialogs';
import { covered } from '../../ui/waiting';
import { showDeviceError } from './sending';
import { texts } from './texts';

/**
 * Anything that is neither Bluetooth nor server is named as USB, an unknown type included.
 */
export function typeName(tipi: string): string {
  if (tipi === PRINTER_TYPE.BLUETOOTH) return ceviriGetir(texts.bluetoothPrinter);
  return tipi === PRINTER_TYPE.SERVER ? ceviriGetir(texts.networkPrinter) : 'USB Yazıcı';
}

/** The printers of a type. Nothing after a failure, which it shows. */
export const yazici_tara = (tipi: string): Promise<Printer[] | undefined> =>
  covered(() => findPrinters(tipi)).catch(showDeviceError);

export interface Picked {
  printer: Printer;
  /** What was chosen in the further fields. */
  positions: number[];
}

/** Nothing when the user cancels, or when there is nothing to pick. */
export async function pickPrinter(
  printers: readonly Printer[],
  further: readonly ChoiceField[] = [],
): Promise<Picked | undefined> {
  if (printers.length === 0) {
    await showAlert(ceviriGetir(transportTexts.serverWithoutPrinters));
    return undefined;
  }
  const names = {
    label: ceviriGetir(texts.printer),
    options: printers.map(({ adi }) => adi),
  };
  const answers = await askChoices([names, ...further], ceviriGetir(texts.selectPrinter));
  // The printer is the first field, so its index leads the answers and the rest line up with
  // `further`: [2, 0, 1] means the third printer and positions [0, 1]. A cancelled dialog leaves
  // `picked` at -1, which finds no printer.
  const [picked = -1, ...positions] = answers ?? [];
  const printer = printers[picked];
  return printer && { printer, positions };
}

export interface DesignChoice {
  id: number;
  adi: string;
  tasarim: string;
}

/** The designs with these `tip` codes. Says so when there is none. */
export async function designsToPick(tips: readonly number[]): Promise<DesignChoice[]> {
  // NULL columns become empty strings, so that the string fields of `DesignChoice` hold true.
  const designs = await db.rows<DesignChoice>(
    ...compose(
      (bind) => `SELECT id, IFNULL(adi, '') AS adi, IFNULL(tasarim, '') AS tasarim
        FROM YAZICI_SABLONLARI WHERE tip IN ${bindAll(bind, tips)} ORDER BY id`,
    ),
  );
  if (designs.length === 0) await showAlert(ceviriGetir(texts.noTemplate));
  return designs;
}
