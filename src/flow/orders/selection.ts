import type { Numeral } from '../../base/numbers';
import type { O_EVRAK_TIPI } from '../../domain/enums';
import type { Text } from '../../languages';
import { followCards } from '../../store/cards/following';
import { evrak_getir } from '../../store/documents/documents';
import {
  type BackedUpDraft,
  interruptedBackups,
  interruptedDraft,
} from '../../store/documents/draftBackups';
import { isInPayment } from '../../store/documents/paymentJournal';
import type { StoredDocument } from '../../store/documents/row';
import { gonderilecek_evraklari_getir2 } from '../../store/documents/sendQueue';
import type { OrderNumbers } from '../../sync/online/orderLines';
import { covered } from '../../ui/waiting';
import { backupsWritten } from '../draftBackup';
import { onDocumentClosed } from '../editor';
import { offerInterrupted } from '../interrupted';
import type { BaseKind, Kind } from '../kind';
import { texts } from './texts';

interface Numbered {
  seri_no: string;
  sira_no: Numeral;
}

/** What all orders at the back office have. */
export interface Order extends Numbered {
  /** YYYY-MM-DD */
  tarih: string;
}

/** Orders of one branch on the warehouse that supplies it. */
export interface BranchOrders extends OrderNumbers {
  depoid_kaynak: string;
  depoadi_kaynak: string;
  depoid_hedef: Numeral;
  depoadi_hedef: string;
}

/** Orders or quotations of one customer, or orders on one supplier. */
export interface CustomerOrders extends OrderNumbers {
  depoid: string;
  depoadi: string;
  cari_kodu: string;
  cari_adi: string;
  ticaret_turu: number;
  doviz_id: number | string;
  kur_carpani: number;
}

/** The ticked orders, on their way from an order page to the document that is made from them. */
export let siparis_obj: BranchOrders | CustomerOrders | undefined;

followCards(() => siparis_obj);

export function selectOrders(orders: typeof siparis_obj): void {
  siparis_obj = orders;
}

onDocumentClosed.subscribe(({ kind: { dropsOrders }, draft }) => {
  if (dropsOrders === 'closed' || (dropsOrders === 'stored' && draft.isClosed)) {
    selectOrders(undefined);
  }
});

export const selectedBranchOrders = (): BranchOrders | undefined =>
  siparis_obj && 'depoid_hedef' in siparis_obj ? siparis_obj : undefined;

export const selectedCustomerOrders = (): CustomerOrders | undefined =>
  siparis_obj && 'cari_kodu' in siparis_obj ? siparis_obj : undefined;

export const numberOf = ({ seri_no, sira_no }: Order): string => `${seri_no}-${sira_no}`;

/** An order may be listed twice, as when it bears two dates: it is still delivered once. */
export function numbersOf(orders: readonly Order[]): OrderNumbers {
  const each = [...new Map(orders.map((order) => [numberOf(order), order])).values()];
  return {
    siparis_seri_no: each.map(({ seri_no }) => seri_no),
    siparis_sira_no: each.map(({ sira_no }) => sira_no),
  };
}

/** Orders go into one document only where they agree in these members. */
export interface CombiningRule<O> {
  same: readonly (keyof O)[];
  otherwise: Text;
}

/** Why these orders can't go into one document. */
export function combiningFault<O extends Order>(
  [first, ...others]: readonly O[],
  rules: readonly CombiningRule<O>[],
): Text | undefined {
  if (first === undefined) return texts.nothingTicked;
  return rules.find(({ same }) =>
    // A server may write an id as text, and the device's own stand where it has none.
    others.some((order) => same.some((member) => String(order[member]) !== String(first[member]))),
  )?.otherwise;
}

/** Whether a document is for one of these orders. */
function isForOneOf(orders: readonly Numbered[]) {
  const key = (seri: unknown, sira: unknown) => JSON.stringify([String(seri), String(sira)]);
  const ticked = new Set(orders.map(({ seri_no, sira_no }) => key(seri_no, sira_no)));
  return ({ siparis_seri_no: seriler, siparis_sira_no: siralar }: Record<string, unknown>) =>
    Array.isArray(seriler) &&
    Array.isArray(siralar) &&
    seriler.some((seri, n) => ticked.has(key(seri, siralar[n])));
}

/** The newest document for one of these orders that the server has not accepted: it still counts them as open. */
export async function unsentFor(
  { stored: { tip } }: Kind,
  orders: readonly Order[],
): Promise<StoredDocument | undefined> {
  const found = (await gonderilecek_evraklari_getir2(tip)).findLast(isForOneOf(orders));
  return found && evrak_getir(found.pelmor_evrak_id);
}

/** A new document for one of these orders that the end of the last run has taken out of its editor. */
async function interruptedFor(
  tip: O_EVRAK_TIPI,
  orders: readonly Numbered[],
): Promise<BackedUpDraft | undefined> {
  const isMeant = isForOneOf(orders);
  // One that was just left is no longer there.
  await backupsWritten();
  for (const backup of await interruptedBackups()) {
    const draft = await interruptedDraft(backup);
    const isIt = draft?.tip === tip && draft.id === undefined && isMeant({ ...draft.evrak });
    // What is being paid is looked into before the next payment.
    if (isIt && !(await isInPayment(draft.evrak.uuid ?? ''))) return draft;
  }
  return undefined;
}

/** Whether a document for these orders begins anew. One that was interrupted may go on, or else is deleted first. */
export async function beginsAnew(kind: BaseKind, orders: readonly Numbered[]): Promise<boolean> {
  for (;;) {
    const interrupted = await covered(() => interruptedFor(kind.stored.tip, orders));
    if (!interrupted) return true;
    if (!(await offerInterrupted(kind, interrupted))) return false;
  }
}
