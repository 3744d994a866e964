/*
 * Holds the Turkish and English wording for the account pages and for signing in and out. The code
 * that shows a text passes its entry to `ceviriGetir`, which returns the text to display. Some
 * entries are not whole sentences: `staysUnsent` follows a count and `perhapsClosed` follows a
 * list of order numbers, as in "3 documents or changes have not been sent". Their translations
 * must keep making sense after what is put in front, and `foundUnsent` ends in a colon because
 * something is to come after it.
 */
import type { Texts } from '../../languages';

/**
 * `satisfies` checks the entries against `Texts` and still leaves the object its own keys as its
 * type. A misspelt name such as `texts.signdIn` is therefore a compile error where it is used.
 */
export const texts = {
  aboutYou: { tr: 'Bilgilerim', en: 'About you' },
  accountUser: { tr: 'Kullanıcı Adı', en: 'User Name' },
  accountNumber: { tr: 'Müşteri No', en: 'Customer Number' },
  appVersion: { tr: 'App Version', en: 'App Verison' },
  deviceModel: { tr: 'Model', en: 'Model' },
  systemVersion: { tr: 'Version', en: 'Version' },
  platform: { tr: 'Platform', en: 'Platform' },
  serialNumber: { tr: 'Seri No', en: 'Serial number' },
  wrongCredentials: {
    tr: 'Hatalı Kullanıcı Adı veya Parola. Tekrar Deneyiniz.',
    en: 'Incorrect Username or Password. Try again.',
  },
  connectionError: {
    tr: 'Bağlantı Hatası. Tekrar Deneyiniz.',
    en: 'Connection error. Try again.',
  },
  signedIn: { tr: 'Giriş Başarılı. Teşekkür Ederiz.', en: 'Login successful. Thank you.' },
  confirmSignOut: {
    tr: 'Oturum Kapatmak İstediğinize Emin misiniz?',
    en: 'Are you sure you want to log out?',
  },
  staysUnsent: {
    tr: 'evrak veya değişiklik henüz sunucuya gönderilmedi. Bu cihazda kalır ve aynı firma ile yeniden oturum açıldığında gönderilebilir.',
    en: 'documents or changes have not been sent to the server yet. They stay on this device and can be sent once the same company signs in again.',
  },
  perhapsClosed: {
    tr: 'numaralı sipariş kapanmış olabilir, ancak evrakı henüz kaydedilmedi. Bunu yalnız siz, bu cihazda yeniden oturum açarak tamamlayabilirsiniz.',
    en: 'is an order that may be closed already, but its document is not saved yet. Only you can finish it, by signing in on this device again.',
  },
  foundUnsent: {
    tr: 'Bu cihazda, başka bir sunucu adresiyle oturum açılmışken yapılmış ve gönderilmemiş evrak veya değişiklikler var:',
    en: 'There are unsent documents or changes on this device that were made under another server address:',
  },
  askSameCompany: {
    tr: 'Bunlar şimdi oturum açtığınız firmaya mı ait?',
    en: 'Do they belong to the company that you have signed in to now?',
  },
  takenOver: {
    tr: 'Hepsi bu oturuma alındı. Veri Gönder ile gönderebilirsiniz.',
    en: 'They have been taken over. Send them with Send Data.',
  },
  otherCompany: {
    tr: 'Başka bir firmaya aitler. Göndermek için o adresle oturum açınız.',
    en: 'They belong to another company. Sign in with that address to send them.',
  },
  userDisabled: {
    tr: 'Kullanıcı bilgileriniz pasife alındı. Lütfen sistem yöneticisi ile iletişime geçiniz.',
    en: 'Your user information has been passive. Please contact the system administrator.',
  },
} satisfies Texts;
