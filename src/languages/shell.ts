import type { Text } from '.';

/** The frame that every screen stands in: dialogs, calendar, start page, main menu, side panel. */
export const shell = {
  ok: { tr: 'Tamam', en: 'Okay' },
  cancel: { tr: 'Vazgeç', en: 'Back' },
  password: { tr: 'Şifre', en: 'Password' },
  loading: { tr: 'Yükleniyor...', en: 'Loading...' },
  information: { tr: 'Bilgi', en: 'Information' },
  notice: { tr: 'Uyarı!', en: 'Notice!' },
  error: { tr: 'Hata', en: 'Error' },
  select: { tr: 'Seçiniz', en: 'Select' },
  allCustomers: { tr: 'TÜM CARİLER', en: 'ALL CUSTOMERS' },
  tryAgain: { tr: 'Tekrar Dene', en: 'Try again' },
  back: { tr: 'Geri Dön', en: 'Go back' },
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

  welcome: { tr: 'Hoşgeldiniz;', en: 'Welcome;' },
  preparing: {
    tr: 'Korvend kullanıma hazırlanıyor. Lütfen bekleyiniz...',
    en: 'Korvend is getting ready for use. Please wait...',
  },
  alreadyOpen: {
    tr: 'Korvend bu cihazda zaten açık. Lütfen açık olan sekmeyi kullanınız.',
    en: 'Korvend is already open on this device. Please use the tab that is open.',
  },
  startFailed: {
    tr: 'Cihazdaki veritabanı açılamadı.',
    en: 'The database on this device could not be opened.',
  },
  noPrivateStorage: {
    tr: 'Bu tarayıcı verileri cihazda saklayamıyor. Güncel bir tarayıcı ve güvenli bir adres (https veya localhost) gereklidir.',
    en: 'This browser cannot keep data on the device. It takes a current browser and a secure address (https or localhost).',
  },
  screenMissing: {
    tr: 'Bu ekran bu sürümde bulunmuyor.',
    en: 'This screen is not part of this version.',
  },
  screenFailed: {
    tr: 'Ekran açılamadı. Bağlantınızı kontrol edip tekrar deneyiniz.',
    en: 'The screen could not be opened. Check your connection and try again.',
  },
  closeTab: {
    tr: 'Uygulamayı kapatmak için bu sekmeyi kapatabilirsiniz.',
    en: 'To close the app, close this tab.',
  },

  leaveApp: {
    tr: 'Uygulamayı kapatmak istediğinizden emin misiniz?',
    en: 'Are you sure you want to close the app?',
  },
  turnOff: { tr: 'Kapat', en: 'Turn off' },
  whatToDo: { tr: 'Ne Yapmak İstersiniz?', en: 'What do you want to do?' },
  save: { tr: 'Kaydet', en: 'Save' },
  exit: { tr: 'Çık', en: 'Exit' },
  stay: { tr: 'İptal', en: 'Cancel' },

  settings: { tr: 'Ayarlar', en: 'Settings' },
  parametricSettings: { tr: 'Parametrik Ayarlar', en: 'Parametric Settings' },
  developerSettings: { tr: 'Geliştirici Ayarları', en: 'Developer Settings' },
  userInformation: { tr: 'Kullanıcı Bilgileri', en: 'User information' },
  signOut: { tr: 'Oturum Kapat', en: 'Log out' },
  currencyRates: { tr: 'Döviz Pariteleri', en: 'Currency Rates' },
  refreshRates: { tr: 'Pariteleri Yenile', en: 'Refresh Rates' },
  noCurrencies: { tr: 'Döviz Bilgileri Alınamadı', en: 'Currency Information Not Available' },
  settingsPassword: { tr: 'Lütfen şifre giriniz', en: 'Please enter the password' },
  demoPassword: { tr: 'Demo hesabının şifresi:', en: 'Password of the demo account:' },
  wrongPassword: { tr: 'Şifre Hatalı!', en: 'Wrong Password!' },

  sale: { tr: 'Satış', en: 'Sale' },
  warehouse: { tr: 'Depo', en: 'Warehouse' },
  sendReceive: { tr: 'Gönder / Al', en: 'Send / Receive' },
  customers: { tr: 'Cariler', en: 'Customers' },
  products: { tr: 'Stoklar', en: 'Products' },
  route: { tr: 'Rota İşlemleri', en: 'Route Operations' },
  showPrice: { tr: 'Fiyat Gör', en: 'Show Price' },
  plannedSales: { tr: 'Planlı Satış', en: 'Planned Sales' },
  order: { tr: 'Sipariş', en: 'Order' },
  receipt: { tr: 'Tahsilat', en: 'Receipt' },
  paying: { tr: 'Tediye', en: 'Paying' },
  dailySummary: { tr: 'Günlük Özet', en: 'Daily Summary' },
  quantityReport: { tr: 'Stok Miktar Raporu', en: 'Product Quantity Report' },
  termReport: { tr: 'Satış Şartları Raporu', en: 'Sales Term Report' },
  endOfDayReport: {
    tr: 'Müşteri Bazlı Gün Sonu Raporu',
    en: 'Customer Based End of Day Report',
  },
  labelPrinting: { tr: 'Etiket Baskı', en: 'Label Printing' },
  warehouseCount: { tr: 'Depo Sayım', en: 'Warehouse Count' },
  unplannedReceipt: { tr: 'Plansız Malkabul', en: 'Unplanned Goods Acceptance' },
  plannedReceipt: { tr: 'Planlı Malkabul', en: 'Planned Goods Acceptance' },
  branchOrder: { tr: 'Şube Sipariş', en: 'Branch Order' },
  purchaseOrders: { tr: 'Satınalma Sipariş İşlemleri', en: 'Purchase Order Operations' },
  plannedTransfer: { tr: 'Planlı Deposevk', en: 'Planned Warehouse shipment' },
  branchDelivery: { tr: 'Şube Sipariş Teslim', en: 'Branch Order Delivery' },
  controlCount: { tr: 'Kontrol Sayım', en: 'Control Count' },
  transfer: { tr: 'Depo Sevk', en: 'Warehouse Shipment' },
  unitBarcode: { tr: 'Birim Barkod Tanıtım', en: 'Unit Barcode Introduce' },

  search: { tr: 'Arama', en: 'Search' },
  noResult: { tr: 'Sonuç Bulunamadı!', en: 'No Result Found!' },
  language: { tr: 'Dil', en: '' },
  changeLanguage: { tr: 'Dil değiştirilsin mi?', en: '' },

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
} as const satisfies Record<string, Text>;
