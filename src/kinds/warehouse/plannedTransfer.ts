/*
 * Defines the transfer that ships what branches have ordered, from its start page to saving,
 * printing and listing, and the order page that leads to it. The order page stores the selection
 * first and then navigates; the start page reads that selection back and builds the document from
 * it. Creating a document and editing its header both work out the target through targetRecord, so
 * the choice of transit has the same effect in both.
 */
import type { Numeral } from '../../base/numbers';
import { BaseDocument } from '../../document/document';
import type { DocumentContext, EvrakGirdisi } from '../../document/types';
import { MODUL_TIP } from '../../domain/enums';
import type { Header } from '../../domain/evrak';
import { storedAs } from '../../domain/storedKinds';
import { chosenText, DIRECT_DELIVERY, type HeaderField, type HeaderForm } from '../../entry/header';
import { editorPage } from '../../flow/editor';
import type { Kind } from '../../flow/kind';
import { edit, editHeader, print, remove } from '../../flow/listActions';
import { siparisIcerigi, tarihSaat } from '../../flow/listLines';
import { linesToShip } from '../../flow/orders/lines';
import type { OrderPage } from '../../flow/orders/orderPage';
import { selectedBranchOrders, selectOrders } from '../../flow/orders/selection';
import { behindOrders, NUMBER_CHECKS, startFromOrders } from '../../flow/orders/start';
import { texts as orderTexts } from '../../flow/orders/texts';
import { ceviriGetir } from '../../languages';
import { words } from '../../languages/words';
import { plannedTransferRecord } from '../../print/record/builders';
import { PRINT_KIND } from '../../print/targets';
import { type BranchOrder, SORGULAMA_TIPI } from '../../sync/online/orders';
import { navigate } from '../../ui/screen';
import {
  branchOrderPage,
  branchOrders,
  branchOrdersRecord,
  hedefKaynak,
  onlyOrdered,
} from './branchOrders';
import { checkOffOrderLines } from './offOrderLines';
import { closeShippedOrders } from './orderClosing';
import { showPickingList } from './pickingPopup';
import { texts } from './texts';
import { kaynakHedef, type SevkDocument, type SevkEvrak, transferRules } from './transferHeader';

/**
 * The target is not among these fields: it follows from depoid_nakliye and the ordering branch.
 */
const FIELDS: readonly HeaderField[] = [
  'depoid_nakliye',
  'seri_no',
  'sira_no',
  'evrak_tarihi',
  'belge_no',
  'belge_tarihi',
  'aciklama',
];

/**
 * With transit, depoid_hedef holds the transit warehouse and siparis_depo keeps the branch, so
 * that a later edit can still find it.
 */
interface Target extends Pick<SevkEvrak, 'depoid_hedef' | 'depoadi_hedef'> {
  /** The branch that has ordered, while a transit warehouse is the target. */
  siparis_depo?: { depoid: Numeral; depoadi: string } | undefined;
}

/** Where the goods go by the form's choice of transit. */
function targetRecord(
  form: HeaderForm,
  { depoid_hedef = '', depoadi_hedef = '', siparis_depo }: Target,
) {
  const { depoid_nakliye } = form.values;
  // siparis_depo comes first because depoid_hedef is then only the transit warehouse. With transit
  // 5 for branch 8, the record holds target 5 and siparis_depo 8; a change to direct delivery
  // takes 8 from siparis_depo and makes it the target again.
  const branch = siparis_depo ?? { depoid: depoid_hedef, depoadi: depoadi_hedef };
  const isDirect = depoid_nakliye === DIRECT_DELIVERY;
  // siparis_depo is written out even when undefined, so that spreading this result over an older
  // record replaces the branch kept there.
  return {
    depoid_nakliye,
    depoid_hedef: isDirect ? branch.depoid : depoid_nakliye,
    depoadi_hedef: isDirect ? branch.depoadi : chosenText(form, 'depoid_nakliye').trim(),
    siparis_depo: isDirect ? undefined : branch,
  };
}

