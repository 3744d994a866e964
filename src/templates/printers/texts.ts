/*
 * Holds the wording of the printer settings and the print messages, each entry in Turkish and
 * English. Other modules pass the entries around untranslated and call `ceviriGetir` when they
 * show them: `PAGES` keeps `texts.invoicePage` itself, and the page translates it while drawing.
 */
import type { Texts } from '../../languages';

/**
 * `satisfies` checks the form of the entries and still keeps the exact keys, so a misspelt key
 * fails to compile where it is used. The options for page end and print head can be reworded
 * without touching stored settings, because `REPORT_CODES` stores their position and not their
 * text. Changing their order there would alter what a stored code means.
 */
export const texts = {
  printerType: { tr: 'Yazıcı Tipi', en: 'Printer Type' },
  printer: { tr: 'Yazıcı', en: 'Printer' },
  template: { tr: 'Şablon', en: 'Template' },
  change: { tr: 'Değiştir', en: 'Change' },
  bluetoothPrinter: { tr: 'Bluetooth Yazıcı', en: 'Bluetooth Printer' },
  networkPrinter: { tr: 'Ağ Yazıcısı', en: 'Network Printer' },
  selectPrinter: { tr: 'Yazıcı Seçiniz', en: 'Select a Printer' },
  noTemplate: {
    tr: 'Şablon bulunamadı. Lütfen önce şablon hazırlayınız',
    en: 'Template not found. Please prepare a template first.',
  },
  pageEnd: { tr: 'Sayfa Sonu', en: 'End of Page' },
  nextPage: { tr: 'Yeni Sayfaya Geç', en: 'Next Page' },
  cut: { tr: 'Kağıdı Kes', en: 'Cut the Paper' },
  citizenPageEnd: { tr: 'CITIZEN iDP-3540 Sayfasonu', en: 'CITIZEN iDP-3540 End of page' },
  noPageEnd: { tr: 'İşlem Yapma', en: 'Making Transactions' },
  head: { tr: 'Yazıcı Kafası', en: 'Print Head' },
  standardHead: { tr: 'Standart Yazıcı', en: 'Standard Printer' },
  thermalHead: { tr: 'IBM 4610 - TG3 - Termal Kafa', en: 'IBM 4610 - TG3 - Thermal Head' },
  dotMatrixHead: {
    tr: 'IBM 4610 - TG3 - Noktavuruşlu Kafa',
    en: 'IBM 4610 - TG3 - Dot Matrix Head',
  },
  invoicePage: { tr: 'Fatura Yazıcısı Ayarları', en: 'Invoice Printer Settings' },
  returnInvoicePage: { tr: 'İade Fatura Yazıcısı Ayarları', en: 'Return Invoice Printer Settings' },
  dispatchPage: { tr: 'İrsaliye Yazıcısı Ayarları', en: 'Dispatch Printer Settings' },
  returnDispatchPage: {
    tr: 'İade İrsaliye Yazıcısı Ayarları',
    en: 'Return Dispatch Printer Settings',
  },
  goodsReceiptPage: { tr: 'Malkabul Yazıcısı Ayarları', en: 'Good Acceptance Printer Settings' },
  orderPage: { tr: 'Sipariş Yazıcısı Ayarları', en: 'Order Printer Settings' },
  receiptPage: { tr: 'Makbuz Yazıcısı Ayarları', en: 'Receipt Printer Settings' },
  documentLabelPage: {
    tr: 'Evrak Etiketi Yazıcısı Ayarları',
    en: 'Document Label Printer Settings',
  },
  statementPage: { tr: 'Hesap Ekstre Yazıcısı Ayarları', en: 'Account Statement Printer Settings' },
  dailySummaryPage: { tr: 'Günlük Özet Yazıcısı Ayarları', en: 'Daily Summary Printer Settings' },
} satisfies Texts;
