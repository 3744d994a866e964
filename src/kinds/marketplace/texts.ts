/*
 * Holds the wording, in Turkish and English, for asking who closed an order that no longer waits.
 */
import type { Texts } from '../../languages';

/**
 * `satisfies` checks the shape but keeps the keys, so a misspelt text name does not compile.
 */
export const texts = {
  whoEnded: {
    tr: 'Artık beklemiyor: iptal edilmiş ya da başkası kapatmış olabilir.\n\nYalnız kendi denemeniz kapattıysa kaydediniz. Pazaryeri o zaman sizin tamamladığınızı gösterir.',
    en: 'It no longer waits: it may have been cancelled, or closed by somebody else.\n\nSave only if your own attempt closed it. The marketplace then shows it as completed by you.',
  },
  wasMe: { tr: 'Ben Kapatmışım, Kaydet', en: 'It Was Me, Save' },
  leave: { tr: 'Kaydetmeden Çık', en: 'Leave Without Saving' },
} satisfies Texts;
