import type { Texts } from '../../languages';

export const texts = {
  barcode: { tr: 'BARKOD NO', en: 'Barcode Number' },
  scanFailed: {
    tr: 'Barkod taraması yapılamadı. Lütfen tekrar deneyiniz.',
    en: 'Barcode scanning failed. Please try again.',
  },
  new: { tr: 'Yeni', en: 'New' },
  warehouse: { tr: 'Depo', en: 'Warehouse' },
  addStock: { tr: 'Stok Ekle', en: 'Add Product or Service' },
  useBarcode: { tr: 'Barkod Kullan', en: 'Barcode' },
  complete: { tr: 'Tamamla', en: 'Complete' },
  total: { tr: 'Toplam', en: 'Total' },
  quantity: { tr: 'Miktar', en: 'Quantity' },
  unit: { tr: 'Birim', en: 'Unit' },
  price: { tr: 'Fiyat', en: 'Price' },
  discount: { tr: 'İskonto', en: 'Discount' },
  note: { tr: 'Açıklama', en: 'Explanation' },
  inStock: { tr: 'Depodaki Miktar', en: 'Quantity in Warehouse' },
} satisfies Texts;
