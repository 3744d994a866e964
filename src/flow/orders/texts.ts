/*
 * Holds the wording for working with orders as plain data, each entry pairing a Turkish with an
 * English text; code that uses an entry either passes the pair on as it is or has `ceviriGetir`
 * make a string of it for display.
 */
import type { Texts } from '../../languages';

/**
 * `satisfies` checks the entries against `Texts` but keeps their own keys in the type, so a
 * misspelt or removed member fails to compile where it is used. `combiningFault` returns
 * `nothingTicked` untranslated when no order is given, so its caller still has to translate it.
 * `number` labels the joined numbers in `aboutOrders`: series A with sequences 12 and 13 reads
 * "A-12, A-13", the same order of parts as in the label.
 */
export const texts = {
  searchPanel: { tr: 'Arama Paneli', en: 'Search Panel' },
  orderList: { tr: 'Sipariş Listesi', en: 'Order List' },
  query: { tr: 'Sorgula', en: 'Query' },
  goOn: { tr: 'Devam', en: 'Continue' },
  tick: { tr: 'Seç', en: 'Choose' },
  number: { tr: 'Seri-Sira', en: 'Serial-Sequence' },
  searchFirst: {
    tr: 'Arama panelinden sipariş arayınız.',
    en: 'Search for orders from the search panel.',
  },
  nothingTicked: {
    tr: 'Devam edebilmek için en az 1 sipariş seçiniz.',
    en: 'Please select at least 1 order to continue.',
  },
  mixedCustomers: {
    tr: 'Farklı carilere ait siparişleri birleştiremezsiniz. Lütfen kontrol ediniz.',
    en: 'You cannot combine orders from different customers. Please check.',
  },
  mixedWarehouses: {
    tr: 'Farklı depolara ait siparişleri birleştiremezsiniz. Lütfen kontrol ediniz.',
    en: 'You cannot combine orders from different warehouses. Please check.',
  },
  noLongerOpen: {
    tr: 'Seçtiğiniz siparişler artık açık değil: iptal edilmiş veya karşılanmış. Lütfen yeniden sorgulayınız.',
    en: 'The orders you have selected are no longer open: they were cancelled or delivered. Please query again.',
  },
  editUnsent: {
    tr: 'Sunucuya gönderilmemiş evraklar içerisinde seçtiğiniz sipariş veya siparişlerden birini ilgilendiren evrak var. Bu evrakı sunucuya göndermeli veya gönderilmemiş evrak üzerinde düzenleme yapmalısınız. Düzenleme Yapmak İstiyor Musunuz?',
    en: 'Among the documents that have not been sent to the server, there is a document that related one of the orders or orders you have selected. You have to send this document to the server or edit it. Do you want to edit?',
  },
  sendUnsent: {
    tr: 'Sunucuya gönderilmemiş evraklar içerisinde seçtiğiniz sipariş veya siparişlerden birini ilgilendiren evrak var. Bu evrak düzenlenemez, önce sunucuya göndermelisiniz.',
    en: 'A document that has not been sent to the server is for one of the orders you have selected. It cannot be edited: please send it first.',
  },
} satisfies Texts;
