/*
 * Holds the wording of two forms: a login that asks for customer number, user name, password and
 * servers, and a stepped one that collects company, e-mail, user name and a repeated password.
 * Each key carries a Turkish and an English text, and the last five grade a result from very bad
 * to strong.
 */
import type { Texts } from '../../languages';

/**
 * `satisfies` checks the table against `Texts` but keeps its own narrow type, so a misspelt key
 * fails to compile where it is used.
 */
export const texts = {
  signInForm: {
    tr: "Korvend'de oturum açmak için lütfen aşağıdaki bilgileri giriniz.",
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
  previous: { tr: 'Geri', en: 'Back' },
  next: { tr: 'Devam', en: 'Continue' },
  managerStep: { tr: 'Adım 1 | Yönetici Bilgileri', en: 'Step 1 | Manager Information' },
  enterCompany: { tr: 'Firma Ünvanı Giriniz', en: 'Enter Company Name' },
  enterEmail: { tr: 'E-posta Giriniz', en: 'E-mail' },
  enterUserName: { tr: 'Kullanıcı Adı Giriniz', en: 'User Name' },
  enterPassword: { tr: 'Şifre Giriniz', en: 'Password' },
  repeatPassword: { tr: 'Şifre Tekrar Giriniz', en: 'Re-enter Password' },
  result: { tr: 'Sonuç', en: 'Result' },
  veryBad: { tr: 'Çok Kötü ☹', en: 'Very bad ☹' },
  bad: { tr: 'Kötü ☹', en: 'Bad ☹' },
  poor: { tr: 'Zayıf ☹', en: 'Poor ☹' },
  good: { tr: 'İyi ☺', en: 'Good ☺' },
  strong: { tr: 'Güçlü ☻', en: 'Strong ☻' },
} satisfies Texts;
