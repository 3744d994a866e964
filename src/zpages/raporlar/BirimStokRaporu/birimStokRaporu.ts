/*
 * Shows the stock quantities by warehouse in a table that loads in slices, with the total above
 * the rows, and prints the report. The first slice decides whether there are rows at all; only
 * then is the total read and its row drawn.
 */
import { html } from 'lit-html';
import { ceviriGetir } from '../../../languages';
import { words } from '../../../languages/words';
import { printReportStok } from '../../../print/fixed/reports';
import {
  type StockQuantity,
  stockQuantities,
  totalQuantity,
} from '../../../store/reports/masterData';
import { printReport } from '../../../templates/reports/printReport';
import { texts } from '../../../templates/reports/texts';
import { dbErrorHandler } from '../../../ui/dialogs';
import { oneAtATime } from '../../../ui/guard';
import { barButton, navbar } from '../../../ui/navbar';
import { pagedList, sliceOf } from '../../../ui/pagedList';
import type { Screen } from '../../../ui/screen';
import type { Column } from '../../../ui/table';
import { covered } from '../../../ui/waiting';

const COLUMNS: readonly Column<StockQuantity>[] = [
  { title: words.warehouse, cell: (row) => row.depo_adi },
  { title: words.stockCode, cell: (row) => row.stok_kodu },
  { title: words.stockName, cell: (row) => row.stok_adi },
  { title: words.quantity, cell: (row) => row.miktar, isNumber: true },
];

const birimStokRaporu: Screen = (page) => {
  const list = pagedList<StockQuantity>(page.redraw);
  let hasRows = false;
  // Undefined until it has been read, which totalRow shows as '…'; a total of 0 is still shown as
  // 0.
  let total: number | undefined;

  async function StokMiktarlariGetir(): Promise<void> {
    const load = async (pageIndex: number) => {
      const rows = await stockQuantities(sliceOf(pageIndex));
      // Later slices don't count here: an empty one must not take the total away.
      if (pageIndex === 0) hasRows = rows.length > 0;
      return rows;
    };
    // Has to be awaited, because load sets hasRows on the way and the next step relies on it.
    await covered(() => list.search(load), ceviriGetir(texts.loading));
    // The total reads every row, so the first ones don't wait for it.
    if (hasRows) total = await totalQuantity();
    page.redraw();
  }
  StokMiktarlariGetir().catch(dbErrorHandler);

  const print_stok_miktar = oneAtATime(async () => {
    // Reads the rows again without a slice, since the table may hold only the first ones. After a
    // failure there is nothing to print.
    const rows = await covered(stockQuantities, ceviriGetir(texts.printing)).catch(dbErrorHandler);
    // If no rows are left, the table is loaded again instead of printing an empty report.
    if (rows) await (rows.length > 0 ? printReport(printReportStok(rows)) : StokMiktarlariGetir());
  });

  const totalRow = () =>
    html`<tr><th colspan="3">TOPLAM MİKTAR</th><th class="number">${total ?? '…'}</th></tr>`;

  return () => html`
    ${navbar({
      title: ceviriGetir(texts.stockPage),
      subtitle: ceviriGetir(texts.stockTable),
      right: barButton('print', ceviriGetir(words.print), print_stok_miktar),
    })}
    <div class="page-content" tabindex="0">
      ${list.drawTable({ columns: COLUMNS, first: hasRows ? totalRow() : undefined }, ceviriGetir(texts.noStock))}
    </div>
  `;
};

export default birimStokRaporu;
