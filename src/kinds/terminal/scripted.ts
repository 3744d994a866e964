/*
 * Gives scripts one object of terminal operations and constants, and a set of functions that turn
 * a document or its header into a sale request. Operations go through a driver, either the shared
 * one or one bound to the transport of a given `teblig`. Each request builder first gets the buyer
 * from `getCustomerInfo` and only then builds. The result is handed back to the script: building a
 * request sends nothing to the terminal.
 */
import type { BaseDocument } from '../../document/document';
import type { Header } from '../../domain/evrak';
import type { CustomerParty } from '../../services/terminal/buyer';
import {
  ForcePairDevice,
  IsPaired,
  operationsOn,
  SetPinLogin,
} from '../../services/terminal/device';
import { driver, GetPackageName, PairDevice, transportFor } from '../../services/terminal/driver';
import * as protocol from '../../services/terminal/protocol';
import * as requests from '../../services/terminal/requests';
import { GetPavoIP } from '../../services/terminal/rest';
import { covered } from '../../ui/waiting';
import { getCustomerInfo } from './buyerForm';

/* The payment terminal as scripts see it. What they charge through it, they have to book themselves. */

export const pavopayDriver = operationsOn(driver);

/**
 * `PairDevice` here is the shared driver's `Pairing`, whereas `PavoPayPairing` below calls the
 * imported `PairDevice`.
 */
export const PavoPayAPI = {
  PAVOPAY_STATUS: protocol.PAVOPAY_STATUS,
  PAVOPAY_STATUS_MESSAGE: protocol.PAVOPAY_STATUS_MESSAGE,
  PAVOPAY_PAYMENT_STATUS: protocol.PAVOPAY_PAYMENT_STATUS,
  PAVOPAY_PAYMENT_TYPES: protocol.PAVOPAY_PAYMENT_TYPES,
  PAVOPAY_MEDIATOR_TYPES: protocol.PAVOPAY_MEDIATOR_TYPES,
  PAVOPAY_PRICE_EFFECT_TYPE: protocol.PAVOPAY_PRICE_EFFECT_TYPE,
  TEBLIG_TIP: protocol.TEBLIG_TIP,
  PAVOPAY_TEBLIG: { TIP_507: protocol.TEBLIG_TIP[507], TIP_509: protocol.TEBLIG_TIP[509] },
  GetPackageName,
  GetPavoIP,
  PairDevice: pavopayDriver.Pairing,
  ForcePairDevice,
  IsPaired,
  SetPinLogin,
  GetPaymentMediators: pavopayDriver.PaymentMediators,
  /** The terminal keeps no session that could be ended. */
  UnpairDevice: async () => ({ status: true }),
  // The transport is looked up once, before the operations are made, so all calls on the returned
  // object share it.
  async FactoryAsync(teblig: number) {
    const transport = await transportFor(teblig);
    return operationsOn(async () => transport);
  },
  /** Pairs again with a terminal that was paired once. */
  async PavoPayPairing(): Promise<void> {
    // A terminal that was never paired ends this quietly, so a normal return doesn't prove that
    // there is a connection.
    if (!IsPaired()) return;
    const result = await covered(PairDevice, 'PavoPay Bağlantısı Sağlanıyor!');
    // A failed pairing reaches the script as a rejection, not as a result with a `status`.
    if (!result.status) throw new Error(result.error_message);
  },
};

/**
 * If no buyer comes back, `status` is false and `data` undefined; nothing is thrown.
 */
export async function getAdvanceSaleCustomerInfo(cari_kodu: string, cari_adres_no: number) {
  const data = await getCustomerInfo({ cari_kodu, cari_adres_no }, { isCollection: true });
  return { status: data !== undefined, data };
}

/** A builder that finds the buyer first, by asking the user where need be. */
const withBuyer =
  <Given>(build: (evrak: Header, buyer: CustomerParty, given: Given) => protocol.SaleRequest) =>
  async (evrak: Header, given: Given) =>
    built(await getCustomerInfo(evrak, { isCollection: true }), (buyer) =>
      build(evrak, buyer, given),
    );

/**
 * Without a buyer `build` is not run and `data` is null. `withBuyer` may name this constant above
 * its declaration because it is read only when a finished builder is called.
 */
const built = (
  buyer: CustomerParty | undefined,
  build: (buyer: CustomerParty) => protocol.SaleRequest,
) => (buyer ? { success: true, data: build(buyer) } : { status: false, data: null });

/**
 * Wrapped once as the module loads; the buyer is looked up anew at each call.
 */
export const createPavoCurrentSaleDoc = withBuyer(requests.createPavoCurrentSaleDoc);
export const createPavoCurrentSaleDocWOdemeler = withBuyer(
  requests.createPavoCurrentSaleDocWOdemeler,
);
export const createPavoAdvanceSaleDoc = withBuyer(requests.createPavoAdvanceSaleDoc);

/**
 * Takes the whole document instead of a header, and asks for the buyer without `isCollection`,
 * unlike the builders from `withBuyer`.
 */
export const createPavopayDocument = async (
  document: BaseDocument,
  odemeler?: readonly requests.EnteredPayment[],
) =>
  built(await getCustomerInfo(document.evrak), (buyer) =>
    requests.createPavopayDocument(document, buyer, odemeler),
  );
