/*
 * Holds the wording of the report screens in Turkish and English. An entry is translated with
 * `ceviriGetir` where it is shown, as the daily summary does with its title.
 */
import type { Texts } from '../../languages';

/**
 * `satisfies` checks every entry against `Texts` without widening the type, so using an unknown
 * key is a compile error.
 */
export const texts = {
  summaryTitle: { tr: 'Günlük İşlem Özeti', en: 'Daily Transaction Summary' },
  loading: {
    tr: 'Veriler Getirilirken Lütfen Bekleyiniz',
    en: 'Please Wait While Downloading Data',
  },
  printing: {
    tr: 'Veriler Yazdırılırken Lütfen Bekleyiniz',
    en: 'Please Wait While Data Is Printed',
  },
  stockPage: { tr: 'Birim Stok Raporu', en: 'Product Unit Report' },
  stockTable: { tr: 'Stok Depo Miktar Raporu', en: 'Product Warehouse Quantity Report' },
  noStock: {
    tr: 'Miktarı Sıfırdan Farklı Hiç Stok Bulunamadı',
    en: 'No Stock with Quantity Different from Zero',
  },
  termsPage: { tr: 'Cari Satış Şartları', en: 'Customer Sales Terms' },
  searchTerms: { tr: 'Satış Şartı Ara', en: 'Search Terms of Sale' },
  noTerms: { tr: 'Hiç Satış Şartı Bulunamadı.', en: 'No Sales Conditions Found.' },
  endOfDayPage: { tr: 'Müşteri Bazlı Gün Sonu', en: 'Customer Based End of Day' },
} satisfies Texts;
