/*
 * Holds the Turkish and English wording for the search options.
 */
import type { Texts } from '../languages';

export const texts = {
  searchOptions: { tr: 'Arama Seçenekleri', en: 'Search options' },
} satisfies Texts;
