/*
 * Finds stored kinds that still have documents under the terminal-cancellation lock or open
 * payments, and has the interrupted work of those kinds finished one kind after another. Notices
 * are sent alongside without being awaited, so they hold nothing up.
 */
import { LCK_FLG } from '../domain/enums';
import { storedKinds } from '../domain/storedKinds';
import { lockedDocuments } from '../store/documents/documents';
import { openPayments } from '../store/documents/paymentJournal';
import { sendNotices } from '../sync/online/terminalNotices';
import { onWaitingChanged } from '../sync/upload/documentUpload';
import { kinds } from './kinds';

/** Takes up what is left unfinished with the terminal or the back office, by the last run as a rule. */
export async function resumeTerminalPayments(wantsToKnow = false): Promise<void> {
  void sendNotices();
  const begun = new Set<string>();
  for (const tip of storedKinds.keys()) {
    const locked = await lockedDocuments(tip, LCK_FLG.PAVO_CANCEL_SALE_LCK);
    if (locked.length + (await openPayments(tip)).length > 0) begun.add(tip);
  }
  // With nothing begun, neither the finishing code nor a kind is loaded, and nothing is published.
  if (begun.size === 0) return;
  const { finishInterrupted } = await import('../kinds/terminal/interrupted');
  for (const { load } of kinds) {
    const kind = await load();
    if (begun.has(kind.stored.tip)) await finishInterrupted(kind, wantsToKnow);
  }
  onWaitingChanged.publish();
}
