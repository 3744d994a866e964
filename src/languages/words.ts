/*
 * Keeps shared texts in Turkish and English, and builds two starred picker captions from them. The
 * table itself does not depend on the language: an entry becomes a string when `ceviriGetir` is
 * called on it, which reads `selected_lang` at that moment. The captions are functions for the
 * same reason. As constants they would be fixed when this module loads, and would stay Turkish if
 * `setLanguage('en')` ran afterwards. `satisfies Texts` checks the shape of each entry but keeps
 * the exact keys, so a misspelt key fails to compile.
 */
import { ceviriGetir, type Texts } from './';

/** Texts that several subjects use. */
export const words = {
  ok: { tr: 'Tamam', en: 'Okay' },
  cancel: { tr: 'Vazgeç', en: 'Back' },
  close: { tr: 'KAPAT', en: 'EXIT' },
  remove: { tr: 'Sil', en: 'Delete' },
  less: { tr: 'Azalt', en: 'Less' },
  more: { tr: 'Artır', en: 'More' },
  searchOptions: { tr: 'Arama Seçenekleri', en: 'Search options' },
  askDelete: { tr: 'Silmek istediğinize emin misiniz?', en: 'Are you sure you want to delete?' },
  password: { tr: 'Şifre', en: 'Password' },
  wrongPassword: { tr: 'Şifre Hatalı!', en: 'Wrong Password!' },
  information: { tr: 'Bilgi', en: 'Information' },
  notice: { tr: 'Uyarı!', en: 'Notice!' },
  error: { tr: 'Hata', en: 'Error' },
  select: { tr: 'Seçiniz', en: 'Select' },
  allCustomers: { tr: 'TÜM CARİLER', en: 'ALL CUSTOMERS' },
  back: { tr: 'Geri Dön', en: 'Go back' },
  welcome: { tr: 'Hoşgeldiniz;', en: 'Welcome;' },
  preparing: {
    tr: 'Korvend kullanıma hazırlanıyor. Lütfen bekleyiniz...',
    en: 'Korvend is getting ready for use. Please wait...',
  },
  turnOff: { tr: 'Kapat', en: 'Turn off' },
  settings: { tr: 'Ayarlar', en: 'Settings' },
  sale: { tr: 'Satış', en: 'Sale' },
  receipt: { tr: 'Tahsilat', en: 'Receipt' },
  vehicleDesk: { tr: 'Araç İşlemleri', en: 'Vehicle Desk' },
  paying: { tr: 'Tediye', en: 'Paying' },
  search: { tr: 'Arama', en: 'Search' },
  noResult: { tr: 'Sonuç Bulunamadı!', en: 'No Result Found!' },
  quantityNotNumeric: {
    tr: 'Miktar numerik bir değer olmalı',
    en: 'Quantity must be a numerical value',
  },
  priceNotNumeric: {
    tr: 'Fiyat numerik bir değer olmalı',
    en: 'Price must be a numerical value',
  },
  stockNotFound: { tr: 'Stok Bulunamadı', en: 'Product or Service not Found' },
  zeroPrice: { tr: 'Sıfır Fiyatlı Giriş Yapılamaz!', en: 'Zero Price Entry is not allowed!' },
  signIn: { tr: 'Oturum Aç', en: 'Sign in' },
  noInternet: {
    tr: 'Internet bağlantınız yok. Bağlantı olmadan veri indiremezsiniz.',
    en: 'You have no internet connection. You cannot download data without a connection.',
  },
  deviceFull: {
    tr: 'Cihazda boş yer kalmadı. Lütfen yer açıp tekrar deneyiniz.',
    en: 'There is no space left on this device. Please free some and try again.',
  },
  transitWarehouse: { tr: 'Nakliye Depo', en: 'Shipping Warehouse' },
  customer: { tr: 'Cari', en: 'Customer' },
  barcode: { tr: 'Barkod', en: 'Barcode' },
  noGroup: { tr: 'Gruba Bağlı Değil', en: 'Not Affiliated to Group' },
  seriesMissing: { tr: 'Seri No Boş Geçilemez', en: 'Serial Number Required' },
  downloadData: { tr: 'Veri İndir', en: 'Download Data' },
  lastDownload: { tr: 'Son Veri Tarihi', en: 'Last Data Date' },
  quantityRequired: { tr: 'Miktar boş geçilemez!', en: 'Quantity Required!' },
  pickStock: { tr: 'Stok Seçiniz', en: 'Select Product or Service' },
  searchStock: { tr: 'Stok Ara', en: 'Search Product or Service' },
} satisfies Texts;

/** What a picker field shows while nothing is chosen. */
export const emptyPicker = (): string => `***${ceviriGetir(words.select)}***`;
/**
 * Gives `***TÜM CARİLER***` in Turkish and `***ALL CUSTOMERS***` in English. The stars belong to
 * the returned string, so it never equals the bare text of `words.allCustomers`. A caption kept
 * from before a change of language no longer matches a new call.
 */
export const allCustomers = (): string => `***${ceviriGetir(words.allCustomers)}***`;
