/*
 * Takes a customer's payment for open invoices on the terminal and ends with a stored receipt or a
 * refusal. Earlier attempts are cleared up first: payments still open on this device, then a
 * collection that the back office names as unfinished. Only then are invoices chosen and pavo_op
 * asks for an amount and charges it. The helpers share one convention: undefined means go on,
 * while a refusal or a saved document ends the whole run and is returned as it is.
 */
import type { Draft } from '../../document/draft';
import { PAVOPAY_FATURA_OP_TYPES } from '../../domain/enums';
import { generate_evrak_uuid, type Header, type PavoFatura } from '../../domain/evrak';
import { userNumber } from '../../domain/user';
import {
  type BaseKind,
  CANCELLED,
  isRefusal,
  type OpenDocument,
  type Refusal,
  type SavedDocument,
} from '../../flow/kind';
import { createPavoCurrentSaleDoc } from '../../services/terminal/requests';
import { bookedPayment, isInPayment, openPayments } from '../../store/documents/paymentJournal';
import { PelmorAPI } from '../../sync/online/api';
import { hasNotice, sendNotices } from '../../sync/online/terminalNotices';
import { uploadDocuments } from '../../sync/upload/storedUpload';
import { askConfirm, showAlert } from '../../ui/dialogs';
import { navigate } from '../../ui/screen';
import { covered } from '../../ui/waiting';
import { showPavoTahsilat4 } from './amountDialog';
import { getCustomerInfo, NO_REQUEST } from './buyerForm';
import { chooseInvoices, NOTHING_TO_COLLECT, openTotal, waitingInvoices } from './invoices';
import { hasOfficeId } from './officeIds';
import { missingCardBox, pair } from './pairing';
import {
  charge,
  check,
  inTheWay,
  NOT_PAID_THERE,
  recover,
  settledText,
  settleOpen,
} from './payment';
import { NO_AMOUNT } from './register';

const { TAHSILAT_BASLA, TAHSILAT_TAMAM, TAHSILAT_TAMAM_BILGI } = PAVOPAY_FATURA_OP_TYPES;

const NOT_CHECKED = 'Açık Tahsilatın Kontrolü Yapılamadı! Lütfen tekrar deneyiniz.';

type Collected<D extends Draft> = Promise<SavedDocument<D> | Refusal>;

/** Collects open invoices of a new collection's customer on the terminal, and stores the receipt. */
export async function collectInvoices<D extends Draft>(document: OpenDocument<D>): Collected<D> {
  const { evrak } = document.draft;
  // The second check runs only if the first finds nothing, so a missing card box stops everything
  // before the terminal is asked.
  const stop = missingCardBox() ?? (await settleInterrupted(document));
  if (stop) return stop;

  if (!(await hasOfficeId(evrak))) return NOTHING_TO_COLLECT;
  const { cari_id = 0 } = evrak;
  const cari_adres_id = Number(evrak.cari_adres_id);
  const waiting = await waitingInvoices(cari_id, cari_adres_id);
  if (isRefusal(waiting)) return waiting;
  const { invoices, unfinished } = waiting;
  // The draft takes on the uuid and the invoices of the unfinished collection, so that it is
  // settled under its own identity. This precedes the check for an empty list, because the back
  // office may hold a collection open for a customer with no invoices left.
  const named = unfinished && (await settleNamed(document, { ...evrak, ...unfinished }));
  if (named) return named;
  if (invoices.length === 0) return NOTHING_TO_COLLECT;
  // With this right set to 1 the user is not asked, and all waiting invoices are collected in the
  // order in which they came.
  const chosen =
    userNumber('yetki_is_pavo_tahsilat_fifo') === 1
      ? invoices
      : await chooseInvoices(cari_id, cari_adres_id, invoices);
  return chosen ? pavo_op(document, chosen) : CANCELLED;
}

async function settleInterrupted<D extends Draft>({ kind, draft }: OpenDocument<D>) {
  // With nothing open the terminal is not needed yet, and pairing is left to the later steps.
  if ((await openPayments(kind.stored.tip)).length === 0) return undefined;
  const unpaired = await pair(NOT_CHECKED);
  if (unpaired) return unpaired;
  const { cari_kodu } = draft.evrak;
  const settled = await settleOpen(kind, (it) => it.evrak.cari_kodu === cari_kodu);
  const stored = settled.filter((it) => it.is === 'stored');
  // The result can hold payments of other customers too, so each stored one is announced before
  // the search for this customer's own.
  for (const it of stored) await showAlert(settledText(it));
  // It may be the very one that is begun again. What others have paid keeps nobody waiting.
  const own = stored.find(({ payment }) => payment.evrak.cari_kodu === draft.evrak.cari_kodu);
  // This customer's payment has just been stored, so its receipt becomes the result. Going on
  // would charge a second time.
  if (own) return own.saved;
  if (stored.length > 0) void uploadDocuments(kind.stored.tip);
  return inTheWay(settled, draft.evrak);
}

const BEGUN_ELSEWHERE =
  'Bu carinin başka bir cihazda başlamış ve sonucu bildirilmemiş bir tahsilatı var.';

/**
 * The back office still holds a collection open. Nothing: a person has found out that it was not paid, and the
 * office knows.
 */
