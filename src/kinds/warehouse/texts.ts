import type { Texts } from '../../languages';

export const texts = {
  saveNotOrdered: {
    tr: 'Siparişten farklı veya fazla stok eklediniz.  Kaydetmek İstediğinize Emin misiniz?',
    en: 'You added different or excess product or service from the order. Are You Sure You Want To Save?',
  },
  notOrderedForbidden: {
    tr: 'Siparişten farklı veya fazla stok eklemeniz yasaklanmıştır. Lütfen bu stokları silerek işlem yapınız.',
    en: 'It is forbidden to add different or excess product or service from the order. Please delete these product or service and continue.',
  },
} satisfies Texts;
