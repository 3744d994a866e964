import { roundToKurus } from '../../base/rounding';
import type { BaseDocument } from '../../document/document';
import type { Header } from '../../domain/evrak';
import * as amountDialog from '../../kinds/terminal/amountDialog';
import * as buyerForm from '../../kinds/terminal/buyerForm';
import { RequestKeys, ResultKeys } from '../../services/terminal/actions';
import type { CustomerParty } from '../../services/terminal/buyer';
import {
  driver,
  GetPackageName,
  PairDevice,
  transportFor,
  type Via,
} from '../../services/terminal/driver';
import * as protocol from '../../services/terminal/protocol';
import * as requests from '../../services/terminal/requests';
import { GetPavoIP } from '../../services/terminal/rest';
import { covered } from '../../ui/waiting';
import { DEFAULT_TOTAL } from './cashAndCard';
import * as collections from './collections';
import { ForcePairDevice, IsPaired, operationsOn, SetPinLogin } from './device';
import { enteredCollection } from './receipts';

/* The payment terminal as scripts see it. What they charge through it, they have to book themselves. */

const driverFor = (teblig: number, via: Via) => ({
  ...operationsOn(via),
  PACKAGE_NAME: GetPackageName(teblig),
  TEBLIG_TIP: teblig,
});

export const pavopayDriver = driverFor(protocol.TEBLIG_TIP[507], driver);

const Keys = Object.fromEntries(Object.keys(RequestKeys).map((key) => [key, key]));

/** What `StartSaleFor509` takes, for ten lira. */
const TEST_SALE = {
  Payment: {
    Amount: 10,
    CurrencyCode: 'TRY',
    SelectedSlots: ['rf', 'icc', 'magneticStripe', 'qr', 'manual'],
    CardReadTimeout: 20,
    AllowDismissCardRead: true,
    AdditionalInfo: { print: false, headUnmaskLength: 4, tailUnmaskLength: 4 },
  },
};

export const PavoPayIntent = { Keys, RequestKeys, ResultKeys, TEST_SALE };

const RESULT_CODES = { SUCCESS: 0, GENERIC_ERROR: 99, PAIRING_ERROR: 100 } as const;

/** The terminal's known error texts. */
const ERROR_MESSAGE = Object.fromEntries(
  [
    'Pos ve harici cihaz zaman uyuşmazlığı. Tolerans aralığı 300 saniyedir.',
    'İşlem sırası numarası hatası.',
    'Fingerprint uyuşmazlığı.',
    'Eşleştirme talebi reddedildi',
    'Cihaz meşgul.',
  ].map((text) => [text, RESULT_CODES.GENERIC_ERROR]),
);

export const PavoPayAPI = {
  PAVOPAY_STATUS: protocol.PAVOPAY_STATUS,
  PAVOPAY_STATUS_MESSAGE: protocol.PAVOPAY_STATUS_MESSAGE,
  PAVOPAY_PAYMENT_STATUS: protocol.PAVOPAY_PAYMENT_STATUS,
  PAVOPAY_PAYMENT_TYPES: protocol.PAVOPAY_PAYMENT_TYPES,
  PAVOPAY_MEDIATOR_TYPES: protocol.PAVOPAY_MEDIATOR_TYPES,
  PAVOPAY_PRICE_EFFECT_TYPE: protocol.PAVOPAY_PRICE_EFFECT_TYPE,
  TEBLIG_TIP: protocol.TEBLIG_TIP,
  PAVOPAY_TEBLIG: { TIP_507: protocol.TEBLIG_TIP[507], TIP_509: protocol.TEBLIG_TIP[509] },
  RESULT_CODES,
  ERROR_MESSAGE,
  GetPackageName,
  GetPavoIP,
  PairDevice: pavopayDriver.Pairing,
  ForcePairDevice,
  IsPaired,
  SetPinLogin,
  GetPaymentMediators: pavopayDriver.PaymentMediators,
  /** The terminal keeps no session that could be ended. */
  UnpairDevice: async () => ({ status: true }),
  async FactoryAsync(teblig: number) {
    const transport = await transportFor(teblig);
    return driverFor(teblig, async () => transport);
  },
  /** Pairs again with a terminal that was paired once. */
  async PavoPayPairing(): Promise<void> {
    if (!IsPaired()) return;
    const result = await covered(PairDevice, 'PavoPay Bağlantısı Sağlanıyor!');
    if (!result.status) throw new Error(result.error_message);
  },
};

/** Nothing when the user leaves the dialog. */
export async function showPavoTahsilat4(total?: number, values?: { paymentTotalAmount?: number }) {
  const amount = await amountDialog.showPavoTahsilat4(
    total || DEFAULT_TOTAL,
    values?.paymentTotalAmount,
  );
  return amount === undefined
    ? undefined
    : { status: true, paymentTotalAmount: roundToKurus(amount) };
}

/** Asks the user where the master data don't say enough. */
export async function getCustomerInfo(evrak: Header, isCollection = false) {
  const data = await buyerForm.getCustomerInfo(evrak, { isCollection });
  return { status: data !== undefined, data };
}

export const getAdvanceSaleCustomerInfo = (cari_kodu: string, cari_adres_no: number) =>
  getCustomerInfo({ cari_kodu, cari_adres_no }, true);

const NO_BUYER = { status: false, data: null };

/** A builder of the request for the collection that is being entered. It finds the buyer first. */
const withBuyer =
  <Given>(build: (evrak: Header, buyer: CustomerParty, given: Given) => protocol.SaleRequest) =>
  async (given: Given) => {
    const evrak = enteredCollection();
    const buyer = evrak && (await getCustomerInfo(evrak, true)).data;
    return buyer ? { success: true, data: build(evrak, buyer, given) } : NO_BUYER;
  };

export const createPavoCurrentSaleDoc = withBuyer(requests.createPavoCurrentSaleDoc);
export const createPavoCurrentSaleDocWOdemeler = withBuyer(
  collections.createPavoCurrentSaleDocWOdemeler,
);
export const createPavoAdvanceSaleDoc = withBuyer(collections.createPavoAdvanceSaleDoc);

export async function createPavopayDocument(
  document: BaseDocument,
  odemeler?: readonly requests.EnteredPayment[],
) {
  const { data: buyer } = await getCustomerInfo(document.evrak);
  return buyer
    ? { success: true, data: requests.createPavopayDocument(document, buyer, odemeler) }
    : NO_BUYER;
}
