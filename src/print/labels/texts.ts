/*
 * Holds the messages about making labels in Turkish and English. An entry goes through
 * `ceviriGetir` to get its wording, and the refusals in `placeholders.ts` and `quoting.ts` put it
 * on a line below the item's name or the value concerned, so it has to read well there.
 */
import type { Texts } from '../../languages';

/**
 * `satisfies` checks the entries against `Texts` but keeps the exact keys, so a misspelt one fails
 * to compile.
 */
export const texts = {
  noBarcode: { tr: 'Barkod tanımı bulunamadı!', en: 'Barcode definition not found!' },
  noStock: { tr: 'Depoda Stok Bulunamadı', en: 'Product not found in the warehouse' },
  noPrice: { tr: 'Depoda Tanımlı Fiyat Bulunamadı', en: 'No price is defined for the warehouse' },
  noWarehouse: {
    tr: 'Depo Tanımı Bulunamadı. Sayım İşlemleri İçin Lütfen Önce Depo Tanımlayınız.',
    en: 'No warehouse found. Please define a warehouse first.',
  },
  unknownUnit: {
    tr: 'Barkodun birimi stok kartında yok!',
    en: "The barcode's unit is not on the card!",
  },
  unprintable: {
    tr: 'Bu değer etiket yazıcısının dilinde yazılamıyor!',
    en: "This value can't be written in the label printer's language!",
  },
  numberDoesNotFit: {
    tr: 'Bu üründe bir sayı etiketteki yerine sığmıyor!',
    en: 'A number of this product does not fit into its place on the label!',
  },
  noPrinter: {
    tr: 'Etiket için yazıcı ayarı yapılmamış. Önce ayarlar menüsünden yazıcı ayarı yapınız',
    en: 'No label printer is set up. Please set one up in the settings first',
  },
  noScaleBarcode: { tr: 'Bu ürünün terazi barkodu yok!', en: 'This product has no scale barcode!' },
  quantityDoesNotFit: {
    tr: 'Bu miktar barkoda yazılamıyor!',
    en: 'This quantity does not fit into the barcode!',
  },
  printing: { tr: 'Etiket Yazdırılıyor...', en: 'Printing the label...' },
} satisfies Texts;
