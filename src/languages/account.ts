import type { Text } from '.';

/** Signing in and out, and what the link to the back office has to say. */
export const account = {
  signInHint: {
    tr: "Korvend'yı kullanıma başlamak için oturum açınız.",
    en: 'Sign in to start using Korvend.',
  },
  signInHelp: {
    tr: 'Kullanıcı bilgilerinizi ve sunucu bilgilerini sistem yöneticinizden alabilirsiniz.',
    en: 'You can get your user information and server information from your system administrator.',
  },
  register: { tr: 'Kaydol', en: 'Register' },
  signIn: { tr: 'Oturum Aç', en: 'Sign in' },
  demoUser: { tr: 'Demo Kullanıcı', en: 'Demo User' },
  signInForm: {
    tr: "Korvend'da oturum açmak için lütfen aşağıdaki bilgileri giriniz.",
    en: 'Please enter the information below to login to Korvend.',
  },
  customerNumber: { tr: 'Müşteri Numaranız', en: 'Customer Number' },
  userName: { tr: 'Kullanıcı Adınız', en: 'User Name' },
  yourPassword: { tr: 'Parolanız', en: 'Password' },
  localServer: {
    tr: 'Yerel Sunucu Adı veya IP Adresi',
    en: 'Local Server Name or IP Address',
  },
  remoteServer: {
    tr: 'Uzak Sunucu Adı veya IP Adresi',
    en: 'Remote Server Name or IP Address',
  },
  rememberMe: { tr: 'Beni Hatırla', en: 'Remember me' },
  noInternet: {
    tr: 'Internet bağlantınız yok. Bağlantı olmadan veri indiremezsiniz.',
    en: 'You have no internet connection. You cannot download data without a connection.',
  },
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
} as const satisfies Record<string, Text>;
