import { formatNumeric, sumOf } from '../../base/numbers';
import { Queue } from '../../base/queue';
import type { Draft } from '../../document/draft';
import { EVRAK_SERI_TIP, PAVOPAY_FATURA_OP_TYPES } from '../../domain/enums';
import type { Header } from '../../domain/evrak';
import type { BaseKind, SavedDocument } from '../../flow/kind';
import { draftOf, store } from '../../flow/store';
import { askTerminal } from '../../services/terminal/driver';
import { type Outcome, outcomeOf } from '../../services/terminal/outcome';
import { pavopayResultToKorvendPayments } from '../../services/terminal/payments';
import type { PavoSaleResult, SaleRequest } from '../../services/terminal/protocol';
import { roundToKurus } from '../../services/terminal/requests';
import { db } from '../../store/databases';
import { nextNumber } from '../../store/documents/counters';
import { invoicesPaid } from '../../store/documents/documents';
import {
  notePayment,
  type OpenPayment,
  openPayments,
  type Purpose,
  paymentBooked,
  paymentDropped,
} from '../../store/documents/paymentJournal';
import { keptNotice, sendNotices } from '../../sync/online/terminalNotices';
import { covered } from '../../ui/waiting';
import { renumbered } from '../sales/suspendedInvoice';

/*
 * Money that was taken is booked once, and nobody is charged twice. The document goes into the journal
 * before the terminal is asked. Whatever but a plain yes comes back, or nothing, the terminal is asked
 * what has become of it; and what is stored is always the journal's document, never the editor's.
 */

const { TAHSILAT_IPTAL, TAHSILAT_TAMAM } = PAVOPAY_FATURA_OP_TYPES;

export const NO_ACCESS = "PavoPay'e erişim sağlanamadı!";

export type Settled<D extends Draft> = { payment: OpenPayment } & (
  | { is: 'stored'; saved: SavedDocument<D> }
  | { is: 'unpaid' | 'open'; reason: string }
);

/** A payment that is under way must not be taken for an interrupted one. */
const payments = new Queue();

/** The terminal issues the electronic document, so each of its sales has the number of a plain one. */
export async function terminalNumber() {
  const key = EVRAK_SERI_TIP.SERI_SATIS;
  const { seri, sira } = await nextNumber(key);
  return { seri_no: seri, sira_no: sira, seri_kaynak: key, edoc_type: undefined };
}

function terminalIds({ Id, SaleUid, SaleNumber }: PavoSaleResult): Header {
  return {
    pavopay_sale_id: Id || SaleNumber,
    pavopay_sale_uid: SaleUid,
    pavopay_sale_number: SaleNumber,
  };
}

const E_DOCUMENTS = ['E-Arşiv', 'E-Fatura', 'E-Archive', 'E-Invoice'];

/** The number of the first document that was issued; a paid sale takes only an electronic one's. */
function issuedDocument({ FinancialDocuments }: PavoSaleResult, purpose: Purpose) {
  const issued = FinancialDocuments.find(
    ({ Type }) => purpose !== 'paidSale' || E_DOCUMENTS.includes(Type?.Name ?? ''),
  );
  return issued && { belge_no: issued.InvoiceNo, ettn: issued.DocumentNo };
}

/** Stores the document of a paid sale. Nothing: a collection whose payments are not complete yet. */
async function book<D extends Draft>(
  kind: BaseKind<D>,
  { purpose, evrak, changes, ...asked }: OpenPayment,
  sale: PavoSaleResult,
): Promise<SavedDocument<D> | undefined> {
  const islem_listesi = pavopayResultToKorvendPayments(sale.AddedPayments).odemeler;
  const isCollection = purpose === 'collection';
  if (isCollection && islem_listesi.length === 0) return undefined;
  const amount = isCollection
    ? roundToKurus(sumOf(islem_listesi, ({ meblag }) => meblag))
    : asked.amount;

  const draft = draftOf(kind, {
    ...evrak,
    ...terminalIds(sale),
    ...(purpose !== 'invoice' && { islem_listesi }),
    // Another sale may have taken the number while this one was open.
    ...(!isCollection && { ...(await terminalNumber()), ...issuedDocument(sale, purpose) }),
  });
  draft.isClosed = true;
  const following = (stored: Header) => {
    if (isCollection) {
      return [
        invoicesPaid(stored.pavo_faturalar),
        keptNotice({ evrak: stored, amount, step: TAHSILAT_TAMAM }),
      ];
    }
    return stored.pelmor_fatura_id === undefined
      ? []
      : [keptNotice({ evrak: stored, amount, refund: false })];
  };
  const id = await store({ kind, draft }, [
    (stored) => ({ ...changes, values: renumbered(changes?.values, stored) }),
    (stored) => ({ statements: [...paymentBooked(stored, amount), ...following(stored)] }),
  ]);
  return { kind, draft, id };
}

