/*
 * Defines the quotation, from its start page to its lists and header popup. Its create builds a
 * record with orderRecord and hands it to open, which makes a plain BaseDocument. The customer
 * order builds on this code as well: it uses orderRecord for its own records and takes over the
 * start checks and the header popup.
 */
import { BaseDocument } from '../../document/document';
import { documentOptions } from '../../document/options';
import { SALES_PRICES } from '../../document/prices';
import type { DocumentContext, EvrakGirdisi } from '../../document/types';
import { MODUL_TIP } from '../../domain/enums';
import { storedAs } from '../../domain/storedKinds';
import { userNumber } from '../../domain/user';
import { type HeaderForm, tradeRecord } from '../../entry/header';
import { editorPage } from '../../flow/editor';
import type { Kind } from '../../flow/kind';
import { edit, editHeader, print, remove } from '../../flow/listActions';
import { depoCari, firmaAdi, tarih } from '../../flow/listLines';
import { getTmpTax } from '../../print/record/builders';
import { PRINT_KIND } from '../../print/targets';
import { CUSTOMER_HEADER, HEADER_EDIT_FIELDS } from './fields';

/**
 * No order options are set, since a quotation isn't made from earlier documents, and keepsToRange
 * holds without exception. A customer order drops that rule when it is planned.
 */
const open = (evrak: EvrakGirdisi, context: DocumentContext): BaseDocument =>
  new BaseDocument(
    evrak,
    {
      options: documentOptions({
        depoMiktarGoster: 'yetki_depomiktar_teklif',
        rezerveGoster: true,
        sifirFiyat: 'yetki_teklif_fiyat_sıfır',
      }),
      prices: SALES_PRICES,
      stoppedBy: 'sipdursun',
      keepsToRange: true,
    },
    context,
  );

/** The header of a quotation or an order. Their trade type is the user's, not chosen on the page. */
export const orderRecord = (form: HeaderForm, modul_tip: MODUL_TIP): EvrakGirdisi => ({
  ...tradeRecord(form),
  ticaret_turu: userNumber('siparis_ticaret_turu'),
  modul_tip,
});

/**
 * Using satisfies checks the object against Kind but keeps its own narrower type, so customerOrder
 * can read start.checks and headerEdit exactly as written here. Changing either one changes
 * customer orders too.
 */
export const quotation = {
  stored: storedAs.TEKLIF,
  title: 'Teklif',
  pages: {
    start: '/zpages/pelmor_satis/teklif/teklifsecim/',
    list: '/zpages/pelmor_satis/teklif/teklif/',
  },
  start: {
    layout: { fields: CUSTOMER_HEADER, seri_anahtari: 'seri_teklif' },
    checks: [
      'doviz',
      'seri',
      'sira',
      'depo',
      'cari',
      'adres',
      'belge_no',
      'belge_no_uzunluk',
      'evrak_tarihi',
    ],
    // orderRecord puts the user's trade type over the one from tradeRecord, so a value in the form
    // has no effect. The customer travels separately, as context for the document.
    create: (form) => open(orderRecord(form, MODUL_TIP.TEKLIF), { cari: form.cari }),
  },
  open,
  editor: {
    title: () => 'Yeni Teklif',
    page: editorPage('document_body'),
    catalogue: { right: 'yetki_teklif', name: 'Teklif', completion: 'Teklif Tamamla' },
  },
  print: { record: getTmpTax, code: PRINT_KIND.TEKLIF },
  list: {
    unsent: [firmaAdi, tarih, depoCari],
    sent: [firmaAdi, tarih, depoCari],
    actions: [edit, editHeader, remove, print],
  },
  headerEdit: {
    evrak_baslik: 'Teklif Üst Bilgisi',
    fields: HEADER_EDIT_FIELDS,
    checks: ['seri', 'sira', 'evrak_tarihi'],
    saatli: true,
  },
} satisfies Kind<BaseDocument>;
