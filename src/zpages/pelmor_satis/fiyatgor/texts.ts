/*
 * Holds the price checker's own texts in Turkish and English, drawn through ceviriGetir. The page
 * uses noWarehouse when the list of warehouses is empty and warehousesUnread when it couldn't be
 * read.
 */
import type { Texts } from '../../../languages';

/**
 * Checked with satisfies and not annotated, so the exact keys stay known and a misspelt one fails
 * to compile.
 */
export const texts = {
  title: { tr: 'Fiyat Gör', en: 'Show Price' },
  useCode: { tr: 'Stok Kodu Kullan', en: 'Product Number' },
  pickWarehouse: { tr: 'Depo Seçiniz', en: 'Select Warehouse' },
  enterBarcode: { tr: 'Barkod Giriniz', en: 'Enter a Barcode' },
  enterCode: { tr: 'Stok Kodu Giriniz', en: 'Enter a Product Number' },
  noPrice: { tr: 'Tanımlı Fiyat Bulunamadı', en: 'No Price Defined' },
  inWarehouse: { tr: 'Depodaki Miktar', en: 'Quantity in Warehouse' },
  noWarehouse: {
    tr: 'Depo Tanımı Bulunamadı. Fiyatgör İşlemleri İçin Lütfen Önce Depo Tanımlayınız.',
    en: 'No Warehouse Found. Please Define a Warehouse Before Checking Prices.',
  },
  warehousesUnread: {
    tr: 'Depo Tanımı Bulunamadı. Depo İşlemleri İçin Lütfen Önce Depo Tanımlayınız.',
    en: 'No Warehouse Found. Please Define a Warehouse First.',
  },
} satisfies Texts;
