import { formatYYYYMMDDTIME } from '../../base/dates';
import { sumOf } from '../../base/numbers';
import type { PrintJob } from '../job';
import { FEED, INITIALISE, LEFT, RIGHT, Sheet, type SheetSettings } from './sheet';

/** A customer's account on a roll. No design is involved. */
export interface ReceiptLayout {
  title: string;
  dateLabel: string;
  header: string;
  /** The second one is a name, which gives way to figures that need more than their width. */
  columns: readonly (readonly [gap: number, width: number, direction: number])[];
}

export const DEPOSIT_RECEIPT: ReceiptLayout = {
  title: 'CARI DEPOZITO BAKIYESI',
  dateLabel: 'Tarih',
  header: 'Tarih     Stok                 Miktar    Bakiye',
  columns: [
    [0, 8, LEFT],
    [2, 20, LEFT],
    [0, 6, RIGHT],
    [2, 9, RIGHT],
  ],
};

/** Its 48 columns are what paper of 80 mm holds. */
export const STATEMENT_RECEIPT: ReceiptLayout = {
  title: 'CARI HESAP EKSTRESI',
  dateLabel: 'Ekstre Tarihi',
  header: 'Tarih      Evrak          Tip    Tutar    Bakiye',
  columns: [
    [0, 10, LEFT],
    [1, 15, LEFT],
    [1, 1, LEFT],
    [1, 9, RIGHT],
    [1, 9, RIGHT],
  ],
};

const NAME_WIDTH = 48;

function printRow(sheet: Sheet, columns: ReceiptLayout['columns'], cells: readonly string[]): void {
  const missing = columns.map(([, width, direction], n) =>
    direction === RIGHT ? Math.max((cells[n] ?? '').length - width, 0) : 0,
  );
  let start = 0;
  for (const [n, [gap, width, direction]] of columns.entries()) {
    const own = n === 1 ? width - sumOf(missing, Number) : width + (missing[n] ?? 0);
    sheet.printtext(cells[n], start + gap, own, direction);
    start += gap + own;
  }
  sheet.printaddverticalrow();
}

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
  for (const cells of rows) printRow(sheet, columns, cells);
  // The page-end setting only chooses the opening bytes.
  return sheet.finish(FEED);
}
