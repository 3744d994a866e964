/*
 * Turns a sales document, or a payment against invoices, into the request that the terminal is
 * sent. For goods, the lines with a positive quantity are priced one by one and also summed into
 * the total, so both describe the same sale. The buyer is passed in ready-made, while the means of
 * payment come from the user's cash boxes and from what was already entered. The document's uuid
 * goes along as the order number, which ties the terminal's replies and later lookups to this
 * sale.
 */
import { type Numeral, sumOf } from '../../base/numbers';
import { roundTo, roundToKurus } from '../../base/rounding';
import type { BaseDocument } from '../../document/document';
import { lineVat, netFiyat, Sums, vatRateOf } from '../../document/totals';
import { type StokItem, TICARET_TURU } from '../../document/types';
import { KASA_TIPI, ODEME_CINSI } from '../../domain/enums';
import type { Header } from '../../domain/evrak';
import { payableInLira } from '../../domain/money';
import { userNumber } from '../../domain/user';
import { cachedData } from '../../store/referenceCache';
import type { CustomerParty } from './buyer';
import {
  PAVOPAY_MEDIATOR_TYPES as MEDIATORS,
  PAVOPAY_PRICE_EFFECT_TYPE as PRICE_EFFECT,
  type SaleRequest,
} from './protocol';
import { getUnitCode } from './unitCodes';

/**
 * Spread first into each request, so members written after it win.
 */
const EVERY_SALE = {
  RefererApp: 'Korvend',
  RefererAppVersion: '1',
  SendResponseBeforePrint: false,
  SendPhoneNotification: false,
  SendEMailNotification: false,
  NotificationPhone: '',
  NotificationEMail: '',
  ShowCreditCardMenu: false,
};

/**
 * Keyed by kind of cash box, unlike `MONEY` below, which is keyed by kind of payment. A cheque box
 * has no entry here.
 */
const BOX_MEDIATORS: Readonly<Record<number, number>> = {
  [KASA_TIPI.Nakit]: MEDIATORS.Nakit,
  [KASA_TIPI['Havale Sözü']]: MEDIATORS['Havale/EFT'],
  [KASA_TIPI['Kredi Kartı']]: MEDIATORS.BKMTechPos,
};

/** The terminal may take only what the user has a cash box for. */
export function getAllowedPaymentMediators() {
  // An empty array vanishes in `flatMap`, so boxes without a mediator add nothing.
  const ids = cachedData.KULLANICI_KASALAR.flatMap(
    ({ kasa_tipi }) => BOX_MEDIATORS[Number(kasa_tipi)] ?? [],
  );
  // Several boxes of one kind would otherwise name the same mediator repeatedly.
  return [...new Set(ids)].map((Mediator) => ({ Mediator }));
}

/**
 * A rate of 20 gives `KDV20`; with a withholding rate above zero, its code follows after a hyphen.
 * A missing VAT rate counts as 0.
 */
function getKdv(line: StokItem, isTaxFree: boolean) {
  if (isTaxFree) return 'KDV0';
  const { tevkifat_oran = 0, tevkifat_kod } = line;
  const tag = `KDV${vatRateOf(line) ?? 0}`;
  return tevkifat_oran > 0 ? `${tag}-${tevkifat_kod}` : tag;
}

/**
 * The share of a price that remains after the discounts: 0.9 after 10 percent, 0 after 100.
 */
const left = (rates: readonly number[]): number => netFiyat(1, rates);

/**
 * The terminal is told the price before the first three discounts. One rate stands for these and for the
 * subtotal discount, which some lines don't take part in.
 */
function saleItem(line: StokItem, isTaxFree: boolean) {
  // With a unit amount of 90 after a 10 percent discount and 5 percent off the subtotal, `own` is
  // 0.9 and `factor` 0.855. With nothing withheld, the terminal gets a price of 100 and a rate of
  // 14.5.
  const own = left([line.iskonto_oran1, line.iskonto_oran2, line.iskonto_oran3]);
  const factor = own * left([line.iskonto_oranAraToplam]);
  const unit = line.stok_birim_tutar ?? 0;
  const vat = isTaxFree ? 0 : lineVat(TICARET_TURU.PERAKENDE, unit, line);
  // The buyer doesn't pay the withheld part of the VAT: of 120 with 20 VAT, half of it withheld,
  // 110 remain.
  const payable = roundToKurus(unit - roundToKurus((vat * (line.tevkifat_oran ?? 0)) / 100));
  // What is given away has no price to work back to.
  const price = own > 0 ? roundToKurus(payable / own) : 0;
  // Rounded per line from an already rounded price, so the lines may add up to slightly more or
  // less than the document's total.
  const gross = roundToKurus(price * line.miktar);
  return {
    Name: line.stok_adi,
    IsGeneric: false,
    UnitCode: getUnitCode(line.birimadi),
    TaxGroupCode: getKdv(line, isTaxFree),
    ItemQuantity: line.miktar,
    UnitPriceAmount: price,
    GrossPriceAmount: gross,
    TotalPriceAmount: gross,
    PriceEffect:
      own > 0 && factor < 1
        ? { Type: PRICE_EFFECT.LINE_BASED_DISCOUNT, Rate: roundTo((1 - factor) * 100, 2) }
        : {},
  };
}

