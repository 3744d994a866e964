import { nothing } from 'lit-html';
import type { BaseDocument } from '../../document/document';
import {
  customerRecord,
  dovizGetir,
  type HeaderCheck,
  type HeaderForm,
  type HeaderLayout,
  headerFault,
  headerRecord,
  notesRecord,
  secilen_cari_getir,
} from '../../entry/header';
import { ceviriGetir } from '../../languages';
import { words } from '../../languages/words';
import { connectionType } from '../../platform/device';
import { depo_listesi_getir } from '../../store/stock/stockSearch';
import { facts } from '../../ui/facts';
import type { Kind, Refusal } from '../kind';
import { fillFromOrders, type OrderLines } from './lines';
import type { BranchOrders, CustomerOrders } from './selection';
import { texts } from './texts';

export const NUMBER_CHECKS: readonly HeaderCheck[] = ['seri', 'sira', 'evrak_tarihi', 'belge_no'];

/** Says on a start page which orders it is for. */
export function aboutOrders(orders: BranchOrders | CustomerOrders | undefined) {
  if (!orders) return nothing;
  const numbers = orders.siparis_seri_no.map((seri, n) => `${seri}-${orders.siparis_sira_no[n]}`);
  const warehouse = ceviriGetir(words.warehouse);
  return facts([
    ...('cari_kodu' in orders
      ? [
          { label: ceviriGetir(words.customer), value: orders.cari_adi || orders.cari_kodu },
          { label: warehouse, value: orders.depoadi },
        ]
      : [{ label: warehouse, value: `${orders.depoadi_kaynak} → ${orders.depoadi_hedef}` }]),
    { label: ceviriGetir(texts.number), value: numbers.join(', ') },
  ]);
}

interface OrderStart<Orders, D> {
  layout: HeaderLayout;
  checks: readonly HeaderCheck[];
  selected(): Orders | undefined;
  /** The document, still without lines. */
  create(form: HeaderForm, orders: Orders): D | Refusal | Promise<D | Refusal>;
  lines: OrderLines;
}

/** A download may have taken the warehouse from the user since he ticked them. */
async function isOwnWarehouse(orders: BranchOrders | CustomerOrders): Promise<boolean> {
  const depo = 'depoid' in orders ? orders.depoid : orders.depoid_kaynak;
  const own = await Promise.all([depo_listesi_getir(true), depo_listesi_getir(false)]);
  return own.flat().some(({ depo_kodu }) => String(depo_kodu) === depo);
}

/** How a kind starts that is made from the ticked orders. */
export const startFromOrders = <
  Orders extends BranchOrders | CustomerOrders,
  D extends BaseDocument,
>({
  layout,
  checks,
  selected,
  create,
  lines,
}: OrderStart<Orders, D>): Kind<D>['start'] => ({
  layout,
  // Made in `create`, after those of the connection and the ticked orders.
  checks: [],
  async create(form) {
    if (connectionType() === 'none') return { refused: ceviriGetir(words.noInternet) };
    const orders = selected();
    if (!orders || !(await isOwnWarehouse(orders))) {
      return { refused: 'Bir hata oluştu! Lütfen siparişlerinizi tekrar seçiniz!' };
    }
    const fault = headerFault(form, checks);
    return fault ? { refused: fault } : create(form, orders);
  },
  prepare: (draft) => fillFromOrders(draft, lines),
  below: () => aboutOrders(selected()),
});

/**
 * The header of a document for such orders, and their own customer, who may be missing on this device.
 * The page may have chosen his address.
 */
export async function customerOrdersRecord(
  form: HeaderForm,
  { doviz_id, kur_carpani, ...orders }: CustomerOrders,
) {
  const doviz = dovizGetir(doviz_id);
  if (!doviz) return { refused: 'Döviz tanımıyla ilgili bir hata oluştu!' };
  const isChosen = form.cari?.cari_kodu === orders.cari_kodu;
  const cari = isChosen ? form.cari : await secilen_cari_getir(orders.cari_kodu);
  const header = {
    ...headerRecord(form),
    ...customerRecord({ cari }),
    ...notesRecord(form),
    ...orders,
    cari_adi: orders.cari_adi || (cari?.cari_adi ?? ''),
    // The order may have written it as text.
    doviz_id: doviz.id ?? doviz_id,
    doviz_sembol: doviz.sembol ?? '',
    doviz_kuru: kur_carpani,
  };
  return { header, cari };
}

/** The editor of such a kind leads back to its order page. */
export const behindOrders = (orderPage: string) => ({
  afterSave: orderPage,
  afterCancel: () => orderPage,
});
