import { bookedBefore } from '../../store/documents/paymentJournal';
import { askTerminal, currentTerminal, deviceInReach, isSameTotal } from './driver';
import { totalTaken } from './payments';
import {
  isUnknownSale,
  PAVOPAY_STATUS_MESSAGE,
  type PavoSaleResult,
  PAVOPAY_STATUS as STATUS,
} from './protocol';

/** What has become of a payment. Open: money may have been taken, or still be. */
export type Outcome =
  | { is: 'paid'; sale: PavoSaleResult }
  | { is: 'unpaid'; reason: string }
  | {
      is: 'open';
      reason: string;
      /**
       * It waits for somebody at the terminal, who finishes or cancels it, or says what became of it; or what was
       * paid waits for room to be stored in.
       */
      waitsFor?: 'device' | 'person' | 'storage';
      /** The terminal that alone knows, where it is not the one that this user has. */
      at?: string;
    };

const among =
  (...states: number[]) =>
  ({ StatusId }: PavoSaleResult): boolean =>
    states.includes(StatusId);

export const isFinished = among(STATUS.Completed, STATUS.DocumentCreating, STATUS.DocumentCreated);
export const isCancelled = among(STATUS.Cancalled, STATUS.PaymentCancelled);
const hasFailed = among(
  STATUS.Abandoned,
  STATUS.DocumentFailed,
  STATUS.SigningFailed,
  STATUS.UnCompletedSale,
);
/** These end by themselves. */
const goesOn = among(
  STATUS.InPayment,
  STATUS.Signing,
  STATUS.PaymentCancelling,
  STATUS.DocumentCancelling,
  STATUS.DocumentCancelPending,
);

const HALF_A_KURUS = 0.005;

function judge(sale: PavoSaleResult, invoiced = sale.TotalPrice): Outcome {
  const taken = totalTaken(sale.AddedPayments);
  // At another total than was asked for, the rest may still be paid until the sale is finished.
  const isCovered =
    taken > 0 && taken > sale.TotalPrice - HALF_A_KURUS && isSameTotal(sale.TotalPrice, invoiced);
  if (isFinished(sale) || (sale.StatusId === STATUS.PaymentWaiting && isCovered)) {
    return { is: 'paid', sale };
  }
  const reason = PAVOPAY_STATUS_MESSAGE[sale.StatusId] ?? UNFINISHED;
  if (isCancelled(sale) || (hasFailed(sale) && taken === 0)) return { is: 'unpaid', reason };
  return { is: 'open', reason, ...(!goesOn(sale) && { waitsFor: 'device' }) };
}

const UNFINISHED = 'Satış tamamlanmadı';
const FORGOTTEN =
  'PavoPay bu satışı bulamıyor: ona hiç ulaşmamış ya da gün sonunda silinmiş olabilir.';

/** A payment that a terminal was asked for. */
export interface Asked {
  uuid: string;
  /** This and the terminal are unknown for one that this device has not begun. */
  invoiced?: number;
  terminal?: string;
  begun?: number;
  /** What that terminal called itself. */
  device?: string | undefined;
}

const saleOf = (OrderNo: string) => askTerminal('GetSaleResult', { Sale: { OrderNo } });

/** It forgets its sales at the end of its day. The one before the payment shows whether that has come. */
async function remembers({ terminal, begun }: Asked): Promise<boolean> {
  const earlier = await bookedBefore(terminal, begun);
  return earlier !== undefined && (await saleOf(earlier.uuid)).status;
}

/**
 * Asks the terminal about a payment, if it is the one that was asked for it. One that it has refused just now
 * it can't have forgotten.
 */
export async function outcomeOf(asked: Asked, wasRefused = false): Promise<Outcome> {
  const { uuid, invoiced, terminal, device } = asked;
  if (terminal !== undefined && terminal !== (await currentTerminal())) {
    return { is: 'open', reason: '', at: terminal };
  }
  const result = await saleOf(uuid);
  if (result.status) return judge(result.data, invoiced);
  if (!isUnknownSale(result)) return { is: 'open', reason: result.error_message };
  const isOther = device !== undefined && device !== (await deviceInReach());
  if (isOther) return { is: 'open', reason: '', at: device };
  return wasRefused || (await remembers(asked))
    ? { is: 'unpaid', reason: '' }
    : { is: 'open', reason: FORGOTTEN, waitsFor: 'person' };
}
