/*
 * Words the branch shipment pages in Turkish and English. `acceptance` and `delivery` serve both
 * as button labels on the start page and as titles later on, where the stock list puts `new` in
 * front. `nothingWaits` is used for an empty list and for a confirmation that found no record.
 */
import type { Texts } from '../../../languages';

export const texts = {
  title: { tr: 'Şube Sipariş Teslim', en: 'Branch Order Delivery' },
  acceptance: { tr: 'Şube Sevk Kabul', en: 'Branch Shipment Accepted' },
  delivery: { tr: 'Şube Sevk Teslim', en: 'Branch Shipment Delivery' },
  new: { tr: 'Yeni', en: 'New' },
  branch: { tr: 'Şube Depo', en: 'Branch Warehouse' },
  chooseBranch: { tr: 'Lütfen Şube Depo Seçiniz', en: 'Please Select the Branch Warehouse' },
  chooseTransit: { tr: 'Lütfen Nakliye Depo Seçiniz', en: 'Please Select the Shipping Warehouse' },
  nothingWaits: {
    tr: 'Teslim bekleyen kayıt bulunamadı',
    en: 'No records are waiting for delivery',
  },
  confirm: { tr: 'Teslim Onayla', en: 'Confirm Delivery' },
  confirmed: {
    tr: 'Kayıt teslim alındı olarak değiştirildi.',
    en: 'The record is now marked as received.',
  },
} satisfies Texts;
