import { html, nothing } from 'lit-html';
import { roundToKurus } from '../../base/rounding';
import { LCK_FLG, type O_EVRAK_TIPI, PAVOPAY_FATURA_OP_TYPES } from '../../domain/enums';
import type { Header } from '../../domain/evrak';
import { isFromTerminal, isHearsay } from '../../domain/evrak';
import type { Refusal, SavedDocument, StepResult } from '../../flow/kind';
import { listLine } from '../../flow/listLines';
import { COMPANY } from '../../services/terminal/buyer';
import { askTerminal, currentTerminal } from '../../services/terminal/driver';
import { isCancelled, isFinished } from '../../services/terminal/outcome';
import { isUnknownSale } from '../../services/terminal/protocol';
import { clearLock, evrak_getir, lockedDocuments, setLock } from '../../store/documents/documents';
import { bookedPayment, isVoided, paymentVoided } from '../../store/documents/paymentJournal';
import { PelmorAPI } from '../../sync/online/api';
import { keptNotice, type Notice } from '../../sync/online/terminalNotices';
import { askConfirm } from '../../ui/dialogs';
import { covered } from '../../ui/waiting';
import { NOT_PAIRED, pair } from './pairing';
import { NO_ACCESS } from './payment';

/*
 * What the terminal has completed is voided there before it is deleted. Its row is locked against
 * uploads from before the void is sent until it is known to stand or to be gone.
 */

const { PAVO_CANCEL_SALE_LCK, PAVO_PAYMENT_LCK } = LCK_FLG;

const VOID = {
  SkipPaymentSummary: true,
  CardReadTimeout: 60,
  IsVoid: true,
  EnableRefundMediatorsOnVoidFailure: false,
};

const unfinished = (reason: string): Refusal => ({
  refused: `${reason}\nİptal tamamlanana kadar evrak sunucuya gönderilmez. Silmeyi tekrar deneyiniz.`,
});

/** After the end of a day it may know nothing of a sale, and the document would wait for ever. */
const FORGOTTEN =
  'PavoPay bu satışı artık bulamıyor; yarım kalan iptalin sonucu ondan öğrenilemez.';
const IS_VOID = 'İptal fişi alındıysa evrak silinebilir. Silinsin mi?';
const STANDS = 'Satış hâlâ geçerliyse evrak sunucuya gönderilebilir. Gönderilsin mi?';

const NEVER_MADE =
  'Satışın yapıldığı elle bildirilmişti. Fişi yoksa evrak silinebilir. Silinsin mi?';

/** That terminal may be broken or gone: who has its slip knows. */
const madeAt = (terminal: string): string =>
  `Bu işlem ${terminal} numaralı PavoPay'de yapıldı ve yalnız orada iptal edilebilir.`;
const VOIDED_THERE =
  'Orada iptal edildiyse ve iptal fişini gördüyseniz evrak silinebilir. Silinsin mi?';

/** Says in the list why a row is not sent. */
export const voidUnfinished = listLine([], ({ lckFlg }) =>
  lckFlg & PAVO_CANCEL_SALE_LCK ? html`<strong class="bad">İptali tamamlanmadı</strong>` : nothing,
);

const hasLock = async (id: number, bit: number): Promise<boolean> =>
  (((await evrak_getir(id))?.lckFlg ?? 0) & bit) !== 0;

/** By its uuid: the running number of a sale is another's on another terminal. */
const named = ({ uuid = '' }: Header) => ({ OrderNo: uuid });

export const checkSale = (evrak: Header) =>
  covered(
    () => askTerminal('CheckSale', { Sale: named(evrak) }),
    'Pavopay Satış Kontrol Ediliyor...',
  );

export interface OpenVoid {
  id: number;
  evrak: Header;
  /** The terminal that has the sale, if that is known. */
  terminal?: string | undefined;
  /** Known to have ended, before a restore brought the document back. */
  isVoid: boolean;
}

/** The documents of a kind whose void was begun, and not heard to have ended. */
export async function openVoids(tip: O_EVRAK_TIPI): Promise<OpenVoid[]> {
  const rows = await lockedDocuments(tip, PAVO_CANCEL_SALE_LCK);
  return Promise.all(
    rows.map(async ({ id, evrak }) => ({
      id,
      evrak,
      terminal: await terminalOf(evrak),
      isVoid: await isVoided(evrak.uuid ?? ''),
    })),
  );
}

/** The sale stands: its document can be sent. */
export const endVoid = (id: number): Promise<void> => clearLock(id, PAVO_CANCEL_SALE_LCK);

const terminalOf = async ({ uuid = '' }: Header): Promise<string | undefined> =>
  (await bookedPayment(uuid))?.terminal;

