/*
 * Holds the sentences shown at the vehicle desk when a step is refused or completed, each in
 * Turkish and in English. The entries are plain data without placeholders, and a caller passes on
 * the whole pair rather than one language. The payment screen shows both ways of use: it gives
 * feeRequired to refuse as it is, and runs paid through ceviriGetir to get the text for an alert.
 * There is no state here and no order of calls, so rewording a sentence changes no logic in this
 * module, whereas renaming a key breaks the code that reads it.
 */
import type { Texts } from '../../languages';

/**
 * satisfies checks the object against Texts and still keeps its own keys in the type, so
 * messages.feeRequired is verified at compile time and a misspelt key does not build. Limits are
 * written into the sentences as fixed words: numberTooLong says 11 characters, so a change of that
 * limit has to be made here in both languages too, while feeTooHigh names no amount. Near
 * neighbours differ in meaning: checkOffline concerns checking vehicle movements, offline concerns
 * going on with an operation, and unreachable concerns a server that gives no connection.
 */
export const texts = {
  unknownVehicle: {
    tr: 'Araç sisteme kayıtlı değil!',
    en: 'The vehicle is not registered in the system!',
  },
  inMaintenance: {
    tr: 'Araç bakımda gözüküyor. Bakımdan gelen araç kayıt menüsünden aracı işleme alabilirsiniz.',
    en: 'The vehicle appears in maintenance. You can process the vehicle from the maintenance vehicle registration menu.',
  },
  checkOffline: {
    tr: 'Internet bağlantınız yok. Bağlantı olmadan araç hareketleri kontrol edilemez.',
    en: 'You have no internet connection. Vehicle movements cannot be controlled without connection.',
  },
  notOut: {
    tr: 'Çıkışı yapılmayan aracın girişi yapılamaz.',
    en: 'The vehicle that is not exited cannot be entered.',
  },
  inUse: {
    tr: 'Araç kullanımda olduğundan işleme devam edilemiyor.',
    en: 'The operation cannot be continued because the vehicle is in use.',
  },
  unidentified: {
    tr: 'Tanımlanamayan bir hata oluştu. Lütfen tekrar deneyiniz.',
    en: 'An unidentified error has occurred. Please try again.',
  },
  unreachable: {
    tr: 'Sunucuya bağlantı kurulamıyor. Lütfen tekrar deneyiniz.',
    en: 'Unable to connect to the server. Please try again.',
  },
  unknownStaff: { tr: 'Böyle bir personel mevcut değil', en: 'This staff is not available' },
  otherStaff: {
    tr: 'Girişi yapılacak araçla eşleştirilmiş personel bu değil. İşlem sağlanmamıştır.',
    en: 'This is not the staff paired with the vehicle to be logged in. The transaction was not provided.',
  },
  staffIsOut: {
    tr: 'Bu personel başka bir araçla eşleştirilmiş. İşleminize devam edilemiyor.',
    en: 'These personnel are paired with another vehicle. Your transaction cannot be continued.',
  },
  offline: {
    tr: 'Internet bağlantınız yok. İşleme devam edebilmek için lütfen ağa bağlanın.',
    en: 'You have no internet connection. Please connect to the network to continue processing.',
  },
  vehicleRequired: { tr: 'Araç Barkodu Boş Geçilemez', en: 'Vehicle Barcode Required' },
  badgeRequired: { tr: 'Personel Barkodu Boş Geçilemez', en: 'Staff Barcode Required' },
  nameRequired: { tr: 'Cari Ünvanı Boş Geçilemez.', en: 'Customer Name Required' },
  addressRequired: { tr: 'Cari Adresi Boş Geçilemez.', en: 'Customer Address Required' },
  numberTooShort: {
    tr: 'Vergi numarasını eksik veya hatalı girdiniz.',
    en: 'You entered the tax number incomplete or incorrect.',
  },
  taxOfficeRequired: {
    tr: 'Vergi numarası girilen carinin vergi dairesi girilmelidir.',
    en: 'The territory of the customer whose tax number is entered must be entered.',
  },
  numberTooLong: {
    tr: 'Vergi Numarası/ TC Kimlik Numarası 11 karakterden uzun olamaz',
    en: 'Tax Number / Identification Number cannot exceed 11 characters',
  },
  surnameRequired: {
    tr: 'Cari adı alanı soyadını da içermelidir.',
    en: 'The customer name field should also contain the surname.',
  },
  feeRequired: { tr: 'Fiyat boş geçilemez!', en: 'Price Required!' },
  feeNotNumeric: { tr: 'Lütfen numerik bir değer giriniz.', en: 'Please enter a numerical value.' },
  feeNegative: { tr: 'Fiyat negatif olamaz.', en: 'The price cannot be negative.' },
  feeTooHigh: {
    tr: 'Belirlenmiş maksimum limiti aştınız.',
    en: 'You have exceeded the specified maximum limit.',
  },
  noRate: { tr: 'Bu dövizin kuru bulunamadı.', en: 'There is no rate for this currency.' },
  paid: { tr: 'Ödeme işlemi tamamlandı.', en: 'Payment is completed.' },
  nothingToTakeBack: {
    tr: 'Teslim alınacak bir kayıt bulunamadı.',
    en: 'No record to be received was found.',
  },
  unsentReturn: {
    tr: 'Sunucuya gönderilmemiş evraklar içerisinde seçtiğiniz aracı ilgilendiren evrak var. Bu evrakı sunucuya göndermelisiniz.',
    en: 'Among the documents that have not been sent to the server, there are documents related the vehicle you have chosen. You must send this document to the server.',
  },
} satisfies Texts;
