/*
 * Holds the texts that tell the user how an upload went or why it did not start; `satisfies Texts`
 * checks their shape and keeps each key known by name.
 */
import type { Texts } from '../../languages';

/**
 * An entry is a pair of `tr` and `en` or, as `collectSuspendedInvoice`, one plain string.
 */
export const texts = {
  uploadRunning: {
    tr: 'Devam Eden Veri Gönderimi Var. Lütfen Bekleyiniz...',
    en: 'Ongoing Data Transmission. Please wait...',
  },
  uploadOffline: { tr: 'Internet bağlantınız yok.', en: 'You have no internet connection.' },
  collectSuspendedInvoice: 'Askıda bulunan faturanın tahsilatını yapmadan veri gönderemezsiniz!',
  allSent: { tr: 'Evraklar Gönderildi', en: 'Documents Sent' },
  sendingFailed: { tr: 'Hata. Tekrar Deneyin', en: 'Error. Try again' },
  nothingToSend: { tr: 'Gönderilecek Evrak Yok', en: 'No Documents to Send' },
  serverNotReached: { tr: 'Sunucuya Bağlanamadı', en: 'Failed to Connect to Server' },
  notAllSent: {
    tr: 'Evrakların Tamamı Gönderilemedi',
    en: 'All documents could not be sent',
  },
  tooLarge: {
    tr: 'Evrak Sunucu İçin Çok Büyük',
    en: 'Document Too Large for the Server',
  },
} satisfies Texts;
