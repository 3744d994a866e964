/*
 * Turkish and English wording of the label printer settings page. The `sablon` keys are looked up
 * by field name as well: the page reads `texts[field]` for each entry of `LABEL_DESIGNS`, so a
 * design field added there needs an entry of the same name here.
 */
import type { Texts } from '../../languages';

export const texts = {
  title: { tr: 'Etiket Yazıcısı Ayarları', en: 'Label Printer Settings' },
  group: { tr: 'Etiket Grubu', en: 'Label Group' },
  add: { tr: 'Yeni Etiket Grubu Ekle', en: 'Add New Label Group' },
  name: { tr: 'Etiket Grup Adı', en: 'Label Group Name' },
  setUp: { tr: 'Etiket Ayarla', en: 'Set Up Label' },
  plainTemplate: { tr: 'ASCII Şablon', en: 'ASCII Template' },
  ean8Template: { tr: 'EAN8 Şablon', en: 'EAN8 Template' },
  ean13Template: { tr: 'EAN13 Şablon', en: 'EAN13 Template' },
  sablon: { tr: 'ASCII Tasarım', en: 'ASCII Design' },
  sablon_yerli: { tr: 'Yerli ASCII Tasarım', en: 'Domestic ASCII Design' },
  sablon_ean13: { tr: 'Ean-13 Tasarım', en: 'Ean-13 Design' },
  sablon_ean13_yerli: { tr: 'Yerli Ean-13 Tasarım', en: 'Domestic Ean-13 Design' },
  sablon_ean8: { tr: 'Ean-8 Tasarım', en: 'Ean-8 Design' },
  sablon_ean8_yerli: { tr: 'Yerli Ean-8 Tasarım', en: 'Domestic Ean-8 Design' },
} satisfies Texts;
