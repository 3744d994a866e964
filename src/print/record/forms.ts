import { type Form, fixed, grouped, short } from '../../base/numbers';
/** How a kind's record writes its numbers. Designs in the field are laid out for these forms. */
export interface Forms {
  /** Quantities, prices and amounts of the lines. */
  line: Form;
  /** The subtotal, and the VAT of single rates. */
  subtotal: Form;
  taxtotal: Form;
  /** Without a form it is a number. */
  totaldiscount?: Form;
  invoicetotal: Form;
  /** How many of its discounts a line shows. With none, VAT and discounts don't count at all. */
  discounts: 0 | 5 | 10;
  /** Totals stand in TL, whatever the document's currency. */
  inLira?: true;
  /** The total in words stands in capitals. */
  capitals?: true;
}

const plain = { line: fixed, subtotal: short, taxtotal: fixed, invoicetotal: short };

export const FORMS = {
  general: {
    line: grouped,
    subtotal: grouped,
    taxtotal: grouped,
    totaldiscount: grouped,
    invoicetotal: grouped,
    discounts: 10,
    capitals: true,
  },
  sale: { ...plain, invoicetotal: fixed, discounts: 10, capitals: true },
  collectedSale: { ...plain, discounts: 5, inLira: true, capitals: true },
  branch: { ...plain, discounts: 5, inLira: true },
  marketplace: { ...plain, discounts: 5, inLira: true, capitals: true },
  transfer: { ...plain, discounts: 0, inLira: true },
} as const satisfies Record<string, Forms>;
