import type { Texts } from '../../languages';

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
  userDisabled: {
    tr: 'Kullanıcı bilgileriniz pasife alındı. Lütfen sistem yöneticisi ile iletişime geçiniz.',
    en: 'Your user information has been passive. Please contact the system administrator.',
  },
} satisfies Texts;
