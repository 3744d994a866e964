import { sumOf } from '../../base/numbers';
import type { BaseDocument } from '../../document/document';
import { kdvHesaplama, rounded } from '../../document/totals';
import { type StokItem, TICARET_TURU } from '../../document/types';
import { KASA_TIPI } from '../../domain/enums';
import type { Header } from '../../domain/evrak';
import { userNumber, vergi_bilgileri } from '../../domain/user';
import { cachedData } from '../../store/referenceCache';
import type { CustomerParty } from './buyer';
import {
  PAVOPAY_MEDIATOR_TYPES as MEDIATORS,
  PAVOPAY_PRICE_EFFECT_TYPE as PRICE_EFFECT,
  type SaleRequest,
} from './protocol';
import { getUnitCode } from './unitCodes';

export const toKurus = (amount: number): number => rounded(amount, 2);

const EVERY_SALE = {
  RefererApp: 'Korvend',
  RefererAppVersion: '1',
  SendResponseBeforePrint: false,
  SendPhoneNotification: false,
  SendEMailNotification: false,
  NotificationPhone: '',
  NotificationEMail: '',
  ShowCreditCardMenu: false,
  TryAgainOnPaymentFailure: false,
};

const BOX_MEDIATORS: Readonly<Record<number, number>> = {
  [KASA_TIPI.Nakit]: MEDIATORS.Nakit,
  [KASA_TIPI['Havale Sözü']]: MEDIATORS['Havale/EFT'],
  [KASA_TIPI['Kredi Kartı']]: MEDIATORS.BKMTechPos,
};

/** The terminal may take only what the user has a cash box for. */
function getAllowedPaymentMediators() {
  const ids = cachedData.KULLANICI_KASALAR.flatMap(
    ({ kasa_tipi }) => BOX_MEDIATORS[Number(kasa_tipi)] ?? [],
  );
  return [...new Set(ids)].map((Mediator) => ({ Mediator }));
}

function getKdv({ vergi_id, tevkifat_oran = 0, tevkifat_kod }: StokItem): string {
  const tag = `KDV${Number(vergi_bilgileri[vergi_id]) || 0}`;
  return tevkifat_oran > 0 ? `${tag}-${tevkifat_kod}` : tag;
}

/** The terminal is told the price before the first three discounts, and these as one rate. */
function saleItem(line: StokItem) {
  const factor = [line.iskonto_oran1, line.iskonto_oran2, line.iskonto_oran3].reduce(
    (product, rate) => (rate > 0 ? product * (1 - rate / 100) : product),
    1,
  );
  const unit = line.stok_birim_tutar ?? 0;
  const vat = kdvHesaplama(TICARET_TURU.PERAKENDE, unit, line.vergi_id);
  const payable = toKurus(unit - toKurus((vat * (line.tevkifat_oran ?? 0)) / 100));
  // What is given away has no price to work back to.
  const price = factor > 0 ? toKurus(payable / factor) : 0;
  const gross = toKurus(price * line.miktar);
  return {
    Name: line.stok_adi,
    IsGeneric: false,
    UnitCode: getUnitCode(line.birimadi),
    TaxGroupCode: getKdv(line),
    ItemQuantity: line.miktar,
    UnitPriceAmount: price,
    GrossPriceAmount: gross,
    TotalPriceAmount: gross,
    PriceEffect:
      factor > 0 && factor < 1
        ? { Type: PRICE_EFFECT.LINE_BASED_DISCOUNT, Rate: toKurus((1 - factor) * 100) }
        : {},
  };
}

/** The request for a sale. One that is not `onAccount` is paid at the terminal. */
export function createPavopayDocument(
  { evrak, stok_listesi, dip_toplam }: BaseDocument,
  buyer: CustomerParty,
  onAccount: boolean,
): SaleRequest {
  const items = stok_listesi.filter(({ miktar }) => miktar > 0).map(saleItem);
  const total = toKurus(dip_toplam.yekun);
  const printing = userNumber('pavo_yazdirsin');
  return {
    Sale: {
      ...EVERY_SALE,
      MainDocumentType: 1,
      OrderNo: evrak.uuid,
      TotalPrice: total,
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
      PaymentInformations: onAccount ? [{ Mediator: MEDIATORS['Açık Hesap'], Amount: total }] : [],
      SkipAmountCash: true,
      CardReadTimeout: 90,
      DocumentNote: evrak.aciklama ?? '',
      AdditionalInfo: [
        { Key: 'Müşteri Adı', Value: (evrak.cari_adi ?? '').slice(0, 100), Print: true },
      ],
      SuggestEArchiveOnFailure: false,
      GrossPrice: toKurus(sumOf(items, (item) => item.GrossPriceAmount)),
      ...(dip_toplam.iskonto_oran > 0 && {
        PriceEffect: { Type: PRICE_EFFECT.DISCOUNT, Rate: toKurus(dip_toplam.iskonto_oran) },
      }),
    },
  };
}

/** The request for a payment against open invoices. */
export const createPavoCurrentSaleDoc = (
  { uuid, aciklama = '', pavo_faturalar = [] }: Header,
  buyer: CustomerParty,
  totalAmount: number,
): SaleRequest => ({
  Sale: {
    ...EVERY_SALE,
    CardReadTimeout: 60,
    ReceiptInformation: {
      ReceiptImageEnabled: false,
      ReceiptWidth: '80mm',
      PrintCustomerReceipt: userNumber('pavo_yazdirsin') !== 0,
      PrintMerchantReceipt: false,
      PrintCustomerReceiptCopy: false,
    },
    AskCustomer: false,
    SaleReason: 'Fatura Tahsilatı',
    InvoiceData: pavo_faturalar.map(({ belge_no, fatura_tarih }) => ({
      InvoiceNo: belge_no,
      InvoiceDate: fatura_tarih,
    })),
    TotalAmount: totalAmount,
    OrderNo: uuid,
    AllowedPaymentMediators: [MEDIATORS.Nakit, MEDIATORS['Havale/EFT']],
    PaymentInformations: [],
    CustomerParty: buyer,
    DocumentNote: aciklama,
  },
});
