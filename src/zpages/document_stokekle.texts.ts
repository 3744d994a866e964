import type { Texts } from '../languages';

export const texts = {
  useBarcode: { tr: 'Barkod Kullan', en: 'Barcode' },
  searchByGroup: { tr: 'Gruba Göre Ara', en: 'Search by Group' },
  searchOptions: { tr: 'Arama Seçenekleri', en: 'Search options' },
} satisfies Texts;
