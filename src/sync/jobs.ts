import { makePubSubContext } from '../base/channel';
import { isSignedIn, userNumber } from '../domain/user';
import { createTimer } from '../platform/timers';
import { downloadData, onDownloadState } from './download/download';
import { mesaj_bildirim_getir, mesaj_okundu_isaretle, type TerminalMessage } from './online/online';
import { glb_veri_gonder_status } from './upload/upload';
import { checkVersion } from './version';

const MINUTE = 60_000;

/** Skips work that falls due between a sign-out and the restart. */
const job = (work: () => Promise<unknown>) =>
  createTimer(async () => {
    if (isSignedIn()) await work();
  });

const preSyncInterval = job(online_veri_indir);
const mesajBildirimTimer = job(fetchMessages);
const guncellemeCheckerTimer = job(checkVersion);

/** One periodic download; skipped while an upload or another download runs. */
export async function online_veri_indir(): Promise<void> {
  if (glb_veri_gonder_status === '0')
    await downloadData({ veri_tipleri: [], storeTime: true, starter: 'periodic' });
}

/** Restarts the timer of the periodic download, or stops it when the user's period is 0. */
export function startPreSyncInterval(): void {
  const minutes = userNumber('online_veri_indir_suresi');
  if (minutes > 0) preSyncInterval.start(minutes * MINUTE);
  else preSyncInterval.stop();
}

/** Messages on screen that the user has not confirmed yet. */
export let terminal_bekleyen_mesajlar: readonly TerminalMessage[] = [];
export const onTerminalMessages = makePubSubContext<readonly TerminalMessage[]>();

/** Starts polling for messages, unless some are still unconfirmed. */
export function terminal_mesaj_timer_baslat(): void {
  if (terminal_bekleyen_mesajlar.length === 0) mesajBildirimTimer.start(5 * MINUTE);
}

export const terminal_mesaj_timer_durdur = async (): Promise<void> => mesajBildirimTimer.stop();

async function fetchMessages(): Promise<void> {
  terminal_bekleyen_mesajlar = await mesaj_bildirim_getir();
  if (terminal_bekleyen_mesajlar.length === 0) return;
  mesajBildirimTimer.stop();
  onTerminalMessages.publish(terminal_bekleyen_mesajlar);
}

/** The user has confirmed a message. If the server isn't reached, it sends the message again. */
export function terminal_mesaj_okundu_isaretle(mesaj_id: number | string): void {
  terminal_bekleyen_mesajlar = terminal_bekleyen_mesajlar.filter(({ id }) => id !== mesaj_id);
  void mesaj_okundu_isaretle(mesaj_id);
  terminal_mesaj_timer_baslat();
}

export const update_checker_timer_baslat = (): void => guncellemeCheckerTimer.start(10 * MINUTE);

export const update_checker_timer_durdur = async (): Promise<void> => guncellemeCheckerTimer.stop();

export function startJobs(): void {
  startPreSyncInterval();
  // Any download, finished or not, may have brought another period.
  onDownloadState.subscribe(({ running }) => {
    if (!running) startPreSyncInterval();
  });
  terminal_mesaj_timer_baslat();
  update_checker_timer_baslat();
}
