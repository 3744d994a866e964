import { isFromTerminal } from '../domain/evrak';
import { ceviriGetir } from '../languages';
import { words } from '../languages/words';
import { guarded } from '../platform/tab';
import { leaveEditor, openInEditor } from '../store/documents/documents';
import { sendNotices } from '../sync/online/terminalNotices';
import { askConfirm } from '../ui/dialogs';
import { covered } from '../ui/waiting';
import { showRefusal } from './failures';
import { type BaseKind, isRefusal, type Refusal } from './kind';
import { openedFrom, unstore } from './store';

/** Deletes a stored document once the user has confirmed; true when it is gone. */
export async function askAndDelete(kind: BaseKind, id: number): Promise<boolean> {
  if (!(await askConfirm(ceviriGetir(words.askDelete)))) return false;
  const refusal = await covered(() => guarded(() => deleteDocument(kind, id)));
  if (refusal) await showRefusal(refusal);
  return !refusal;
}

export async function deleteDocument(kind: BaseKind, id: number): Promise<Refusal | undefined> {
  // No upload may take the row between what precedes the delete and the delete itself.
  const stored = await openInEditor(id);
  try {
    const document = openedFrom(kind, stored);
    const step = await kind.beforeDelete?.(document);
    if (isRefusal(step)) return step;
    await unstore(document, step);
    // A void on the payment terminal has queued a notice for the back office.
    if (isFromTerminal(stored.evrak)) void sendNotices();
    return undefined;
  } finally {
    leaveEditor(id);
  }
}
