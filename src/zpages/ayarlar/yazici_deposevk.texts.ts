/*
 * Turkish and English wording for the settings page of the warehouse shipment printer. `satisfies
 * Texts` checks the shape of the entries and still keeps their exact keys, so a mistyped key fails
 * at compile time.
 */
import type { Texts } from '../../languages';

export const texts = {
  title: { tr: 'Deposevk Yazıcısı Ayarları', en: 'Warehouse Shipment Printer Settings' },
  group: { tr: 'Tasarım Adı', en: 'Design Name' },
  add: { tr: 'Yeni Tasarım Ekle', en: 'Add New Design' },
  setUp: { tr: 'Depo Sevk Tasarım Ayarla', en: 'Set Warehouse Dispatch Design' },
  name: { tr: 'Deposevk Adı', en: 'Warehouse Shipment Name' },
  nameHint: { tr: 'Deposevk Tasarım Adı', en: 'Warehouse Shipment Design Name' },
  nameMissing: { tr: 'Deposevk adı girmelisiniz!', en: 'Warehouse Shipment Name Required!' },
  design: { tr: 'Tasarım', en: 'Design' },
} satisfies Texts;
