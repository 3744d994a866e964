import { during } from '../../base/channel';
import { formatNumeric, sumOf } from '../../base/numbers';
import { Queue } from '../../base/queue';
import { roundToKurus } from '../../base/rounding';
import type { Draft } from '../../document/draft';
import { EVRAK_SERI_TIP, type O_EVRAK_TIPI, PAVOPAY_FATURA_OP_TYPES } from '../../domain/enums';
import type { Header } from '../../domain/evrak';
import { userText } from '../../domain/user';
import { IN_PAYMENT } from '../../flow/complete';
import { keepMeaning } from '../../flow/editor';
import {
  type BaseKind,
  CANCELLED,
  type OpenDocument,
  type Refusal,
  type SavedDocument,
} from '../../flow/kind';
import { draftOf, store } from '../../flow/store';
import { visitStamp } from '../../flow/visit';
import { askTerminal, currentTerminal, deviceInReach } from '../../services/terminal/driver';
import { type Asked, type Outcome, outcomeOf } from '../../services/terminal/outcome';
import { boxCodes, pavopayResultToKorvendPayments } from '../../services/terminal/payments';
import type { PavoSaleResult, SaleRequest } from '../../services/terminal/protocol';
import { followCards } from '../../store/cards/following';
import { joined } from '../../store/changes';
import { db } from '../../store/databases';
import { nextNumber } from '../../store/documents/counters';
import { invoicesPaid } from '../../store/documents/documents';
import {
  notePayment,
  type OpenPayment,
  openOf,
  openPayments,
  type Purpose,
  paymentBooked,
  paymentDropped,
} from '../../store/documents/paymentJournal';
import { keptNotice, sendNotices } from '../../sync/online/terminalNotices';
import { askConfirm, showAlert } from '../../ui/dialogs';
import { unexpectedText } from '../../ui/guard';
import { covered } from '../../ui/waiting';
import { renumbered } from '../sales/suspendedInvoice';
import { askPaid, describe } from './askPaid';

/*
 * Money that was taken is booked once, and nobody is charged twice. The document goes into the journal
 * before anybody is asked. Whatever but a plain yes comes back, or nothing, the terminal is asked what has
 * become of it: only the one that was asked for the payment settles it. What is stored is always the
 * journal's document, never the editor's.
 */

const { TAHSILAT_IPTAL, TAHSILAT_TAMAM } = PAVOPAY_FATURA_OP_TYPES;

export const NO_ACCESS = "PavoPay'e erişim sağlanamadı!";

export type Settled<D extends Draft> = { payment: OpenPayment } & (
  | { is: 'stored'; saved: SavedDocument<D>; sold: number; entered: number }
  | Exclude<Outcome, { is: 'paid' }>
);

/** A payment that is under way must not be taken for an interrupted one. */
const payments = new Queue();

