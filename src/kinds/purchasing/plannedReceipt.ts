/*
 * Defines the goods receipt that is made from a supplier's orders, and the page on which those
 * orders are picked. The order page searches the purchase orders online, stores the selection and
 * moves to the start page. There the header form and the selected orders go through `create`,
 * which builds the document that the editor opens. Rules, summary and print settings come from the
 * parts that receipts share.
 */
import { BaseDocument } from '../../document/document';
import { documentOptions } from '../../document/options';
import { type DocumentContext, type EvrakGirdisi, TICARET_TURU } from '../../document/types';
import { MODUL_TIP } from '../../domain/enums';
import { NO_PAPER_DATE } from '../../domain/evrak';
import { storedAs } from '../../domain/storedKinds';
import type { HeaderForm } from '../../entry/header';
import { editorPage } from '../../flow/editor';
import { isRefusal, type Kind, type Refusal } from '../../flow/kind';
import { controlLabel, edit, editHeader, print, remove } from '../../flow/listActions';
import { depoCari, firmaAdi, siparisIcerigi, tarih } from '../../flow/listLines';
import { supplierOrderLines } from '../../flow/orders/lines';
import {
  CUSTOMER_NAME,
  CUSTOMER_SEARCH,
  customerFilter,
  customerOrders,
  NUMBER_AND_DATE,
  type OrderPage,
  SAME,
} from '../../flow/orders/orderPage';
import {
  type CustomerOrders,
  selectedCustomerOrders,
  selectOrders,
} from '../../flow/orders/selection';
import {
  behindOrders,
  customerOrdersRecord,
  NUMBER_CHECKS,
  startFromOrders,
} from '../../flow/orders/start';
import { type OnlineOrder, online_siparis_getir, SIP_TIPI } from '../../sync/online/orders';
import { navigate } from '../../ui/screen';
import { NUMBER_AND_NOTES, PLAIN_HEADER_EDIT } from '../sales/fields';
import { RECEIPT_RULES, RECEIPT_STEPS } from './supplier';
import { texts } from './texts';

/**
 * Spreads the shared receipt rules and adds the options of a document that is bound to orders,
 * such as the settings for exceeding an order and for goods outside it. `create` calls it too, so
 * new and reopened documents follow the same rules.
 */
const open = (evrak: EvrakGirdisi, context: DocumentContext): BaseDocument =>
  new BaseDocument(
    evrak,
    {
      ...RECEIPT_RULES,
      options: documentOptions({
        depoMiktarGoster: 'yetki_depomiktar_planli_malkabul',
        siparis: true,
        siparisAsim: 'sip_miktarasim_planli_malkabul',
        siparisDisi: 'sip_stokekler_planli_malkabul',
        altIskonto: false,
        sifirFiyat: 'yetki_malkabulplanli_fiyat_sıfır',
      }),
      checksZeroPrices: true,
    },
    context,
  );

/**
 * A refusal from the orders is handed on unchanged. The fixed fields follow the spread and so win
 * over the header: a planned receipt is wholesale and is never created as a return.
 */
async function create(form: HeaderForm, orders: CustomerOrders): Promise<BaseDocument | Refusal> {
  const made = await customerOrdersRecord(form, orders);
  if (isRefusal(made)) return made;
  return open(
    {
      ...made.header,
      modul_tip: MODUL_TIP.PLANLI_MALKABUL,
      ticaret_turu: TICARET_TURU.TOPTAN,
      normal_iade: 0,
    },
    { cari: made.cari },
  );
}

/**
 * In `pages`, `start` and `list` come after the spread and win over entries of the same name from
 * `behindOrders`.
 */
export const plannedReceipt: Kind<BaseDocument> = {
  stored: storedAs.PLANLI_MALKABUL,
  title: texts.plannedReceipt,
  pages: {
    ...behindOrders('/zpages/pelmor_depo/malkabulplanli/malkabulplanlionline/'),
    start: '/zpages/pelmor_depo/malkabulplanli/malkabulplanlisecim/',
    list: '/zpages/pelmor_depo/malkabulplanli/malkabulplanli/',
  },
  dropsOrders: 'stored',
  start: startFromOrders({
    layout: {
      fields: ['evrak_turu', ...NUMBER_AND_NOTES],
      seri_anahtari: 'seri_planli_malkabul',
      evrak_turu_yetkisi: 'yetki_evrak_turu_malkabul',
      bos_belge_tarihi: NO_PAPER_DATE,
    },
    checks: [...NUMBER_CHECKS, 'belge_no_uzunluk'],
    selected: selectedCustomerOrders,
    create,
    lines: supplierOrderLines,
  }),
  open,
  editor: { title: () => 'Yeni Planlı Malkabul', page: editorPage('document_body') },
  ...RECEIPT_STEPS,
  list: {
    unsent: [firmaAdi, tarih, depoCari, siparisIcerigi],
    sent: [firmaAdi, tarih, depoCari],
    actions: [edit, editHeader, remove, print, controlLabel],
  },
  headerEdit: {
    ...PLAIN_HEADER_EDIT,
    evrak_baslik: texts.plannedReceiptHeader,
    bos_belge_tarihi: NO_PAPER_DATE,
  },
};

export const supplierOrders: OrderPage<OnlineOrder> = {
  kind: plannedReceipt,
  layout: { ...CUSTOMER_SEARCH, depo: 'hedef' },
  // The page's filter is translated before the query, which asks for purchase orders only.
  search: (filter) => online_siparis_getir(SIP_TIPI.SATINALMA, customerFilter(filter)),
  columns: [...NUMBER_AND_DATE, CUSTOMER_NAME],
  rules: [SAME.customer, SAME.currencyAndRate],
  // The orders must be selected before the page changes, because the start page takes them from
  // `selectedCustomerOrders`.
  take(orders, filter) {
    selectOrders(customerOrders(orders, filter));
    navigate(plannedReceipt.pages.start);
  },
};
