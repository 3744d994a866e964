/*
 * Holds the wording of the stock screens in Turkish and English, as two plain objects without
 * logic. Callers either translate an entry at once with ceviriGetir or hand the entry itself on,
 * as the checks of the card forms do. The keys of `refusals` double as answers of the store: a
 * refused card or barcode comes back as such a key and is looked up there, so a key can't be
 * renamed on one side alone. `satisfies Texts` checks the shape of the entries but keeps their
 * exact names, so a misspelt key is a type error.
 */
import type { Texts } from '../../languages';

/**
 * A # is a place the caller fills after translating: for slot 3, factorTooSmall reads 'The Factor
 * of Unit 3 Must Be Greater Than 1'. Replacing a plain '#' changes only its first occurrence, so
 * one replacement fills one place, and both languages need the mark or the number is lost in one
 * of them. The messages about six digits only describe the limit; the numbers that enforce it
 * stand with the card checks, so the two have to be changed together.
 */
export const texts = {
  pickGroup: {
    tr: 'Stok Grubu Seçiniz',
    en: 'Please Choose a Product or Service Group',
  },
  stock: { tr: 'Stok', en: 'Product' },
  mainGroup: { tr: 'Ana Grup', en: 'Main Group' },
  subGroup: { tr: 'Alt Grup', en: 'Sub Group' },
  currency: { tr: 'Döviz', en: 'Currency' },
  retailVat: { tr: 'Perakende KDV', en: 'Retail VAT' },
  wholesaleVat: { tr: 'Toptan KDV', en: 'Wholesale VAT' },
  unitName: { tr: 'Birim-# Adı', en: 'Unit # Name' },
  factor: { tr: 'Katsayı', en: 'Factor' },
  piece: { tr: 'ADET', en: 'PIECE' },
  none: { tr: 'YOK', en: 'NONE' },
  discountAllowed: { tr: 'İsk.Yapılabilir', en: 'Discount Allowed' },
  discount: { tr: 'Genel İskonto', en: 'General Discount' },
  yes: { tr: 'Evet', en: 'Yes' },
  no: { tr: 'Hayır', en: 'No' },
  cost: { tr: 'Maliyet Fiyatı', en: 'Cost Price' },
  priceWithVat: { tr: 'Fiyat (KDV Dahil)', en: 'Price (incl. VAT)' },
  onHand: { tr: 'Eldeki Miktar', en: 'Quantity on Hand' },
  stocks: { tr: 'Stok İşlemleri', en: 'Product Operations' },
  newCard: { tr: 'Yeni Stok Ekle', en: 'Add New Product' },
  editCard: { tr: 'Stok Düzenle', en: 'Edit Product' },
  cardData: { tr: 'Stok Bilgileri', en: 'Product Information' },
  whatToDo: { tr: 'yapmak istediğiniz işlemi seçiniz', en: 'choose what you want to do' },
  showPrice: { tr: 'Stok Fiyatı Göster', en: 'Show Product Price' },
  showQuantity: { tr: 'Depodaki Miktar Göster', en: 'Show Quantity in Warehouse' },
  noCards: { tr: 'Stok Kaydı Bulunamadı.', en: 'No Product Record Found.' },
  codeRequired: { tr: 'Stok Kodu Boş Geçilemez', en: 'Product Number Required' },
  nameRequired: { tr: 'Stok Adı Boş Geçilemez', en: 'Product Name Required' },
  priceRequired: { tr: 'Fiyat Boş Geçilemez', en: 'Price Required' },
  unitRequired: { tr: 'Birim 1 Adı Boş Geçilemez', en: 'Unit 1 Name Required' },
  discountNotNumeric: {
    tr: 'İskonto numerik bir değer olmalı',
    en: 'Discount must be a numerical value',
  },
  factorTooSmall: {
    tr: 'Birim # Katsayısı 1den Büyük Olmalıdır',
    en: 'The Factor of Unit # Must Be Greater Than 1',
  },
  noDefaultWarehouse: {
    tr: 'Varsayılan Kaynak Depo Tanımı Bulunamadı!',
    en: 'No Default Source Warehouse Found!',
  },
  quantityTooLong: {
    tr: 'Miktar 6 Haneden Fazla Girilemez!',
    en: 'Quantity Cannot Have More Than 6 Digits!',
  },
  costTooLong: {
    tr: 'Maliyet Fiyatı 6 Haneden Fazla Girilemez!',
    en: 'Cost Price Cannot Have More Than 6 Digits!',
  },
  priceTooLong: {
    tr: 'Fiyat 6 Haneden Fazla Girilemez!',
    en: 'Price Cannot Have More Than 6 Digits!',
  },
  added: { tr: 'Stok Başarıyla Eklendi!', en: 'Product Added!' },
  addedPrintLabel: {
    tr: 'Stok Başarıyla Eklendi! Etiket Yazdırmak İstiyor Musunuz?',
    en: 'Product Added! Do you want to print its label?',
  },
  addedDefineBarcodes: {
    tr: 'Stok Başarıyla Eklendi! Bu sayfada eklemiş olduğunuz stoka barkod tanımlayabilirsiniz.',
    en: 'Product Added! You can define barcodes for it on this page.',
  },
  addedSendData: {
    tr: 'Stok Başarıyla Eklendi. Sunucuya Veri Gönderip Veri İndirmelisiniz.',
    en: 'Product Added. Please Send Data to the Server and Download Data.',
  },
  updated: { tr: 'Stok Başarıyla Güncellendi!', en: 'Product Updated!' },
  barcodeData: { tr: 'Barkod Bilgileri', en: 'Barcode Information' },
  newBarcode: { tr: 'Yeni Barkod Ekle', en: 'Add New Barcode' },
  barcodeRefused: { tr: 'Sunucu kabul etmedi', en: 'Refused by the server' },
  unitBarcode: { tr: 'Birim Barkod', en: 'Unit Barcode' },
  unitBarcodeHint: { tr: 'Birim Barkodu', en: 'Barcode of the Unit' },
  useCamera: { tr: 'Kamera Kullan', en: 'Use Camera' },
  useBarcode: { tr: 'Barkod Kullan', en: 'Barcode' },
  searchByGroup: { tr: 'Gruba Göre Ara', en: 'Search by Group' },
  defineBarcode: { tr: 'Barkod Tanıtım', en: 'Barcode Definition' },
  scanTheProduct: {
    tr: 'Birim barkodu tanıtmak istediğiniz ürünün barkodu okutunuz',
    en: 'Scan the product that is to get a unit barcode',
  },
  pickUnit: { tr: 'Birim Seçiniz', en: 'Select Unit' },
  stockRequired: { tr: 'Stok Kodu boş geçilemez', en: 'Product Number Required' },
  barcodeRequired: { tr: 'Barkod boş geçilemez', en: 'Barcode Required' },
  barcodeDefined: {
    tr: 'Birim barkodu başarıyla kaydedildi!',
    en: 'The unit barcode has been saved!',
  },
  mapBarcode: { tr: 'Barkodu Stoka Eşleştir', en: 'Match Barcode to Product' },
  type: { tr: 'Tipi', en: 'Type' },
  barcodeNumberRequired: { tr: 'Barkod No Boş Geçilemez', en: 'Barcode Number Required' },
  barcodeMapped: {
    tr: 'Barkod Eklendi. İşlem Yapmak İçin Tekrar Okutunuz.',
    en: 'Barcode Added. Scan It Again to Use It.',
  },
} satisfies Texts;

/** Why the store did not take a card or a barcode. */
export const refusals = {
  codeTaken: {
    tr: 'Girdiğiniz Stok Kodu Sistemde Kayıtlı. Lütfen başka bir Stok Kodu giriniz!',
    en: 'This Product Number Is in Use. Please enter another one!',
  },
  barcodeTaken: { tr: 'Barkod kullanımda!', en: 'The barcode is in use!' },
  unknownUnit: { tr: 'Geçersiz birim!', en: 'Invalid unit!' },
} satisfies Texts;
