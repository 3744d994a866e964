/*
 * Gives scripts the open collection or payment out, its total and its completion. All of them look
 * at `openDocument` when called, so they follow whichever document is open then.
 */
import { paymentsTotal } from '../../domain/payments';
import { type StoredKind, storedAs } from '../../domain/storedKinds';
import { evrakTamamla } from '../../flow/complete';
import { openDocument } from '../../flow/editor';
import { Receipt } from '../../kinds/payments/draft';

/* The collection and the payment out that are being entered. */

function entered(kind: StoredKind) {
  // The stored kind tells the two apart, as both drafts are a `Receipt`; any other document gives
  // null.
  const draft = openDocument?.kind.stored === kind ? openDocument.draft : undefined;
  return draft instanceof Receipt ? draft.evrak : null;
}

export const enteredCollection = () => entered(storedAs.TAHSILAT);
export const enteredPayment = () => entered(storedAs.TEDIYE);

const completion = (isEntered: () => unknown) => async (): Promise<void> => {
  // Does nothing when the open document is of another kind.
  if (openDocument && isEntered()) await evrakTamamla(openDocument);
};
export const tahsilattamamla = completion(enteredCollection);
export const tediyetamamla = completion(enteredPayment);

/** In TL. */
export const tahsilatyekunhesapla = (): number =>
  paymentsTotal(enteredCollection()?.islem_listesi ?? []);
/**
 * With no payment out open, an empty list is totalled.
 */
export const tediyeyekunhesapla = (): number =>
  paymentsTotal(enteredPayment()?.islem_listesi ?? []);
