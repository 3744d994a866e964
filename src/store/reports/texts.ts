/*
 * Holds the labels of the day's figures in Turkish and English, which figures.ts refers to by key.
 */
import type { Texts } from '../../languages';

/**
 * `satisfies` checks each entry against `Texts` but keeps the exact keys, so a misspelled
 * `texts.cashIn` in figures.ts fails to compile.
 */
export const texts = {
  salesReturns: { tr: 'Satış İade', en: 'Sales Returns' },
  order: { tr: 'Sipariş', en: 'Order' },
  orders: { tr: 'Siparişler', en: 'Orders' },
  purchasing: { tr: 'Satın Alma', en: 'Purchasing' },
  purchaseReturns: { tr: 'Satın Alma İade', en: 'Purchase Returns' },
  cashIn: { tr: 'Nakit Tahsilat', en: 'Cash Collection' },
  cardIn: { tr: 'Kredi Kartı Tahsilat', en: 'Credit Card Collection' },
  chequeIn: { tr: 'Çek Tahsilat', en: 'Cheque Collection' },
  noteIn: { tr: 'Senet Tahsilat', en: 'Bill Collection' },
  transferIn: { tr: 'Havale Tahsilat', en: 'Remit Collection' },
  cashOut: { tr: 'Nakit Tediye', en: 'Cash Payment' },
  cardOut: { tr: 'Kredi Kartı Tediye', en: 'Credit Card Payment' },
  chequeOut: { tr: 'Çek Tediye', en: 'Cheque Payment' },
  noteOut: { tr: 'Senet Tediye', en: 'promissory note' },
  transferOut: { tr: 'Havale Tediye', en: 'Remit payment' },
} satisfies Texts;
