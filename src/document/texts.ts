/*
 * Holds the messages about a document and its stock lines, such as stock, price, VAT and discount
 * problems, as fixed pairs of Turkish and English under one key each.
 */
import type { Texts } from '../languages';

/**
 * `satisfies` checks the entries against `Texts` but keeps the exact keys in the type, so a
 * mistyped key fails to compile where it is used. The two stock messages differ in force:
 * `moreThanInStock` only states the excess, `notMoreThanInStock` forbids it. `stockHasChanged`
 * ends in a colon and has no quantities of its own, so it reads as complete only with a list after
 * it.
 */
export const texts = {
  nothingToSave: {
    tr: 'Hiç stok eklemediniz. Evrakı kaydetmek için en az bir stok eklemelisiniz.',
    en: 'You have not added any stock. You must add at least one stock to save the document.',
  },
  moreThanInStock: {
    tr: 'Satış Miktarı Eldeki Miktardan Fazla!',
    en: 'Sales Amount More Than Available!',
  },
  notMoreThanInStock: {
    tr: 'Satış Miktarı Eldeki Miktardan Fazla Olamaz!',
    en: 'Sales Amount Can Not Be More Than The Amount Available!',
  },
  stockHasChanged: {
    tr: 'Depodaki miktar değişti. Evraktaki miktarlar:',
    en: 'The warehouse holds other quantities by now. Those of the document:',
  },
  vatUnknown: {
    tr: 'Bu stokun KDV oranı bilinmiyor! Lütfen şirketinize bildirin.',
    en: "This item's VAT rate is unknown! Please tell your company.",
  },
  priceUnknown: {
    tr: 'Bu stokun fiyatı okunamadı! Lütfen şirketinize bildirin.',
    en: "This item's price could not be read! Please tell your company.",
  },
  negativePrice: {
    tr: 'Fiyat sıfırdan küçük olamaz!',
    en: 'The price can not be below zero!',
  },
  discountedBelowZero: {
    tr: 'İskontolar fiyattan fazla!',
    en: 'The discounts are more than the price!',
  },
  closedForSale: {
    tr: 'Bu stok depoda satışa kapalıdır!',
    en: 'This product or service is closed for sale at the warehouse!',
  },
  notUsable: {
    tr: 'Bu stok depoda kullanılamaz!',
    en: 'This product or service is not available in the warehouse!',
  },
  closedForOrder: {
    tr: 'Bu stok depoda siparişe kapalıdır!',
    en: 'This stock is closed to order in the warehouse!',
  },
} satisfies Texts;
