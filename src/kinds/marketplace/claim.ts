/*
 * Takes an order or a return for the user and opens it as a document. After the checks and a
 * question, the service is asked for the claim; its status decides between opening the document,
 * reloading the list, showing the failure and a second, forced attempt that needs a manager.
 */
import { acceptsClock } from '../../flow/clock';
import { openEditor } from '../../flow/editor';
import { showRefusal } from '../../flow/failures';
import { isRefusal } from '../../flow/kind';
import { beginsAnew } from '../../flow/orders/selection';
import { hasLostRight } from '../../flow/rights';
import {
  isOk,
  PAZARYERI_SERVICE_RESPONSE,
  PazaryeriService,
} from '../../services/marketplace/client';
import type { SiparisBilgileri } from '../../services/marketplace/rows';
import { askConfirm } from '../../ui/dialogs';
import { covered } from '../../ui/waiting';
import { managerAgrees, showFailedReply } from './replies';
import { marketplaceSale } from './sale';
import { marketplaceKind, satispazaryeribasla } from './start';

const TAKE_OVER =
  'Sipariş toplanma durumunda olduğu için işleme devam edilemiyor. Yönetici parolasıyla siparişe girmek istiyor musunuz?';

async function claim(
  siparis: SiparisBilgileri,
  isForced: boolean,
  reload: () => unknown,
): Promise<void> {
  const reply = await (siparis.is_iade
    ? PazaryeriService.iade_topla(siparis.sip_guid, isForced)
    : PazaryeriService.siparis_topla(siparis, isForced));
  if (isOk(reply)) {
    const [seri_no = ''] = siparis.siparis_seri_no;
    const [sira_no = ''] = siparis.siparis_sira_no;
    // The claim has already been accepted here, so stopping at this point opens nothing but
    // doesn't give the order back. Only the first series and number are looked up, empty where
    // there are none.
    if (!(await beginsAnew(marketplaceKind(siparis.is_iade), [{ seri_no, sira_no }]))) return;
    const document = await satispazaryeribasla(siparis);
    return isRefusal(document) ? showRefusal(document) : openEditor(document);
  }
  if (reply.status === PAZARYERI_SERVICE_RESPONSE.ORDER_SCHEMA_ERROR) return void reload();
  if (reply.status !== PAZARYERI_SERVICE_RESPONSE.ADMIN_PERMISSION_NEEDED) {
    return showFailedReply(reply, 'Tanımlanamayan bir hata oluştu!');
  }
  // The forced attempt runs through the same replies as the first, so it too can end in a reload
  // or a failure.
  if ((await askConfirm(TAKE_OVER)) && (await managerAgrees())) await claim(siparis, true, reload);
}

/** Claims an order or a return for this user and opens it. */
export async function siparisSec(siparis: SiparisBilgileri, reload: () => unknown): Promise<void> {
  // Both checks come before the question, so nothing is sent when either fails.
  if ((await hasLostRight(marketplaceSale)) || !(await acceptsClock())) return;
  const question = siparis.is_iade
    ? 'İadeyi karşılamak istediğinize emin misiniz?'
    : 'Siparişi toplamak istediğinize emin misiniz?';
  if (await askConfirm(question, `#${siparis.sip_no}`))
    await covered(() => claim(siparis, false, reload));
}