const open = (evrak: EvrakGirdisi<SevkEvrak>, context?: DocumentContext): SevkDocument =>
  new BaseDocument<SevkEvrak>(evrak, { ...transferRules(evrak), options: onlyOrdered() }, context);

export const plannedTransfer: Kind<SevkDocument> = {
  stored: storedAs.PLANLI_DEPO_SEVK,
  title: texts.plannedTransfer,
  pages: {
    ...behindOrders('/zpages/pelmor_depo/deposevkplanli/deposevkplanlionline/'),
    start: '/zpages/pelmor_depo/deposevkplanli/deposevkplanlisecim/',
    list: '/zpages/pelmor_depo/deposevkplanli/deposevkplanli/',
  },
  start: startFromOrders({
    layout: { fields: FIELDS, seri_anahtari: 'seri_planli_deposevk' },
    checks: NUMBER_CHECKS,
    selected: selectedBranchOrders,
    create(form, orders) {
      const target = targetRecord(form, orders);
      // Its source may have been chosen after the search, and nobody could change it later.
      if (String(target.depoid_hedef) === orders.depoid_kaynak) {
        // Compares the target after the choice of transit, so a transit warehouse equal to the
        // source is refused too: source 1 with transit 1 gives target 1.
        return { refused: ceviriGetir(words.sameWarehouse) };
      }
      // The order of the spreads matters: `target` has to follow the orders' record, so that its
      // target fields win.
      return open({
        ...branchOrdersRecord(form, orders),
        ...target,
        modul_tip: MODUL_TIP.PLANLI_DEPO_SEVK,
      });
    },
    lines: linesToShip,
  }),
  open,
  editor: { title: () => 'Yeni Planlı Depo Sevk', page: editorPage('document_body_sevk') },
  // The closing of orders is reached only when checkOffOrderLines returns null or undefined; any
  // other result is returned at once.
  check: async ({ draft }) => (await checkOffOrderLines(draft)) ?? closeShippedOrders(draft),
  savedText: () => texts.transferSaved,
  print: { record: plannedTransferRecord, code: PRINT_KIND.DEPOSEVK },
  list: {
    unsent: [tarihSaat, hedefKaynak, siparisIcerigi],
    sent: [tarihSaat, kaynakHedef],
    actions: [edit, editHeader, remove, print],
  },
  headerEdit: {
    evrak_baslik: texts.plannedTransferHeader,
    fields: [...FIELDS, 'sorumluluk_merkezi'],
    changeable: { fields: ['depoid_nakliye'] },
    correctable: ['depoid_kaynak'],
    checks: ['seri', 'sira', 'nakliye_depo', 'evrak_tarihi'],
    // The stored header supplies the branch, the form the new transit. Spread last, so that the
    // target fields follow the changed transit and not the usual changes.
    changes: (usual, form, stored: Header & Target) => ({
      ...usual,
      ...targetRecord(form, stored),
    }),
  },
};

/**
 * Orders taken together must agree in depo_no; otherwise the message about mixed warehouses
 * applies.
 */
export const ordersToShip: OrderPage<BranchOrder> = {
  kind: plannedTransfer,
  ...branchOrderPage(SORGULAMA_TIPI.SEVK),
  rules: [{ same: ['depo_no'], otherwise: orderTexts.mixedWarehouses }],
  take(orders, filter) {
    // Must come before navigating, since the start page reads the selection through
    // selectedBranchOrders.
    selectOrders(branchOrders(orders, filter));
    navigate(plannedTransfer.pages.start);
  },
  preview: {
    text: texts.preview,
    show(orders, filter) {
      const selected = branchOrders(orders, filter);
      // The preview stores the selection as well, just as `take` does, but stays on the page.
      selectOrders(selected);
      return showPickingList(selected, orders);
    },
  },
};
