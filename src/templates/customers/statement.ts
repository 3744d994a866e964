/*
 * Fetches a customer's account statement for a range of days and shows it as a ledger. The days
 * are asked for first, then the rows are fetched, and STATEMENT says how each row becomes a line
 * of the table. No answer to the question ends it silently; a missing day, a failed request or an
 * empty result ends it with a message.
 */
import { html } from 'lit-html';
import { formatTurkishDateString, formatYYYYMMDD } from '../../base/dates';
import { fixed } from '../../base/numbers';
import { ceviriGetir } from '../../languages';
import { words } from '../../languages/words';
import { STATEMENT_RECEIPT } from '../../print/fixed/receipt';
import { whileHeld } from '../../store/cards/following';
import { cari_hesap_ekstresi_indir, type StatementRow } from '../../sync/online/statement';
import { askDateRange } from '../../ui/dateRange';
import { showAlert } from '../../ui/dialogs';
import { covered } from '../../ui/waiting';
import { type Ledger, showLedger } from './ledger';
import { texts } from './texts';

const isDebit = ({ islem_tipi }: StatementRow): boolean => islem_tipi === 'Borç';

/**
 * The side of a row decides which of its two amounts is shown. The balance changes its sign: a
 * bakiye of -50 appears as 50.
 */
export const STATEMENT: Ledger<StatementRow> = {
  title: texts.statement,
  columns: [
    { title: words.date, cell: (row) => row.tarih },
    { title: texts.documentType, cell: (row) => row.evrak_tipi },
    { title: texts.side, cell: (row) => (isDebit(row) ? 'B' : 'A') },
    {
      title: texts.amount,
      cell: (row) => fixed(isDebit(row) ? row.borc : row.alacak, 2),
      isNumber: true,
    },
    { title: texts.balance, cell: (row) => fixed(-row.bakiye, 2), isNumber: true },
  ],
  receipt: STATEMENT_RECEIPT,
};

/** Asks for a range of days and shows the customer's statement for it. */
export async function cari_ekstre_getir(cari_kodu: string, cari_adi: string): Promise<void> {
  // The code is read from this object again after the question, so a change made to the object
  // while the dialog is open reaches the request.
  const customer = { cari_kodu };
  const days = await whileHeld(customer, () => askDateRange(ceviriGetir(texts.statement)));
  if (!days) return;
  const [first, last] = days;
  if (!first || !last) return showAlert(ceviriGetir(texts.rangeMissing));

  const range = { baslangic_tarihi: formatYYYYMMDD(first), bitis_tarihi: formatYYYYMMDD(last) };
  // A failed request is logged and leaves rows undefined, which keeps it apart from an empty list.
  const rows = await covered(() => cari_hesap_ekstresi_indir(customer.cari_kodu, range)).catch(
    console.error,
  );
  if (!rows) return showAlert(ceviriGetir(texts.statementFailed));
  if (rows.length === 0)
    return showAlert('Seçili tarih aralığında cari hesap ekstresi bulunamadı.');

  const about = html`<strong>${cari_adi}</strong><br />
    ${ceviriGetir(words.date)} : ${days.map(formatTurkishDateString).join(' - ')}`;
  await showLedger(STATEMENT, cari_adi, rows, about);
}
