import type { Text } from '.';

/** The roads that all documents take, and their lists. */
export const kinds = {
  startDocument: { tr: 'Başla', en: 'Start' },
  documentList: { tr: 'Evrak Listesi', en: 'Document List' },
  customerOrder: { tr: 'Firma Sipariş', en: 'Customer Order' },
  quotation: { tr: 'Teklif', en: '' },

  noDocuments: {
    tr: 'Sunucuya gönderilmemiş evrak bulunamadı',
    en: 'Documents not sent to server not found',
  },
  companyName: { tr: 'Firma Adı', en: 'Company Name' },
  documentSent: { tr: 'Gönderildi', en: 'Sent' },
  documentWaits: { tr: 'Bekliyor', en: 'Waiting' },
  editDocument: { tr: 'Düzenle', en: 'Edit' },
  editHeader: { tr: 'ÜstBilgi', en: 'Header' },
  removeDocument: { tr: 'Sil', en: 'Delete' },
  deleteDocument: {
    tr: 'Silmek istediğinize emin misiniz?',
    en: 'Are you sure you want to delete?',
  },

  saleHeader: { tr: 'Satış Üst Bilgisi', en: 'Sales Header' },
  quotationHeader: { tr: 'Teklif Üst Bilgisi', en: '' },
  customerOrderHeader: { tr: 'Firma Sipariş Üst Bilgisi', en: 'Company Order Header' },

  savedToSend: {
    tr: 'Evrak kaydedildi. Evrakı sunucuya göndermek için Veri Gönder menüsünü kullanınız.',
    en: 'The document was saved. Use the Send Data button to send the document to the server.',
  },
  documentFailed: { tr: 'Tanımlanamayan bir hata oluştu!', en: '' },
  documentTaken: {
    tr: 'Bu evrak sunucuya gönderiliyor, artık değiştirilemez!',
    en: 'This document is on its way to the server and can no longer be changed!',
  },
  addDeposits: { tr: 'Depozito Ekle', en: '' },
} as const satisfies Record<string, Text>;
