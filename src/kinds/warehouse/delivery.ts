/*
 * Lets a branch confirm the goods of an order, from the page of open orders to the editor.
 * ordersToConfirm stores the chosen order as the selection and asks for a new delivery; the start
 * of `delivery` then reads that selection to make the header and the lines. When the draft is
 * checked, closeDeliveredOrders settles what becomes of the order.
 */
import { BaseDocument } from '../../document/document';
import { DEPOMIKTAR_KONTROL_TIP } from '../../document/options';
import type { DocumentContext, EvrakGirdisi } from '../../document/types';
import { MODUL_TIP } from '../../domain/enums';
import { storedAs } from '../../domain/storedKinds';
import { DIRECT_DELIVERY, newHeader } from '../../entry/header';
import { acceptsClock } from '../../flow/clock';
import { editorPage, openEditor } from '../../flow/editor';
import { showRefusal } from '../../flow/failures';
import { isRefusal, type Kind } from '../../flow/kind';
import { edit, remove } from '../../flow/listActions';
import { siparisIcerigi, tarihSaat } from '../../flow/listLines';
import { linesToAccept } from '../../flow/orders/lines';
import type { OrderPage } from '../../flow/orders/orderPage';
import { selectedBranchOrders, selectOrders } from '../../flow/orders/selection';
import { startFromOrders } from '../../flow/orders/start';
import { newDocument } from '../../flow/start';
import { type BranchOrder, SORGULAMA_TIPI } from '../../sync/online/orders';
import {
  branchOrderPage,
  branchOrders,
  branchOrdersRecord,
  hedefKaynak,
  onlyOrdered,
  SEEN_FROM_BRANCH,
} from './branchOrders';
import { closeDeliveredOrders } from './orderClosing';
import { type SevkDocument, type SevkEvrak, transferRules } from './transferHeader';

/**
 * depo_miktar_kontrol_tip stands after onlyOrdered, so it holds whatever that gives. Only the
 * prices are taken from transferRules; the other rules are set here and do not depend on the
 * header.
 */
const open = (evrak: EvrakGirdisi<SevkEvrak>, context?: DocumentContext): SevkDocument =>
  new BaseDocument<SevkEvrak>(
    evrak,
    {
      // The goods have left their source already.
      options: { ...onlyOrdered(), depo_miktar_kontrol_tip: DEPOMIKTAR_KONTROL_TIP.YOK },
      prices: transferRules(evrak).prices,
      isUnpaid: true,
      mayBeEmpty: true,
      aboveOrderText: 'Yüklü Miktardan fazla stok eklenemez!',
    },
    context,
  );

/** A branch says what has arrived of one order. It moves no stock, and has no start page. */
export const delivery: Kind<SevkDocument> = {
  stored: storedAs.SUBE_SIPARIS_TESLIM,
  title: 'Şube Sipariş Teslim Onay',
  pages: {
    start: '/zpages/pelmor_depo/subeteslimonay/subeteslimonayonline/',
    list: '/zpages/pelmor_depo/subeteslimonay/subeteslimonay/',
  },
  start: {
    right: 'yetki_deposevk_teslim',
    ...startFromOrders({
      layout: { fields: ['evrak_tarihi', 'belge_tarihi'] },
      checks: [],
      selected: selectedBranchOrders,
      // The first serial and number are enough, because the rule of ordersToConfirm lets only
      // orders with the same seri_no and sira_no be chosen together. The fields after the spread
      // replace those that branchOrdersRecord may bring, so it has to stay first.
      create: (form, orders) =>
        open({
          ...branchOrdersRecord(form, orders),
          seri_no: `XXXXXX${orders.siparis_seri_no[0]}`,
          sira_no: orders.siparis_sira_no[0] ?? '',
          depoid_nakliye: Number(DIRECT_DELIVERY),
          sorumluluk_merkezi: '',
          modul_tip: MODUL_TIP.SUBE_SIPARIS_TESLIM,
        }),
      lines: linesToAccept,
    }),
  },
  open,
  editor: { title: () => 'Yeni Şube Sipariş Teslim Onay', page: editorPage('document_body_sevk') },
  // Changes the draft as well as checking it: the state of the order is written into its header. A
  // question left without an answer gives CANCELLED instead.
  check: ({ draft }) => closeDeliveredOrders(draft),
  savedText: () =>
    'Evrak kaydedildi. Evrağı sunucuya göndermek için Veri Gönder menüsünü kullanınız.',
  list: { unsent: [tarihSaat, hedefKaynak, siparisIcerigi], actions: [edit, remove] },
};

/**
 * `rules` and `take` come after the spread, and so hold over anything that branchOrderPage
 * supplies under these names.
 */
export const ordersToConfirm: OrderPage<BranchOrder> = {
  kind: delivery,
  ...branchOrderPage(SORGULAMA_TIPI.TESLIM_ONAY, SEEN_FROM_BRANCH),
  rules: [{ same: ['seri_no', 'sira_no'], otherwise: 'Yalnızca Bir Adet Evrak Seçilebilir!' }],
  // Replaces the start page, so the steps that lead to a document are all taken here. If the clock
  // is not accepted, it ends before the selection is touched.
  async take(orders, filter) {
    // No start page asks.
    if (!(await acceptsClock())) return;
    // Must come before newDocument: the start of a delivery takes its orders from
    // selectedBranchOrders and not from an argument, so it would otherwise see an earlier
    // selection or none.
    selectOrders(branchOrders(orders, filter));
    const draft = await newDocument(delivery, await newHeader(delivery.start.layout));
    // newDocument gives either a refusal or a draft. A refusal is shown to the user, and no editor
    // opens.
    if (isRefusal(draft)) await showRefusal(draft);
    else await openEditor({ kind: delivery, draft });
  },
};
