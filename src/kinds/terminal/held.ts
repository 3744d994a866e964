import type { BaseDocument } from '../../document/document';
import { afterStoring, IN_PAYMENT } from '../../flow/complete';
import type { BaseKind, Kind, OpenDocument } from '../../flow/kind';
import { beginNext } from '../../flow/start';
import { isInPayment } from '../../store/documents/paymentJournal';
import { showAlert } from '../../ui/dialogs';
import { showNotice } from '../../ui/notice';
import { NOT_PAIRED, pair } from './pairing';
import { settledText, settleOpen } from './payment';

/** What is made from orders begins with these. */
const beginsByItself = <D extends BaseDocument>(kind: BaseKind<D>): kind is Kind<D> =>
  'start' in kind && !kind.dropsOrders;

/**
 * What is booked is the document that was paid for. Until the terminal has told of the payment, a change would be
 * lost with it.
 */
export function hold<D extends BaseDocument>(document: OpenDocument<D>): void {
  const { kind, draft } = document;
  const { uuid = '' } = draft.evrak;

  draft.outcomeFirst = async (adds) => {
    const free = () => {
      draft.outcomeFirst = undefined;
      return draft;
    };
    if (!(await isInPayment(uuid))) return free();
    const unpaired = await pair(NOT_PAIRED);
    if (unpaired) return void (await showAlert(`${IN_PAYMENT}\n\n${unpaired.refused}`));
    const settled = await settleOpen(kind, (it) => it.uuid === uuid);
    const own = settled.find(({ payment }) => payment.uuid === uuid);
    for (const it of settled) {
      if (it !== own && it.is === 'stored') await showAlert(settledText(it));
    }
    if (!own || own.is === 'unpaid') {
      showNotice({ about: 'PavoPay', state: 'Ödeme alınmamış', look: 'quiet' });
      return free();
    }
    await showAlert(settledText(own));
    if (own.is === 'open') return undefined;
    draft.isClosed = true;
    await afterStoring(own.saved);
    // After some sales comes their collection.
    const goesOn = adds && !kind.offer?.(own.saved);
    return goesOn && beginsByItself(kind) ? beginNext(kind, draft) : undefined;
  };
}
