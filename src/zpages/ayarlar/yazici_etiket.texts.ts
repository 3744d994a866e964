import type { Texts } from '../../languages';

export const texts = {
  title: { tr: 'Etiket Yazıcısı Ayarları', en: 'Label Printer Settings' },
  group: { tr: 'Etiket Grubu', en: 'Label Group' },
  addGroup: { tr: 'Yeni Etiket Grubu Ekle', en: 'Add New Label Group' },
  groupName: { tr: 'Etiket Grup Adı', en: 'Label Group Name' },
  design: { tr: 'Şablon', en: 'Template' },
  setUp: { tr: 'Etiket Ayarla', en: 'Set Up Label' },
  save: { tr: 'Kaydet', en: 'Save' },
} satisfies Texts;
