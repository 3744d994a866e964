import { ODEME_CINSI } from '../../src/domain/enums';
import type { Books } from './books';
import { round } from './data/numbers';
import { type DocumentKind, headerOf, type Journal } from './journal';
import { listStep, type Step } from './subject';
import { type Json, list, number, text } from './values';

/** The checks and movements that document kinds are put together from. A check gives its objection. */

export function documentStep(journal: Journal, kind: DocumentKind): Step {
  const take = listStep(
    (evrak, { user }) => journal.take(kind, user, evrak),
    (refused) => ({ errorList: refused.map((evrak) => evrak.pelmor_evrak_id) }),
  );
  // A text in place of a number makes the whole list unreadable.
  const isUnreadable = (evrak: Json) => headerOf(evrak).cari_adres_no === '';
  return (records, call) =>
    list(records).some(isUnreadable) ? { status: 99 } : take(records, call);
}

export const checkCustomer = (books: Books, evrak: Json) =>
  books.find('CARI_HESAPLAR', text(evrak.cari_kodu)) ? undefined : 'unknown customer';

export const checkWarehouse = (books: Books, depo: unknown) =>
  books.find('DEPOLAR', text(depo)) ? undefined : 'unknown warehouse';

export function checkLines(books: Books, evrak: Json, { mayBeZero = false } = {}) {
  const lines = list(evrak.stok_listesi);
  if (lines.length === 0) return 'no lines';
  if (lines.some((line) => !books.find('STOKLAR', text(line.stok_kodu)))) return 'unknown item';
  if (lines.some((line) => Number.isNaN(number(line.miktar)))) return 'quantity missing';
  return mayBeZero || lines.some((line) => number(line.miktar) !== 0) ? undefined : 'no quantity';
}

export function moveStock(books: Books, stokkodu: string, depo: unknown, change: number): void {
  const depo_kodu = text(depo);
  const miktar = Number(books.find('stok_miktar', stokkodu, depo_kodu)?.miktar ?? 0);
  books.put('stok_miktar', { stokkodu, depo_kodu, miktar: round(miktar + change, 4) });
}

/** Moves all lines, in base units, into a warehouse (1) or out of it (-1). */
export function moveLines(books: Books, evrak: Json, depo: unknown, sign: number): void {
  for (const line of list(evrak.stok_listesi)) {
    const amount = number(line.miktar) * (number(line.birim_katsayi) || 1);
    moveStock(books, text(line.stok_kodu), depo, sign * amount);
  }
}

export function moveBalance(books: Books, evrak: Json, change: number): void {
  const cari_kodu = text(evrak.cari_kodu);
  const bakiye = Number(books.find('CARI_HESAPLAR', cari_kodu)?.bakiye ?? 0);
  books.balanceMoves.push({ evrak, change });
  books.put('CARI_HESAPLAR', { cari_kodu, bakiye: round(bakiye + change) });
}

/** The books are kept in TL, to the kuruş; halves go away from zero. */
const inLira = (amount: number, rate: unknown): number =>
  Math.sign(amount) * round(Math.abs(amount) * (number(rate) || 1));

/** The payment entries in TL. What stays on account is no payment. */
export const paymentsOf = (evrak: Json) =>
  list(evrak.islem_listesi)
    .filter((entry) => number(entry.cinsi) !== ODEME_CINSI['Açık Hesap'])
    .map((entry) => ({
      kasa: text(entry.kasa),
      amount: inLira(number(entry.meblag), entry.kur_carpani),
    }));

export const paidIn = (evrak: Json) =>
  paymentsOf(evrak).reduce((sum, { amount }) => sum + amount, 0);

/** What the customer pays for the lines, in TL. */
export function totalOf(evrak: Json): number {
  const wholesale = number(evrak.ticaret_turu) === 0;
  const total = list(evrak.stok_listesi).reduce((sum, line) => {
    const vat = number(line.vergi_tutar) || 0;
    const withheld = (vat * (number(line.tevkifat_oran) || 0)) / 100;
    return sum + (number(line.satir_fiyati) || 0) + (wholesale ? vat : 0) - withheld;
  }, 0);
  return inLira(total, evrak.doviz_kuru);
}
