export const PRINTER_TYPE = { BLUETOOTH: '0', SERVER: '1', USB: '2' } as const;

export interface Printer {
  /** One of `PRINTER_TYPE`. */
  tipi: string;
  adi: string;
  /** A Bluetooth address, a position in the print server's list, or the name of a USB printer. */
  adresi: string;
}

/** What is stored in place of a printer that has been unbound. */
export const NO_PRINTER: Printer = { tipi: '', adi: '', adresi: '' };
