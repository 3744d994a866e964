import { html, nothing } from 'lit-html';
import { ceviriGetir, type Text } from '../../../languages';
import { words } from '../../../languages/words';
import { printReportDetayliGunSonu, reportAmount } from '../../../print/fixed/reports';
import { type CustomerDay, type DayAmounts, endOfDay } from '../../../store/reports/day';
import { printReport } from '../../../templates/reports/printReport';
import { texts } from '../../../templates/reports/texts';
import { oneAtATime } from '../../../ui/guard';
import { barButton, navbar } from '../../../ui/navbar';
import type { Screen } from '../../../ui/screen';
import { type Column, table } from '../../../ui/table';
import './musteri_bazli_gun_sonu_raporu.less';

const amount = (title: Text, field: keyof DayAmounts): Column<CustomerDay> => ({
  title,
  cell: (row) => reportAmount(row[field]),
  isNumber: true,
});

const COLUMNS: readonly Column<CustomerDay>[] = [
  { title: words.customerName, cell: (row) => row.cari_adi },
  amount(words.sale, 'gunluk_satis_tutar'),
  amount(texts.salesReturns, 'gunluk_satis_iade_tutar'),
  amount(texts.purchasing, 'gunluk_satinalma_tutar'),
  amount(texts.purchaseReturns, 'gunluk_satinalma_iade_tutar'),
  amount(texts.order, 'gunluk_siparis_tutar'),
  amount(words.receipt, 'gunluk_tahsilat_tutar'),
  amount(words.paying, 'gunluk_tediye_tutar'),
  amount(texts.cashIn, 'gunluk_nakit_tahsilat_tutar'),
  amount(texts.cardIn, 'gunluk_kredikarti_tahsilat_tutar'),
  amount(texts.chequeIn, 'gunluk_cek_tahsilat_tutar'),
  amount(texts.noteIn, 'gunluk_senet_tahsilat_tutar'),
  amount(texts.transferIn, 'gunluk_havale_tahsilat_tutar'),
  amount(texts.cashOut, 'gunluk_nakit_tediye_tutar'),
  amount(texts.cardOut, 'gunluk_kredikarti_tediye_tutar'),
  amount(texts.chequeOut, 'gunluk_cek_tediye_tutar'),
  amount(texts.noteOut, 'gunluk_senet_tediye_tutar'),
  amount(texts.transferOut, 'gunluk_havale_tediye_tutar'),
  { title: words.date, cell: (row) => row.gunluk_ozet_gun },
];

const print_musteri_bazli_gun_sonu = oneAtATime(() =>
  printReport(printReportDetayliGunSonu(endOfDay())),
);

const musteri_bazli_gun_sonu_raporu: Screen = () => {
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
