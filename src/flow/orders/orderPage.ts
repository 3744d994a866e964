import { isFromTerminal } from '../../domain/evrak';
import { type HeaderForm, type HeaderLayout, warehouseRecord } from '../../entry/header';
import { ceviriGetir, type Text } from '../../languages';
import { words } from '../../languages/words';
import { EVRAK_AKTARIM_DURUM, type StoredDocument } from '../../store/documents/row';
import type { OnlineQuotation } from '../../sync/online/orders';
import type { Answer } from '../../sync/online/rows';
import { askConfirm, showAlert } from '../../ui/dialogs';
import { covered } from '../../ui/waiting';
import { evrak_duzenle } from '../edit';
import { showFailure } from '../failures';
import type { Kind } from '../kind';
import { mayChange } from '../listActions';
import { hasLostRight } from '../rights';
import type { Column } from './orderList';
import {
  beginsAnew,
  type CombiningRule,
  type CustomerOrders,
  combiningFault,
  numberOf,
  numbersOf,
  type Order,
  unsentFor,
} from './selection';
import { texts } from './texts';

/*
 * Orders stay at the back office. Every kind that is made from them takes the same way: query, tick, combining
 * rules, unsent check, start, lines. An order that an unsent or interrupted document covers leads to that document:
 * the server still counts it as open.
 */

export type Ticked<O> = readonly [O, ...O[]];

/** What is particular to a page on which orders of the back office are found and ticked. */
export interface OrderPage<O extends Order> {
  /** What is made from them. */
  kind: Kind;
  /** The search panel. */
  layout: HeaderLayout;
  search(filter: HeaderForm): Promise<Answer<O>>;
  listTitle?: Text;
  columns: readonly Column<O>[];
  /** Its list can be searched and sorted, and is shown page by page. */
  isTable?: true;
  /** In the order in which they are tested. */
  rules: readonly CombiningRule<O>[];
  /** Goes on with orders that may be combined, and that no unsent document is for. */
  take(orders: Ticked<O>, filter: HeaderForm): unknown;
  /** Shows what is open of orders that may be combined. */
  preview?: { text: Text; show(orders: Ticked<O>, filter: HeaderForm): Promise<void> };
}

/** The ticked orders if they can go into one document; else the user is told why not. */
export async function combined<O extends Order>(
  { rules }: OrderPage<O>,
  ticked: readonly O[],
): Promise<Ticked<O> | undefined> {
  const fault = combiningFault(ticked, rules);
  if (fault) await showAlert(ceviriGetir(fault));
  const [first, ...others] = ticked;
  return first && !fault ? [first, ...others] : undefined;
}

/** A document can't be changed once an upload has taken it, or the payment terminal has invoiced it. */
const isEditable = ({ durum, wasRefused, evrak }: StoredDocument): boolean =>
  durum === EVRAK_AKTARIM_DURUM.AKTARILMADI &&
  !isFromTerminal(evrak) &&
  (wasRefused || mayChange('yetki_evrak_duzenleme', evrak.yazdir === true));

/** From the ticked orders to their document: a new one, or the unsent or interrupted one that there is. */
export async function islem_siparis_sec<O extends Order>(
  page: OrderPage<O>,
  ticked: readonly O[],
  filter: HeaderForm,
): Promise<void> {
  const orders = await combined(page, ticked);
  if (!orders) return;
  const unsent = await covered(() => unsentFor(page.kind, orders));
  if (!unsent) {
    if (await hasLostRight(page.kind)) return;
    if (await beginsAnew(page.kind, orders)) await page.take(orders, filter);
  } else if (!isEditable(unsent)) await showAlert(ceviriGetir(texts.sendUnsent));
  else if (await askConfirm(ceviriGetir(texts.editUnsent))) {
    await evrak_duzenle(page.kind, unsent.id).catch(showFailure);
  }
}

export const NUMBER_AND_DATE: readonly Column<Order>[] = [
  { title: texts.number, text: numberOf },
  { title: words.date, text: ({ tarih }) => tarih },
];

export const periodOf = ({ values: { baslangic_tarihi, bitis_tarihi } }: HeaderForm) => ({
  baslangic_tarihi,
  bitis_tarihi,
});

// What the pages of customers' and suppliers' orders share.

export const CUSTOMER_SEARCH: HeaderLayout = {
  fields: ['baslangic_tarihi', 'bitis_tarihi', 'depoid', 'carisecim'],
  cari: 'all',
};

export const customerFilter = (form: HeaderForm) => ({
  ...periodOf(form),
  cari_kodu: form.cari?.cari_kodu ?? '',
  depo_no: form.values.depoid,
});

export const CUSTOMER_NAME: Column<OnlineQuotation> = {
  title: words.customerName,
  text: ({ cari_adi, cari_kodu }) => cari_adi || cari_kodu,
};

const MIXED_CURRENCIES = 'Farklı döviz bilgilerine sahip siparişler birleştirilemez';

export const SAME = {
  tradeType: {
    same: ['ticaret_turu'],
    otherwise: 'Farklı ticaret türleriyle işleme devam edemezsiniz.',
  },
  customer: { same: ['cari_kodu'], otherwise: texts.mixedCustomers },
  currency: { same: ['doviz_id'], otherwise: MIXED_CURRENCIES },
  currencyAndRate: { same: ['doviz_id', 'kur_carpani'], otherwise: MIXED_CURRENCIES },
} satisfies Record<string, CombiningRule<OnlineQuotation>>;

/** The warehouse is the one that is chosen now, whichever was searched. */
export function customerOrders(
  orders: Ticked<OnlineQuotation>,
  filter: HeaderForm,
): CustomerOrders {
  const [{ cari_kodu, cari_adi, ticaret_turu, doviz_id, kur_carpani }] = orders;
  return {
    ...warehouseRecord(filter),
    cari_kodu,
    cari_adi,
    ...numbersOf(orders),
    ticaret_turu,
    doviz_id,
    kur_carpani,
  };
}
