/*
 * Defines the goods receipt that is entered without an order, and the return of such goods. The
 * start form's checks run without the document number, since `numbering` treats it by direction: a
 * receipt needs the supplier's number, a return is issued like a document of our own. `create`
 * joins that number to the supplier record, and `open` adds the shared receipt rules.
 */
import { BaseDocument } from '../../document/document';
import { documentOptions } from '../../document/options';
import { type DocumentContext, type EvrakGirdisi, isReturn } from '../../document/types';
import { EVRAK_SERI_TIP, MODUL_TIP } from '../../domain/enums';
import { storedAs } from '../../domain/storedKinds';
import { type HeaderForm, headerFault } from '../../entry/header';
import { editorPage } from '../../flow/editor';
import { isRefusal, type Kind, type Refusal } from '../../flow/kind';
import { controlLabel, edit, editHeader, print, remove } from '../../flow/listActions';
import { cariAdi, depoCari, tarih } from '../../flow/listLines';
import { issuedTo, numberedBy } from '../sales/eDocuments';
import { PLAIN_HEADER_EDIT } from '../sales/fields';
import { RECEIPT_RULES, RECEIPT_STEPS, SUPPLIER_HEADER, supplierRecord } from './supplier';
import { texts } from './texts';

/**
 * The start form and the numbering share this key, so the series offered on the page is the one
 * that the number is drawn from.
 */
const KEY = EVRAK_SERI_TIP.SERI_PLANSIZ_MALKABUL;

const open = (evrak: EvrakGirdisi, context: DocumentContext): BaseDocument =>
  new BaseDocument(
    evrak,
    {
      ...RECEIPT_RULES,
      options: documentOptions({
        depoMiktarGoster: 'yetki_depomiktar_plansiz_malkabul',
        altIskonto: false,
        sifirFiyat: 'yetki_malkabul_fiyat_sıfır',
      }),
    },
    context,
  );

/** A receipt bears the supplier's document number; a return is a document that we issue. */
function numbering(form: HeaderForm) {
  // The return path is given `belge_no` to handle and skips the length check that a receipt gets.
  if (isReturn(form.values)) return issuedTo(form.cari, form, KEY, ['belge_no']);
  // A fault becomes a refusal object, which `create` recognises with `isRefusal`.
  const fault = headerFault(form, ['belge_no', 'belge_no_uzunluk']);
  return fault ? { refused: fault } : numberedBy(KEY);
}

async function create(form: HeaderForm): Promise<BaseDocument | Refusal> {
  // Awaited because the two paths of `numbering` need not both answer at once. A refusal ends
  // here, before a document exists.
  const number = await numbering(form);
  if (isRefusal(number)) return number;
  const modul_tip = MODUL_TIP.PLANSIZ_MALKABUL;
  // The number is spread after the form's record, so its fields win over what was entered.
  return open({ ...supplierRecord(form), ...number, modul_tip }, { cari: form.cari });
}

/**
 * Unlike the planned receipt, its start form asks for the trade type and whether the document is a
 * return.
 */
export const unplannedReceipt: Kind<BaseDocument> = {
  stored: storedAs.PLANSIZ_MALKABUL,
  title: texts.unplannedReceipt,
  pages: {
    start: '/zpages/pelmor_depo/malkabulplansiz/malkabulplansizsecim/',
    list: '/zpages/pelmor_depo/malkabulplansiz/malkabulplansiz/',
  },
  start: {
    layout: {
      fields: ['ticaret_turu', 'evrak_turu', 'normal_iade', ...SUPPLIER_HEADER],
      seri_anahtari: KEY,
      evrak_turu_yetkisi: 'yetki_evrak_turu_malkabul',
      depo: 'hedef',
      isPurchase: true,
    },
    checks: ['doviz', 'seri', 'sira', 'depo', 'cari', 'evrak_tarihi'],
    create,
  },
  open,
  editor: { title: () => 'Yeni Plansız Malkabul', page: editorPage('document_body') },
  ...RECEIPT_STEPS,
  list: {
    unsent: [cariAdi, tarih, depoCari],
    sent: [cariAdi, tarih, depoCari],
    actions: [edit, editHeader, remove, print, controlLabel],
  },
  headerEdit: { ...PLAIN_HEADER_EDIT, evrak_baslik: texts.unplannedReceiptHeader },
};
