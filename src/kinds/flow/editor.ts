import type { BaseDocument } from '../../document/document';
import { glb_document, setOpenDocument } from '../../document/open';
import { userNumber } from '../../domain/user';
import { addPopupInView } from '../../entry/line/addPopup';
import { ceviriGetir } from '../../languages';
import { guardPage } from '../../platform/tab';
import { leaveEditor } from '../../store/documents/documents';
import { uploadDocuments } from '../../sync/upload/documentUpload';
import { showAlert } from '../../ui/dialogs';
import { goBackTo, navigate } from '../../ui/screen';
import { covered } from '../../ui/waiting';
import { failureText } from './failures';
import { texts } from './texts';
import { ROUTE_PAGE, ziyaret } from './visit';

/** The stored row that the open document came from; uploads leave it alone meanwhile. */
let openRow: number | undefined;

/** Opens the editor for a document, new or stored. */
export function openEditor(document: BaseDocument, doc_index?: number): void {
  setOpenDocument(document);
  guardPage(true);
  openRow = doc_index;
  navigate(`/zpages/document_body/${document.kind.modul_tip}/${doc_index ?? ''}`);
}

/** Drops the open document; its stored form stays as it is. */
export function closeDocument(): void {
  if (openRow !== undefined) leaveEditor(openRow);
  openRow = undefined;
  setOpenDocument(undefined);
  guardPage(false);
}

/** Where the next document of the same kind begins. */
const nextPage = ({ kind }: BaseDocument): string => kind.cancelPage ?? kind.startPage;

/** Leaves the editor without storing anything. */
export function evrakIptal(): void {
  const document = glb_document;
  if (!document) return;
  closeDocument();
  goBackTo(nextPage(document));
}

let completing = false;

/** Completes the open document, and does all that follows; a refusal leaves it in the editor. */
export async function tamamla(doc_index?: number): Promise<void> {
  const document = glb_document;
  // What was scanned last may still be in its popup.
  if (!document || completing || addPopupInView()) return;
  completing = true;
  const result = await covered(() => document.evrakTamamla(doc_index))
    .catch((error: unknown) => ({ status: false, message: failureText(error) }))
    .finally(() => {
      completing = false;
    });
  if (!result.status) {
    if (result.message) await showAlert(result.message);
    return;
  }
  closeDocument();
  goBackTo(ziyaret ? ROUTE_PAGE : nextPage(document));
  void uploadDocuments(document.kind.tip);
  if (userNumber('evrak_kaydet_ve_gonder') !== 1) await showAlert(ceviriGetir(texts.savedToSend));
}
