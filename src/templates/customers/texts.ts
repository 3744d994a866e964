/*
 * Holds wording for customers in Turkish and English; satisfies checks its shape and still keeps
 * the exact keys.
 */
import type { Texts } from '../../languages';

export const texts = {
  customerUnknown: { tr: 'Cari Bulunamadı', en: 'Customer not Found' },
  balance: { tr: 'Bakiye', en: 'Balance' },
  riskLimit: { tr: 'Risk Limiti', en: 'Risk Limit' },
  remainingLimit: { tr: 'Kalan Limit', en: 'Remaining Limit' },
  noRiskLimit: { tr: 'Risk Limiti Uygulanmıyor', en: 'No Risk Limit Applied' },
} satisfies Texts;
