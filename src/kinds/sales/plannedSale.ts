/*
 * Defines the planned sale, which is made from customer orders, and the page on which those orders
 * are searched and ticked. Control runs from ordersToSell, which stores the selection and moves to
 * the start page, to create, which turns the orders and the form into a numbered record, and then
 * to open, which wraps it in a SaleDocument. Each step before open can answer with a refusal,
 * which is returned instead of a document.
 */
import { documentOptions } from '../../document/options';
import { SALES_PRICES } from '../../document/prices';
import { SaleDocument } from '../../document/sale';
import { type DocumentContext, type EvrakGirdisi, isInvoice } from '../../document/types';
import { EVRAK_SERI_TIP, MODUL_TIP } from '../../domain/enums';
import { NO_PAPER_DATE } from '../../domain/evrak';
import { IN_RETURNS_OUT } from '../../domain/stockMoves';
import { storedAs } from '../../domain/storedKinds';
import type { HeaderForm } from '../../entry/header';
import { editorPage } from '../../flow/editor';
import { isRefusal, type Kind, type Refusal } from '../../flow/kind';
import { controlLabel, edit, editHeader, print, voidAndRemove } from '../../flow/listActions';
import { depoCari, siparisIcerigi, tarih } from '../../flow/listLines';
import { customerOrderLines } from '../../flow/orders/lines';
import {
  CUSTOMER_NAME,
  CUSTOMER_SEARCH,
  customerFilter,
  customerOrders,
  type OrderPage,
  SAME,
} from '../../flow/orders/orderPage';
import {
  type CustomerOrders,
  numberOf,
  selectedCustomerOrders,
  selectOrders,
} from '../../flow/orders/selection';
import { behindOrders, customerOrdersRecord, startFromOrders } from '../../flow/orders/start';
import { getTmpTax } from '../../print/record/builders';
import { type OnlineOrder, online_siparis_getir, SIP_TIPI } from '../../sync/online/orders';
import { navigate } from '../../ui/screen';
import { voidUnfinished } from '../terminal/voids';
import { howManyDeposits } from './depositQuestion';
import { issuedTo } from './eDocuments';
import { NUMBER_AND_NOTES, PLAIN_HEADER_EDIT } from './fields';
import { mustCollectFirst } from './riskLimit';
import { INVOICE_STEPS, notForTerminal, type Sale, type SaleEvrak, sale } from './sale';
import { texts } from './texts';

/**
 * Names the counter for the start page's series and is also the paperKey given to issuedTo, so a
 * sale that stays on paper is recorded under the counter whose number the page showed.
 */
const KEY = EVRAK_SERI_TIP.SERI_PLANLI_SATIS;

/**
 * The siparis option is fixed to true here, whereas a customer order works it out from its type
 * and lines.
 */
const open = (evrak: EvrakGirdisi<SaleEvrak>, context: DocumentContext): Sale =>
  new SaleDocument<SaleEvrak>(
    evrak,
    {
      options: documentOptions({
        depoMiktarKontrol: 'miktarkontrol_planli_satis',
        depoMiktarGoster: 'yetki_depomiktar_planli_satis',
        siparis: true,
        siparisAsim: 'sip_miktarasim_planli_satis',
        siparisDisi: 'sip_stokekler_planli_satis',
        depozito: true,
      }),
      prices: SALES_PRICES,
      stock: storedAs.PLANLI_SATIS.stock,
      balance: IN_RETURNS_OUT,
      stoppedBy: 'satisdursun',
      checksZeroPrices: true,
      howManyDeposits,
    },
    context,
  );

