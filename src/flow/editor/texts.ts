/*
 * Holds the Turkish and English wording for the sums, the discount button and the hint shown while
 * there are no lines.
 */
import type { Texts } from '../../languages';

export const texts = {
  subtotal: { tr: 'Ara Toplam', en: 'Subtotal' },
  vat: { tr: 'KDV', en: 'VAT' },
  withheld: { tr: 'Tevkifat', en: 'Withheld VAT' },
  sum: { tr: 'Yekün', en: 'Sum' },
  noLines: {
    tr: 'Başlamak için barkod okutunuz.',
    en: 'Scan a barcode to begin.',
  },
  giveSubtotalDiscount: { tr: 'Ara Toplam Iskonto', en: 'Sub Total Discount' },
} satisfies Texts;
