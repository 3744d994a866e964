import type { Texts } from '../../languages';

export const texts = {
  sending: {
    tr: 'Veri Gönderimi Yapılıyor. Lütfen Bekleyiniz...',
    en: 'Sending Data. Please wait...',
  },
  uploadResults: { tr: 'Veri Gönderim Sonuçları', en: 'Data Submission Results' },
  sendData: { tr: 'Veri Gönder', en: 'Send Data' },
  noPackages: {
    tr: 'Bu cihazda güncelleme paketi kurulamıyor. Yeni sürüm, uygulama yeniden açıldığında kullanılır.',
    en: 'This device cannot install update packages. A new version is used when the app is opened again.',
  },
  downloadingData: { tr: 'Veriler indiriliyor', en: 'Downloading data' },
} satisfies Texts;
