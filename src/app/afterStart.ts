import { getlocalstorage, removelocalstorage, setlocalstorage } from '../base/storage';
import { RENUMBERED, RESTORING } from '../domain/backups';
import { GLOBAL_EVENTS } from '../domain/events';
import { userNumber } from '../domain/user';
import { listenToRegisteredScanner } from '../entry/scan/hardwareScanners';
import { ceviriGetir } from '../languages';
import { isPageGuarded, onHidden, onNewDay } from '../platform/tab';
import { db } from '../store/databases';
import { openClosings } from '../store/documents/closings';
import { documentsWithoutTotal } from '../store/documents/documents';
import { interruptedBackups, interruptedDraft, leaveBackup } from '../store/documents/draftBackups';
import { getLabelPrintDoc } from '../store/documents/labelQueueBackup';
import { isInPayment } from '../store/documents/paymentJournal';
import { gonderilenEvraklariSil } from '../store/documents/purge';
import { rebuildSearchIndex } from '../store/search/searchIndex';
import { downloadState, isFirstDownloadDue, onDownloadState } from '../sync/download/download';
import { onTerminalMessages, startJobs, terminal_mesaj_okundu_isaretle } from '../sync/jobs';
import { glb_veri_gonder_status, onUploadRun } from '../sync/upload/upload';
import { showSystemMessage } from '../templates/account/messages';
import { aracKmSorgula } from '../templates/account/odometer';
import { gatherDocuments } from '../templates/account/otherFiles';
import { dbErrorHandler, showAlert } from '../ui/dialogs';
import { hasInput } from '../ui/leave';
import { mainView } from '../ui/screen';
import { isUncovered } from '../ui/waiting';
import { openModal } from './backKey';
import { kindOf } from './kinds';
import { resumeTerminalPayments } from './terminalPayments';
import { texts } from './texts';
import './afterStart.less';

/** What runs for as long as the application is open. */
export function startBackgroundJobs(): void {
  onTerminalMessages.subscribe((messages) => {
    for (const { tip, id, metin } of messages) {
      void showSystemMessage(tip, metin).then(() => terminal_mesaj_okundu_isaretle(id));
    }
  });
  void listenToRegisteredScanner().catch(console.error);
  showQuietWork();
  startJobs();
  onNewDay(beginDay, undefined, isIdle);
  void restoreLabelQueue().catch(console.error);
}

async function restoreLabelQueue(): Promise<void> {
  const saved = await getLabelPrintDoc();
  if (saved) (await import('../templates/labels/queueButton')).labelQueue.restore(saved);
}

/** A spinner in the corner during background downloads and uploads. */
function showQuietWork(): void {
  const spinner = document.createElement('div');
  spinner.className = 'spinner quiet-work';
  let isSending = false;
  const show = () => {
    if (!isSending && !downloadState.running) spinner.remove();
    else if (!spinner.isConnected) document.body.append(spinner);
  };
  onDownloadState.subscribe(show);
  onUploadRun.subscribe((run) => {
    isSending = run !== undefined;
    show();
  });
}

/** Marketplace orders whose completion the last run has left unfinished. */
async function resumeClosings(): Promise<void> {
  if ((await openClosings()).length === 0) return;
  await (await import('../kinds/marketplace/interrupted')).resumeClosings();
}

/** The statement and a delete go by what a row has done to the balance. */
async function completeRows(): Promise<void> {
  for (const { id, tip } of await documentsWithoutTotal()) {
    const kind = await kindOf(tip);
    if (kind) await (await import('../flow/store')).missingTotal(kind, id);
  }
}

/** The documents that were in an editor when the application ended, one after the other. */
async function resumeDocuments(backups: readonly number[]): Promise<void> {
  if (backups.length === 0) return;
  const { editorFree, offerInterrupted } = await import('../flow/interrupted');
  for (const backup of backups) {
    await editorFree();
    const interrupted = await interruptedDraft(backup);
    const kind = interrupted && (await kindOf(interrupted.tip));
    if (!kind) await leaveBackup(backup);
    // What the terminal hasn't told of yet must not be paid another way.
    else if (!(await isInPayment(interrupted.evrak.uuid ?? ''))) {
      await offerInterrupted(kind, interrupted);
    }
  }
}

/** Else the user would take the old data for the backup's, or look for documents under their old numbers. */
export async function reportRestore(): Promise<void> {
  const tell = (text: string) => showAlert(text, undefined, { unasked: true });
  if (getlocalstorage(RESTORING)) {
    removelocalstorage(RESTORING);
    await tell(ceviriGetir(texts.restoreInterrupted));
  }
  const renumbered = getlocalstorage(RENUMBERED);
  if (renumbered) await tell(`${ceviriGetir(texts.renumbered)}\n\n${renumbered}`);
  removelocalstorage(RENUMBERED);
}

const WARNED = 'depolama_uyarisi';

/** Once, and only when there is something to lose. */
export async function warnOfClearing(isKept: Promise<boolean>): Promise<void> {
  if (getlocalstorage(WARNED) || (await isKept)) return;
  setlocalstorage(WARNED, 1);
  await showAlert(ceviriGetir(texts.mayBeCleared), undefined, { unasked: true });
}

/** The application itself is too large for what is left on the device. */
export const tellNoRoom = (): Promise<void> =>
  showAlert(ceviriGetir(texts.notKeptOffline), undefined, { unasked: true });

/** Takes up what an earlier run, or an earlier user, has left unfinished with other systems. */
async function resumeUnfinished(): Promise<void> {
  // Before a document of this run is among them.
  const backups = await interruptedBackups();
  // An unfinished document may have been paid for, or its order closed.
  const others = [resumeTerminalPayments(), resumeClosings()];
  await Promise.all(others.map((work) => work.catch(dbErrorHandler)));
  await resumeDocuments(backups);
}

/** The first download may take several tries, and the user may begin the next. */
export function afterFirstDownload(work: () => Promise<void>): void {
  if (!isFirstDownloadDue()) return void work();
  const waiting = new AbortController();
  GLOBAL_EVENTS.onDownloadComplete.subscribe(() => {
    if (isFirstDownloadDue()) return;
    waiting.abort();
    void work();
  }, waiting.signal);
}

/** Not before the first download has told which company this is. */
export async function welcomeBack(): Promise<void> {
  await gatherDocuments(restoreLabelQueue).catch(dbErrorHandler);
  await resumeUnfinished().catch(dbErrorHandler);
}

/** What a day begins with: at a start, or where the application has stayed open since the day before. */
function beginDay(): void {
  if (userNumber('arac_km_sor') === 1) void aracKmSorgula().catch(console.error);
  void gonderilenEvraklariSil().catch(dbErrorHandler);
}

/** Nobody has a document or a form in hand, nothing is asked, and nothing is sent or fetched, or still has to be. */
const isIdle = (): boolean =>
  !isFirstDownloadDue() &&
  !isPageGuarded() &&
  isUncovered() &&
  !openModal() &&
  !hasInput(mainView.el) &&
  !downloadState.running &&
  glb_veri_gonder_status === '0';

/** Start-up tasks that run in the background. */
export function runDailyTasks(): void {
  beginDay();
  // Nobody works, and a file may have lost most of what was in it.
  onHidden(() => {
    if (!isPageGuarded() && !downloadState.running)
      void db.job('compactFiles').catch(console.error);
  });
  void completeRows().catch(console.error);
  void welcomeBack();
  // An older version built no index, or this one was closed before it was complete.
  void rebuildSearchIndex();
}
