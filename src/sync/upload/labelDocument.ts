import * as v from 'valibot';
import { formatYYYYMMDDTIME } from '../../base/dates';
import { readReply } from '../../domain/reply';
import type { QueuedLabel } from '../../store/documents/labelQueueBackup';
import { kickPelmorUser } from '../account/account';
import { postUpload } from './postUpload';

const LABEL_DOCUMENT = 200;

/** Hands the label queue to the back office, and answers with the reply's status. Fails without a reply. */
export async function etiket_evrak_gonder(
  items: readonly QueuedLabel[],
  depo_no: string,
): Promise<number> {
  const payload = await postUpload(LABEL_DOCUMENT, {
    evrak_tarih: formatYYYYMMDDTIME(new Date()),
    depo_no,
    stok_listesi: items.map(({ stok_kodu, barkod, count }, sira) => ({
      stok_kodu,
      barkod,
      miktar: count,
      sira,
    })),
  });
  const { status, userRefused } = readReply(payload, v.unknown());
  if (userRefused) void kickPelmorUser(true);
  return status;
}
