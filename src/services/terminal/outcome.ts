import { fold } from '../../base/text';
import { askTerminal, currentTerminal, deviceInReach, isSameTotal } from './driver';
import { totalTaken } from './payments';
import { PAVOPAY_STATUS_MESSAGE, type PavoSaleResult, PAVOPAY_STATUS as STATUS } from './protocol';

/** What has become of a payment. Open: money may have been taken, or still be. */
export type Outcome =
  | { is: 'paid'; sale: PavoSaleResult }
  | { is: 'unpaid' }
  | {
      is: 'open';
      reason: string;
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

/** A device or a card may not be found either: that says nothing about the sale. */
const NO_SUCH_SALE =
  /\b(SATIS|SIPARIS|ISLEM|KAYIT|SALE|ORDER|TRANSACTION|RECORD)( KAYDI| BILGISI)? (BULUNAMAD|NOT FOUND)/;
const HALF_A_KURUS = 0.005;

/** Whether the terminal says that it has no such sale. No other error says anything about it. */
export const isUnknownSale = (result: { refused: boolean; error_message: string }): boolean =>
  result.refused && NO_SUCH_SALE.test(fold(result.error_message));

function judge(sale: PavoSaleResult, invoiced = sale.TotalPrice): Outcome {
  const taken = totalTaken(sale.AddedPayments);
  // At another total than was asked for, the rest may still be paid until the sale is finished.
  const isCovered =
    taken > 0 && taken > sale.TotalPrice - HALF_A_KURUS && isSameTotal(sale.TotalPrice, invoiced);
  if (isFinished(sale) || (sale.StatusId === STATUS.PaymentWaiting && isCovered)) {
    return { is: 'paid', sale };
  }
  if (isCancelled(sale) || (hasFailed(sale) && taken === 0)) return { is: 'unpaid' };
  return { is: 'open', reason: PAVOPAY_STATUS_MESSAGE[sale.StatusId] ?? '' };
}

/** A payment that a terminal was asked for. */
export interface Asked {
  uuid: string;
  /** This and the terminal are unknown for one that this device has not begun. */
  invoiced?: number;
  terminal?: string;
  /** What that terminal called itself. */
  device?: string | undefined;
}

/** Asks the terminal about a payment, if it is the one that was asked for it. */
export async function outcomeOf({ uuid, invoiced, terminal, device }: Asked): Promise<Outcome> {
  if (terminal !== undefined && terminal !== (await currentTerminal())) {
    return { is: 'open', reason: '', at: terminal };
  }
  const result = await askTerminal('GetSaleResult', { Sale: { OrderNo: uuid } });
  if (result.status) return judge(result.data, invoiced);
  if (!isUnknownSale(result)) return { is: 'open', reason: result.error_message };
  const isOther = device !== undefined && device !== (await deviceInReach());
  return isOther ? { is: 'open', reason: '', at: device } : { is: 'unpaid' };
}
