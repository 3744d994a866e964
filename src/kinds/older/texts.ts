/*
 * Holds wording of the older screens in Turkish and English, to be resolved by `ceviriGetir` when
 * it is drawn.
 */
import type { Texts } from '../../languages';

/**
 * `satisfies` checks the shape and still keeps the exact keys, so a misspelt `texts.x` fails to
 * compile.
 */
export const texts = {
  barcode: { tr: 'BARKOD NO', en: 'Barcode Number' },
  scanFailed: {
    tr: 'Barkod taraması yapılamadı. Lütfen tekrar deneyiniz.',
    en: 'Barcode scanning failed. Please try again.',
  },
  new: { tr: 'Yeni', en: 'New' },
  addStock: { tr: 'Stok Ekle', en: 'Add Product or Service' },
  useBarcode: { tr: 'Barkod Kullan', en: 'Barcode' },
  complete: { tr: 'Tamamla', en: 'Complete' },
  total: { tr: 'Toplam', en: 'Total' },
  inStock: { tr: 'Depodaki Miktar', en: 'Quantity in Warehouse' },
} satisfies Texts;