async function settleNamed<D extends Draft>(
  { kind }: OpenDocument<D>,
  evrak: Header & { uuid: string },
): Promise<SavedDocument<D> | Refusal | undefined> {
  const { uuid } = evrak;
  // A notice for this collection has not reached the back office yet, so what the office says
  // about it is out of date.
  if (await hasNotice(uuid)) return { refused: NOT_CHECKED };
  const booked = await bookedPayment(uuid);
  // This device has already booked the payment, so the office is only told its amount and no
  // terminal is asked.
  if (booked) return report(kind, booked.evrak, booked.amount, TAHSILAT_TAMAM);
  // One that another terminal was asked for: the user has just been told.
  if (await isInPayment(uuid)) return undefined;

  const unpaired = await pair(NOT_CHECKED);
  if (unpaired) return unpaired;
  const outcome = await check({ uuid });
  // Anything but a clear payment needs the user's word, as this terminal may simply not be the one
  // that was used. On a yes the collection is closed with amount 0, and undefined lets the new one
  // go on.
  if (outcome.is !== 'paid') {
    const question = `${BEGUN_ELSEWHERE} Devam ederseniz ödenmemiş olarak kapatılır.`;
    if (!(await askConfirm(`${question}\n\n${NOT_PAID_THERE}`))) return CANCELLED;
    // The device that began it may be lost. Unheard, the office names it again.
    await covered(() => register({ cari_id: evrak.cari_id }, 0, TAHSILAT_TAMAM_BILGI));
    return undefined;
  }
  const question = `${BEGUN_ELSEWHERE} Ödemesi bu PavoPay'de alınmış.\n\nBaşlatan cihaz artık kullanılmıyorsa burada kaydedilebilir. Kaydedilsin mi?`;
  if (!(await askConfirm(question))) return CANCELLED;
  // The amount is passed as 0 because only the device that began the payment knew it; the outcome
  // of the check carries the sale.
  const settled = await recover(kind, { uuid, purpose: 'collection', amount: 0, evrak }, outcome);
  return settled.is === 'stored' ? settled.saved : { refused: NOT_CHECKED };
}

/**
 * A failed call becomes undefined, so callers can tell it from a reply whose status is false.
 */
const register = (...step: Parameters<typeof PelmorAPI.CreatePelmorPavoFaturaTahsilat>) =>
  PelmorAPI.CreatePelmorPavoFaturaTahsilat(...step).catch(() => undefined);

/** Closes the back office's open collection. The start page then begins anew. */
async function report({ pages }: BaseKind, ...step: Parameters<typeof register>): Promise<Refusal> {
  const reply = await register(...step);
  if (!reply) return { refused: 'Tahsilat Tanımı Oluşturma Aşamasında Bir Sorunla Karşılaşıldı!' };
  if (!reply.status) return { refused: NOT_CHECKED };
  await showAlert('Tahsilat Durumları Güncellendi!');
  navigate(pages.start, { replace: true });
  // The update succeeded, but no receipt came of it here. CANCELLED ends the run after the user
  // has been told and sent to the start page.
  return CANCELLED;
}

/** The end of an earlier attempt must reach the back office before the beginning of this one. */
async function begin(evrak: Header & { uuid: string }, amount: number) {
  // Sending may fail quietly, so the notice is looked for again. If it is still there the result
  // is false and the office is not told of a new beginning.
  await sendNotices();
  if (await hasNotice(evrak.uuid)) return false;
  return (await register(evrak, amount, TAHSILAT_BASLA))?.status;
}

/** Asks for the amount and has the terminal take it, again for as long as the terminal declines. */
async function pavo_op<D extends Draft>(
  { kind, draft }: OpenDocument<D>,
  pavo_faturalar: PavoFatura[],
): Collected<D> {
  const nothing = { refused: NO_AMOUNT };
  const total = openTotal(pavo_faturalar);
  const stop = total > 0 ? await pair() : nothing;
  if (stop) return stop;
  // Made once outside the loop, so every further try after a decline runs under the same uuid.
  const uuid = generate_evrak_uuid();

  let amount: number | undefined;
  for (;;) {
    // The last amount is offered again: after a declined 75.25 of 150.50 the dialog opens with
    // 75.25. Leaving it is the user's way out of the loop.
    amount = await showPavoTahsilat4(total, amount);
    if (amount === undefined) return CANCELLED;
    if (amount === 0) {
      await showAlert(nothing.refused);
      continue;
    }
    const buyer = await getCustomerInfo(draft.evrak, { isCollection: true });
    if (!buyer) return NO_REQUEST;
    const evrak = { ...draft.evrak, uuid, pavo_faturalar };
    const payment = { uuid, purpose: 'collection', amount, evrak } as const;
    const request = createPavoCurrentSaleDoc(evrak, buyer, amount);
    const paid = await charge(kind, payment, request, () =>
      covered(() => begin(evrak, payment.amount), 'Fatura Tanımı Güncelleniyor...'),
    );
    if (isRefusal(paid)) return paid;
    if (paid.is === 'stored') return paid.saved;
    if (paid.is === 'open') return { refused: settledText(paid) };
    // Only an unpaid outcome gets here. Its reason is shown and the loop asks for the amount
    // again; stored and open payments have already returned.
    await showAlert(paid.reason);
  }
}
