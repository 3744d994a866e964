/*
 * Shows the end-of-day report with a row for each customer and prints it. The columns between name
 * and date are built from dayFigures, so a figure added there appears here too. endOfDay answers
 * without waiting, so the data must be at hand before the page opens.
 */
import { html, nothing } from 'lit-html';
import { ceviriGetir } from '../../../languages';
import { words } from '../../../languages/words';
import { printReportDetayliGunSonu, reportAmount } from '../../../print/fixed/reports';
import { type CustomerDay, endOfDay } from '../../../store/reports/day';
import { dayFigures } from '../../../store/reports/figures';
import { printReport } from '../../../templates/reports/printReport';
import { texts } from '../../../templates/reports/texts';
import { oneAtATime } from '../../../ui/guard';
import { barButton, navbar } from '../../../ui/navbar';
import type { Screen } from '../../../ui/screen';
import { type Column, table } from '../../../ui/table';
import './musteri_bazli_gun_sonu_raporu.less';

const COLUMNS: readonly Column<CustomerDay>[] = [
  { title: words.customerName, cell: (row) => row.cari_adi },
  ...dayFigures.map(
    ({ field, name }): Column<CustomerDay> => ({
      title: name,
      // Uses the amount format of the printed reports.
      cell: (row) => reportAmount(row[field]),
      isNumber: true,
    }),
  ),
  { title: words.date, cell: (row) => row.gunluk_ozet_gun },
];

/**
 * Calls endOfDay when the button is pressed, not when the page is built.
 */
const print_musteri_bazli_gun_sonu = oneAtATime(() =>
  printReport(printReportDetayliGunSonu(endOfDay())),
);

const musteri_bazli_gun_sonu_raporu: Screen = () => {
  // Read once for the page, so drawing again shows the same list.
  const rows = endOfDay().gunluk_ozet_detay_list;
  return () => html`
    ${navbar({
      title: ceviriGetir(texts.endOfDayPage),
      right: barButton('print', ceviriGetir(words.print), print_musteri_bazli_gun_sonu),
    })}
    <div class="page-content end-of-day">
      ${table(rows, { columns: COLUMNS })}
      ${rows.length === 0 ? html`<p class="no-rows">${ceviriGetir(words.noResult)}</p>` : nothing}
    </div>
  `;
};

export default musteri_bazli_gun_sonu_raporu;
