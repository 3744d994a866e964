/*
 * Holds the Turkish and English wording of what scanning tells the user, to be passed to
 * ceviriGetir.
 */
import type { Texts } from '../../languages';

/**
 * `satisfies` checks the entries but keeps their exact keys, so a misspelt texts.name does not
 * compile. The tests of scanLine compare several Turkish sentences literally; changing one here
 * means changing it there.
 */
export const texts = {
  documentIsClosed: {
    tr: 'Okutulan barkod alınmadı. Evrak kaydediliyor.',
    en: 'The scanned barcode was not taken. The document is being saved.',
  },
  collecting: {
    tr: 'Okutulan barkod alınmadı. Tahsilat alınıyor.',
    en: 'The scanned barcode was not taken. The payment is being collected.',
  },
  matchBarcode: {
    tr: 'Stok Bulunamadı. Barkodu Stoka Eşleştirmek İster misiniz?',
    en: 'No Product or Service Found. Would You Like To Match The Barcode To Product or Service?',
  },
  incompleteStock: {
    tr: 'Stokun para birimi, kuru veya barkodunun birimi tanımlı değil. Lütfen şirketinize bildirin.',
    en: "The item's currency, its rate or the barcode's unit is not defined. Please tell your company.",
  },
  notOffered: {
    tr: 'Stok, bu carinin stokları arasında veya depoda yok.',
    en: "The item is not among this customer's, or not in the warehouse.",
  },
  cantScan: { tr: 'Taranamıyor. Tekrar Deneyiniz.', en: 'Can not scan. Try again.' },
  aimAtBarcode: {
    tr: 'Barkodu çerçevenin içine getiriniz',
    en: 'Bring the barcode into the frame',
  },
} satisfies Texts;
