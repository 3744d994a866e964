/*
 * Takes uploaded quotations and orders into the shared `orderBook`, and answers terminals that
 * list the open ones or ask for their lines. An upload goes through `placing`, which checks it
 * before it is booked; `waiting` then returns heads and `details` returns lines. The kind of an
 * order is its `tip`, a number or `teklif`, and it also decides which cells a row has. The section
 * shows open orders and can change those just listed on a terminal.
 */
import * as v from 'valibot';
import { O_EVRAK_TIPI } from '../../../src/domain/enums';
import { html } from '../../demo/html';
import { button, note, table } from '../../demo/pieces';
import { action } from '../../standIn';
import { checkCustomer, checkLines, documentStep } from '../booking';
import { idFor } from '../guids';
import { FATES, isOpen, type Order, type OrderLine } from '../orderBook';
import { isInPeriod, orderHead, rates, tradeHead } from '../orderRows';
import { type Call, type Office, type Subject, textMethod } from '../subject';
import { type Json, number, text } from '../values';

/**
 * These numbers are compared with the `sip_tipi` a terminal sends and serve as keys of `NAMES`, so
 * they have to stay in step with both.
 */
const CUSTOMER = 0;
const PURCHASE = 1;
const MARKETPLACE = 2;

const NAMES = {
  0: 'Customer',
  1: 'Purchase',
  2: 'Marketplace',
  teklif: 'Quotation',
  sube: 'Branch',
};

/** Quotations, and orders of customers and on suppliers. They move nothing until they are delivered. */
export function orders({ wholesaler, books, journal, orderBook }: Office) {
  /** A quotation has no responsibility centre. */
  function waiting(tip: number | 'teklif', { user, body }: Call): Json {
    // An empty code asks for the orders of all customers, whereas the warehouse must always match.
    const cari_kodu = text(body.cari_kodu);
    const found = orderBook
      .all()
      .filter((order) => order.tip === tip && order.depo_no === text(body.depo_no))
      .filter((order) => cari_kodu === '' || order.cari_kodu === cari_kodu)
      .filter((order) => isOpen(order) && isInPeriod(order, body));
    // Rows are plain arrays, so the order of the cells counts. A quotation's row is one cell
    // shorter, which moves its currency and rate one place forward. A currency that is not in the
    // table gets the rate 1.
    const data = orderBook
      .list(found)
      .map((order) => [
        ...orderHead(order),
        order.cari_kodu,
        books.find('CARI_HESAPLAR', order.cari_kodu)?.cari_adi ?? '',
        order.toptan ? 1 : 0,
        ...(tip === 'teklif' ? [] : [order.sorumluluk_merkezi]),
        idFor(user, 'DOVIZ', order.doviz_id),
        wholesaler.rows('DOVIZ').find(({ id }) => id === order.doviz_id)?.carpan ?? 1,
      ]);
    return { status: 1, data };
  }

  // The end of a row depends on the kind. A quotation closes with its series and number; an order
  // closes with the discounts after the fifth and a flag that is 0 when `iskonto_yapilamaz` is
  // set. With ten rates that adds five discount cells, with five it adds none.
  function lineRow(order: Order, line: OrderLine) {
    const { satir } = line;
    // Only a planned sale reads ten.
    const discounts = rates(line, order.tip === CUSTOMER ? 10 : 5);
    return [
      ...tradeHead(books, order, line, discounts),
      satir.barkod,
      satir.beden_kodu,
      satir.beden_id,
      satir.renk_kodu,
      satir.renk_id,
      ...(order.tip === 'teklif'
        ? [order.seri_no, order.sira_no]
        : [...discounts.slice(5), satir.iskonto_yapilamaz ? 0 : 1]),
    ];
  }

  // Takes several kinds because the request names an order by series and number alone: one method
  // serves customer and purchase orders together. If nothing matches, the reply is still status 1,
  // with an empty list.
  const details = (...tips: Order['tip'][]) =>
    textMethod(({ body }) => ({
      status: 1,
      data: orderBook
        .named(tips, body.seri_no, body.sira_no)
        .flatMap((order) => order.lines.map((line) => lineRow(order, line))),
    }));

  // `tip` is the type of the uploaded document, `as` the kind under which the order book keeps it:
  // a `FIRMA_SIPARIS` is kept as 0.
  const placing = (tip: O_EVRAK_TIPI, as: Order['tip']) =>
    documentStep(journal, {
      tip,
      // The first objection ends the chain, so the order book is asked only about documents whose
      // customer and lines have passed.
      objection: (evrak) =>
        checkCustomer(books, evrak) ?? checkLines(books, evrak) ?? orderBook.objection(evrak),
      book(evrak) {
        // A customer's order may be made from quotations.
        orderBook.deliver(evrak);
        // Placed after `deliver`, so the new order is not yet in the book while its own document
        // is counted against earlier ones.
        orderBook.place(as, evrak);
      },
    });

  const depo = (kod: string) => text(books.find('DEPOLAR', kod)?.depo_adi);
  // Adds up one member over the lines; an order without lines gives 0.
  const sum = ({ lines }: Order, member: 'ordered' | 'delivered') =>
    lines.reduce((total, line) => total + line[member], 0);

  /** Lets a visitor see what the terminal makes of orders that are no longer as it lists them. */
  function meanwhile() {
    // The fates apply to listed orders only, so without any there is a hint instead of the
    // buttons.
    const numbers = orderBook.listed().map(({ seri_no, sira_no }) => `${seri_no}-${sira_no}`);
    if (numbers.length === 0) return note('A terminal that lists orders can be surprised here.');
    return html`
      ${note(`Just listed on a terminal: ${numbers.join(', ')}. Meanwhile at the office:`)}
      ${FATES.map((become) => button(`They are ${become}`, 'listed', { given: { become } }))}`;
  }

  return {
    methods: {
      online_siparisler: textMethod((call) => waiting(number(call.body.sip_tipi), call)),
      online_teklifler: textMethod((call) => waiting('teklif', call)),
      online_siparis_detaylar2: details(CUSTOMER, PURCHASE),
      online_teklif_detaylar: details('teklif'),
    },
    steps: {
      13: placing(O_EVRAK_TIPI.SATINALMA_SIPARIS, PURCHASE),
      18: placing(O_EVRAK_TIPI.FIRMA_SIPARIS, CUSTOMER),
      24: placing(O_EVRAK_TIPI.TEKLIF, 'teklif'),
    },
    changes: {
      listed: action(v.object({ become: v.picklist(FATES) }), ({ become }) =>
        orderBook.befall(become),
      ),
    },
    // Marketplace orders are in the book too, but are left out here. An order with `sip_depo_no`
    // shows that warehouse in place of a customer, and progress reads like `3 of 10`, summed over
    // its lines.
    section: () => ({
      title: 'Open orders',
      content: html`${meanwhile()}${table(
        orderBook
          .all()
          .filter((order) => order.tip !== MARKETPLACE && isOpen(order))
          .toReversed(),
        {
          Kind: ({ tip }) => NAMES[tip],
          Number: ({ seri_no, sira_no }) => `${seri_no}-${sira_no}`,
          Warehouse: ({ depo_no }) => depo(depo_no),
          For: ({ cari_kodu, sip_depo_no }) =>
            sip_depo_no
              ? depo(sip_depo_no)
              : text(books.find('CARI_HESAPLAR', cari_kodu)?.cari_adi),
          Delivered: (order) => `${sum(order, 'delivered')} of ${sum(order, 'ordered')}`,
        },
        'All have been delivered.',
      )}`,
    }),
  } satisfies Subject;
}
