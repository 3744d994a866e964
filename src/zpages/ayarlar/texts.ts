/*
 * Holds the titles and labels of the settings menu and one hint for the barcode scanner screen, in
 * Turkish and English. Screens pass an entry to `ceviriGetir` while drawing, so these objects stay
 * untranslated. `satisfies` checks each entry against `Texts` but keeps the exact keys, so a
 * misspelt key is a type error where it is used.
 */
import type { Texts } from '../../languages';

export const texts = {
  printerSettings: { tr: 'Yazıcı Ayarları', en: 'Printer Settings' },
  dailySummaryPrinter: {
    tr: 'Günlük Özeti Yazıcısı Ayarları',
    en: 'Daily Summary Printer Settings',
  },
  parametricSettings: { tr: 'Parametrik Ayarlar', en: 'Parametric Settings' },
  developerSettings: { tr: 'Geliştirici Ayarları', en: 'Developer Settings' },
  downloadSelected: { tr: 'Özel Veri İndir', en: 'Download Private Data' },
  downloadDetails: {
    tr: 'Veri indirme Detaylarını Görüntüleme',
    en: 'View Data Download Details',
  },
  deleteAll: { tr: 'Tüm Verileri Sil', en: 'Delete All Data' },
  resetDates: { tr: 'Son Veri Tarihini Sıfırla', en: 'Reset Last Data Date' },
  resetErrors: {
    tr: 'Veri indirme Hata Kayıtlarını Sıfırla',
    en: 'Reset Data Download Error Logs',
  },
  countRows: { tr: 'Veri Sayısı', en: 'Number of Data' },
  backup: { tr: 'Yedek İndir', en: 'Download Backup' },
  scannersInBrowser: {
    tr: 'Dahili okuyucular tarayıcıda tanımlanamaz. Klavye gibi yazan okuyucular tanımlanmadan çalışır.',
    en: 'Built-in scanners cannot be set up in a browser. Scanners that type like a keyboard need no setting up.',
  },
} satisfies Texts;
