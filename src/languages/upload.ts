import type { Text } from '.';

/** What goes up to the back office, how it ended, and the questions put to it online. */
export const upload = {
  sending: {
    tr: 'Veri Gönderimi Yapılıyor. Lütfen Bekleyiniz...',
    en: 'Sending Data. Please wait...',
  },
  uploadResults: { tr: 'Veri Gönderim Sonuçları', en: 'Data Submission Results' },
  uploadRunning: {
    tr: 'Devam Eden Veri Gönderimi Var. Lütfen Bekleyiniz...',
    en: 'Ongoing Data Transmission. Please wait...',
  },
  uploadOffline: { tr: 'Internet bağlantınız yok.', en: 'You have no internet connection.' },
  collectSuspendedInvoice: {
    tr: 'Askıda bulunan faturanın tahsilatını yapmadan veri gönderemezsiniz!',
    en: '',
  },

  allSent: { tr: 'Evraklar Gönderildi', en: 'Documents Sent' },
  sendingFailed: { tr: 'Hata. Tekrar Deneyin', en: 'Error. Try again' },
  nothingToSend: { tr: 'Gönderilecek Evrak Yok', en: 'No Documents to Send' },
  serverNotReached: { tr: 'Sunucuya Bağlanamadı', en: 'Failed to Connect to Server' },
  notAllSent: {
    tr: 'Evrakların Tamamı Gönderilemedi',
    en: 'All documents could not be sent',
  },
  unknownResult: { tr: 'Tanımsız', en: '' },

  sentSales: { tr: 'Satışlar', en: 'Sales' },
  sentOrders: { tr: 'Siparişler', en: 'Orders' },
  sentQuotations: { tr: 'Teklifler', en: '' },
  sentReceipts: { tr: 'Tahsilatlar', en: 'Receipts' },
  sentPaidSales: { tr: 'Tahsilatlı Satışlar', en: '' },
  sentPayments: { tr: 'Tediyeler', en: 'Payments' },
  sentCounts: { tr: 'Depo Sayım', en: 'Warehouse Count' },
  sentConsumption: { tr: 'Sarf Evrak', en: '' },
  sentTransfers: { tr: 'Depo Sevk', en: 'Warehouse Shipment' },
  sentBarcodes: { tr: 'Stok Barkod', en: 'Product Barcode' },
  sentPlannedTransfers: { tr: 'Depo Sevk Planlı', en: 'Planned Warehouse Delivery' },
  sentBranchOrders: { tr: 'Şube Sipariş', en: 'Branch Order' },
  sentDeliveries: { tr: 'Depo Sipariş Teslim', en: 'Warehouse Order Delivery' },
  sentBranchDeliveries: { tr: 'Şube Sipariş Teslim Onay', en: '' },
  sentUnplannedReceipts: { tr: 'Malkabul Plansız', en: 'Unplanned Acceptance of Goods' },
  sentPlannedReceipts: { tr: 'Malkabul Planlı', en: 'Planned Acceptance of Goods' },
  sentPlannedSales: { tr: 'Satış Planlı', en: 'Planned Sales' },
  sentPurchaseOrders: { tr: 'Satınalma Sipariş', en: 'Purchasing Order' },
  sentNewItems: { tr: 'Yeni Stok', en: 'New Product' },
  sentChangedItems: { tr: 'Stok Güncelleme', en: 'Update Product' },
  sentNewCustomers: { tr: 'Yeni Cari', en: 'New Customer' },
  sentChangedCustomers: { tr: 'Cari Güncelleme', en: 'Update Customer' },
  sentNewAddresses: { tr: 'Yeni Cari Adres', en: 'New Customer Address' },
  sentChangedAddresses: { tr: 'Cari Adres Güncelleme', en: 'Update Customer Address' },
  sentDeletedAddresses: { tr: 'Cari Adres Silme', en: 'Delete Customer Address' },
  sentReadings: { tr: 'Araç Km Sorgu', en: '' },

  ordersOffline: {
    tr: 'Internet bağlantınız yok. Bağlantı olmadan siparişler görüntülenemez.',
    en: 'You have no internet connection. Orders cannot be displayed without a link.',
  },
  warehouseRequired: { tr: 'Depo Boş Geçilemez', en: 'Warehouse Required' },
  noOpenOrders: { tr: 'Bekleyen sipariş bulunamadı', en: 'No pending orders found' },
  noOpenQuotations: { tr: 'Bekleyen teklif bulunamadı', en: '' },
  unidentifiedError: {
    tr: 'Tanımlanamayan bir hata oluştu. Lütfen tekrar deneyiniz',
    en: 'An unidentified error has occurred. Please try again',
  },
  serverUnreachable: {
    tr: 'Sunucuyla bağlantı kurulamıyor. Lütfen tekrar deneyiniz',
    en: 'Unable to connect to the server. Please try again',
  },
} as const satisfies Record<string, Text>;
