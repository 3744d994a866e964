/*
 * Supplies the Turkish and English titles of the purchase order and the two goods receipts, each
 * with a second text that heads its header edit.
 */
import type { Texts } from '../../languages';

export const texts = {
  purchaseOrder: { tr: 'Satınalma Sipariş', en: 'Purchasing Order' },
  purchaseOrderHeader: { tr: 'Satınalma Sipariş Üst Bilgisi', en: 'Purchase Order Header' },
  plannedReceipt: { tr: 'Planlı Malkabul', en: 'Planned Goods Acceptance' },
  plannedReceiptHeader: {
    tr: 'Planlı Malkabul Üst Bilgisi',
    en: 'Planned Goods Acceptance Header',
  },
  unplannedReceipt: { tr: 'Plansız Malkabul', en: 'Unplanned Goods Acceptance' },
  unplannedReceiptHeader: {
    tr: 'Plansız Malkabul Üst Bilgisi',
    en: 'Unplanned Goods Acceptance Header',
  },
} satisfies Texts;
