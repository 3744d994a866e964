import * as v from 'valibot';
import { anyRecord } from '../../base/schemas';
import { readReply } from '../../domain/reply';
import { db } from '../../store/databases';
import { type ChangeQueue, isAmong, sendable, settle } from '../../store/queues/queue';
import { queues } from '../../store/queues/queues';
import { kickPelmorUser } from '../account/account';
import { postUpload } from './postUpload';
import { GONDERIM_SONUCU, type UploadResult, type UploadSenders } from './uploadSteps';

const QueueReply = v.object({ itemList: v.array(anyRecord) });

export const queueSenders: UploadSenders = Object.fromEntries(
  Object.values(queues).map((queue) => [queue.step, () => sendQueue(queue)]),
);

/** Sends a whole queue in one request. Without a clear answer nothing changes on the device. */
async function sendQueue(queue: ChangeQueue): Promise<UploadResult> {
  const sent = await sendable(db, queue);
  if (sent.length === 0) return GONDERIM_SONUCU.EVRAK_YOK;

  let payload: unknown;
  try {
    payload = await postUpload(queue.step, sent);
  } catch {
    return GONDERIM_SONUCU.BAGLANAMADI;
  }
  const { status, userRefused, body } = readReply(payload, QueueReply);
  if (userRefused || status === 666) {
    void kickPelmorUser(true);
    return undefined;
  }
  // A refusal that matches nothing sent could mean any of the records.
  if (status !== 1 || !body?.itemList.every(isAmong(queue, sent))) return GONDERIM_SONUCU.HATA;

  await settle(queue, sent, body.itemList);
  return body.itemList.length > 0 ? GONDERIM_SONUCU.REDDEDILEN_VAR : GONDERIM_SONUCU.GONDERILDI;
}
