import type { Texts } from '../../languages';

export const texts = {
  documentIsClosed: {
    tr: 'Okutulan barkod alınmadı. Evrak kaydediliyor.',
    en: 'The scanned barcode was not taken. The document is being saved.',
  },
  matchBarcode: {
    tr: 'Stok Bulunamadı. Barkodu Stoka Eşleştirmek İster misiniz?',
    en: 'No Product or Service Found. Would You Like To Match The Barcode To Product or Service?',
  },
  cantScan: { tr: 'Taranamıyor. Tekrar Deneyiniz.', en: 'Can not scan. Try again.' },
  aimAtBarcode: {
    tr: 'Barkodu çerçevenin içine getiriniz',
    en: 'Bring the barcode into the frame',
  },
} satisfies Texts;
