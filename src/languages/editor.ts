import type { Text } from '.';

/** The lines of a document, their dialogs and its totals. */
export const editor = {
  subtotal: { tr: 'Ara Toplam', en: 'Subtotal' },
  discount: { tr: 'İskonto', en: 'Discount' },
  vat: { tr: 'KDV', en: 'VAT' },
  sum: { tr: 'Yekün', en: 'Sum' },
  noLines: {
    tr: 'Başlamak için barkod okutunuz.',
    en: 'Scan a barcode to begin.',
  },
  giveSubtotalDiscount: { tr: 'Ara Toplam Iskonto', en: 'Sub Total Discount' },

  enterQuantity: { tr: 'Miktar Giriniz', en: 'Enter Quantity' },
  newQuantity: { tr: 'Yeni Miktar', en: 'New Quantity' },
  quantityNotNumeric: {
    tr: 'Miktar numerik bir değer olmalı',
    en: 'Quantity must be a numerical value',
  },
  aboveZero: {
    tr: 'Lütfen sıfırdan büyük bir değer giriniz.',
    en: 'Please enter a value greater than zero.',
  },
  enterPrice: { tr: 'Fiyat Giriniz', en: 'Enter Price' },
  newPrice: { tr: 'Yeni Fiyat', en: 'New Price' },
  priceNotNumeric: {
    tr: 'Fiyat numerik bir değer olmalı',
    en: 'Price must be a numerical value',
  },
  enterDiscount: { tr: 'İskonto Giriniz', en: 'Enter Discount' },
  lineDiscount: { tr: 'Satır İskontosu', en: 'Line Discount' },
  subtotalDiscount: { tr: 'Ara Toplam İskontosu', en: 'Subtotal Discount' },
  enterNote: { tr: 'Açıklama Giriniz', en: 'Enter Explanation' },
  newNote: { tr: 'Yeni Açıklama', en: 'New Explanation' },
  deleteLine: {
    tr: 'Silmek istediğinize emin misiniz?',
    en: 'Are you sure you want to delete?',
  },

  documentIsClosed: {
    tr: 'Okutulan barkod alınmadı. Evrak kaydediliyor.',
    en: 'The scanned barcode was not taken. The document is being saved.',
  },
  stockNotFound: { tr: 'Stok Bulunamadı', en: 'Product or Service not Found' },
  matchBarcode: {
    tr: 'Stok Bulunamadı. Barkodu Stoka Eşleştirmek İster misiniz?',
    en: 'No Product or Service Found. Would You Like To Match The Barcode To Product or Service?',
  },
} as const satisfies Record<string, Text>;
