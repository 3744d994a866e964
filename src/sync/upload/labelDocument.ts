import * as v from 'valibot';
import { formatYYYYMMDDTIME } from '../../base/dates';
import { readReply } from '../../domain/reply';
import type { QueuedLabel } from '../../store/documents/labelQueueBackup';
import { kickPelmorUser } from '../account/account';
import { postUpload } from './postUpload';

const LABEL_DOCUMENT = 200;

/** Hands a label document to the back office, and answers with the reply's status. Fails without a reply. */
export async function sendLabelDocument(document: object): Promise<number> {
  const payload = await postUpload(LABEL_DOCUMENT, document);
  const { status, userRefused } = readReply(payload, v.unknown());
  if (userRefused) void kickPelmorUser(true);
  return status;
}

/** The same for the label queue. */
export const etiket_evrak_gonder = (
  items: readonly QueuedLabel[],
  depo_no: string,
): Promise<number> =>
  sendLabelDocument({
    evrak_tarih: formatYYYYMMDDTIME(new Date()),
    depo_no,
    stok_listesi: items.map(({ stok_kodu, barkod, count }, sira) => ({
      stok_kodu,
      barkod,
      miktar: count,
      sira,
    })),
  });
