import { SOCKET_MESSAGE } from '../../domain/enums';
import { GLOBAL_EVENTS } from '../../domain/events';
import { ceviriGetir } from '../../languages';
import { isMarkedAsDemo, Socket } from '../../sync/maintenance/deviceSocket';
import { askConfirm, showAlert } from '../../ui/dialogs';
import { hidePreloader2, isWaiting, showPreloader2 } from '../../ui/waiting';
import { texts } from './texts';

function endWait(reason: string): void {
  GLOBAL_EVENTS.onSocketMessage.unsubscribe(follow);
  // The service's own script may have ended it.
  if (isWaiting()) void showAlert(reason);
  hidePreloader2();
}

function follow({ statusCode }: { statusCode: SOCKET_MESSAGE }): void {
  if (statusCode === SOCKET_MESSAGE.SOCKET_DISCONNECTED) {
    endWait(ceviriGetir(texts.serviceLost));
  } else if (Socket.getSocket()?.secure) {
    showPreloader2('Lütfen İşlem Bitene Kadar Bekleyiniz...');
  } else {
    // No script will run, so none could end the wait.
    endWait(ceviriGetir(texts.serviceUnsafe));
  }
}

/** Hands the terminal to the service. The screen waits until a script or the link's end frees it. */
export async function startService(): Promise<void> {
  if (!(await askConfirm('Servis Bağlantısı Sağlanacak. Emin Misiniz?'))) return;
  if (isMarkedAsDemo()) return showAlert(ceviriGetir(texts.noServiceForDemo));
  showPreloader2('Servis Bağlantısı Sağlanıyor...');
  GLOBAL_EVENTS.onSocketMessage.subscribe(follow);
  await Socket.init();
}
