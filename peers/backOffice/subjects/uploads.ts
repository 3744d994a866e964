/*
 * Receives uploads through one method, picks the step by the number in `veri_tipi` and replies
 * with what that step returns. The page section reads the journal afresh whenever it is drawn and
 * lists booked documents above refused ones, newest first.
 */
import { parsePayload } from '../../../src/base/payload';
import { html } from '../../demo/html';
import { money, sent, table, warning } from '../../demo/pieces';
import { paidIn, totalOf } from '../booking';
import { headerOf } from '../journal';
import { type Office, type Subject, textMethod } from '../subject';
import { type Json, list, number, text } from '../values';

/** Rows on the demo's page: few, because it reloads every few seconds. */
const SHOWN = 50;

function amountOf(header: Json) {
  // A document without item lines is taken for a payment, whose amount is the sum paid in.
  const hasLines = list(header.stok_listesi).length > 0;
  return money(hasLines ? totalOf(header) : paidIn(header));
}

/** Hands an upload to its step, and shows the documents that have arrived. */
export function uploads({ books, journal, step }: Office) {
  // A transfer shows both its warehouses, other documents their customer, and those without a
  // customer their warehouse. A code that the books don't know is shown as it is.
  function party({ cari_kodu, depoid, depoid_kaynak, depoid_hedef }: Json): string {
    const depo = (kod: unknown) => text(books.find('DEPOLAR', text(kod))?.depo_adi ?? kod);
    if (depoid_hedef) return `${depo(depoid_kaynak)} → ${depo(depoid_hedef)}`;
    return (
      text(books.find('CARI_HESAPLAR', text(cari_kodu))?.cari_adi ?? cari_kodu) || depo(depoid)
    );
  }

  const columns = {
    Kind: ({ tip }) => tip,
    Number: ({ evrak }) =>
      sent(`${text(headerOf(evrak).seri_no)}-${text(headerOf(evrak).sira_no)}`, evrak),
    For: ({ evrak }) => party(headerOf(evrak)),
  } satisfies Parameters<typeof table<{ tip: string; evrak: Json }>>[1];

  function documents() {
    const booked = table(
      journal.received().slice(-SHOWN).reverse(),
      {
        ...columns,
        Amount: ({ evrak }) => amountOf(headerOf(evrak)),
        From: ({ kullanici_adi }) => kullanici_adi,
        Arrived: ({ arrivals, altered, sameNumber }) => [
          arrivals === 1 ? 'once' : `${arrivals} times, booked once`,
          altered && warning('contents differed'),
          sameNumber && warning('number used twice'),
        ],
      },
      'None has arrived yet. Complete one on the terminal and it appears here.',
    );
    // The second table appears only once something has been refused.
    const refused = journal.refused().slice(-SHOWN).reverse();
    if (refused.length === 0) return booked;
    return html`${booked}${table(refused, { ...columns, 'Sent back': (it) => warning(it.objection) })}`;
  }

  return {
    methods: {
      pelmor_veri_gonder_v2: textMethod((call) => {
        const take = step(number(call.body.veri_tipi));
        // An unknown step replies 99 without its contents being parsed; a step that returns
        // nothing gets the same reply.
        return take?.(parsePayload(text(call.body.veri_icerigi)), call) ?? { status: 99 };
      }),
    },
    section: () => ({ title: 'Documents', content: documents() }),
  } satisfies Subject;
}
