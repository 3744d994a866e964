import type { Texts } from '../../languages';

export const texts = {
  customerOrder: { tr: 'Firma Sipariş', en: 'Customer Order' },
  saleHeader: { tr: 'Satış Üst Bilgisi', en: 'Sales Header' },
  customerOrderHeader: { tr: 'Firma Sipariş Üst Bilgisi', en: 'Company Order Header' },
} satisfies Texts;
