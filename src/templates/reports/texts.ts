import type { Texts } from '../../languages';

export const texts = {
  summaryTitle: { tr: 'Günlük İşlem Özeti', en: 'Daily Transaction Summary' },
  salesReturns: { tr: 'Satış İade', en: 'Sales Returns' },
  orders: { tr: 'Siparişler', en: 'Orders' },
  purchasing: { tr: 'Satın Alma', en: 'Purchasing' },
  purchaseReturns: { tr: 'Satın Alma İade', en: 'Purchase Returns' },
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
  order: { tr: 'Sipariş', en: 'Order' },
  cashIn: { tr: 'Nakit Tahsilat', en: 'Cash Collection' },
  cardIn: { tr: 'Kredi Kartı Tahsilat', en: 'Credit Card Collection' },
  chequeIn: { tr: 'Çek Tahsilat', en: 'Cheque Collection' },
  noteIn: { tr: 'Senet Tahsilat', en: 'Bill Collection' },
  transferIn: { tr: 'Havale Tahsilat', en: 'Remit Collection' },
  cashOut: { tr: 'Nakit Tediye', en: 'Cash Payment' },
  cardOut: { tr: 'Kredi Kartı Tediye', en: 'Credit Card Payment' },
  chequeOut: { tr: 'Çek Tediye', en: 'Cheque Payment' },
  noteOut: { tr: 'Senet Tediye', en: 'promissory note' },
  transferOut: { tr: 'Havale Tediye', en: 'Remit payment' },
} satisfies Texts;
