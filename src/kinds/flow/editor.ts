import { makePubSubContext } from '../../base/channel';
import { BaseDocument } from '../../document/document';
import { setOpenDocument } from '../../document/open';
import { guardPage } from '../../platform/tab';
import { leaveEditor } from '../../store/documents/documents';
import { goBackTo, navigate } from '../../ui/screen';
import type { OpenDocument } from './kind';

/** The one document that is in an editor. Uploads leave its row alone meanwhile. */
export let openDocument: OpenDocument | undefined;

export const onDocumentClosed = makePubSubContext();

export function openEditor(document: OpenDocument): void {
  const { kind, draft } = document;
  openDocument = document;
  setOpenDocument(draft instanceof BaseDocument ? draft : undefined);
  guardPage(true);
  navigate(kind.editor.page(document));
}

/** Drops the open document; its row stays as it is. */
export function closeDocument(): void {
  if (openDocument?.id !== undefined) leaveEditor(openDocument.id);
  openDocument = undefined;
  setOpenDocument(undefined);
  guardPage(false);
  onDocumentClosed.publish();
}

/** Leaves the editor without storing anything. */
export function evrakIptal({ kind, draft }: OpenDocument): void {
  closeDocument();
  goBackTo(kind.pages.afterCancel?.(draft) ?? kind.pages.start);
}

/** The route of an editor for documents with lines. */
export const editorPage =
  (screen: string) =>
  ({ draft, id }: OpenDocument<BaseDocument>): string =>
    `/zpages/${screen}/${draft.evrak.modul_tip}/${id ?? ''}`;
