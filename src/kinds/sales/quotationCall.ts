/*
 * Lets the user search a customer's quotations and carry the ticked ones back into the customer
 * order being started.
 */
import {
  CUSTOMER_NAME,
  CUSTOMER_SEARCH,
  customerFilter,
  customerOrders,
  NUMBER_AND_DATE,
  type OrderPage,
  SAME,
} from '../../flow/orders/orderPage';
import { leftHeader } from '../../flow/start';
import { type OnlineQuotation, online_teklif_getir } from '../../sync/online/orders';
import { pressBack } from '../../ui/screen';
import { callQuotations, customerOrder } from './customerOrder';
import { texts } from './texts';

/** Opened from the start page of a customer order, which the ticked quotations go back to. */
export const quotationsToOrder: OrderPage<OnlineQuotation> = {
  kind: customerOrder,
  layout: CUSTOMER_SEARCH,
  search: (filter) => online_teklif_getir(customerFilter(filter)),
  listTitle: texts.quotationList,
  columns: [...NUMBER_AND_DATE, CUSTOMER_NAME],
  rules: [SAME.tradeType, SAME.customer, SAME.currencyAndRate],
  take(quotations, filter) {
    const header = leftHeader();
    // The quotations must be attached before going back, so that the start page finds them when it
    // draws its button. Without a header left behind, nothing is attached and the page just
    // closes.
    if (header) callQuotations(header, customerOrders(quotations, filter));
    pressBack();
  },
};
