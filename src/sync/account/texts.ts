/*
 * Messages for a missing user name, password or server; `satisfies` checks their shape without
 * widening the type.
 */
import type { Texts } from '../../languages';

export const texts = {
  userNameRequired: { tr: 'Kullanıcı Adı Boş Geçilemez', en: 'User Name Required' },
  passwordRequired: { tr: 'Parola Boş Geçilemez', en: 'Password Required' },
  serverRequired: {
    tr: 'Yerel Sunucu Adı veya IP Adresi Boş Geçilemez',
    en: 'Local Server Name or IP Address Required',
  },
} satisfies Texts;
