/*
 * Holds wordings of the application's frame in Turkish and English: calendar names, start and
 * storage failures, questions before leaving or refreshing, and messages about restored backups.
 * Each entry is a pair under tr and en, so a text is picked first by its key and then by its
 * language. Nothing is computed here, and the entries hold no placeholders. Where a text ends in a
 * colon, as demoPassword and renumbered do, it introduces something that has to be shown after it.
 * The Texts import is for type checking alone and leaves nothing behind at run time.
 */
import type { Texts } from '../languages';

/**
 * Checked with satisfies rather than annotated, so the object keeps its exact keys: a misspelt key
 * is a type error where it is used, while each entry must still fit Texts. In the calendar lists
 * the position carries the meaning, and both languages must keep the same order. They run as Date
 * counts: getMonth() 2 is the third name, Mart or March, and getDay() 0 is Pazar or Sunday, not
 * Monday. The commas are the only separators, so a blank after one would become part of a name
 * when the list is split there.
 */
export const texts = {
  readAs: { tr: 'Okunacak değer:', en: 'Will be read as:' },
  loading: { tr: 'Yükleniyor...', en: 'Loading...' },
  tryAgain: { tr: 'Tekrar Dene', en: 'Try again' },
  months: {
    tr: 'Ocak,Şubat,Mart,Nisan,Mayıs,Haziran,Temmuz,Ağustos,Eylül,Ekim,Kasım,Aralık',
    en: 'January,February,March,April,May,June,July,August,September,October,November,December',
  },
  shortMonths: {
    tr: 'Oca,Şub,Mar,Nis,May,Haz,Tem,Ağu,Eyl,Eki,Kas,Ara',
    en: 'Jan,Feb,Mar,Apr,May,Jun,Jul,Aug,Sep,Oct,Nov,Dec',
  },
  days: {
    tr: 'Pazar,Pazartesi,Salı,Çarşamba,Perşembe,Cuma,Cumartesi',
    en: 'Sunday,Monday,Tuesday,Wednesday,Thursday,Friday,Saturday',
  },
  shortDays: { tr: 'Paz,Pzt,Sal,Çar,Per,Cum,Cmt', en: 'Sun,Mon,Tue,Wed,Thu,Fri,Sat' },
  alreadyOpen: {
    tr: 'Korvend bu cihazda zaten açık. Lütfen açık olan sekmeyi kullanınız.',
    en: 'Korvend is already open on this device. Please use the tab that is open.',
  },
  startFailed: {
    tr: 'Cihazdaki veritabanı açılamadı.',
    en: 'The database on this device could not be opened.',
  },
  deviceUnknown: {
    tr: 'Uygulama cihaz bilgilerini alamadı.',
    en: 'The application got no information about this device.',
  },
  noPrivateStorage: {
    tr: 'Bu tarayıcı verileri cihazda saklayamıyor. Güncel bir tarayıcı ve güvenli bir adres (https veya localhost) gereklidir.',
    en: 'This browser cannot keep data on the device. It takes a current browser and a secure address (https or localhost).',
  },
  screenFailed: {
    tr: 'Ekran açılamadı. Bağlantınızı kontrol edip tekrar deneyiniz.',
    en: 'The screen could not be opened. Check your connection and try again.',
  },
  leaveApp: {
    tr: 'Uygulamayı kapatmak istediğinizden emin misiniz?',
    en: 'Are you sure you want to close the app?',
  },
  userInformation: { tr: 'Kullanıcı Bilgileri', en: 'User information' },
  signOut: { tr: 'Oturum Kapat', en: 'Log out' },
  currencyRates: { tr: 'Döviz Pariteleri', en: 'Currency Rates' },
  refreshRates: { tr: 'Pariteleri Yenile', en: 'Refresh Rates' },
  noCurrencies: { tr: 'Döviz Bilgileri Alınamadı', en: 'Currency Information Not Available' },
  settingsPassword: { tr: 'Lütfen şifre giriniz', en: 'Please enter the password' },
  demoPassword: { tr: 'Demo hesabının şifresi:', en: 'Password of the demo account:' },
  refreshCustomers: {
    tr: 'Cari Kayıtları Sunucudan Güncellensin mi ?',
    en: 'Update Customer Records From Server?',
  },
  refreshProducts: {
    tr: 'Stok Kayıtları Sunucudan Güncellensin mi ?',
    en: 'Update Product Records From Server?',
  },
  refreshRoute: {
    tr: 'Rota Kayıtları Sunucudan Güncellensin mi ?',
    en: 'Update Route From Server?',
  },
  noSuchScreen: {
    tr: 'Bu adreste bir ekran bulunmuyor.',
    en: 'There is no screen at this address.',
  },
  noRightToScreen: {
    tr: 'Bu ekran için yetkiniz bulunmuyor.',
    en: 'You have no right to this screen.',
  },
  renumbered: {
    tr: 'Yedekten dönen bazı evrakların numarası bu arada başka evraklara verilmişti. Yeni numaraları:',
    en: 'The numbers of some restored documents had been given to others meanwhile. Their new ones:',
  },
  restoreInterrupted: {
    tr: 'Yedeğin geri yüklenmesi yarıda kaldı. Mevcut verileriniz değişmedi.',
    en: 'Restoring the backup was interrupted. Your data has not changed.',
  },
  notKeptOffline: {
    tr: 'Cihazda boş yer kalmadığı için uygulama çevrimdışı kullanıma hazırlanamadı: bağlantı yokken açılmayabilir. Lütfen yer açınız.',
    en: 'There is no space left on this device to prepare the application for offline use: it may not open without a connection. Please free some.',
  },
  mayBeCleared: {
    tr: 'Tarayıcı, gönderilmemiş evraklarınızı da silebilir: gizli pencerede pencere kapanınca, yoksa cihazda yer azalınca. Bunu önlemek için uygulamayı normal bir pencereden yükleyiniz: tarayıcının menüsünde "Uygulamayı yükle" veya "Ana ekrana ekle".',
    en: 'The browser may clear your data, unsent documents included: in a private window when it closes, else when the device runs short of space. To prevent that, install the application from a normal window: "Install app" or "Add to home screen" in the browser’s menu.',
  },
} satisfies Texts;
