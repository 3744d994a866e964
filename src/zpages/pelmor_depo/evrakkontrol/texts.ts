/*
 * Words the pages of the control count in Turkish and English. Series and number have two entries
 * each, one for the input fields and one for the facts above the lines. `unitUnknown` also tells
 * the user what to do next, because such a barcode leaves the count unchanged.
 */
import type { Texts } from '../../../languages';

export const texts = {
  title: { tr: 'Kontrol Sayım', en: 'Control Count' },
  series: { tr: 'Evrak Seri', en: 'Document Series' },
  number: { tr: 'Evrak Sıra', en: 'Document Number' },
  seriesField: { tr: 'Evrak Seri No', en: 'Document Series' },
  numberField: { tr: 'Evrak Sıra No', en: 'Document Number' },
  counted: { tr: 'Sayılan', en: 'Counted' },
  unitUnknown: {
    tr: 'Barkodun birimi stok kartında yok, sayılmadı. Stokun başka bir barkodunu okutunuz.',
    en: "The barcode's unit is not on the card, so it was not counted. Scan another barcode of the item.",
  },
  check: { tr: 'Kontrol Et', en: 'Check' },
  wrong: {
    tr: 'Sayım sonucu evrakla uymuyor. Kontrol ediniz.',
    en: 'The count does not match the document. Please check it.',
  },
  right: { tr: 'Sayım sonucu doğru.', en: 'The count is correct.' },
} satisfies Texts;
