/*
 * Holds what the user reads on closing the app or leaving entries that are not saved, in Turkish
 * and English; `satisfies` checks the shape and keeps the exact keys for callers.
 */
import type { Texts } from '../languages';

export const texts = {
  closeTab: {
    tr: 'Uygulamayı kapatmak için bu sekmeyi kapatabilirsiniz.',
    en: 'To close the app, close this tab.',
  },
  whatToDo: { tr: 'Ne Yapmak İstersiniz?', en: 'What do you want to do?' },
  notSaved: {
    tr: 'Girdikleriniz kaydedilmedi ve silinecek. Yine de çıkmak istiyor musunuz?',
    en: 'What you have entered is not saved and will be lost. Leave all the same?',
  },
  save: { tr: 'Kaydet', en: 'Save' },
  exit: { tr: 'Çık', en: 'Exit' },
  stay: { tr: 'İptal', en: 'Cancel' },
  clear: { tr: 'Temizle', en: 'Clear' },
} satisfies Texts;
