/*
 * Holds the Turkish and English wording for sales, planned sales, orders and quotations.
 * `satisfies` checks the entries against `Texts` but keeps their exact keys, so a misspelt key is
 * a type error where it is used. The # marks the place of the amount and has to stay in both
 * languages.
 */
import type { Texts } from '../../languages';

export const texts = {
  customerOrder: { tr: 'Firma Sipariş', en: 'Customer Order' },
  plannedSale: { tr: 'Planlı Satış', en: 'Planned Sales' },
  plannedSaleHeader: { tr: 'Planlı Satış Üst Bilgisi', en: 'Planned Sales Header' },
  quotationList: { tr: 'Teklif Listesi', en: 'Quotation List' },
  saleHeader: { tr: 'Satış Üst Bilgisi', en: 'Sales Header' },
  customerOrderHeader: { tr: 'Firma Sipariş Üst Bilgisi', en: 'Company Order Header' },
  overpaid: {
    tr: 'Müşteri # fazla ödüyor. Fazlası carinin alacağına yazılsın mı?',
    en: 'The customer pays # too much. Is the rest to be credited to the account?',
  },
  overpaidInCash: {
    tr: 'Müşteri # fazla ödüyor. Para üstü verdiyseniz önce ödemeyi düzeltin. Fazlası carinin alacağına yazılsın mı?',
    en: 'The customer pays # too much. If you have given change, correct the payment first. Is the rest to be credited to the account?',
  },
  unknownFailure: { tr: 'Tanımsız bir hata oldu!', en: 'An undefined error occurred!' },
} satisfies Texts;
