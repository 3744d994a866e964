/*
 * Holds the Turkish and English wording of the messages around a download, for a caller to pass on
 * to the translation function.
 */
import type { Texts } from '../../languages';

/**
 * `satisfies` checks the shape of each entry yet keeps the exact keys, so a misspelt `texts.…`
 * fails to compile. `unread` ends at its colon without a space because `unreadText` puts the
 * values on the lines below it.
 */
export const texts = {
  downloadRunning: {
    tr: 'Devam Eden Veri İndirme Mevcut. İşlemleri Ayarlar Veri İndir Durum Menüsünden Takip edebilirsiniz.',
    en: 'Ongoing Data Download Available. You can follow the process from Settings Data Download Status Menu.',
  },
  downloadError: {
    tr: 'Tanımlanamayan bir hata oluştu. Lütfen tekrar deneyiniz! ',
    en: 'An unidentified error has occurred. Please try again! ',
  },
  noServerConnection: {
    tr: 'Sunucuyla bağlantı kurulamıyor! ',
    en: 'Cannot connect to the server! ',
  },
  savingData: {
    tr: 'Indirilen veriler kaydediliyor. Bu islem veri miktarina gore uzun surebilir...',
    en: 'Downloaded data is being saved. This process may take longer depending on the amount of data ...',
  },
  notStored: {
    tr: 'Cihaza kaydedilemeyen veriler var. Bir sonraki veri indirmede yeniden denenecek: ',
    en: 'Some data could not be stored on the device. The next download tries again: ',
  },
  unread: {
    tr: 'Şirketinizden gelen bu bilgiler okunamadı ve kullanılmıyor. Lütfen şirketinize bildirin:',
    en: 'These values of your company could not be read and are not used. Please tell your company:',
  },
} satisfies Texts;
