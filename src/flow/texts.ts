/*
 * Holds the wording, in Turkish and English, for the steps that a document goes through, from its
 * start to editing, storing, sending and printing. Callers pick an entry by its key and pass it
 * through ceviriGetir when they show it, as tellStored does for the states of its notice; the
 * entries themselves settle no language. The object has neither logic nor state, and its one
 * import is a type that is gone at run time, so other modules can import it without a cycle.
 */
import type { Texts } from '../languages';

/**
 * `satisfies` checks the entries against Texts but keeps the exact keys, so a misspelt key at a
 * caller fails to compile. An entry is a pair of tr and en or a single string, as
 * documentNumberTaken is, so callers should not read `.tr` or `.en` themselves. Similar entries
 * are not interchangeable: refusedByServer and serverFailed are short states for the notice, while
 * documentRefused and documentFailed tell the user what to do. Keep the difference between those
 * two: a refused document may be corrected and sent again, a failed one must stay unchanged
 * because it may have been booked.
 */
export const texts = {
  startDocument: { tr: 'Başla', en: 'Start' },
  documentList: { tr: 'Evrak Listesi', en: 'Document List' },
  rightLost: {
    tr: 'Bu evrak için yetkiniz artık bulunmuyor.',
    en: 'You no longer have the right to this document.',
  },
  wrongClock: {
    tr: 'Bu cihazın tarihi, sunucunun son veri indirmede bildirdiği tarihe uymuyor. Evraklar yanlış tarih ve numara alır: önce cihazın tarih ve saatini düzeltiniz.',
    en: 'The date of this device contradicts the one that the server gave with the last download. Documents would get wrong dates and numbers: set the device’s date and time first.',
  },
  onDevice: { tr: 'Cihaz', en: 'Device' },
  onServer: { tr: 'Sunucu', en: 'Server' },
  goOnAnyway: { tr: 'Yine de devam edilsin mi?', en: 'Go on anyway?' },
  noDocuments: {
    tr: 'Sunucuya gönderilmemiş evrak bulunamadı',
    en: 'Documents not sent to server not found',
  },
  companyName: { tr: 'Firma Adı', en: 'Company Name' },
  documentSent: { tr: 'Gönderildi', en: 'Sent' },
  documentWaits: { tr: 'Bekliyor', en: 'Waiting' },
  documentStored: { tr: 'Kaydedildi', en: 'Saved' },
  refusedByServer: { tr: 'Sunucu reddetti', en: 'Refused by the server' },
  serverFailed: { tr: 'Sunucu hata verdi', en: 'The server has failed' },
  waitsToBeSent: { tr: 'Gönderim bekliyor', en: 'Not sent yet' },
  waitsForConnection: { tr: 'Bağlantı bekliyor', en: 'No connection yet' },
  documentRefused: {
    tr: 'Sunucu bu evrakı kabul etmedi. Kontrol edip düzeltiniz ve yeniden gönderiniz.',
    en: 'The server has refused this document. Check and correct it, then send it again.',
  },
  documentFailed: {
    tr: 'Sunucu bu evrakta hata verdi. İşlenmiş olabileceği için değiştirilemez; şirketinize bildiriniz.',
    en: 'The server fails on this document. It may have been booked, so it can’t be changed: tell your company.',
  },
  editDocument: { tr: 'Düzenle', en: 'Edit' },
  editHeader: { tr: 'ÜstBilgi', en: 'Header' },
  askToPrint: {
    tr: 'Evrakı yazdırmak ister misiniz?',
    en: 'Would you like to print the document?',
  },
  printControlLabel: { tr: 'Evrak Kontrol Etiketi Yazdır', en: 'Print Document Control Label' },
  printLast: {
    tr: 'Yazdırılan Son Evrakı Tekrar Yazdır',
    en: 'Reprinting the Last Document Printed',
  },
  enterPassword: { tr: 'Lütfen Şifrenizi Giriniz!', en: 'Please enter your password!' },
  nothingPrinted: {
    tr: 'Daha önce hiç evrak yazdırılmamış',
    en: 'No documents were printed before',
  },
  savedToSend: {
    tr: 'Evrak kaydedildi. Evrakı sunucuya göndermek için Veri Gönder menüsünü kullanınız.',
    en: 'The document was saved. Use the Send Data button to send the document to the server.',
  },
  askSave: { tr: 'Evrakı Kaydetmek İstiyor Musunuz?', en: 'Do You Want to Save the Document?' },
  yes: { tr: 'Evet', en: 'Yes' },
  no: { tr: 'Hayır', en: 'No' },
  interrupted: {
    tr: 'Tamamlanmamış bir evrakınız var. Kaldığınız yerden devam etmek ister misiniz?',
    en: 'You have an unfinished document. Would you like to go on with it?',
  },
  lines: { tr: 'satır', en: 'lines' },
  goOn: { tr: 'Devam Et', en: 'Go On' },
  discard: { tr: 'Evrakı Sil', en: 'Delete It' },
  discardEdit: { tr: 'Düzeltmeyi Sil', en: 'Discard the Edit' },
  numberTaken: {
    tr: 'Bu seri ve sıra numarası başka bir evrakta kullanılmış!',
    en: 'Another document has this series and number!',
  },
  documentNumberChanged: {
    tr: 'Belge numarası değişti. Yazdırılmışsa yeniden yazdırınız.',
    en: 'The document number has changed. If it was printed, print it again.',
  },
  nextFree: { tr: 'Sıradaki boş numara', en: 'Next free number' },
  documentNumberTaken: 'Daha önce girilmiş olan belge no tekrar kullanılamaz!',
  documentTaken: {
    tr: 'Bu evrak sunucuya gönderiliyor, artık değiştirilemez!',
    en: 'This document is on its way to the server and can no longer be changed!',
  },
} satisfies Texts;
