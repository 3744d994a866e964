import type { Texts } from '../../languages';

export const texts = {
  documentNo: { tr: 'Belge No', en: 'Document no' },
  series: { tr: 'Seri No', en: 'Serial number' },
  number: { tr: 'Sıra No', en: 'Sequence No' },
  barcode: { tr: 'BARKOD NO', en: 'Barcode Number' },
  noBarcode: { tr: 'TANIMLANMAMIŞ', en: 'UNDEFINED' },
  subtotal: { tr: 'Ara Toplam', en: 'Subtotal' },
  vat: { tr: 'KDV', en: 'VAT' },
  sum: { tr: 'Yekün', en: 'Sum' },
} satisfies Texts;
