/*
 * Holds the message for a device that cannot install update packages, in both languages.
 */
import type { Texts } from '../languages';

export const texts = {
  noPackages: {
    tr: 'Bu cihazda güncelleme paketi kurulamıyor. Yeni sürüm, uygulama yeniden açıldığında kullanılır.',
    en: 'This device cannot install update packages. A new version is used when the app is opened again.',
  },
} satisfies Texts;
