import type { Texts } from '../../languages';

export const texts = {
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
} satisfies Texts;
