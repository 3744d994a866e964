import { sumOf } from '../../base/numbers';
import { roundToKurus } from '../../base/rounding';
import type { Header } from '../../domain/evrak';
import type { CustomerParty } from '../../services/terminal/buyer';
import type { SaleRequest } from '../../services/terminal/protocol';
import {
  againstInvoices,
  type EnteredPayment,
  getPavoOdemeler,
  MONEY,
  payment,
} from '../../services/terminal/requests';

function paidWith(odemeler: readonly EnteredPayment[]) {
  const PaymentInformations = getPavoOdemeler(odemeler, MONEY);
  return {
    PaymentInformations,
    TotalAmount: roundToKurus(sumOf(PaymentInformations, ({ Amount }) => Number(Amount))),
  };
}

/** The request for a payment against open invoices, where it is known how the customer pays. */
export const createPavoCurrentSaleDocWOdemeler = (
  evrak: Header,
  buyer: CustomerParty,
  odemeler: readonly EnteredPayment[] = [],
): SaleRequest => ({
  Sale: {
    ...againstInvoices(evrak, buyer),
    ...paidWith(odemeler),
    SuggestEArchiveOnFailure: false,
  },
});

/** The request for a payment in advance of any invoice. */
export const createPavoAdvanceSaleDoc = (
  evrak: Header,
  buyer: CustomerParty,
  odemeler: readonly EnteredPayment[],
): SaleRequest => ({
  Sale: { ...payment(evrak, buyer, true), SaleReason: 'Korvend Tahsilat', ...paidWith(odemeler) },
});
