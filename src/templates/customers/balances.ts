/*
 * Shows what a customer owes, in money and in containers. The money balance comes from the
 * database on this device and is told in an alert, with his risk limit if the user works with
 * limits. The containers are downloaded for each request and shown as a ledger, which can also be
 * printed. The two paths share no state, and each reports its own failures to the user.
 */
import { html } from 'lit-html';
import { padStr, readDate } from '../../base/dates';
import { fixed } from '../../base/numbers';
import { userNumber } from '../../domain/user';
import { ceviriGetir, type Text } from '../../languages';
import { words } from '../../languages/words';
import { DEPOSIT_RECEIPT } from '../../print/fixed/receipt';
import { type Risk, remainingLimit, riskOf } from '../../store/customers/lookups';
import { cari_stok_bakiyesi_indir, type TarihliDepozitoHareket } from '../../sync/online/balances';
import { dbErrorHandler, showAlert } from '../../ui/dialogs';
import { covered } from '../../ui/waiting';
import { type Ledger, showLedger } from './ledger';
import { texts } from './texts';

/** What a customer owes, as this device knows it, and how much more it may. */
export async function cari_bakiye_getir(cari_kodu: string, cari_adi: string): Promise<void> {
  try {
    const row = await riskOf(cari_kodu);
    const text = row
      ? [cari_adi, ...limitLines(row)].join('\n')
      : ceviriGetir(texts.customerUnknown);
    await showAlert(text);
  } catch (error) {
    await dbErrorHandler(error);
  }
}

function limitLines(risk: Risk): string[] {
  const { bakiye, risklimiti } = risk;
  const line = (label: Text, value: number | null, decimals = 2) => {
    // A missing value becomes a bare 0, while a stored zero gets its decimals, as 0.00.
    const amount = value === null ? '0' : fixed(value, decimals);
    return `${ceviriGetir(label)} : ${amount} TL`;
  };
  // For any value but 1 the limit is not shown, only the note that none applies.
  if (userNumber('yetki_risklimiti') !== 1) {
    return [line(texts.balance, bakiye), ceviriGetir(texts.noRiskLimit)];
  }
  // The remaining limit is worked out only for a limit above zero: 1000 with a balance of -20
  // leaves 1020. It alone uses the user's number of price decimals.
  return [
    line(texts.balance, bakiye),
    line(texts.riskLimit, risklimiti),
    line(
      texts.remainingLimit,
      (risklimiti ?? 0) > 0 ? remainingLimit(risk) : null,
      userNumber('ondalik_basamak_fiyat'),
    ),
  ];
}

/**
 * The order of the columns is also that of the printed cells, so it must stay in step with
 * `DEPOSIT_RECEIPT`.
 */
export const DEPOSITS: Ledger<TarihliDepozitoHareket> = {
  title: 'Depozito Bakiyesi',
  columns: [
    { title: 'Tarih', cell: (row) => shortDate(row.evrak_tarihi) },
    { title: 'Stok Adı', cell: (row) => row.stok_adi },
    { title: 'Miktar', cell: (row) => row.depozito_degisim, isNumber: true },
    { title: 'Bakiye', cell: (row) => row.depozito_bakiye, isNumber: true },
  ],
  receipt: DEPOSIT_RECEIPT,
};

/** The company's containers at a customer, date by date. */
export async function cari_stok_bakiyesi_getir(cari_kodu: string, cari_adi: string): Promise<void> {
  // A failed download is logged and becomes `undefined`. That differs from an empty list, which
  // still opens the ledger.
  const rows = await covered(() => cari_stok_bakiyesi_indir(cari_kodu, true)).catch(console.error);
  if (!rows) return showAlert('Depozito bakiyesi indirilirken bir hata oluştu!');
  const about = html`${ceviriGetir(words.customer)}: <strong>${cari_adi}</strong>`;
  await showLedger(DEPOSITS, cari_adi, rows, about);
}

/** 05.3.24 */
function shortDate(text: string): string {
  const date = readDate(text);
  // A text that is no date is shown as it came. The day is padded, but the month is not.
  return Number.isNaN(date.getTime())
    ? text
    : `${padStr(date.getDate())}.${date.getMonth() + 1}.${String(date.getFullYear()).slice(-2)}`;
}
