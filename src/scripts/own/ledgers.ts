/*
 * Prints a customer's rows through one shared ledger printer; the two functions differ only in the
 * template they pass and in the row type which that template is given.
 */
import type { TarihliDepozitoHareket } from '../../sync/online/balances';
import type { StatementRow } from '../../sync/online/statement';
import { DEPOSITS } from '../../templates/customers/balances';
import { printLedger } from '../../templates/customers/ledger';
import { STATEMENT } from '../../templates/customers/statement';

export const cari_stok_bakiyesi_yazdir = (
  cari_adi: string,
  rows: readonly TarihliDepozitoHareket[],
) => printLedger(DEPOSITS, cari_adi, rows);

export const cari_ekstre_yazdir = (cari_adi: string, rows: readonly StatementRow[]) =>
  printLedger(STATEMENT, cari_adi, rows);
