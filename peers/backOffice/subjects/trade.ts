/*
 * Builds the upload steps for sales and goods receipts out of one recipe, which differs by
 * document type, direction and whether returns are allowed. Each step names an objection or books
 * the document: the order book first, then stock, then balance. A single sign drives both
 * movements, so stock and balance stay opposed.
 */
import { isRecord } from '../../../src/base/payload';
import { O_EVRAK_TIPI } from '../../../src/domain/enums';
import {
  checkCustomer,
  checkLines,
  checkWarehouse,
  documentStep,
  moveBalance,
  moveLines,
  paidIn,
  totalOf,
} from '../booking';
import { headerOf } from '../journal';
import type { Office, Subject } from '../subject';
import { number } from '../values';

const SELLS = 1;
const BUYS = -1;
const INVOICE = 0;

/** Sales and goods receipts: they move the stock and, as invoices, the balance. */
export function trade({ books, journal, orderBook }: Office) {
  const step = (tip: O_EVRAK_TIPI, direction: number, { returns = false } = {}) =>
    documentStep(journal, {
      tip,
      objection(whole) {
        const evrak = headerOf(whole);
        return (
          checkCustomer(books, evrak) ??
          checkLines(books, evrak) ??
          checkWarehouse(books, evrak.depoid) ??
          orderBook.objection(evrak)
        );
      },
      book(whole) {
        const evrak = headerOf(whole);
        // A return turns the direction round: a returned sale has sign -1, so its goods come back
        // and the balance falls.
        const sign = returns && number(evrak.normal_iade) !== 0 ? -direction : direction;
        orderBook.deliver(evrak);
        moveLines(books, evrak, evrak.depoid, -sign);
        if (number(evrak.evrak_turu) === INVOICE) moveBalance(books, evrak, sign * totalOf(evrak));
        // What was collected along with the sale counts against it: an invoice of 100 with 30 paid
        // in raises the balance by 70.
        if (isRecord(whole.tahsilat)) moveBalance(books, evrak, -sign * paidIn(whole.tahsilat));
      },
    });

  return {
    steps: {
      10: step(O_EVRAK_TIPI.PLANSIZ_MALKABUL, BUYS, { returns: true }),
      11: step(O_EVRAK_TIPI.PLANLI_MALKABUL, BUYS),
      12: step(O_EVRAK_TIPI.PLANLI_SATIS, SELLS),
      17: step(O_EVRAK_TIPI.SATIS, SELLS, { returns: true }),
      22: step(O_EVRAK_TIPI.TAHSILATLI_SATIS, SELLS, { returns: true }),
    },
  } satisfies Subject;
}
