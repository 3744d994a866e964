/*
 * Supplies the Turkish and English wording for entering and completing payment documents, from the
 * page titles to the notice that a document without lines cannot be saved.
 */
import type { Texts } from '../../languages';

/**
 * `satisfies` checks the entries against Texts but keeps the literal keys, so a misspelt key fails
 * to compile where it is used.
 */
export const texts = {
  newCollection: { tr: 'Yeni Tahsilat', en: 'New Receipt' },
  newPayment: { tr: 'Yeni Tediye', en: 'New Paying' },
  collectionHeader: { tr: 'Tahsilat Üst Bilgisi', en: 'Receipt Header' },
  paymentHeader: { tr: 'Tediye Üst Bilgisi', en: 'Receipt Header' },
  addEntry: { tr: 'Hareket Ekle', en: 'Add Entry' },
  complete: { tr: 'Tamamla', en: 'Complete' },
  balance: { tr: 'Bakiye', en: 'Balance' },
  total: { tr: 'Toplam', en: 'Total' },
  noEntries: {
    tr: 'Hiç satır eklemediniz. Evrakı kaydetmek için en az bir satır eklemelisiniz.',
    en: 'You have not added any line. You must add at least one line to save the document.',
  },
  loading: { tr: 'Yükleniyor...', en: 'Loading...' },
  overRiskLimit: { tr: 'Risk limitini aştınız!', en: 'You have exceeded the risk limit!' },
} satisfies Texts;