/** A payment that is settled before the terminal is asked. */
export interface EnteredPayment {
  /**
   * May come as text, hence the conversion before the lookup.
   */
  odhrk_tip: Numeral;
  meblag: number;
}

/**
 * Without the open account, which brings in no money; `MONEY_OR_ACCOUNT` adds it.
 */
export const MONEY: Readonly<Record<number, number>> = {
  [ODEME_CINSI.Nakit]: MEDIATORS.Nakit,
  [ODEME_CINSI['Kredi Kartı']]: MEDIATORS.BKMTechPos,
};
const MONEY_OR_ACCOUNT = { ...MONEY, [ODEME_CINSI['Açık Hesap']]: MEDIATORS['Açık Hesap'] };

export const getPavoOdemeler = (odemeler: readonly EnteredPayment[], mediators: typeof MONEY) =>
  odemeler.flatMap(({ odhrk_tip, meblag: Amount }) => {
    // A kind of payment that the chosen table lacks is left out of the request, amount and all.
    const Mediator = mediators[Number(odhrk_tip)];
    return Mediator ? { Mediator, Amount } : [];
  });

/**
 * Shared by the items and the total: filtering just one of them would make the two disagree.
 */
const soldLines = ({ stok_listesi }: BaseDocument) =>
  stok_listesi.filter(({ miktar }) => miktar > 0);

/** What the terminal's invoice comes to. Return lines are no part of it: they become a document of their own. */
export function invoicedTotal(document: BaseDocument): number {
  const { evrak } = document;
  // Summed anew over the sold lines, with the header's other values kept.
  const { yekun } = new Sums({ ...evrak, stok_listesi: soldLines(document) }).dip_toplam;
  return payableInLira(yekun, evrak.doviz_kuru);
}

/** The request for a sale. Without `odemeler` it is paid at the terminal. */
export function createPavopayDocument(
  document: BaseDocument,
  buyer: CustomerParty,
  odemeler: readonly EnteredPayment[] = [],
): SaleRequest {
  const { evrak } = document;
  const isTaxFree = Number(evrak.ticaret_turu) === TICARET_TURU.TAXFREE;
  const items = soldLines(document).map((line) => saleItem(line, isTaxFree));
  // 0 asks for the receipt's image without paper, 1 for paper without the image, any other value
  // for both.
  const printing = userNumber('pavo_yazdirsin');
  // `Sale` has to stay the first member, since an intent carries no other.
  return {
    Sale: {
      ...EVERY_SALE,
      MainDocumentType: 1,
      OrderNo: evrak.uuid,
      TotalPrice: invoicedTotal(document),
      AddedSaleItems: items,
      CustomerParty: buyer,
      ReceiptInformation: {
        ReceiptImageEnabled: printing !== 1,
        ReceiptWidth: '80mm',
        PrintCustomerReceipt: printing !== 0,
        PrintCustomerReceiptCopy: printing !== 0,
        PrintMerchantReceipt: printing !== 0,
      },
      AllowedPaymentMediators: getAllowedPaymentMediators(),
      PaymentInformations: getPavoOdemeler(odemeler, MONEY_OR_ACCOUNT),
      SkipAmountCash: true,
      TryAgainOnPaymentFailure: false,
      CardReadTimeout: 90,
      DocumentNote: evrak.aciklama ?? '',
      AdditionalInfo: [
        { Key: 'Müşteri Adı', Value: (evrak.cari_adi ?? '').slice(0, 100), Print: true },
      ],
      SuggestEArchiveOnFailure: false,
      GrossPrice: roundToKurus(sumOf(items, (item) => item.GrossPriceAmount)),
    },
  };
}

/** What the requests for a payment without goods have in common. */
export const payment = (
  { aciklama = '' }: Header,
  buyer: CustomerParty,
  ReceiptImageEnabled: boolean,
) => ({
  ...EVERY_SALE,
  ReceiptInformation: {
    ReceiptImageEnabled,
    ReceiptWidth: '80mm',
    PrintCustomerReceipt: userNumber('pavo_yazdirsin') !== 0,
    PrintMerchantReceipt: false,
    PrintCustomerReceiptCopy: false,
  },
  AskCustomer: false,
  CustomerParty: buyer,
  DocumentNote: aciklama,
});

/**
 * `OrderNo` is needed here too, as the reply is checked against it. Without chosen invoices the
 * list is empty.
 */
export const againstInvoices = (evrak: Header, buyer: CustomerParty) => ({
  ...payment(evrak, buyer, false),
  CardReadTimeout: 60,
  SaleReason: 'Fatura Tahsilatı',
  InvoiceData: (evrak.pavo_faturalar ?? []).map(({ belge_no, fatura_tarih }) => ({
    InvoiceNo: belge_no,
    InvoiceDate: fatura_tarih,
  })),
  OrderNo: evrak.uuid,
  TryAgainOnPaymentFailure: false,
});

/** The request for a payment against open invoices. */
export const createPavoCurrentSaleDoc = (
  evrak: Header,
  buyer: CustomerParty,
  TotalAmount: number,
): SaleRequest => ({
  Sale: {
    ...againstInvoices(evrak, buyer),
    TotalAmount,
    AllowedPaymentMediators: [MEDIATORS.Nakit, MEDIATORS['Havale/EFT']],
    PaymentInformations: [],
  },
});
