/*
 * Turns the outcome of storing and uploading a document into a notice that is updated as more is
 * known. With an upload under way, tellStored first says that the document is stored, waits for
 * that upload, and then shows the state that sendState reports. The name of a document that still
 * waits is kept in the module, so that the subscription to onUploadRun can drop its notice later.
 */
import { formatNumeric, toField } from '../base/numbers';
import { DepoSayimDocument } from '../document/count';
import { ceviriGetir, type Text } from '../languages';
import { sendState } from '../store/documents/waiting';
import { onUploadRun } from '../sync/upload/upload';
import { GONDERIM_SONUCU, type UploadResult } from '../sync/upload/uploadSteps';
import { dropNotice, type Notice, showNotice } from '../ui/notice';
import type { SavedDocument } from './kind';
import { texts } from './texts';

/** Its number, and the figure that a person knows it by. */
function nameOf({ kind, draft }: SavedDocument): string {
  const { evrak, total } = draft;
  const fields = evrak as Readonly<Record<string, unknown>>;
  // Empty parts drop out, so fields that hold 'A' and 12 give A-12. If nothing is left, the title
  // of the kind stands in for the number.
  const number = kind.stored.numberFields?.map((field) => fields[field]).filter(Boolean);
  const figure =
    draft instanceof DepoSayimDocument
      ? Object.entries(draft.kalem_bilgileri.birim_detay)
          .map(([birim, miktar]) => `${toField(miktar)} ${birim}`)
          .join(' + ')
      : `${formatNumeric(total, 2)} ${fields.doviz_sembol || 'TL'}`;
  return [number?.join('-') || ceviriGetir(kind.title), figure].join(' · ');
}

const STATES = {
  sent: { state: texts.documentSent, look: 'good' },
  refused: { state: texts.refusedByServer, look: 'bad' },
  failed: { state: texts.serverFailed, look: 'bad' },
  waiting: { state: texts.waitsToBeSent, look: 'quiet' },
} as const satisfies Record<string, { state: Text; look: Notice['look'] }>;

/** What the notice is about that says a document waits. */
let waiting = '';
onUploadRun.subscribe((run) => run || dropNotice(waiting));

/** Says that a document is stored, and then what has become of it. */
export async function tellStored(
  saved: SavedDocument,
  upload?: Promise<UploadResult>,
): Promise<void> {
  const about = nameOf(saved);
  const tell = (state: Text, look: Notice['look']) =>
    showNotice({ about, state: ceviriGetir(state), look });
  // A failure here is logged and not passed on: the document is stored all the same, and the
  // caller's promise still resolves.
  try {
    if (upload) tell(texts.documentStored, 'good');
    // Without an upload this is false at once. The state is read only after the wait, since the
    // upload may change it.
    const isOffline = (await upload) === GONDERIM_SONUCU.BAGLANAMADI;
    const become = await sendState(saved.id);
    const { state, look } = STATES[become];
    // Another upload may have sent it meanwhile.
    waiting = become === 'waiting' ? about : '';
    tell(isOffline && become === 'waiting' ? texts.waitsForConnection : state, look);
  } catch (error) {
    console.error(error);
  }
}
