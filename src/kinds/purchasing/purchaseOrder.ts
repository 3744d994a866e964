/*
 * Defines the order that is sent to a supplier, from its start page to the list and the header
 * edit. The start form yields a supplier record without address fields, `create` adds the module
 * and trade type, and `open` attaches the rules for both new and stored orders. Unlike the
 * receipts it sets no stock or balance rule and adds no daily summary entry.
 */
import { BaseDocument } from '../../document/document';
import { documentOptions } from '../../document/options';
import { PURCHASE_PRICES } from '../../document/prices';
import { type DocumentContext, type EvrakGirdisi, TICARET_TURU } from '../../document/types';
import { MODUL_TIP } from '../../domain/enums';
import { storedAs } from '../../domain/storedKinds';
import { editorPage } from '../../flow/editor';
import type { Kind } from '../../flow/kind';
import { controlLabel, edit, editHeader, print, remove } from '../../flow/listActions';
import { depoCari, tarih } from '../../flow/listLines';
import { getTmpTax } from '../../print/record/builders';
import { PRINT_KIND } from '../../print/targets';
import { PLAIN_HEADER_EDIT } from '../sales/fields';
import { SUPPLIER_HEADER, supplierRecord } from './supplier';
import { texts } from './texts';

/**
 * The rules are written out here instead of spreading RECEIPT_RULES, which would bring in the
 * stock and balance rules and the stop setting of receipts.
 */
const open = (evrak: EvrakGirdisi, context: DocumentContext): BaseDocument =>
  new BaseDocument(
    evrak,
    {
      options: documentOptions({
        depoMiktarGoster: 'yetki_depomiktar_satinalmasiparis',
        ayniKodlu: 'aynikodlu_satinalmasiparis',
        altIskonto: false,
        sifirFiyat: 'yetki_satinalmasiparis_fiyat_sıfır',
      }),
      // The user's own order of price sources holds for receipts only.
      prices: { standard: PURCHASE_PRICES.standard },
      stoppedBy: 'sipdursun',
    },
    context,
  );

export const purchaseOrder: Kind<BaseDocument> = {
  stored: storedAs.SATINALMA_SIPARIS,
  title: texts.purchaseOrder,
  pages: {
    start: '/zpages/pelmor_depo/satinalmasiparis/satinalmasiparissecim/',
    list: '/zpages/pelmor_depo/satinalmasiparis/satinalmasiparis/',
  },
  start: {
    layout: {
      fields: SUPPLIER_HEADER,
      seri_anahtari: 'seri_satinalmasiparis',
      depo: 'hedef',
      cari: 'picked',
    },
    checks: [
      'doviz',
      'seri',
      'sira',
      'depo',
      'cari',
      'belge_no',
      'belge_no_uzunluk',
      'evrak_tarihi',
    ],
    // The fixed fields come after the form's record, so nothing entered there can change the
    // module or the wholesale trade type.
    create: (form) =>
      open(
        {
          ...supplierRecord(form),
          modul_tip: MODUL_TIP.SATINALMA_SIPARIS,
          ticaret_turu: TICARET_TURU.TOPTAN,
        },
        { cari: form.cari },
      ),
  },
  open,
  editor: { title: () => 'Yeni Satınalma Sipariş', page: editorPage('document_body') },
  print: { record: getTmpTax, code: PRINT_KIND.FIRMA_SIPARIS, isOffered: () => false },
  list: {
    unsent: [tarih, depoCari],
    sent: [tarih, depoCari],
    actions: [edit, editHeader, remove, print, controlLabel],
  },
  headerEdit: {
    ...PLAIN_HEADER_EDIT,
    evrak_baslik: texts.purchaseOrderHeader,
    // Takes `temsilci_kodu` out of the changes and passes the other keys on, so a header edit
    // leaves the order's own value as it was.
    changes: ({ temsilci_kodu: _rep, ...changes }) => changes,
  },
};
