import type { Text } from '.';

/** Barcodes, and finding a stock. */
export const scan = {
  cantScan: { tr: 'Taranamıyor. Tekrar Deneyiniz.', en: 'Can not scan. Try again.' },
  aimAtBarcode: {
    tr: 'Barkodu çerçevenin içine getiriniz',
    en: 'Bring the barcode into the frame',
  },
  pickStock: { tr: 'Stok Seçiniz', en: 'Select Product or Service' },
  searchStock: { tr: 'Stok Ara', en: 'Search Product or Service' },
  useBarcode: { tr: 'Barkod Kullan', en: 'Barcode' },
  searchByGroup: { tr: 'Gruba Göre Ara', en: 'Search by Group' },
  pickGroup: {
    tr: 'Stok Grubu Seçiniz',
    en: 'Please Choose a Product or Service Group',
  },
  searchOptions: { tr: 'Arama Seçenekleri', en: 'Search options' },
  clear: { tr: 'Temizle', en: 'Clear' },
  stockName: { tr: 'Stok Adı', en: 'Product or Service Name' },
  stockBarcode: { tr: 'Stok Barkodu', en: 'Product or Service Barcode' },
  stockCode: { tr: 'Stok Kodu', en: 'Product Number' },
  containing: { tr: 'İçeren', en: '' },
  beginningWith: { tr: 'İle Başlayan', en: '' },
} as const satisfies Record<string, Text>;
