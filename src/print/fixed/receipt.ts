import { formatYYYYMMDDTIME } from '../../base/dates';
import type { PrintJob } from '../job';
import { FEED, INITIALISE, LEFT, RIGHT, Sheet, type SheetSettings } from './sheet';

/** A customer's account on a roll. No design is involved. */
export interface ReceiptLayout {
  title: string;
  dateLabel: string;
  header: string;
  columns: readonly (readonly [start: number, width: number, direction: number])[];
}

export const DEPOSIT_RECEIPT: ReceiptLayout = {
  title: 'CARI DEPOZITO BAKIYESI',
  dateLabel: 'Tarih',
  header: 'Tarih     Stok                 Miktar    Bakiye',
  columns: [
    [0, 8, LEFT],
    [10, 20, LEFT],
    [28, 6, RIGHT],
    [36, 9, RIGHT],
  ],
};

export const STATEMENT_RECEIPT: ReceiptLayout = {
  title: 'CARI HESAP EKSTRESI',
  dateLabel: 'Ekstre Tarihi',
  header: 'Tarih     Evrak            Tip  Tutar   Bakiye',
  columns: [
    [1, 10, LEFT],
    [13, 15, LEFT],
    [29, 1, LEFT],
    [31, 9, RIGHT],
    [41, 9, RIGHT],
  ],
};

const NAME_WIDTH = 48;

/** `rows` have a cell for each column of the layout. */
export function accountReceipt(
  { title, dateLabel, header, columns }: ReceiptLayout,
  cari_adi: string,
  rows: readonly (readonly string[])[],
  settings: SheetSettings,
): PrintJob {
  const sheet = new Sheet(settings);
  sheet.printcommand(INITIALISE);
  const head = [
    title,
    `Sayın, ${cari_adi.slice(0, NAME_WIDTH)}`,
    `${dateLabel} : ${formatYYYYMMDDTIME(new Date())}`,
    '',
    header,
    '= '.repeat(24),
  ];
  for (const line of head) {
    sheet.printtext(line, 0);
    sheet.printaddverticalrow();
  }
  for (const cells of rows) {
    for (const [n, column] of columns.entries()) sheet.printtext(cells[n], ...column);
    sheet.printaddverticalrow();
  }
  // The page-end setting only chooses the opening bytes.
  return sheet.finish(FEED);
}
