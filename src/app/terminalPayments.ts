import { LCK_FLG } from '../domain/enums';
import { storedKinds } from '../domain/storedKinds';
import { lockedDocuments } from '../store/documents/documents';
import { openPayments } from '../store/documents/paymentJournal';
import { sendNotices } from '../sync/online/terminalNotices';
import { kinds } from './kinds';

/** Takes up what the last run has left unfinished with the terminal or the back office. */
export async function resumeTerminalPayments(): Promise<void> {
  void sendNotices();
  const begun = new Set<string>();
  for (const tip of storedKinds.keys()) {
    const locked = await lockedDocuments(tip, LCK_FLG.PAVO_CANCEL_SALE_LCK);
    if (locked.length + (await openPayments(tip)).length > 0) begun.add(tip);
  }
  if (begun.size === 0) return;
  const { finishInterrupted } = await import('../kinds/terminal/interrupted');
  for (const { load } of kinds) {
    const kind = await load();
    if (begun.has(kind.stored.tip)) await finishInterrupted(kind);
  }
}
