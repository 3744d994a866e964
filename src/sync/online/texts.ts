/*
 * Holds the messages for orders, a required warehouse, documents that are not found and failed
 * requests, each in Turkish and English.
 */
import type { Texts } from '../../languages';

/**
 * `satisfies` checks the entries against Texts but keeps their own type, so the compiler still
 * knows each key and rejects a misspelt one.
 */
export const texts = {
  ordersOffline: {
    tr: 'Internet bağlantınız yok. Bağlantı olmadan siparişler görüntülenemez.',
    en: 'You have no internet connection. Orders cannot be displayed without a link.',
  },
  warehouseRequired: { tr: 'Depo Boş Geçilemez', en: 'Warehouse Required' },
  noOpenOrders: { tr: 'Bekleyen sipariş bulunamadı', en: 'No pending orders found' },
  noSuchDocument: {
    tr: 'Evrak ile ilgili bilgi bulunamadı',
    en: 'No information about the document was found',
  },
  unidentifiedError: {
    tr: 'Tanımlanamayan bir hata oluştu. Lütfen tekrar deneyiniz',
    en: 'An unidentified error has occurred. Please try again',
  },
  serverUnreachable: {
    tr: 'Sunucuyla bağlantı kurulamıyor. Lütfen tekrar deneyiniz',
    en: 'Unable to connect to the server. Please try again',
  },
} satisfies Texts;
