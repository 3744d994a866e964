import { html } from 'lit-html';
import { documentOptions } from '../../document/options';
import { userNumber } from '../../domain/user';
import {
  chosenText,
  currencyRecord,
  type HeaderForm,
  type HeaderLayout,
  headerRecord,
  notesRecord,
} from '../../entry/header';
import { listLine } from '../../flow/listLines';
import {
  NUMBER_AND_DATE,
  type OrderPage,
  periodOf,
  type Ticked,
} from '../../flow/orders/orderPage';
import { type BranchOrders, numbersOf } from '../../flow/orders/selection';
import {
  type BranchOrder,
  online_sube_siparis_getir,
  type SORGULAMA_TIPI,
} from '../../sync/online/orders';
import { texts } from './texts';
import { ORDER_LABELS } from './transferHeader';

/* What the two ends of a branch order share: the warehouse that ships, and the branch that receives. */

/** The branch's own warehouse is the target, so its pickers offer the reverse of a transfer's. */
export const SEEN_FROM_BRANCH: NonNullable<HeaderLayout['pickers']> = {
  depoid_kaynak: { kaynak: false },
  depoid_hedef: { kaynak: true },
};

export const branchOrderPage = (
  sorgulama_tipi: SORGULAMA_TIPI,
  pickers: HeaderLayout['pickers'] = {},
): Pick<OrderPage<BranchOrder>, 'layout' | 'search' | 'columns'> => ({
  layout: {
    fields: ['baslangic_tarihi', 'bitis_tarihi', 'depoid_kaynak', 'depoid_hedef'],
    labels: ORDER_LABELS,
    pickers,
  },
  search: (filter) =>
    online_sube_siparis_getir(sorgulama_tipi, {
      ...periodOf(filter),
      sip_depo_no: filter.values.depoid_hedef,
      depo_no: filter.values.depoid_kaynak,
    }),
  columns: [...NUMBER_AND_DATE, { title: texts.targetName, text: ({ depo_adi }) => depo_adi }],
});

/** The supplying warehouse is the one that is chosen now, whichever was searched. */
export const branchOrders = (orders: Ticked<BranchOrder>, filter: HeaderForm): BranchOrders => ({
  depoid_kaynak: filter.values.depoid_kaynak,
  depoadi_kaynak: chosenText(filter, 'depoid_kaynak'),
  depoid_hedef: orders[0].depo_no,
  depoadi_hedef: orders[0].depo_adi,
  ...numbersOf(orders),
});

export const branchOrdersRecord = (form: HeaderForm, orders: BranchOrders) => ({
  ...headerRecord(form),
  ...currencyRecord(form, 1),
  ...orders,
  depoid: orders.depoid_kaynak,
  aciklama: notesRecord(form).aciklama,
  ticaret_turu: userNumber('siparis_ticaret_turu'),
  normal_iade: 0,
});

/** Nothing but what was ordered, and no more of it. */
export const onlyOrdered = () =>
  documentOptions({
    depoMiktarKontrol: 'miktarkontrol_planli_deposevk',
    depoMiktarGoster: 'yetki_depomiktar_planli_deposevk',
    siparis: true,
    // A branch order may hold goods without a price.
    sifirFiyat: true,
  });

export const hedefKaynak = listLine(
  ['depoadi_kaynak', 'depoadi_hedef'],
  ({ evrak }) =>
    html`<span class="quiet">Hedef:${evrak.depoadi_hedef} Kaynak:${evrak.depoadi_kaynak}</span>`,
);