/** The terminal issues the electronic document, so each of its sales has the number of a plain one. */
export async function terminalNumber() {
  const key = EVRAK_SERI_TIP.SERI_SATIS;
  const { seri, sira } = await nextNumber(key);
  const number = { seri_no: seri, sira_no: sira, numara_onerildi: true as const };
  return { ...number, seri_kaynak: key, edoc_type: undefined };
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
  const islem_listesi = pavopayResultToKorvendPayments(sale.AddedPayments).odemeler.map((it) => ({
    ...it,
    kasa: asked.kasalar?.[it.cinsi] || it.kasa,
  }));
  const isCollection = purpose === 'collection';
  if (isCollection && islem_listesi.length === 0) return undefined;
  const amount = isCollection
    ? roundToKurus(sumOf(islem_listesi, ({ meblag }) => meblag))
    : asked.amount;

  // Another sale may have taken the number while this one was open.
  const number = !isCollection && { ...(await terminalNumber()), ...issuedDocument(sale, purpose) };
  const draft = draftOf(kind, {
    ...evrak,
    ...terminalIds(sale),
    ...(purpose !== 'invoice' && { islem_listesi }),
    ...number,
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
  const id = await during((signal) => {
    keepMeaning({ kind, draft }, signal);
    return store({ kind, draft }, [
      (stored) => ({ ...changes, values: renumbered(changes?.values, stored) }),
      (stored) => ({
        statements: [...paymentBooked(stored, { ...asked, amount }), ...following(stored)],
      }),
    ]);
  });
  return { kind, draft, id };
}

async function drop({ uuid, purpose, evrak, amount }: OpenPayment): Promise<void> {
  const notice = purpose === 'collection' && keptNotice({ evrak, amount, step: TAHSILAT_IPTAL });
  await db.batch([paymentDropped(uuid), ...(notice ? [notice] : [])]);
}

const booked = ({ AddedPayments }: PavoSaleResult): number =>
  roundToKurus(
    sumOf(pavopayResultToKorvendPayments(AddedPayments).odemeler, ({ meblag }) => meblag),
  );

const gapOf = (sale: PavoSaleResult): number =>
  Math.abs(roundToKurus(sale.TotalPrice - booked(sale)));

const MEANS_UNTOLD = 'PavoPay, ödemenin neyle alındığını bildirmedi.';

/** A reply may leave out what a sale was paid with, though the terminal knows it when it is asked. */
async function withPayments(payment: OpenPayment, sale: PavoSaleResult): Promise<PavoSaleResult> {
  if (payment.purpose === 'invoice' || gapOf(sale) === 0) return sale;
  const again = await check(payment);
  const known = again.is === 'paid' && gapOf(again.sale) < gapOf(sale) ? again.sale : sale;
  if (payment.purpose !== 'collection' || booked(known) > 0) return known;
  // A receipt can't be stored without any.
  const told = await askPaid(payment, MEANS_UNTOLD, known);
  return told.is === 'paid' ? told.sale : known;
}

/** Brings the journal in line with what the terminal has said. */
async function settle<D extends Draft>(
  kind: BaseKind<D>,
  payment: OpenPayment,
  outcome: Outcome,
): Promise<Settled<D>> {
  if (outcome.is === 'open') return { payment, ...outcome };
  if (outcome.is === 'unpaid') {
    await drop(payment);
    void sendNotices();
    return { payment, ...outcome };
  }
  const sale = await withPayments(payment, outcome.sale);
  let saved: SavedDocument<D> | undefined;
  try {
    saved = await book(kind, payment, sale);
  } catch (error) {
    console.error(error);
    return { payment, is: 'open', reason: unexpectedText(error), waitsFor: 'storage' };
  }
  void sendNotices();
  if (!saved) return { payment, is: 'open', reason: MEANS_UNTOLD, waitsFor: 'person' };
  return { payment, is: 'stored', saved, sold: sale.TotalPrice, entered: booked(sale) };
}

/** Settles a payment whose answer was never heard. A collection then has the terminal's numbers too. */
export function recover<D extends Draft>(
  kind: BaseKind<D>,
  payment: OpenPayment,
  outcome: Outcome,
) {
  const issued = outcome.is === 'paid' && issuedDocument(outcome.sale, payment.purpose);
  Object.assign(payment.evrak, issued);
  return settle(kind, payment, outcome);
}

export const check = (payment: Asked, wasRefused = false): Promise<Outcome> =>
  covered(() => outcomeOf(payment, wasRefused), 'Pavopay Satış Kontrol Ediliyor...');

/** What only a person can say, with the terminal's slip in hand: it has forgotten the sale, or is another one. */
async function askedFor(payment: OpenPayment, outcome: Outcome): Promise<Outcome> {
  if (outcome.is !== 'open' || !(outcome.at || outcome.waitsFor === 'person')) return outcome;
  const told = await askPaid(payment, outcome.at ? onlyAt(outcome.at) : outcome.reason);
  return told.is === 'open' ? outcome : told;
}

/**
 * Settles what the paired terminal can tell of the interrupted payments of a kind. A person is asked only about
 * those that are his `concern` now, and about all where the terminal is `outOfReach`.
 */
export const settleOpen = <D extends Draft>(
  kind: BaseKind<D>,
  concern: (payment: OpenPayment) => boolean = () => true,
  outOfReach = false,
): Promise<Settled<D>[]> =>
  payments.add(async () => {
    const settled: Settled<D>[] = [];
    for (const payment of await openPayments(kind.stored.tip)) {
      const one = await during(async (signal) => {
        followCards(() => payment, signal);
        const outcome: Outcome = outOfReach
          ? { is: 'open', reason: NO_ACCESS, waitsFor: 'person' }
          : await check(payment);
        return recover(
          kind,
          payment,
          concern(payment) ? await askedFor(payment, outcome) : outcome,
        );
      });
      settled.push(one);
    }
    return settled;
  });

/**
 * Longer than the terminal is waited for. A page that slept meanwhile may only hear of a refusal the next day, when
 * the terminal has forgotten what it sold.
 */
const RECENT = 5 * 60_000;

const NOT_BEGUN = { refused: 'Fatura Tanımı Güncellenemedi! Lütfen tekrar deneyiniz...' };

const PAY_AGAIN = 'Müşteriden yine de yeni ödeme alınsın mı?';

/** Before money is taken on the device from a customer who may have paid on the terminal: whether it is. */
export async function paysByHand({ id, draft }: OpenDocument): Promise<boolean> {
  // The payments of a stored sale are only entered again.
  if (id !== undefined) return true;
  const { cari_kodu, uuid } = draft.evrak;
  const asked = await openOf(cari_kodu);
  // While its own payment is open it can't be completed another way: no money may be taken for it.
  if (asked.some((payment) => payment.uuid === uuid)) {
    await showAlert(IN_PAYMENT);
    return false;
  }
  const [open] = asked;
  const known = 'PavoPay işleminin sonucu henüz belli değil; ödeme alınmış olabilir.';
  return !open || askConfirm(`${describe(open)} ${known}\n\n${PAY_AGAIN}`);
}

/** The user may have entered an interrupted sale again as another kind: the customer would pay twice. */
async function paidElsewhere(
  tip: O_EVRAK_TIPI,
  { purpose, evrak }: OpenPayment,
): Promise<Refusal | undefined> {
  if (purpose === 'invoice') return undefined;
  for (const payment of await openOf(evrak.cari_kodu, tip)) {
    const outcome = await check(payment);
    if (outcome.is === 'unpaid') continue;
    const known =
      outcome.is === 'open'
        ? settledText({ payment, ...outcome })
        : `${describe(payment)} yarım kalan işlem PavoPay'de ödenmiş. Evrakı, uygulama yeniden açıldığında kaydedilir.`;
    if (!(await askConfirm(`${known}\n\n${PAY_AGAIN}`))) return CANCELLED;
  }
  return undefined;
}

/**
 * Has the paired terminal take a payment, and stores its document. `begin` tells the back office first. It
 * answers whether that has accepted it, or nothing if nobody knows.
 */
export const charge = <D extends Draft>(
  kind: BaseKind<D>,
  given: OpenPayment,
  request: SaleRequest,
  begin?: () => Promise<boolean | undefined>,
): Promise<Settled<D> | Refusal> =>
  payments.add(() =>
    during(async (signal) => {
      // The customer may take minutes, and a download may bring him another code meanwhile.
      const asked = { ...given, evrak: structuredClone(given.evrak) };
      followCards(() => asked, signal);
      const elsewhere = await paidElsewhere(kind.stored.tip, asked);
      if (elsewhere) return elsewhere;
      const payment = {
        ...asked,
        invoiced: Number(request.Sale.TotalPrice ?? request.Sale.TotalAmount),
        begun: Date.now(),
        terminal: await currentTerminal(),
        device: await deviceInReach(),
        kullanici_adi: userText('kullanici_adi'),
        kasalar: boxCodes(),
        changes: joined([asked.changes, visitStamp(kind, asked.evrak)]),
      };
      await notePayment(kind.stored.tip, payment);
      const isBegun = begin ? await begin() : true;
      if (!isBegun) {
        await (isBegun === false ? db.batch([paymentDropped(payment.uuid)]) : drop(payment));
        return NOT_BEGUN;
      }
      const operation = payment.purpose === 'collection' ? 'CurrentSale' : 'CompleteSale';
      const result = await covered(
        () => askTerminal(operation, request),
        'Pavopay Ödemesi Alınıyor...',
        // The customer reads it while paying.
        `${formatNumeric(payment.invoiced, 2)} TL`,
      );
      const outcome = result.status
        ? ({ is: 'paid', sale: result.data } as const)
        : await check(payment, result.refused && Date.now() - payment.begun < RECENT);
      const settled = await settle(kind, payment, outcome);
      if (settled.is !== 'stored') {
        const { error_message = '', refused = false } = result.status ? {} : result;
        // A refusal says more than the state of the sale, and that more than a silence.
        const reason = (refused && error_message) || settled.reason || error_message || NO_ACCESS;
        return { ...settled, reason };
      }
      const other = difference(settled);
      if (other) await showAlert(other);
      return settled;
    }),
  );

/** What was paid is booked, whatever was asked for. The user has to see to the rest. */
function difference<D extends Draft>({
  payment: { purpose, invoiced },
  sold,
  entered,
}: Extract<Settled<D>, { is: 'stored' }>): string {
  const there = `PavoPay'deki satış ${formatNumeric(sold, 2)} TL`;
  if (invoiced !== undefined && roundToKurus(sold) !== roundToKurus(invoiced)) {
    return `${there}, istenen ise ${formatNumeric(invoiced, 2)} TL. Evrak, ödendiği haliyle kaydedildi; farkı kontrol ediniz.`;
  }
  if (purpose === 'invoice' || entered === roundToKurus(sold)) return '';
  const [rest, kind] =
    entered < sold
      ? ['Kalanı müşterinin borcunda', 'tahsilat']
      : ['Fazlası müşterinin alacağında', 'tediye'];
  return `${there}, kaydedilen ödemeler ise ${formatNumeric(entered, 2)} TL. ${rest} görünür: PavoPay fişine bakıp gerekirse ${kind} olarak giriniz.`;
}

const onlyAt = (terminal: string): string => `Bunu yalnız ${terminal} numaralı PavoPay bilir.`;

/** What the user is told of a payment. */
export function settledText<D extends Draft>(settled: Settled<D>): string {
  const which = describe(settled.payment);
  if (settled.is === 'stored') {
    return `${which} yarım kalan işlem PavoPay'de tamamlanmış. Evrak, ödendiği haliyle kaydedildi.\n\n${difference(settled)}`.trim();
  }
  if (settled.is === 'unpaid') {
    return `${settled.reason}\n\n${which} yarım kalan işlemde ödeme alınmamış; evrak kaydedilmedi.`.trim();
  }
  if (settled.waitsFor === 'device') {
    return `${settled.reason}\n\n${which} işlem PavoPay'de bitmemiş: orada tamamlayınız ya da iptal ediniz. Sonra burada tekrar deneyiniz; ikinci kez ödeme alınmaz.`;
  }
  if (settled.waitsFor === 'storage') {
    return `${settled.reason}\n\n${which} ödeme PavoPay'de alındı, ancak evrak henüz kaydedilemedi. Tekrar deneyiniz: ikinci kez ödeme alınmaz.`;
  }
  const asked = settled.waitsFor === 'person' ? 'bu size' : "önce PavoPay'e";
  const known = settled.at
    ? `${onlyAt(settled.at)} Yeniden ödeme almadan önce o cihaza veya fişine bakınız.`
    : `Tekrar denediğinizde ${asked} sorulur; ikinci kez ödeme alınmaz.`;
  return `${settled.reason}\n\n${which} işlemin sonucu henüz belli değil. ${known}`.trim();
}

export const NOT_PAID_THERE = 'Müşteri orada ödeme yapmadıysa devam edilsin mi?';

/**
 * What keeps a new payment of this customer from starting: an interrupted one may have been paid. Where
 * only another terminal knows, a person has to find out.
 */
export async function inTheWay<D extends Draft>(
  settled: readonly Settled<D>[],
  { cari_kodu, uuid }: Header,
): Promise<Refusal | undefined> {
  for (const it of settled) {
    if (it.is !== 'open' || it.payment.evrak.cari_kodu !== cari_kodu) continue;
    if (!it.at || it.payment.uuid === uuid) return { refused: settledText(it) };
    if (!(await askConfirm(`${settledText(it)}\n\n${NOT_PAID_THERE}`))) return CANCELLED;
  }
  return undefined;
}
