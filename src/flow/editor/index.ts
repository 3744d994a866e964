/*
 * Keeps track of the one document being edited, from opening to closing. openEditor settles which
 * screen is used, completes the header of a new document, registers the document and its backup,
 * and navigates last. closeDocument undoes that registration and then tells the subscribers of
 * onDocumentClosed; evrakIptal does the same and goes back a page. The abort signal of closing
 * ties the recoding of held codes to the time between the two.
 */
import { makePubSubContext } from '../../base/channel';
import { formatYYYYMMDD } from '../../base/dates';
import { formatNumeric } from '../../base/numbers';
import { BaseDocument } from '../../document/document';
import type { Draft } from '../../document/draft';
import { recodeEffects } from '../../document/movements';
import { setOpenDocument } from '../../document/open';
import { generate_evrak_uuid } from '../../domain/evrak';
import { userNumber } from '../../domain/user';
import { guardPage } from '../../platform/tab';
import { onCardsRecoded, recodeHeld } from '../../store/cards/following';
import { leaveEditor } from '../../store/documents/documents';
import { isDemoUser } from '../../sync/account/account';
import { announce } from '../../ui/announce';
import { choose } from '../../ui/choose';
import { goBackTo, navigate } from '../../ui/screen';
import { backupOf, keepBackup } from '../draftBackup';
import type { CatalogueChoice, OpenDocument } from '../kind';
import { visitOf } from '../visit';

/** The one document that is in an editor. Uploads leave its row alone meanwhile. */
export let openDocument: OpenDocument | undefined;
/**
 * Replaced at each opening, since an aborted controller can't be used again. The first one lets
 * closeDocument run before anything was opened.
 */
let closing = new AbortController();

/**
 * Published as the last step of closing, when openDocument is already undefined, so a subscriber
 * that checks it finds the editor free.
 */
export const onDocumentClosed = makePubSubContext<OpenDocument>();

/**
 * Drafts that have a recoding subscription now. Held weakly, so an entry doesn't keep a draft in
 * memory.
 */
const kept = new WeakSet<Draft>();

/** What a document names keeps its meaning when a download brings cards with other codes. */
export function keepMeaning({ draft, before, applied }: OpenDocument, signal: AbortSignal): void {
  // A second subscription would recode the same draft twice for one download. With A becoming B
  // and B becoming C, the second pass could carry A on to C.
  if (kept.has(draft)) return;
  kept.add(draft);
  // Once the signal has aborted, the same draft can be registered again under a new one.
  signal.addEventListener('abort', () => kept.delete(draft), { once: true });
  onCardsRecoded.subscribe((recoded) => {
    const recode = (value: unknown) => recodeHeld(value, recoded);
    // A new document has no stored state before it, hence the optional access. The customer and
    // the applied effects are there only on documents with lines.
    for (const part of [draft, before]) {
      recode(part?.evrak);
      if (!(part instanceof BaseDocument)) continue;
      recode(part.context.cari);
      recodeEffects(part.applied, recode);
    }
    // The effects of the stored form are held apart from both drafts, so they need their own pass.
    if (applied) recodeEffects(applied, recode);
  }, signal);
}

/** The demo user is asked, so that he can try both. Undefined: he wants neither. */
async function wantsCatalogue(choice: CatalogueChoice): Promise<boolean | undefined> {
  const { right, name, heading = name } = choice;
  if (!isDemoUser()) return userNumber(right) === 2;
  return choose(
    [
      { icon: 'images', text: `Resimli ${name} Ekranı`, answer: true },
      { icon: 'list', text: `Standart ${name} Ekranı`, answer: false },
    ],
    `${heading} Ekran Seçimi`,
  );
}

/** Nobody who can't see the lines has to look for what a scan has done. */
function announceLines(document: BaseDocument): void {
  // Takes the last of the changed lines. One that has been removed is still named in the event but
  // no longer in the document, and isn't announced.
  document.onDipToplamChanged.subscribe(({ satirlar }) => {
    const line = satirlar?.at(-1);
    if (!line || !document.has(line)) return;
    announce(`${line.stok_adi}: ${formatNumeric(line.miktar)} ${line.birimadi}`);
  });
}

export async function openEditor(document: OpenDocument): Promise<void> {
  const { kind, draft, id } = document;
  const { catalogue } = kind.editor;
  // A catalogue without takes accepts every header; a kind without a catalogue goes to its own
  // page unasked.
  const isOffered = catalogue && (catalogue.takes?.(draft.evrak) ?? true);
  const inCatalogue = isOffered ? await wantsCatalogue(catalogue) : false;
  // Nothing is registered yet at this point, so backing out of the question only has to release
  // the row of a stored document.
  if (inCatalogue === undefined) return id === undefined ? undefined : leaveEditor(id);
  if (id === undefined) {
    // An interrupted new document that goes on keeps the uuid and opening day it already has; only
    // missing ones are filled in.
    draft.evrak.uuid ||= generate_evrak_uuid();
    draft.evrak.acilis_gunu ??= formatYYYYMMDD(new Date());
  }
  // Set before navigate, because the list editor reads the open document once, when its screen is
  // made.
  openDocument = document;
  closing = new AbortController();
  keepMeaning(document, closing.signal);
  backupOf(keepBackup(draft))?.opened({
    tip: kind.stored.tip,
    original: id === undefined ? undefined : draft.evrak.uuid,
    ziyaret: visitOf(kind, draft.evrak),
  });
  setOpenDocument(draft instanceof BaseDocument ? draft : undefined);
  if (draft instanceof BaseDocument) announceLines(draft);
  guardPage(true);
  navigate(
    inCatalogue && draft instanceof BaseDocument
      ? routeOf('document_body_2', draft, id)
      : kind.editor.page(document),
  );
}

/** Drops the open document; its row stays as it is. */
export function closeDocument(): void {
  // Held in a local, as the variable is cleared before the subscribers get the document.
  const closed = openDocument;
  if (closed?.id !== undefined) leaveEditor(closed.id);
  if (closed) backupOf(closed.draft)?.closed();
  openDocument = undefined;
  closing.abort();
  setOpenDocument(undefined);
  guardPage(false);
  if (closed) onDocumentClosed.publish(closed);
}

/** Leaves the editor without storing anything. */
export function evrakIptal({ kind, draft }: OpenDocument): void {
  closeDocument();
  goBackTo(kind.pages.afterCancel?.(draft) ?? kind.pages.start);
}

/**
 * With modul_tip 1 and id 12 the route ends in /1/12; a new document's ends in /1/ with nothing
 * after it.
 */
const routeOf = (screen: string, { evrak }: BaseDocument, id?: number): string =>
  `/zpages/${screen}/${evrak.modul_tip}/${id ?? ''}`;

/** The route of an editor for documents with lines. */
export const editorPage =
  (screen: string) =>
  ({ draft, id }: OpenDocument<BaseDocument>): string =>
    routeOf(screen, draft, id);
