import type { Texts } from '../../languages';

export const texts = {
  searchCustomer: { tr: 'Cari Ara', en: 'Search Customer' },
  noCustomer: { tr: 'Cari Bulunamadı', en: 'Customer not Found' },
  tick: { tr: 'Seç', en: 'Choose' },
  number: { tr: 'Seri-Sira', en: 'Serial-Sequence ' },
  customerName: { tr: 'Cari Adı', en: 'Customer Name' },
  type: { tr: 'Evrak Tipi', en: 'Document Type' },
  customerOrder: { tr: 'Firma Sipariş', en: 'Customer Order' },
  plannedReceipt: { tr: 'Planlı Malkabul', en: 'Planned Goods Acceptance' },
  plannedSale: { tr: 'Planlı Satış', en: 'Planned Sales' },
  unplannedReceipt: { tr: 'Plansız Malkabul', en: 'Unplanned Goods Acceptance' },
  purchaseOrder: { tr: 'Satın Alma', en: 'Purchasing' },
  noConnection: { tr: 'Sunucuyla bağlantı kurulamıyor! ', en: 'Cannot connect to the server!' },
} satisfies Texts;
