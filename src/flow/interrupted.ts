import { BaseDocument } from '../document/document';
import type { Draft } from '../document/draft';
import { secilen_cari_getir } from '../entry/header';
import { ceviriGetir } from '../languages';
import { DocumentRefused } from '../store/documents/documents';
import { type BackedUpDraft, leaveBackup } from '../store/documents/draftBackups';
import { askToKeep, showAlert } from '../ui/dialogs';
import { covered } from '../ui/waiting';
import { keepBackup } from './draftBackup';
import { reopen } from './edit';
import { onDocumentClosed, openDocument, openEditor } from './editor';
import { showFailure } from './failures';
import type { BaseKind, OpenDocument } from './kind';
import { texts } from './texts';
import { setZiyaret, ziyaret } from './visit';

/** An interrupted document as it was last seen; an edit goes on as one. */
export async function resumeDraft<D extends Draft>(
  kind: BaseKind<D>,
  { id, backup, evrak }: BackedUpDraft,
): Promise<OpenDocument<D>> {
  if (id === undefined) {
    const { cari_kodu } = evrak;
    const cari = cari_kodu ? await secilen_cari_getir(cari_kodu) : undefined;
    const draft = kind.open(evrak, { cari });
    if (draft instanceof BaseDocument) await draft.readContainers();
    return { kind, draft: keepBackup(draft, backup) };
  }
  const document = await reopen(kind, id);
  const { draft } = document;
  const edited = { ...evrak, uuid: draft.evrak.uuid };
  if (draft instanceof BaseDocument) draft.goOnWith(edited);
  else Object.assign(draft.evrak, edited);
  keepBackup(draft, backup);
  return document;
}

/** Waits until no document is in an editor. */
export async function editorFree(): Promise<void> {
  while (openDocument) {
    const closed = new AbortController();
    await new Promise((resolve) => onDocumentClosed.subscribe(resolve, closed.signal));
    closed.abort();
  }
}

/** Offers a document that the end of the last run has taken out of its editor. True: the user has discarded it. */
export async function offerInterrupted(
  kind: BaseKind,
  interrupted: BackedUpDraft,
): Promise<boolean> {
  const { evrak, backup } = interrupted;
  const about = [
    ceviriGetir(kind.title),
    evrak.cari_adi,
    `${(evrak.stok_listesi ?? evrak.islem_listesi ?? []).length} ${ceviriGetir(texts.lines)}`,
  ];
  const goesOn = await askToKeep(
    `${ceviriGetir(texts.interrupted)}\n\n${about.filter(Boolean).join('\n')}`,
    ceviriGetir(texts.goOn),
    ceviriGetir(interrupted.id === undefined ? texts.discard : texts.discardEdit),
  );
  // Without an answer it is offered again at the next start.
  if (goesOn === undefined || openDocument) return false;
  if (!goesOn) {
    await leaveBackup(backup);
    return true;
  }
  const underWay = ziyaret;
  try {
    const document = await covered(() => resumeDraft(kind, interrupted));
    const { draft } = document;
    setZiyaret(interrupted.ziyaret);
    await openEditor(document);
    // In its editor, as it may ask for the containers of what is left.
    if (openDocument === document && draft instanceof BaseDocument) {
      const changed = await covered(() => draft.checkStockAgain());
      if (changed) await showAlert(changed);
    }
  } catch (error) {
    // Only what has been sent or deleted meanwhile can't go on another time.
    if (error instanceof DocumentRefused) await leaveBackup(backup);
    await showFailure(error);
  }
  // No route page lies behind this editor, which would end the visit.
  void editorFree().then(() => setZiyaret(underWay));
  return false;
}
