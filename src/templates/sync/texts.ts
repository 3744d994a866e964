/*
 * Holds the Turkish and English wording that the sync menu and its dialogs look up through
 * `ceviriGetir`.
 */
import type { Texts } from '../../languages';

/**
 * `satisfies` checks the entries against `Texts` but keeps the exact keys, so a misspelt
 * `texts.sendng` fails to compile. Some entries are only parts of a message: `waiting` and
 * `refused` follow a number, as in "3 waiting, 1 refused", and `newCodes` ends in a colon because
 * the list of cards comes after it.
 */
export const texts = {
  sending: {
    tr: 'Veri Gönderimi Yapılıyor. Lütfen Bekleyiniz...',
    en: 'Sending Data. Please wait...',
  },
  uploadResults: { tr: 'Veri Gönderim Sonuçları', en: 'Data Submission Results' },
  correctCards: {
    tr: 'Sunucu bu kayıtları kabul etmedi. Evrakları, kayıt düzeltilince gönderilir.',
    en: 'The server refused these records. Their documents are sent once they are corrected.',
  },
  newCodes: {
    tr: 'Sunucudaki kayıtlarla çakışan kartların kodu değişti:',
    en: 'These cards clashed with others at the server and have another code now:',
  },
  downloadAnyway: {
    tr: 'Bazı evraklar gönderilemedi ve cihazda bekliyor. Yine de veri indirilsin mi?',
    en: 'Some documents could not be sent and wait on the device. Download the data all the same?',
  },
  sendData: { tr: 'Veri Gönder', en: 'Send Data' },
  waiting: { tr: 'bekliyor', en: 'waiting' },
  refused: { tr: 'reddedildi', en: 'refused' },
  downloadingData: { tr: 'Veriler indiriliyor', en: 'Downloading data' },
  updateFailed: {
    tr: 'Güncelleme indirilemedi veya doğrulanamadı.',
    en: 'The update could not be downloaded or verified.',
  },
} satisfies Texts;
