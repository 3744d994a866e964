import type { Texts } from '../../languages';

export const texts = {
  summaryTitle: { tr: 'Günlük İşlem Özeti', en: 'Daily Transaction Summary' },
  salesReturns: { tr: 'Satış İade', en: 'Sales Returns' },
  orders: { tr: 'Siparişler', en: 'Orders' },
  purchasing: { tr: 'Satın Alma', en: 'Purchasing' },
  purchaseReturns: { tr: 'Satın Alma İade', en: 'Purchase Returns' },
} satisfies Texts;
