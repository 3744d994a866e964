/*
 * Holds the Turkish and English wording of messages and labels for entry lines, as pairs that
 * callers pass to ceviriGetir, as the line popup does with noBarcode and the price analysis with
 * noConnection.
 */
import type { Texts } from '../../languages';

/**
 * satisfies checks the entries against Texts but keeps the exact keys, so a misspelt name such as
 * texts.noBarcod fails to compile. The texts have no gaps to fill in, so a value written into one,
 * such as the 100 in discountAbove100, has to be changed by hand in both languages if the rule
 * behind it changes.
 */
export const texts = {
  nothingToUnload: {
    tr: 'Araçta bu stoktan kalmamış!',
    en: 'None of this item is left in the vehicle!',
  },
  addStock: { tr: 'Stok Ekle', en: 'Add Product or Service' },
  noConnection: {
    tr: 'Sunucuyla bağlantı kurulamıyor!',
    en: 'Cannot connect to the server!',
  },
  noBarcode: { tr: 'BARKOD TANIMSIZ', en: 'Invalid Barcode' },
  notMoreThanPicked: {
    tr: 'Toplanandan fazlası geri alınamaz. Miktar 0 oldu.',
    en: 'No more than was picked can be taken back. The quantity is now 0.',
  },
  scanRefused: {
    tr: 'Okutulan barkod alınmadı. Önce açık olan satırı ekleyiniz veya vazgeçiniz.',
    en: 'The scanned barcode was not taken. Add or leave the open line first.',
  },
  unitUnknown: {
    tr: 'Barkodun birimi stok kartında yok. Lütfen birimi ve fiyatı kontrol ediniz.',
    en: "The barcode's unit is not on the card. Please check unit and price.",
  },
  orderedInOtherUnit: {
    tr: 'Siparişte bu stok başka birimde bekleniyor',
    en: 'The order still wants this item in another unit',
  },
  orderedInOtherVariant: {
    tr: 'Siparişte bu stok başka renk veya bedende bekleniyor',
    en: 'The order still wants this item in another colour or size',
  },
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
  discountAbove100: {
    tr: 'İskonto %100’den fazla olamaz!',
    en: 'A discount can’t be more than 100 %!',
  },
  subtotalDiscount: { tr: 'Ara Toplam İskontosu', en: 'Subtotal Discount' },
  enterNote: { tr: 'Açıklama Giriniz', en: 'Enter Explanation' },
  newNote: { tr: 'Yeni Açıklama', en: 'New Explanation' },
} satisfies Texts;
