/*
 * Holds the wording of the questions for quantity, price, discount and note in Turkish and
 * English. The quantity dialog passes keys such as enterQuantity as plain strings without
 * importing this object, so a renamed key must be changed there too.
 */
import type { Texts } from '../../languages';

export const texts = {
  enterQuantity: { tr: 'Miktar Giriniz', en: 'Enter Quantity' },
  newQuantity: { tr: 'Yeni Miktar', en: 'New Quantity' },
  aboveZero: {
    tr: 'Lütfen sıfırdan büyük bir değer giriniz.',
    en: 'Please enter a value greater than zero.',
  },
  enterPrice: { tr: 'Fiyat Giriniz', en: 'Enter Price' },
  newPrice: { tr: 'Yeni Fiyat', en: 'New Price' },
  enterDiscount: { tr: 'İskonto Giriniz', en: 'Enter Discount' },
  lineDiscount: { tr: 'Satır İskontosu', en: 'Line Discount' },
  subtotalDiscount: { tr: 'Ara Toplam İskontosu', en: 'Subtotal Discount' },
  enterNote: { tr: 'Açıklama Giriniz', en: 'Enter Explanation' },
  newNote: { tr: 'Yeni Açıklama', en: 'New Explanation' },
} satisfies Texts;
