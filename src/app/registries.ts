import { registerCompletion } from '../document/completion';
import { questions } from '../document/sources';
import { MODUL_TIP } from '../domain/storedKinds';
import { completeDocument } from '../kinds/flow/complete';
import type { Kind } from '../kinds/flow/kind';
import { howManyDeposits } from '../kinds/sales/depositQuestion';
import { askConfirm } from '../ui/dialogs';

const customerOrder = () => import('../kinds/sales/customerOrder').then((it) => it.customerOrder);

/** The kinds of documents that can be made. Their code comes with their pages. */
const kinds: ReadonlyMap<MODUL_TIP, () => Promise<Kind>> = new Map([
  [MODUL_TIP.SATIS, () => import('../kinds/sales/sale').then((it) => it.sale)],
  [MODUL_TIP.TEKLIF, () => import('../kinds/sales/quotation').then((it) => it.quotation)],
  [MODUL_TIP.FIRMA_SIPARIS, customerOrder],
  [MODUL_TIP.PLANLI_SIPARIS, customerOrder],
]);

/** Gives lower rooms what they look up in higher ones. */
export function fillRegistries(): void {
  for (const [modul_tip, kind] of kinds) {
    registerCompletion(modul_tip, async (document, doc_index) =>
      completeDocument(await kind(), document, doc_index),
    );
  }
  questions.confirm = (text) => askConfirm(text);
  questions.howManyDeposits = howManyDeposits;
}
