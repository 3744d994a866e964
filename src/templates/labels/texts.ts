/*
 * Holds the wording of the label screens in Turkish and English, for `ceviriGetir` to pick from;
 * `satisfies` checks the shape but keeps the exact keys, so a misspelt key fails to compile.
 */
import type { Texts } from '../../languages';

export const texts = {
  copies: { tr: 'Baskı Miktarı', en: 'Copies' },
  printLabel: { tr: 'Etiket Yazdır', en: 'Print Label' },
  name: { tr: 'Ürün Adı', en: 'Product Name' },
  price: { tr: 'Ürün Fiyatı', en: 'Product Price' },
  oldPrice: { tr: 'Eski Depo Fiyatı', en: 'Old Warehouse Price' },
  inWarehouse: { tr: 'Depo Miktarı', en: 'Warehouse Quantity' },
  colour: { tr: 'Renk', en: 'Colour' },
  size: { tr: 'Beden', en: 'Size' },
  unit: { tr: 'Birim', en: 'Unit' },
  serverError: {
    tr: 'Tanımlanamayan bir hata oluştu. Lütfen tekrar deneyiniz',
    en: 'An unidentified error has occurred. Please try again',
  },
} satisfies Texts;
