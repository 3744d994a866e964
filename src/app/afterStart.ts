import { userNumber } from '../common/user';
import { listenToRegisteredScanner } from '../entry/hardwareScanners';
import { gonderilenEvraklariSil } from '../store/purge';
import { rebuildSearchIndex } from '../store/searchIndex';
import { onDownloadState } from '../sync/download';
import { onTerminalMessages, startJobs, terminal_mesaj_okundu_isaretle } from '../sync/jobs';
import { showSystemMessage } from '../templates/messages';
import { aracKmSorgula } from '../templates/odometer';

/** What runs for as long as the application is open. */
export function startBackgroundJobs(): void {
  onTerminalMessages.subscribe((_, messages) => {
    for (const { tip, id, metin } of messages) {
      void showSystemMessage(tip, metin).then(() => terminal_mesaj_okundu_isaretle(id));
    }
  });
  void listenToRegisteredScanner().catch(console.error);
  showDownloads();
  startJobs();
}

/** Turns in the corner while a download runs that nobody waits for in front of its dialog. */
function showDownloads(): void {
  const spinner = document.createElement('div');
  spinner.className = 'spinner running-download';
  onDownloadState.subscribe((_, { running }) => {
    if (!running) spinner.remove();
    else if (!spinner.isConnected) document.body.append(spinner);
  });
}

/** What is due when the application starts. Nobody waits for it. */
export function runDailyTasks(): void {
  if (userNumber('arac_km_sor') === 1) void aracKmSorgula().catch(console.error);
  void gonderilenEvraklariSil().catch(console.error);
  // An older version has left none, or this one was closed before it was whole.
  void rebuildSearchIndex();
}
