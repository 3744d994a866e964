import * as v from 'valibot';
import { Queue } from '../../base/queue';
import { anyRecord } from '../../base/schemas';
import { readReply } from '../../domain/reply';
import { isSignedIn } from '../../domain/user';
import { db } from '../../store/databases';
import {
  type ChangeQueue,
  isAmong,
  type QueueRecord,
  sendable,
  settle,
  takeForSending,
} from '../../store/queues/queue';
import { kickPelmorUser } from '../account/account';
import { listInRequests, officeFailure, postUpload } from './postUpload';
import { resultOf, type UploadResult } from './uploadSteps';

const QueueReply = v.object({ itemList: v.array(anyRecord) });

/** A document that is sent as it is saved may send its cards during a run; none must go twice. */
const sending = new Queue();
export const sendWaiting = (queue: ChangeQueue): Promise<UploadResult> =>
  sending.add(() => sendQueue(queue));

/** Without a clear answer nothing changes on the device. */
async function sendQueue(queue: ChangeQueue): Promise<UploadResult> {
  const { records, heldBack } = await sendable(db, queue);
  return listInRequests(
    records,
    (batch) => sendRecords(queue, batch, heldBack),
    (record) => settle(queue, [record], [record]),
  );
}

async function sendRecords(
  queue: ChangeQueue,
  records: QueueRecord[],
  heldBack: number,
): Promise<UploadResult> {
  if (records.length === 0) return resultOf(0, heldBack);
  const { taken, wire: sent } = await takeForSending(queue, records);
  const reply = await postUpload(queue.step, sent);
  // The rows went with the session: they would count as deleted here. After the next sign-in it is sent again.
  if (!isSignedIn()) return undefined;
  const { status, userRefused, body } = readReply(reply, QueueReply);
  if (userRefused || status === 666) {
    void kickPelmorUser(true);
    return undefined;
  }
  // A refusal that matches nothing sent could mean any of the records.
  if (status !== 1 || !body?.itemList.every(isAmong(queue, sent))) throw officeFailure(status);

  await settle(queue, taken, body.itemList, sent);
  return resultOf(sent.length, heldBack + body.itemList.length);
}
