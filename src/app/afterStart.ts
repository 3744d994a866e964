import { userNumber } from '../common/user';
import { gonderilenEvraklariSil } from '../store/purge';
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
  showPeriodicDownloads();
  startJobs();
}

/** Turns in the corner while a download runs that nobody waits for. */
function showPeriodicDownloads(): void {
  const spinner = document.createElement('div');
  spinner.className = 'spinner periodic-download';
  onDownloadState.subscribe((_, { running, starter }) => {
    if (running && starter === 'periodic') document.body.append(spinner);
    else spinner.remove();
  });
}

/** What is due when the application starts. Nobody waits for it. */
export function runDailyTasks(): void {
  if (userNumber('arac_km_sor') === 1) void aracKmSorgula().catch(console.error);
  void gonderilenEvraklariSil().catch(console.error);
}
