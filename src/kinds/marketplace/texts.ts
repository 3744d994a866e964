import type { Texts } from '../../languages';

export const texts = {
  endedByOthers: {
    tr: 'iptal edilmiş veya başka biri tarafından kapatılmış. Evrak kaydedilmedi; siparişten çıkabilirsiniz.',
    en: 'was cancelled, or closed by somebody else. No document was saved; you can leave the order.',
  },
} satisfies Texts;
