/*
 * Turkish and English wording for the search controls and options.
 */
import type { Texts } from '../../languages';

export const texts = {
  searchIn: { tr: 'Arama Kriteri', en: 'Search in' },
  stockBarcode: { tr: 'Stok Barkodu', en: 'Product or Service Barcode' },
} satisfies Texts;