async function create(form: HeaderForm, orders: CustomerOrders): Promise<Sale | Refusal> {
  const made = await customerOrdersRecord(form, orders);
  if (isRefusal(made)) return made;
  const { header, cari } = made;
  // The belge_no checks are passed along instead of standing among the start checks: a sale
  // numbered by an electronic counter gets its document number inside issuedTo, so what the page
  // holds must not block it.
  const number = await issuedTo(cari, form, KEY, ['belge_no', 'belge_no_uzunluk']);
  if (isRefusal(number)) return number;
  // A refusal from notForTerminal wins; only null or undefined lets open run. In the record,
  // number follows header, so the document type, series and number decided by issuedTo replace
  // those of the orders. A customer without an address id gets 0.
  return (
    notForTerminal(header.doviz_sembol) ??
    open(
      {
        ...header,
        ...number,
        cari_id: cari?.cari_id,
        cari_adres_id: cari?.cari_adres_id ?? 0,
        modul_tip: MODUL_TIP.PLANLI_SATIS,
        normal_iade: 0,
      },
      { cari },
    )
  );
}

/**
 * Order matters in the spreads. The own start and list pages follow behindOrders, and fault
 * follows startFromOrders, so the later ones win. That fault keeps a planned sale from being
 * started while an invoice is suspended.
 */
export const plannedSale: Kind<Sale> = {
  stored: storedAs.PLANLI_SATIS,
  title: texts.plannedSale,
  pages: {
    ...behindOrders('/zpages/pelmor_depo/satisplanli/satisplanlionline/'),
    start: '/zpages/pelmor_depo/satisplanli/satisplanlisecim/',
    list: '/zpages/pelmor_depo/satisplanli/satisplanli/',
  },
  dropsOrders: 'closed',
  start: {
    ...startFromOrders({
      layout: {
        fields: ['evrak_turu', ...NUMBER_AND_NOTES],
        seri_anahtari: KEY,
        evrak_turu_yetkisi: 'yetki_evrak_turu_satis',
        bos_belge_tarihi: NO_PAPER_DATE,
      },
      checks: ['seri', 'sira', 'evrak_tarihi'],
      selected: selectedCustomerOrders,
      create,
      lines: customerOrderLines,
    }),
    fault: mustCollectFirst,
  },
  open,
  editor: {
    title: () => 'Yeni Planlı Satış',
    page: editorPage('document_body'),
    fault: sale.editor.fault,
  },
  ...INVOICE_STEPS,
  print: {
    record: getTmpTax,
    // The document type itself serves as the print code; Number is needed because issuedTo may
    // deliver it as text. Only invoices are offered for printing.
    code: ({ evrak_turu }) => Number(evrak_turu),
    isOffered: isInvoice,
  },
  list: {
    unsent: [tarih, depoCari, siparisIcerigi, voidUnfinished],
    sent: [tarih, depoCari],
    actions: [edit, editHeader, voidAndRemove, print, { ...controlLabel, isOffered: () => true }],
  },
  headerEdit: {
    ...PLAIN_HEADER_EDIT,
    evrak_baslik: texts.plannedSaleHeader,
    bos_belge_tarihi: NO_PAPER_DATE,
  },
};

/**
 * Orders ticked together become one sale with one header, hence the rules on trade type, customer
 * and currency. The exchange rate isn't among them, unlike for quotations called into an order.
 */
export const ordersToSell: OrderPage<OnlineOrder> = {
  kind: plannedSale,
  layout: CUSTOMER_SEARCH,
  search: (filter) => online_siparis_getir(SIP_TIPI.MUSTERI, customerFilter(filter)),
  columns: [
    { title: 'Seri-Sıra', text: numberOf },
    { title: 'Tarih', text: ({ tarih }) => tarih },
    CUSTOMER_NAME,
    { title: 'Sorumluluk Merkezi', text: ({ sorumluluk_merkezi }) => sorumluluk_merkezi },
  ],
  isTable: true,
  rules: [SAME.tradeType, SAME.customer, SAME.currency],
  take(orders, filter) {
    // The selection has to be stored before the page changes, because the start page takes its
    // orders from selectedCustomerOrders.
    selectOrders(customerOrders(orders, filter));
    navigate(plannedSale.pages.start);
  },
};
