/*
 * Books collections (step 19) and payments out (step 20) against the customer's balance, and shows
 * what the cash boxes hold. No running total is kept: the section goes through the whole journal
 * at each call, so it also counts payments that other documents carry with them.
 */
import { isRecord } from '../../../src/base/payload';
import { O_EVRAK_TIPI } from '../../../src/domain/enums';
import { money, table } from '../../demo/pieces';
import { checkCustomer, documentStep, moveBalance, paidIn, paymentsOf } from '../booking';
import { headerOf, type Received } from '../journal';
import type { Office, Subject } from '../subject';
import { type Json, number } from '../values';

/** What a document put into cash boxes; negative what it took out. */
function cashMoves({ tip, evrak }: Received) {
  // Money leaves the box with a `TEDIYE` and with any document whose header has a `normal_iade`
  // above 0; a payment of 50 then counts as -50.
  const paysOut = tip === O_EVRAK_TIPI.TEDIYE || number(headerOf(evrak).normal_iade) > 0;
  // Payments are read from a nested `tahsilat` if the document has one, otherwise from the
  // document itself.
  return paymentsOf(isRecord(evrak.tahsilat) ? evrak.tahsilat : evrak).map(({ kasa, amount }) => ({
    kasa,
    amount: paysOut ? -amount : amount,
  }));
}

/** Collections, payments out, and the cash boxes that they go through. */
export function payments({ wholesaler, books, journal }: Office) {
  wholesaler.addUser(
    'Chooses a cash box for each payment, and is offered a collection after each sale',
    {
      kullanici_adi: 'kasa',
      tam_adi: 'Özlem Tunç',
      satistan_sonra_tahsilat_sorulsun: 1,
      kasa_kodu_nakit: '',
      kasa_kodu_cek: '',
      kasa_kodu_senet: '',
      kasa_kodu_banka: '',
      kasa_kodu_kk: '',
    },
  );

  function checkEntries(evrak: Json) {
    const entries = paymentsOf(evrak);
    // Has to come first: `every` is true for an empty list, so a document without payments would
    // pass both checks below.
    if (entries.length === 0) return 'no payment';
    if (!entries.every(({ amount }) => amount > 0)) return 'amount missing';
    return entries.every(({ kasa }) => books.find('KASA_TANIMLARI', kasa))
      ? undefined
      : 'unknown cash box';
  }

  // `sign` is the effect on what the customer owes: a collection of 100 moves the balance by -100,
  // a payment out of 100 by +100.
  const step = (tip: O_EVRAK_TIPI, sign: number) =>
    documentStep(journal, {
      tip,
      objection: (evrak) => checkCustomer(books, evrak) ?? checkEntries(evrak),
      book: (evrak) => moveBalance(books, evrak, sign * paidIn(evrak)),
    });

  return {
    steps: { 19: step(O_EVRAK_TIPI.TAHSILAT, -1), 20: step(O_EVRAK_TIPI.TEDIYE, 1) },
    section() {
      // A box whose moves cancel out still has an entry here, so it is listed with a holding of 0,
      // while a box that was never used is left out.
      const held = new Map<unknown, number>();
      for (const { kasa, amount } of journal.received().flatMap(cashMoves)) {
        held.set(kasa, (held.get(kasa) ?? 0) + amount);
      }
      const used = wholesaler.rows('KASA_TANIMLARI').filter((box) => held.has(box.kasa_kodu));
      return {
        title: 'Cash boxes',
        content: table(
          used,
          {
            Code: (box) => box.kasa_kodu,
            Name: (box) => box.kasa_adi,
            Holds: (box) => money(held.get(box.kasa_kodu) ?? 0),
          },
          'No money has come in or gone out yet.',
        ),
      };
    },
  } satisfies Subject;
}
