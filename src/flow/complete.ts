import { formatYYYYMMDD, timeOfDay } from '../base/dates';
import type { Draft } from '../document/draft';
import type { Header } from '../domain/evrak';
import { userNumber } from '../domain/user';
import { ceviriGetir } from '../languages';
import { guarded, guardPage } from '../platform/tab';
import { isInPayment } from '../store/documents/paymentJournal';
import { uploadDocuments } from '../sync/upload/storedUpload';
import { showAlert } from '../ui/dialogs';
import { goBackTo, navigate } from '../ui/screen';
import { covered } from '../ui/waiting';
import { endBackup } from './draftBackup';
import { closeDocument, keepMeaning, openDocument } from './editor';
import { showFailure, showRefusal } from './failures';
import {
  CANCELLED,
  isRefusal,
  type OpenDocument,
  type Refusal,
  type SavedDocument,
  type StepResult,
} from './kind';
import { offerPrint } from './print';
import { store } from './store';
import { tellStored } from './storedNotice';
import { texts } from './texts';
import { ROUTE_PAGE, visitOf, visitStamp } from './visit';

export const IN_PAYMENT =
  'Bu evrakın PavoPay ödemesinin sonucu henüz belli değil. Evrakı PavoPay ile tamamlayınız.';

/** What a script may go on with that stands in place of a completion. */
const asked = new WeakMap<Draft, () => Promise<void>>();

/**
 * Completes a document of any kind, unless a script decides whether that happens. `onStored` comes before
 * any question that follows.
 */
export async function evrakTamamla(document: OpenDocument, onStored?: () => void): Promise<void> {
  const { draft, id, kind } = document;
  const proceed = () => complete(document, onStored);
  if (!draft.evrakTamamla) return proceed();
  asked.set(draft, proceed);
  try {
    await draft.evrakTamamla(id);
  } catch (error) {
    await showFailure(error, kind.failedText);
  }
}

/** The terminal's own completion of the document that is open, for scripts. */
export async function completeOpen(draft: Draft): Promise<void> {
  const document = openDocument;
  if (document?.draft !== draft) return;
  const proceed = asked.get(draft) ?? (() => complete(document));
  await proceed();
}

/** Check, pay, store, upload, print, leave. A refusal or a failure keeps the document in the editor. */
async function complete(document: OpenDocument, onStored?: () => void): Promise<void> {
  const { saving } = document.kind.editor;
  const saved = await covered(
    () => checkPayAndStore(document),
    saving && ceviriGetir(saving),
  ).catch((error: unknown) => showFailure(error, document.kind.failedText));
  if (!saved) return;
  if (isRefusal(saved)) return showRefusal(saved);
  onStored?.();
  await afterStoring(saved);
}

export async function afterStoring(saved: SavedDocument): Promise<void> {
  const { kind } = saved;
  if (kind.continuesAt) {
    void tellStored(saved);
    closeDocument();
    return navigate(kind.continuesAt(saved), { replace: true });
  }
  // A sign-out takes the printers along, so it waits for the paper.
  const printed = guarded(() => upload(saved).then(() => offerPrint(saved)));
  // Only an offer is waited for, as it decides where to go. Other questions stand over the next page.
  const offer = kind.offer?.(saved);
  leave(saved, offer && (await covered(() => printed.then(offer, offer))));
  await printed;
}

/** The steps that can stop a completion. Unless it answers with the row, nothing was stored. */
export async function checkPayAndStore<D extends Draft>(
  document: OpenDocument<D>,
): Promise<SavedDocument<D> | Refusal> {
  const { kind, draft } = document;
  // The second tap of two.
  if (draft.isClosed) return CANCELLED;
  draft.isClosed = true;
  guardPage(true, draft);
  // Not every document has been in the editor, and a payment may send and download its customer.
  const completing = new AbortController();
  keepMeaning(document, completing.signal);
  let saved: SavedDocument<D> | undefined;
  try {
    const checked = await check(document);
    if (isRefusal(checked)) return checked;
    const paid = await kind.pay?.(document, checked);
    if (isRefusal(paid)) return paid;
    // Paid another way now, it could be paid twice.
    const { uuid } = draft.evrak;
    if (uuid && (await isInPayment(uuid))) return { refused: IN_PAYMENT };
    if (typeof paid === 'object') {
      saved = paid;
    } else {
      const stamp = visitStamp(kind, draft.evrak);
      const steps = [checked, paid, await endBackup(draft), () => stamp];
      const given = { ...draft.evrak };
      saved = { ...document, id: await store(document, steps) };
      if (!given.numara_onerildi) void tellRenumbered(given, draft.evrak);
    }
    return saved;
  } finally {
    completing.abort();
    draft.isClosed = saved !== undefined;
    guardPage(false, draft);
  }
}

/**
 * Two drafts that were open side by side may have been given the same number, and an electronic document that is
 * dated into another year gets one of that year.
 */
export async function tellRenumbered(given: Header, stored: Header): Promise<void> {
  const [before, now] = [given, stored].map(({ seri_no, sira_no }) => `${seri_no} ${sira_no}`);
  if (before !== now) await showAlert(`${ceviriGetir(texts.numberTaken)}\n${before} → ${now}`);
  else if (given.belge_no && stored.belge_no && given.belge_no !== stored.belge_no) {
    const numbers = `${given.belge_no} → ${stored.belge_no}`;
    await showAlert(`${ceviriGetir(texts.documentNumberChanged)}\n${numbers}`);
  }
}

/** Begun before midnight and completed after it, a document bears the new day, unless another was chosen. */
function dateCompletion({ kind, draft: { evrak } }: OpenDocument): void {
  const now = new Date();
  const { acilis_gunu = '' } = evrak;
  evrak.evrak_saat = timeOfDay(now);
  if (!acilis_gunu || kind.keepsDay) return;
  evrak.acilis_gunu = formatYYYYMMDD(now);
  for (const field of ['evrak_tarihi', 'belge_tarihi'] as const) {
    evrak[field] = evrak[field]?.replace(acilis_gunu, evrak.acilis_gunu);
  }
}

async function check<D extends Draft>(document: OpenDocument<D>): Promise<StepResult> {
  if (document.id === undefined) dateCompletion(document);
  const { status, message } = await document.draft.finish();
  return status ? document.kind.check?.(document) : { refused: message };
}

/** Sends it in the background, or says that it waits. */
async function upload(saved: SavedDocument): Promise<void> {
  void tellStored(saved, uploadDocuments(saved.kind.stored.tip));
  if (userNumber('evrak_kaydet_ve_gonder') === 1) return;
  const notice = ceviriGetir(saved.kind.savedText?.(saved) ?? texts.savedToSend);
  if (notice) await showAlert(notice);
}

/** Leaves the editor, for the page where the next document begins unless another is given. */
export function leave({ kind, draft }: OpenDocument, page?: string): void {
  const visit = visitOf(kind, draft.evrak);
  const target = page ?? (visit ? ROUTE_PAGE : (kind.pages.afterSave ?? kind.pages.start));
  // Completed without the editor, it has never left its start page.
  const staysThere = !openDocument && target === kind.pages.start;
  closeDocument();
  if (staysThere) navigate(target, { replace: true });
  // A visit goes on after what follows its document.
  else goBackTo(target, ROUTE_PAGE);
}
