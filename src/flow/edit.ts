/*
 * Brings a stored document back for changes, either whole in the editor or just its header in a
 * popup. Both ways start with `reopen`, whose `openInEditor` has to be matched by a `leaveEditor`.
 * The header popup does that itself, while `evrak_duzenle` hands the document on to `openEditor`.
 */
import { BaseDocument } from '../document/document';
import type { Draft } from '../document/draft';
import { evrakustbilgi_popup, secilen_cari_getir } from '../entry/header';
import { evrak_getir, leaveEditor, openInEditor } from '../store/documents/documents';
import { showAlert } from '../ui/dialogs';
import { tellRenumbered } from './complete';
import { closeDocument, keepMeaning, openEditor } from './editor';
import { showFailure } from './failures';
import type { BaseKind, StoredDraft } from './kind';
import { forgetHeader } from './start';
import { draftOf, openedFrom, storeHeader } from './store';

/** A stored document, ready to be changed with the terms that its customer has now. */
export async function reopen<D extends Draft>(
  kind: BaseKind<D>,
  id: number,
): Promise<StoredDraft<D>> {
  const stored = await openInEditor(id);
  const { evrak } = stored;
  try {
    const cari = evrak.cari_kodu ? await secilen_cari_getir(evrak.cari_kodu) : undefined;
    const draft = draftOf(kind, evrak, { cari, wasRefused: stored.wasRefused });
    if (draft instanceof BaseDocument) await draft.readContainers();
    kind.editor.reopened?.(draft);
    const { draft: before, applied } = openedFrom(kind, stored);
    return { kind, id, draft, before, applied };
  } catch (error) {
    // The caller gets no document when this fails, so the row has to be left here.
    leaveEditor(id);
    throw error;
  }
}

/** Opens a stored document in its editor. */
export async function evrak_duzenle(kind: BaseKind, id: number): Promise<void> {
  // Asked before `closeDocument`, so a fault leaves the open document where it is.
  const fault = kind.editor.fault?.();
  if (fault) return showAlert(fault);
  closeDocument();
  const document = await reopen(kind, id);
  forgetHeader();
  await openEditor(document);
}

/** Changes the header of a stored document in its popup; true when it was stored. */
export async function evrak_duzenle_ust_bilgi(kind: BaseKind, id: number): Promise<boolean> {
  if (!kind.headerEdit) return false;
  const { fields, correctable = [] } = kind.headerEdit;
  const document = await reopen(kind, id);
  const closing = new AbortController();
  keepMeaning(document, closing.signal);
  try {
    // Only a refused document gets its `correctable` fields, placed before the usual ones. A row
    // that is not found counts as not refused.
    const corrects = (await evrak_getir(id))?.wasRefused === true;
    return await evrakustbilgi_popup({
      ...kind.headerEdit,
      fields: [...(corrects ? correctable : []), ...fields],
      corrects,
      evrak: document.draft.evrak,
      kaydet: (changed) =>
        storeHeader(document, changed).then(
          (stored) => {
            // Compares the header as entered with the one stored, which may bear another number.
            // The popup gets its answer without waiting for this notice.
            void tellRenumbered({ ...document.draft.evrak, ...changed }, stored);
            return true;
          },
          (error: unknown) => showFailure(error).then(() => false),
        ),
    });
  } finally {
    // Runs however the popup ends, also when it throws, so the row does not stay marked as open.
    closing.abort();
    leaveEditor(id);
  }
}
