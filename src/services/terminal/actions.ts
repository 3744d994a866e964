/**
 * Builds the names of the intents exchanged with the terminal's app: one table for requests and
 * one, derived from it, for the answers. An answer is named after its request with ".result"
 * added, so `CancelSale` gives "pavopay.intent.action.cancel.sale.result"; `PayApp` keeps the same
 * name both ways.
 */
const pavo = (name: string): string => `pavopay.intent.action.${name}`;

/** The intents that the terminal's app takes. */
export const RequestKeys = {
  // Under notice 507
  CancelSale: pavo('cancel.sale'),
  CompleteSale: pavo('complete.sale'),
  PaymentMediators: pavo('get.mediators'),
  CompletedSale: pavo('completed.sale'),
  PrintOut: pavo('print.out'),
  Login: pavo('login'),
  CreateReport: pavo('create.report'),
  GetDeviceInfo: pavo('get.device.info'),
  SendOfflineSales: pavo('send.offline.sales'),
  PerformEOD: pavo('performEOD'),
  AdvanceSale: pavo('advance.sale'),
  CurrentSale: pavo('current.sale'),
  JewellerySale: pavo('jewellery.sale'),
  LoginWithPin: pavo('login.with.pin'),
  TURMOBCheck: pavo('get.turmob.info'),
  // Under notice 509
  PayApp: 'android.intent.action.PAY_APP',
  StartSaleFor509: pavo('start.payment'),
  CancelPayment: pavo('cancel.payment'),
  RefundPayment: pavo('refund.payment'),
  LoyaltyInquiry: pavo('loyalty.inquiry'),
  PerformEOD509: pavo('performEOD'),
  Ping: pavo('ping'),
  PrinOut509: pavo('printOut'),
  GetDeviceInfo509: pavo('getDeviceInfo'),
  ReverseLastPayment509: pavo('reverse.lastPayment'),
  GetSuccesfulPaymentInfo: pavo('getSuccessfulPaymentInfo'),
  UpdateParameters: pavo('updateParameters'),
};

/**
 * A key added to `RequestKeys` joins this type and gets its entry in `ResultKeys` by itself. An
 * action doesn't lead back to a single key: `PerformEOD` and `PerformEOD509` share theirs.
 */
export type IntentKey = keyof typeof RequestKeys;

/** The intents with which it answers. */
export const ResultKeys = Object.fromEntries(
  Object.entries(RequestKeys).map(([key, action]) => [
    key,
    key === 'PayApp' ? action : `${action}.result`,
  ]),
) as Record<IntentKey, string>;
