import type { Texts } from '../../languages';

export const texts = {
  pickGroup: {
    tr: 'Stok Grubu Seçiniz',
    en: 'Please Choose a Product or Service Group',
  },
} satisfies Texts;
