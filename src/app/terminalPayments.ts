import { LCK_FLG, O_EVRAK_TIPI } from '../domain/enums';
import type { Kind } from '../flow/kind';
import { lockedDocuments } from '../store/documents/documents';
import { openPayments } from '../store/documents/paymentJournal';
import { sendNotices } from '../sync/online/terminalNotices';

/** The kinds that are paid on the payment terminal. */
export const PAID_ON_TERMINAL: readonly [O_EVRAK_TIPI, () => Promise<Kind>][] = [
  [O_EVRAK_TIPI.SATIS, async () => (await import('../kinds/sales/sale')).sale],
  [O_EVRAK_TIPI.PLANLI_SATIS, async () => (await import('../kinds/sales/plannedSale')).plannedSale],
  [
    O_EVRAK_TIPI.TAHSILATLI_SATIS,
    async () => (await import('../kinds/sales/collectedSale')).collectedSale,
  ],
  [O_EVRAK_TIPI.TAHSILAT, async () => (await import('../kinds/payments/collection')).collection],
];

/** Takes up what the last run has left unfinished with the terminal or the back office. */
export async function resumeTerminalPayments(): Promise<void> {
  void sendNotices();
  for (const [tip, load] of PAID_ON_TERMINAL) {
    const begun = [
      ...(await openPayments(tip)),
      ...(await lockedDocuments(tip, LCK_FLG.PAVO_CANCEL_SALE_LCK)),
    ];
    if (begun.length === 0) continue;
    const { finishInterrupted } = await import('../kinds/terminal/interrupted');
    await finishInterrupted(await load());
  }
}
