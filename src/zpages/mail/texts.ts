/*
 * Words the mail page's search hint, column titles and messages in Turkish and English; titles
 * without an entry here come from the shared words.
 */
import type { Texts } from '../../languages';

export const texts = {
  searchCustomer: { tr: 'Cari Ara', en: 'Search Customer' },
  noCustomer: { tr: 'Cari Bulunamadı', en: 'Customer not Found' },
  tick: { tr: 'Seç', en: 'Choose' },
  number: { tr: 'Seri-Sira', en: 'Serial-Sequence ' },
  type: { tr: 'Evrak Tipi', en: 'Document Type' },
  noConnection: { tr: 'Sunucuyla bağlantı kurulamıyor! ', en: 'Cannot connect to the server!' },
} satisfies Texts;
