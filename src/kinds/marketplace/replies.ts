import { ceviriGetir } from '../../languages';
import {
  isOk,
  PAZARYERI_SERVICE_RESPONSE,
  PazaryeriService,
  type PazaryeriServiceReply,
} from '../../services/marketplace/client';
import { texts } from '../../sync/online/texts';
import { askPassword, showAlert } from '../../ui/dialogs';
import { covered } from '../../ui/waiting';

const { NO_CONNECTION, SERVER_ERROR, UNDEFINED_ERROR } = PAZARYERI_SERVICE_RESPONSE;

export const UNKNOWN_FAILURE = 'Tanımlanamayan Bir Hata Oluştu!';

/** Says that there is no connection, if that is why a call has failed. */
export async function tellOffline({ status }: PazaryeriServiceReply): Promise<void> {
  if (status === NO_CONNECTION) await showAlert(ceviriGetir(texts.ordersOffline));
}

/** Tells of a failed call, in the server's words if it has any. */
export async function showFailedReply(
  reply: PazaryeriServiceReply,
  otherwise = UNKNOWN_FAILURE,
): Promise<void> {
  await tellOffline(reply);
  await showAlert(reply.message || otherwise);
}

/** Why the state of an order could not be fetched. */
export const refreshFailure = ({ status }: PazaryeriServiceReply): string =>
  ceviriGetir(
    status === NO_CONNECTION || status === SERVER_ERROR
      ? texts.serverUnreachable
      : texts.unidentifiedError,
  );

/** Why the waiting orders could not be fetched. */
export function loadFailure(reply: PazaryeriServiceReply): string {
  if (reply.status === NO_CONNECTION) return ceviriGetir(texts.ordersOffline);
  const hasOwnText = reply.status === SERVER_ERROR || reply.status === UNDEFINED_ERROR;
  return (!hasOwnText && reply.message) || refreshFailure(reply);
}

/** Asks for the manager's password until the back office accepts it; false when the user gives up. */
export async function managerAgrees(): Promise<boolean> {
  let value = '';
  for (;;) {
    const typed = await askPassword('Pazaryeri Yönetici Şifresi Giriniz...', true, value);
    if (typed === undefined) return false;
    const reply = await covered(() => PazaryeriService.yonetici_parola_kontrol(typed));
    if (isOk(reply)) return true;
    await tellOffline(reply);
    await showAlert('Girilen yönetici şifresi yanlış!');
    value = typed;
  }
}
