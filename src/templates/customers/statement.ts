import { html } from 'lit-html';
import { formatTurkishDateString, formatYYYYMMDD } from '../../base/dates';
import { ceviriGetir } from '../../languages';
import { STATEMENT_RECEIPT } from '../../print/fixed/receipt';
import { cari_hesap_ekstresi_indir } from '../../sync/online/statement';
import { askDateRange } from '../../ui/dateRange';
import { showAlert } from '../../ui/dialogs';
import { covered } from '../../ui/waiting';
import { showLedger, twoDecimals } from './ledger';
import { texts } from './texts';

/** Asks for a range of days and shows the customer's statement for it. */
export async function cari_ekstre_getir(cari_kodu: string, cari_adi: string): Promise<void> {
  const days = await askDateRange(ceviriGetir(texts.statement));
  if (!days) return;
  const [first, last] = days;
  if (!first || !last) return showAlert(ceviriGetir(texts.rangeMissing));

  const range = { baslangic_tarihi: formatYYYYMMDD(first), bitis_tarihi: formatYYYYMMDD(last) };
  const rows = await covered(() => cari_hesap_ekstresi_indir(cari_kodu, range)).catch(
    console.error,
  );
  if (!rows) return showAlert(ceviriGetir(texts.statementFailed));
  if (rows.length === 0)
    return showAlert('Seçili tarih aralığında cari hesap ekstresi bulunamadı.');

  await showLedger({
    title: texts.statement,
    about: html`<strong>${cari_adi}</strong><br />
      ${ceviriGetir(texts.date)} : ${days.map(formatTurkishDateString).join(' - ')}`,
    columns: [
      { title: texts.date, cell: (row) => row.tarih },
      { title: texts.documentType, cell: (row) => row.evrak_tipi },
      { title: texts.side, cell: (row) => row.tip },
      { title: texts.amount, cell: (row) => twoDecimals(row.tutar), isNumber: true },
      { title: texts.balance, cell: (row) => twoDecimals(row.bakiye), isNumber: true },
    ],
    rows,
    receipt: STATEMENT_RECEIPT,
    cari_adi,
  });
}
