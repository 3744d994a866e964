/*
 * Defines the customer order: how it is started, opened, edited, printed and listed. The start
 * page leads to create, which builds the record from the typed header or, if quotations were
 * called for that header, from those quotations. callQuotations, create and the button below the
 * form share this link through a map keyed by the form object. Both sorts of order pass through
 * the same open, which tells them apart by modul_tip.
 */
import { html } from 'lit-html';
import { BaseDocument } from '../../document/document';
import { documentOptions } from '../../document/options';
import { SALES_PRICES } from '../../document/prices';
import type { DocumentContext, EvrakGirdisi } from '../../document/types';
import { MODUL_TIP } from '../../domain/enums';
import { storedAs } from '../../domain/storedKinds';
import { type HeaderForm, headerFault } from '../../entry/header';
import { editorPage } from '../../flow/editor';
import { isRefusal, type Kind, type Refusal } from '../../flow/kind';
import { edit, editHeader, print, remove } from '../../flow/listActions';
import { depoCari, siparisIcerigi, tarih } from '../../flow/listLines';
import { fillFromOrders, quotationLines } from '../../flow/orders/lines';
import type { CustomerOrders } from '../../flow/orders/selection';
import { aboutOrders, customerOrdersRecord, NUMBER_CHECKS } from '../../flow/orders/start';
import { summaryEntry } from '../../flow/summary';
import { getTmpTax } from '../../print/record/builders';
import { PRINT_KIND } from '../../print/targets';
import { VERI_TIPI } from '../../store/documents/dailySummary';
import { icon } from '../../ui/icon';
import { CUSTOMER_HEADER, NUMBER_AND_NOTES } from './fields';
import { orderRecord, quotation } from './quotation';
import { texts } from './texts';

function open(evrak: EvrakGirdisi, context: DocumentContext): BaseDocument {
  const isPlanned = Number(evrak.modul_tip) === MODUL_TIP.PLANLI_SIPARIS;
  // The siparis option is on for a planned order, or as soon as one line carries a sip_id. Null
  // and undefined both count as no link, but a sip_id of 0 counts as one. That way an order read
  // back with linked lines gets the option whatever its modul_tip.
  const options = documentOptions({
    depoMiktarGoster: 'yetki_depomiktar_siparis',
    rezerveGoster: true,
    ayniKodlu: 'aynikodlu_siparis',
    siparis: isPlanned || evrak.stok_listesi?.some((line) => (line.sip_id ?? null) !== null),
    siparisAsim: 'sip_miktarasim_firma_siparis',
    siparisDisi: 'sip_stokekler_firma_siparis',
    sifirFiyat: 'yetki_firmasiparis_fiyat_sıfır',
  });
  return new BaseDocument(
    evrak,
    {
      options,
      prices: SALES_PRICES,
      stoppedBy: 'sipdursun',
      checksZeroPrices: true,
      keepsToRange: !isPlanned,
    },
    context,
  );
}

const QUOTATIONS_PAGE = '/zpages/pelmor_satis/firmasiparis/firmasiparisonline/';

/** The quotations that were called for a header. They last as long as it does. */
const called = new WeakMap<HeaderForm, CustomerOrders>();

/** Customer, currency and warehouse are those of the quotations from now on. */
export function callQuotations(form: HeaderForm, teklifler: CustomerOrders): void {
  // The key is the form object itself, so the caller must pass the one the start page goes on
  // using; a copy would find no quotations in create.
  called.set(form, teklifler);
  // Only the field list is replaced. The spread keeps the rest of the layout, such as
  // seri_anahtari.
  form.layout = { ...form.layout, fields: NUMBER_AND_NOTES };
}

async function create(form: HeaderForm): Promise<BaseDocument | Refusal> {
  const teklifler = called.get(form);
  // Once quotations are called, the form no longer asks for customer, address, currency or
  // warehouse, so only the number checks apply. Otherwise an order has to pass the same checks as
  // a quotation.
  const fault = headerFault(form, teklifler ? NUMBER_CHECKS : quotation.start.checks);
  if (fault) return { refused: fault };
  if (!teklifler) return open(orderRecord(form, MODUL_TIP.FIRMA_SIPARIS), { cari: form.cari });
  const made = await customerOrdersRecord(form, teklifler);
  if (isRefusal(made)) return made;
  // modul_tip comes after the spread so that it replaces whatever the header brings. It is also
  // what makes open treat the order as planned and switch keepsToRange off.
  return open({ ...made.header, modul_tip: MODUL_TIP.PLANLI_SIPARIS }, { cari: made.cari });
}

function callButton(form: HeaderForm, leaveFor: (page: string) => void) {
  // Looked up at each rendering, so the button turns disabled and changes its text once
  // callQuotations has run for this form.
  const teklifler = called.get(form);
  return html`
    <button
      type="button"
      id="teklif-cagir-btn"
      class="button button-outline call-orders"
      ?disabled=${teklifler !== undefined}
      @click=${() => leaveFor(QUOTATIONS_PAGE)}
    >
      ${icon('file-import')}${teklifler ? 'Teklif Çağrıldı!' : 'Teklif Çağır'}
    </button>
    ${aboutOrders(teklifler)}
  `;
}

/**
 * The start checks are empty because create chooses between two sets itself. The header popup is
 * the quotation's with another title, so a change to its fields or checks there applies here too.
 */
export const customerOrder: Kind<BaseDocument> = {
  stored: storedAs.FIRMA_SIPARIS,
  title: texts.customerOrder,
  pages: {
    start: '/zpages/pelmor_satis/firmasiparis/firmasiparissecim/',
    list: '/zpages/pelmor_satis/firmasiparis/firmasiparis/',
  },
  stampsVisit: true,
  start: {
    layout: { fields: CUSTOMER_HEADER, seri_anahtari: 'seri_siparis' },
    checks: [],
    create,
    // Lines are filled in only when the header carries a siparis_seri_no; with an empty or absent
    // one the draft stays as it is.
    prepare: async (draft) => draft.evrak.siparis_seri_no && fillFromOrders(draft, quotationLines),
    below: callButton,
  },
  open,
  editor: {
    title: () => 'Yeni Firma Sipariş',
    page: editorPage('document_body'),
    catalogue: { right: 'yetki_siparis', name: 'Sipariş', completion: 'Sipariş Tamamla' },
  },
  summary: ({ total }, evrak) => [summaryEntry(VERI_TIPI.SIPARIS, evrak, total)],
  print: { record: getTmpTax, code: PRINT_KIND.FIRMA_SIPARIS },
  list: {
    unsent: [tarih, depoCari, siparisIcerigi],
    sent: [tarih, depoCari],
    actions: [edit, editHeader, remove, print],
  },
  headerEdit: { ...quotation.headerEdit, evrak_baslik: texts.customerOrderHeader },
};