async function drop({ uuid, purpose, evrak, amount }: OpenPayment): Promise<void> {
  const notice = purpose === 'collection' && keptNotice({ evrak, amount, step: TAHSILAT_IPTAL });
  await db.batch([paymentDropped(uuid), ...(notice ? [notice] : [])]);
}

/** Brings the journal in line with what the terminal has said. */
async function settle<D extends Draft>(
  kind: BaseKind<D>,
  payment: OpenPayment,
  outcome: Outcome,
): Promise<Settled<D>> {
  if (outcome.is === 'open') return { payment, ...outcome };
  if (outcome.is === 'unpaid') await drop(payment);
  const saved = outcome.is === 'paid' && (await book(kind, payment, outcome.sale));
  void sendNotices();
  if (saved) return { payment, is: 'stored', saved };
  return { payment, is: outcome.is === 'paid' ? 'open' : 'unpaid', reason: '' };
}

/** Settles a payment whose answer was never heard. A collection then has the terminal's numbers too. */
export function recover<D extends Draft>(
  kind: BaseKind<D>,
  payment: OpenPayment,
  outcome: Outcome,
) {
  const issued = outcome.is === 'paid' && issuedDocument(outcome.sale, payment.purpose);
  const evrak = { ...payment.evrak, ...issued };
  return settle(kind, { ...payment, evrak }, outcome);
}

export const check = (uuid: string): Promise<Outcome> =>
  covered(() => outcomeOf(uuid), 'Pavopay Satış Kontrol Ediliyor...');

/** Asks the paired terminal about every payment of a kind that was interrupted. */
export const settleOpen = <D extends Draft>(kind: BaseKind<D>): Promise<Settled<D>[]> =>
  payments.add(async () => {
    const settled: Settled<D>[] = [];
    for (const payment of await openPayments(kind.stored.tip)) {
      settled.push(await recover(kind, payment, await check(payment.uuid)));
    }
    return settled;
  });

/** Has the paired terminal take a payment, and stores its document. */
export const charge = <D extends Draft>(
  kind: BaseKind<D>,
  payment: OpenPayment,
  request: SaleRequest,
): Promise<Settled<D>> =>
  payments.add(async () => {
    await notePayment(kind.stored.tip, payment);
    const operation = payment.purpose === 'collection' ? 'CurrentSale' : 'CompleteSale';
    const result = await covered(
      () => askTerminal(operation, request),
      'Pavopay Ödemesi Alınıyor...',
    );
    if (result.status) return settle(kind, payment, { is: 'paid', sale: result.data });
    const settled = await settle(kind, payment, await check(payment.uuid));
    return settled.is === 'stored'
      ? settled
      : { ...settled, reason: result.error_message || NO_ACCESS };
  });

/** What the user is told of a payment. */
export function settledText<D extends Draft>(settled: Settled<D>): string {
  const { evrak, amount } = settled.payment;
  const which = `${evrak.cari_adi} için ${formatNumeric(amount, 2)} TL tutarındaki`;
  if (settled.is === 'stored') {
    return `${which} yarım kalan işlem PavoPay'de tamamlanmış. Evrak, ödendiği haliyle kaydedildi.`;
  }
  const after =
    settled.is === 'open'
      ? `${which} işlemin sonucu henüz belli değil. Tekrar denediğinizde önce PavoPay'e sorulur; ikinci kez ödeme alınmaz.`
      : `${which} yarım kalan işlemde ödeme alınmamış; evrak kaydedilmedi.`;
  return `${settled.reason}\n\n${after}`.trim();
}

/**
 * The interrupted payment that keeps a new one of this customer from starting: it is still open, or it
 * has just been stored, and the new one may be the same again.
 */
export const inTheWay = <D extends Draft>(settled: readonly Settled<D>[], { cari_kodu }: Header) =>
  settled.find(
    ({ is, payment }) =>
      is === 'stored' || (is === 'open' && payment.evrak.cari_kodu === cari_kodu),
  );
