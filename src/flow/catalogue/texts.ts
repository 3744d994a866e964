/*
 * Holds two captions in Turkish and English, checked against `Texts`.
 */
import type { Texts } from '../../languages';

export const texts = {
  toTop: { tr: 'Başa Dön', en: 'Back to top' },
  actions: { tr: 'İşlemler', en: 'Actions' },
} satisfies Texts;
