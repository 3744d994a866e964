import type { Texts } from '../../languages';

export const texts = {
  userNameRequired: { tr: 'Kullanıcı Adı Boş Geçilemez', en: 'User Name Required' },
  passwordRequired: { tr: 'Parola Boş Geçilemez', en: 'Password Required' },
  serverRequired: {
    tr: 'Yerel Sunucu Adı veya IP Adresi Boş Geçilemez',
    en: 'Local Server Name or IP Address Required',
  },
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
