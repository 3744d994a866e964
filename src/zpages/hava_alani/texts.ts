/*
 * Holds the labels, titles and hints of the vehicle desk pages in Turkish and English, as plain
 * data that a page turns into text with ceviriGetir while drawing. The payment page reads it next
 * to the desk messages, which are exported under the same name and therefore imported there as
 * messages.
 */
import type { Texts } from '../../languages';

/**
 * An entry may serve several places: fee is both the label of the amount field and the caption of
 * the lira total on the payment page, so rewording it changes both. satisfies keeps the keys known
 * to the compiler.
 */
export const texts = {
  handOut: { tr: 'Araç Çıkış', en: 'Hand Out' },
  takeBack: { tr: 'Araç Giriş', en: 'Take Back' },
  maintenance: { tr: 'Bakım', en: 'Maintenance' },
  vehicle: { tr: 'Araç Barkodu', en: 'Vehicle Barcode' },
  badge: { tr: 'Personel Barkodu', en: 'Staff Barcode' },
  goOn: { tr: 'Devam Et', en: 'Continue' },
  receive: { tr: 'Teslim Al', en: 'Receive' },
  unsent: {
    tr: 'Sunucuya gönderilemeyen araç kayıtları',
    en: 'Vehicles with records that were not sent',
  },
  sendAgain: { tr: 'Tekrar Gönder', en: 'Send Again' },
  lock: { tr: 'Bakıma Ayır', en: 'Lock' },
  unlock: { tr: 'İşleme Al', en: 'Unlock' },
  maintenanceMenu: {
    tr: 'Bakımdan gelen araç kayıt menüsü',
    en: 'Maintenance vehicle registration menu',
  },
  buyerPage: { tr: 'Musteri Bilgileri', en: 'Customer Information' },
  buyer: { tr: 'Cari Bilgileri', en: 'Customer' },
  anonymous: {
    tr: 'Bilgilerini Vermek İstemiyor',
    en: "Doesn't Want to Share his/her Information",
  },
  anonymousHint: {
    tr: 'Müşteriniz bilgilerini vermek istemezse bu alanı işaretlemelisiniz..',
    en: 'If your customer does not want to share his/her information, you should mark this field.',
  },
  taxNumber: { tr: 'VKN', en: 'EIN' },
  taxNumberHint: { tr: 'VKN/TCKN', en: 'EIN' },
  taxOffice: { tr: 'V.D.', en: 'EIN' },
  taxOfficeHint: { tr: 'Vergi Dairesi', en: 'State' },
  address: { tr: 'Adres', en: 'Address' },
  paymentPage: { tr: 'Ödeme Tamamla', en: 'Make payment' },
  fee: { tr: 'Tutar', en: 'Total' },
  feeHint: { tr: 'Tutar Giriniz...', en: 'Enter the Amount ...' },
  paymentKind: { tr: 'Ödeme Tipi Seçiniz', en: 'Payment Type' },
  cash: { tr: 'Nakit', en: 'Cash' },
  card: { tr: 'Kredi Kartı', en: 'Credit card' },
  currency: { tr: 'Döviz Tipi Seçiniz', en: 'Select Currency Type' },
} satisfies Texts;
