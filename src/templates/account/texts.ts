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
  close: { tr: 'KAPAT', en: 'EXIT' },
} satisfies Texts;
