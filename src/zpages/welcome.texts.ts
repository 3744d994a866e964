/*
 * Holds the welcome screen's own texts in Turkish and English; satisfies checks them against Texts
 * and still keeps the exact keys for the code that uses them.
 */
import type { Texts } from '../languages';

export const texts = {
  signInHint: {
    tr: "Korvend'i kullanıma başlamak için oturum açınız.",
    en: 'Sign in to start using Korvend.',
  },
  signInHelp: {
    tr: 'Kullanıcı bilgilerinizi ve sunucu bilgilerini sistem yöneticinizden alabilirsiniz.',
    en: 'You can get your user information and server information from your system administrator.',
  },
  register: { tr: 'Kaydol', en: 'Register' },
  demoUser: { tr: 'Demo Kullanıcı', en: 'Demo User' },
} satisfies Texts;
