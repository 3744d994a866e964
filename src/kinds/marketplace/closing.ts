import type { PazaryeriDocument, PazaryeriEvrak } from '../../document/marketplace';
import { EVRAK_SERI_TIP } from '../../domain/enums';
import { CANCELLED, type StepResult } from '../../flow/kind';
import {
  isOk,
  PAZARYERI_SERVICE_RESPONSE,
  PazaryeriService,
  type PazaryeriServiceReply,
} from '../../services/marketplace/client';
import { db } from '../../store/databases';
import { closingSettled, noteClosing } from '../../store/documents/closings';
import { confirmationDialog } from '../../ui/dialogs';
import { tellOffline } from './replies';

const { SERVER_ERROR, NO_CONNECTION } = PAZARYERI_SERVICE_RESPONSE;

/** How an order ends: a sale that is uploaded, one that a till reads, or a return. */
export type Way = 'upload' | 'code' | 'return';

const isReturn = ({ seri_kaynak }: PazaryeriEvrak): boolean =>
  seri_kaynak === EVRAK_SERI_TIP.SERI_IADE;

const keyOf = (evrak: PazaryeriEvrak): string =>
  isReturn(evrak) ? evrak.sip_guid : `${evrak.sip_kaynak}/${evrak.sip_no}`;

/** The order has ended without a document. */
export async function forgetClosing(evrak: PazaryeriEvrak): Promise<void> {
  await db.batch([closingSettled(keyOf(evrak))]);
}

function askToClose({
  evrak,
  stok_listesi,
  total,
}: PazaryeriDocument): Promise<PazaryeriServiceReply> {
  if (isReturn(evrak)) {
    const decided = (isAccepted: boolean) =>
      stok_listesi
        .filter((line) => line.is_accepted === isAccepted)
        .map((line) => line.claimItemId ?? '');
    return PazaryeriService.iade_tamamla(evrak.sip_guid, decided(true), decided(false));
  }
  const alternatives = stok_listesi.flatMap(({ sip_barkod = '', alt_miktar }) =>
    alt_miktar
      ? { itemBarkod: sip_barkod, itemAlternatifMiktar: alt_miktar, itemIptalMiktar: 0 }
      : [],
  );
  return PazaryeriService.siparis_tamamla(evrak, total, alternatives);
}

/** Undefined when the back office does not say. */
async function stillWaits(evrak: PazaryeriEvrak): Promise<boolean | undefined> {
  const { data } = await PazaryeriService.siparisler_getir();
  return data?.some(({ is_iade, sip_guid, sip_no, sip_kaynak }) =>
    isReturn(evrak)
      ? sip_guid === evrak.sip_guid
      : !is_iade && sip_no === evrak.sip_no && sip_kaynak === evrak.sip_kaynak,
  );
}

/**
 * Has the back office close the order. The document is noted on the device first, and stays noted until it
 * is stored or the order is known not to be closed by it.
 */
export async function closeOrder(
  draft: PazaryeriDocument,
  tur: Way,
): Promise<NonNullable<StepResult>> {
  const { evrak } = draft;
  const siparis = keyOf(evrak);
  const closed = () => ({ statements: [closingSettled(siparis)] });
  const wasAsked = await noteClosing({ siparis, tur, evrak });
  const reply = await askToClose(draft);
  if (isOk(reply)) return closed;

  await tellOffline(reply);
  const refusal = { refused: reply.message || 'Tanımlanamayan bir hata oluştu!' };
  if (reply.status === SERVER_ERROR || (wasAsked && reply.status === NO_CONNECTION)) return refusal;
  const waits = !wasAsked || (await stillWaits(evrak));
  if (waits === undefined) return refusal;

  // Either the earlier attempt has closed it or somebody else has: only a person can find out.
  const question = `${refusal.refused}\n#${evrak.sip_no} artık beklemiyor; yanıtı alınamayan önceki denemeniz onu kapatmış olabilir. Evrak kaydedilsin mi?`;
  if (!waits && (await confirmationDialog(question))) return closed;
  await forgetClosing(evrak);
  return waits ? refusal : CANCELLED;
}
