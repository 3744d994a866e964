/*
 * Prepares a printed picking list: pickingRecord supplies the values, and pickingDesign places
 * them on the page. The two meet in names such as 'prodname' and 'sourcestoragename', which are
 * keys in the record and field types in the design, so a rename must be made in both. The orders
 * themselves are not in the record, but are written into the design as plain text.
 */
import * as v from 'valibot';
import { formatYYYYMMDDTIME } from '../../base/dates';
import { fixed } from '../../base/numbers';
import { exact } from '../../base/rounding';
import { userNumber } from '../../domain/user';
import type { BranchOrders, Order } from '../../flow/orders/selection';
import type { PrintRecord } from '../../print/record/values';
import { TemplateDesign } from '../../print/template/design';
import type { BranchLine } from '../../sync/online/orderLines';

/** What is open of some orders, one row for each stock and unit. */
export function pickingRecord(orders: BranchOrders, lines: readonly BranchLine[]): PrintRecord {
  const merged = new Map<string, { line: BranchLine; open: number }>();
  for (const line of lines) {
    // The unit is part of the key, because quantities in different units cannot be added. One
    // stock ordered in two units gives two rows.
    const key = `${line.birim_id}|${line.stok_kodu}`;
    // The first line of a key supplies the name and unit of the row. A Map keeps the order of
    // insertion, so the rows follow the first appearance of each stock.
    const sum = merged.get(key) ?? { line, open: 0 };
    // Ordered 10 with 4 delivered, then 5 with 2 delivered, gives 6 and then 9. A row whose sum
    // comes to 0 is kept.
    sum.open = exact(sum.open + line.ordered - line.delivered);
    merged.set(key, sum);
  }
  // Quantities are turned into text only here, after the adding, with the number of decimals set
  // for the user.
  return {
    targetstoragecode: orders.depoid_hedef,
    targetstoragename: orders.depoadi_hedef,
    sourcestoragecode: orders.depoid_kaynak,
    sourcestoragename: orders.depoadi_kaynak,
    prods: [...merged.values()].map(({ line, open }) => ({
      prodcode: line.stok_kodu,
      prodname: line.stok_adi,
      prodcount: fixed(open, userNumber('ondalik_basamak_miktar')),
      birim: line.birimadi,
      prodbirim: line.birimadi,
    })),
  };
}

/**
 * The rows below are counted from this one: the heading of the orders is in row 6, the first order
 * in row 7 and the second in row 8. Moving it moves them all.
 */
const LINES_ROW = 5;

/**
 * `more` is spread last, so a field can replace the default alignment, as the heading 'Seri Sıra'
 * does.
 */
const field = (type: string, row: number, col: number, more = {}) => ({
  type,
  row,
  col,
  alignment: 0,
  ...more,
});
const label = (text: string, row: number, more = {}) =>
  field('text', row, 0, { text, is_bold: true, ...more });

/** The built-in design of the picking list, with this moment and these orders written into it. */
export const pickingDesign = (orders: readonly Order[]): TemplateDesign =>
  v.parse(TemplateDesign, {
    sayfa: { sayfasonuislemi: 1 },
    alanlar: [
      label('Tarih       : ', 1),
      field('text', 1, 12, { text: formatYYYYMMDDTIME(new Date()) }),
      label('Kaynak Depo : ', 2),
      field('sourcestoragename', 2, 14, { is_word_wrap: true }),
      label('Hedef Depo  : ', 3),
      field('targetstoragename', 3, 14, { is_word_wrap: true }),
      field('prodname', LINES_ROW, 0, { field_length: 25 }),
      field('prodcount', LINES_ROW, 30, { field_length: 8, word_alignment: 1 }),
      field('prodbirim', LINES_ROW, 39, { field_length: 8 }),
      label('Seri Sıra', LINES_ROW + 1, { alignment: 1 }),
      ...orders.map(({ tarih, seri_no, sira_no }, n) =>
        field('text', LINES_ROW + 2 + n, 1, { text: `[${tarih}]${seri_no} - ${sira_no}` }),
      ),
    ],
  });
