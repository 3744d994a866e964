/*
 * Holds the texts of the main menu in Turkish and English: the names of its entries, the button
 * that syncs, and the messages for an empty menu and a new version. The menu reads them by key and
 * has them translated when it draws, so a changed key must be changed there too.
 */
import type { Texts } from '../languages';

/**
 * Not every entry has its name here: some take a shared word, and a few carry a plain string in
 * the menu table itself. nothingAllowed is shown only once the first data are there; before that
 * the menu offers the download instead.
 */
export const texts = {
  sendReceive: { tr: 'Gönder / Al', en: 'Send / Receive' },
  customers: { tr: 'Cariler', en: 'Customers' },
  products: { tr: 'Stoklar', en: 'Products' },
  route: { tr: 'Rota İşlemleri', en: 'Route Operations' },
  showPrice: { tr: 'Fiyat Gör', en: 'Show Price' },
  plannedSales: { tr: 'Planlı Satış', en: 'Planned Sales' },
  order: { tr: 'Sipariş', en: 'Order' },
  dailySummary: { tr: 'Günlük Özet', en: 'Daily Summary' },
  quantityReport: { tr: 'Stok Miktar Raporu', en: 'Product Quantity Report' },
  termReport: { tr: 'Satış Şartları Raporu', en: 'Sales Term Report' },
  endOfDayReport: {
    tr: 'Müşteri Bazlı Gün Sonu Raporu',
    en: 'Customer Based End of Day Report',
  },
  labelPrinting: { tr: 'Etiket Baskı', en: 'Label Printing' },
  warehouseCount: { tr: 'Depo Sayım', en: 'Warehouse Count' },
  unplannedReceipt: { tr: 'Plansız Malkabul', en: 'Unplanned Goods Acceptance' },
  plannedReceipt: { tr: 'Planlı Malkabul', en: 'Planned Goods Acceptance' },
  branchOrder: { tr: 'Şube Sipariş', en: 'Branch Order' },
  purchaseOrders: { tr: 'Satınalma Sipariş İşlemleri', en: 'Purchase Order Operations' },
  plannedTransfer: { tr: 'Planlı Deposevk', en: 'Planned Warehouse shipment' },
  branchDelivery: { tr: 'Şube Sipariş Teslim', en: 'Branch Order Delivery' },
  controlCount: { tr: 'Kontrol Sayım', en: 'Control Count' },
  transfer: { tr: 'Depo Sevk', en: 'Warehouse Shipment' },
  unitBarcode: { tr: 'Birim Barkod Tanıtım', en: 'Unit Barcode Introduce' },
  nothingAllowed: {
    tr: 'Burada size açık bir işlem yok. Yetkileri şirketiniz verir; sonra veri indiriniz.',
    en: 'Nothing here is open to you. Your company grants the rights; then download the data.',
  },
  newVersion: { tr: 'Yeni versiyon', en: 'New version' },
} satisfies Texts;
