import { O_EVRAK_TIPI as T } from '../../../src/domain/enums';

export type Heading = 'sales' | 'returns' | 'orders' | 'purchases' | 'purchaseReturns';

/** What the day's ledger has to know of a kind. */
export interface Rules {
  /** Absent: it never goes to the back office. */
  tip?: T;
  /** Which price its lines bear, where that matters. */
  price?: 'price' | 'cost' | 'online';
  /** Its total is added to (1) or taken from (-1) what the account owes. */
  owed?: 1 | -1;
  /** Where its total stands in the day's reports. */
  heading?: Heading;
  paysOut?: true;
}

export const KINDS = {
  quotation: { tip: T.TEKLIF, price: 'price' },
  order: { tip: T.FIRMA_SIPARIS, price: 'price', heading: 'orders' },
  invoice: { tip: T.SATIS, price: 'price', owed: 1, heading: 'sales' },
  dispatchNote: { tip: T.SATIS, price: 'price', heading: 'sales' },
  salesReturn: { tip: T.SATIS, price: 'price', owed: -1, heading: 'returns' },
  collectedSale: { tip: T.TAHSILATLI_SATIS, price: 'price', owed: 1, heading: 'sales' },
  plannedSale: { tip: T.PLANLI_SATIS, price: 'price', owed: 1 },
  collection: { tip: T.TAHSILAT },
  paymentOut: { tip: T.TEDIYE, paysOut: true },
  purchaseOrder: { tip: T.SATINALMA_SIPARIS, price: 'cost' },
  plannedReceipt: { tip: T.PLANLI_MALKABUL, price: 'cost', owed: -1, heading: 'purchases' },
  receipt: { tip: T.PLANSIZ_MALKABUL, price: 'cost', owed: -1, heading: 'purchases' },
  supplierReturn: { tip: T.PLANSIZ_MALKABUL, price: 'cost', owed: 1, heading: 'purchaseReturns' },
  transfer: { tip: T.DEPO_SEVK },
  branchOrder: { tip: T.SUBE_SIPARIS },
  plannedTransfer: { tip: T.PLANLI_DEPO_SEVK },
  transitAcceptance: {},
  delivery: { tip: T.SUBE_SIPARIS_TESLIM_ONAY },
  count: { tip: T.DEPO_SAYIM },
  consumption: { tip: T.SARF_EVRAK },
  onlineSale: { tip: T.PAZARYERI_SATIS, price: 'online', owed: 1 },
  onlineReturn: { tip: T.PAZARYERI_IADE, price: 'online', owed: -1 },
} satisfies Record<string, Rules>;
