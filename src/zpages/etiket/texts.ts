/*
 * Turkish and English wording of the label printing screen: its title, field labels, buttons and
 * the message for a user without warehouses. `satisfies Texts` checks the entries and keeps their
 * exact keys for the places that use them.
 */
import type { Texts } from '../../languages';

export const texts = {
  title: { tr: 'Etiket Baskı', en: 'Label Printing' },
  scan: { tr: 'Etiket basmak için barkod okutunuz', en: 'Scan a barcode to print its label' },
  group: { tr: 'Baskı Etiket Grubu Seçiniz', en: 'Select Label Group' },
  warehouse: { tr: 'Fiyat Depo Seçiniz', en: 'Price Warehouse' },
  oldWarehouse: { tr: 'Eski Fiyat Depo Seçiniz', en: 'Old Price Warehouse' },
  none: { tr: 'Yok', en: 'None' },
  pickStock: { tr: 'Stok Seç', en: 'Select Product' },
  useCamera: { tr: 'Kamera Kullan', en: 'Use Camera' },
  noWarehouse: {
    tr: 'Depo Tanımı Bulunamadı. Etiket Baskı İşlemleri İçin Lütfen Önce Depo Tanımlayınız.',
    en: 'No warehouse found. Please define a warehouse before printing labels.',
  },
} satisfies Texts;
