import type { Texts } from '../../languages';

export const texts = {
  confirmWipe: {
    tr: 'Bütün verileri silmek istiyor musunuz?',
    en: 'Do you want to delete the data?',
  },
  wiped: { tr: 'Tüm Veriler Başarıyla Silindi.', en: 'All data deleted.' },
  confirmReset: {
    tr: 'Veri tarihini sıfırlamak istiyor musunuz  ?',
    en: 'Do you want to reset the data date?',
  },
  errorsReset: {
    tr: 'Veri İndir Hata Kayıtları Sıfırlandı',
    en: 'Download Data Failure Records Reset',
  },
  dataType: { tr: 'Veri Tipi?', en: 'Data type?' },
  enterPassword: { tr: 'Lütfen Şifrenizi Giriniz!:', en: 'Password ! :' },
  wrongPassword: { tr: 'Şifre Hatalı', en: 'Wrong password.' },
  deleted: { tr: 'Veri Başarıyla Silindi', en: 'Data deleted.' },
  backupFailed: { tr: 'Yedek alınamıyor. Tekrar deneyiniz.', en: 'Try Again.' },
} satisfies Texts;
