/*
 * Sets up the kind for marketplace returns and completes one. Completion turns back while a line
 * has no decision, then closes the order through `closeOrder`. What was accepted is stored as a
 * separate document and sent for upload, while the edited draft stays whole. A refusal on the way
 * leaves the draft open for another try.
 */
import type { PazaryeriDocument } from '../../document/marketplace';
import { storedAs } from '../../domain/storedKinds';
import { editorPage } from '../../flow/editor';
import { STORE_FAILED } from '../../flow/failures';
import { type BaseKind, CANCELLED, isRefusal, type Refusal } from '../../flow/kind';
import { store } from '../../flow/store';
import { uploadDocuments } from '../../sync/upload/storedUpload';
import { askConfirm } from '../../ui/dialogs';
import { closeOrder, forgetClosing } from './closing';
import { openDraft } from './draft';
import { list } from './list';
import { PAGES } from './pages';

/** What a customer of the marketplace sends back. */
export const marketplaceReturn: BaseKind<PazaryeriDocument> = {
  stored: storedAs.PAZARYERI_IADE,
  title: 'Yeni Pazaryeri İade',
  pages: PAGES,
  open: openDraft,
  editor: { title: () => 'Yeni Pazaryeri İade', page: editorPage('document_body_ps_iade') },
  failedText: STORE_FAILED,
  list,
};

const UNDECIDED =
  'İadede okunamayan satırlar var. Bunlar için karar gönderilmeyecek. İşlemi tamamlamak istediğinize emin misiniz?';

/** Reports the decisions, and stores what was accepted, if anything. The draft keeps its lines. */
export async function iadepazaryeritamamla(draft: PazaryeriDocument): Promise<Refusal | undefined> {
  const { evrak } = draft;
  // The second tap of two.
  if (draft.isClosed) return CANCELLED;
  if (evrak.stok_listesi.some(({ is_accepted }) => is_accepted === undefined)) {
    return { refused: 'Lütfen iade durumu belirlenmeyen satırları işaretleyiniz.' };
  }
  if (evrak.eksik_satir_var && !(await askConfirm(UNDECIDED))) return CANCELLED;
  // Another try is not asked about again.
  evrak.eksik_satir_var = false;
  // Closing comes before storing: if it is refused, nothing has been stored and `isClosed` is
  // still unset.
  const closed = await closeOrder(draft, 'return');
  if (isRefusal(closed)) return closed;

  // With quantities 2, 0 and 1, two lines are stored; the filter makes a new list, so the draft
  // still has three.
  const stok_listesi = evrak.stok_listesi.filter(({ miktar }) => miktar > 0);
  if (stok_listesi.length === 0) {
    await forgetClosing(evrak);
  } else {
    const accepted = openDraft({ ...evrak, normal_iade: 1, stok_listesi });
    await store({ kind: marketplaceReturn, draft: accepted }, [closed]);
    // Not awaited, so completion does not wait for the upload.
    void uploadDocuments(marketplaceReturn.stored.tip);
  }
  draft.isClosed = true;
  return undefined;
}
