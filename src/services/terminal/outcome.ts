import { askTerminal } from './driver';
import {
  PAVOPAY_PAYMENT_STATUS,
  PAVOPAY_STATUS_MESSAGE,
  type PavoSaleResult,
  PAVOPAY_STATUS as STATUS,
} from './protocol';

/** What has become of a payment. Open: money may have been taken, or still be. */
export type Outcome =
  { is: 'paid'; sale: PavoSaleResult } | { is: 'unpaid' } | { is: 'open'; reason: string };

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

/** No other error, such as that of a busy terminal, says anything about the sale. */
const NO_SUCH_SALE = /bulunamad|not found/i;
const HALF_A_KURUS = 0.005;

function judge(sale: PavoSaleResult): Outcome {
  const taken = sale.AddedPayments.filter(
    ({ StatusId }) => StatusId === PAVOPAY_PAYMENT_STATUS.Completed,
  ).reduce((sum, { PaymentAmount }) => sum + PaymentAmount, 0);
  const isCovered = taken > 0 && taken > sale.TotalPrice - HALF_A_KURUS;
  if (isFinished(sale) || (sale.StatusId === STATUS.PaymentWaiting && isCovered)) {
    return { is: 'paid', sale };
  }
  if (isCancelled(sale) || (hasFailed(sale) && taken === 0)) return { is: 'unpaid' };
  return { is: 'open', reason: PAVOPAY_STATUS_MESSAGE[sale.StatusId] ?? '' };
}

/** Asks the paired terminal about the sale of a document. */
export async function outcomeOf(uuid: string): Promise<Outcome> {
  const result = await askTerminal('GetSaleResult', { Sale: { OrderNo: uuid } });
  if (result.status) return judge(result.data);
  return result.refused && NO_SUCH_SALE.test(result.error_message)
    ? { is: 'unpaid' }
    : { is: 'open', reason: result.error_message };
}