/** What this device has not collected itself, another may have: then only the back office knows. */
async function checkCollected(id: number, { uuid = '' }: Header): Promise<Refusal | undefined> {
  const wasCollected = await hasLock(id, PAVO_PAYMENT_LCK);
  const reply = await covered(
    () => PelmorAPI.GetPelmorPavopayFatura(uuid).catch(() => undefined),
    'Fatura Tanımı Alınıyor...',
  );
  if (wasCollected && !reply?.data) {
    return { refused: 'Fatura Tanımı Getirilirken Bir Hata Oluştu!' };
  }
  return reply?.data && reply.data.odeme_toplam > 0
    ? { refused: 'Tahsilatı Alınmış Fatura Silinemez!' }
    : undefined;
}

async function cancel(id: number, notice: Notice): Promise<StepResult> {
  const { evrak } = notice;
  const { uuid = '' } = evrak;
  // Brought back by a restore: the back office has been told, and no terminal need be asked.
  if (await isVoided(uuid)) return undefined;
  const isSale = 'refund' in notice;
  // It knows no sale that was collected at once.
  const isTold = !isSale || evrak.pelmor_fatura_id !== undefined;
  const voided = () => ({
    statements: [paymentVoided(uuid), ...(isTold ? [keptNotice(notice)] : [])],
  });
  const wasBegun = await hasLock(id, PAVO_CANCEL_SALE_LCK);
  const terminal = await terminalOf(evrak);
  if (terminal !== undefined && terminal !== (await currentTerminal())) {
    const collected = isSale && (await checkCollected(id, evrak));
    if (collected) return collected;
    const refused = madeAt(terminal);
    const question = isHearsay(evrak) ? NEVER_MADE : VOIDED_THERE;
    return (await askConfirm(`${refused}\n\n${question}`)) ? voided : { refused };
  }
  const unpaired = await pair(NOT_PAIRED);
  if (unpaired) {
    if (!wasBegun) return unpaired;
    // It may be broken.
    const isGone = await askConfirm(`${unpaired.refused}\n\n${VOIDED_THERE}`);
    return isGone ? voided : unfinished(unpaired.refused);
  }

  const checked = await checkSale(evrak);
  const sale = checked.status ? checked.data : undefined;
  if (sale && isCancelled(sale)) return voided;
  if (isSale && sale?.CustomerParty?.CustomerTypeId === COMPANY) {
    await endVoid(id);
    return { refused: 'E-Fatura İptal Edilemez!' };
  }
  const collected = isSale && (await checkCollected(id, evrak));
  if (collected) {
    if (sale && isFinished(sale)) await endVoid(id);
    return collected;
  }

  await setLock(id, PAVO_CANCEL_SALE_LCK);
  const result = await covered(
    () => askTerminal('CancelSale', { Sale: { ...named(evrak), ...VOID } }),
    isSale ? 'Pavopay Satış İptal Ediliyor...' : 'Evrak Pavopay ile İptal Ediliyor...',
  );
  // It may have voided the sale, and yet report an error.
  const now = result.status ? result : await checkSale(evrak);
  if (now.status && isCancelled(now.data)) return voided;
  if (result.status) {
    return unfinished('İadesi tamamlanmayan ödemeler olduğu için evrak tamamlanamadı!');
  }
  const reason = result.error_message || NO_ACCESS;
  const isUnknown = !now.status && isUnknownSale(now);
  const question = isHearsay(evrak)
    ? `PavoPay bu satışı bulamıyor. ${NEVER_MADE}`
    : wasBegun && `${FORGOTTEN} ${IS_VOID}`;
  if (isUnknown && question && (await askConfirm(question))) return voided;
  const stands =
    result.refused &&
    (isUnknown
      ? !wasBegun || (await askConfirm(`${FORGOTTEN} ${STANDS}`))
      : now.status && isFinished(now.data));
  if (!stands) return unfinished(reason);
  await endVoid(id);
  return { refused: reason };
}

/** The `beforeDelete` step of an invoice. One that the terminal has not made passes. */
export async function voidSale({ id, draft }: SavedDocument): Promise<StepResult> {
  const { evrak, total } = draft;
  if (!isFromTerminal(evrak)) return undefined;
  return cancel(id, { evrak, amount: roundToKurus(total), refund: true });
}

/** Likewise of a collection. */
export async function voidCollection({ id, draft }: SavedDocument): Promise<StepResult> {
  const { evrak, total } = draft;
  if (!isFromTerminal(evrak)) return undefined;
  const step = PAVOPAY_FATURA_OP_TYPES.TAHSILAT_TAMAM;
  return cancel(id, { evrak, amount: -roundToKurus(total), step });
}
