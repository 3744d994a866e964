import type { Texts } from '../../languages';

export const texts = {
  searchIn: { tr: 'Arama Kriteri', en: 'Search in' },
  stockName: { tr: 'Stok Adı', en: 'Product or Service Name' },
  stockBarcode: { tr: 'Stok Barkodu', en: 'Product or Service Barcode' },
  stockCode: { tr: 'Stok Kodu', en: 'Product Number' },
} satisfies Texts;
