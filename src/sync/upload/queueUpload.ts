import * as v from 'valibot';
import { Queue } from '../../base/queue';
import { anyRecord } from '../../base/schemas';
import { readReply } from '../../domain/reply';
import { isSignedIn } from '../../domain/user';
import { db } from '../../store/databases';
import {
  type ChangeQueue,
  hasFailed,
  isAmong,
  noteFailure,
  type QueueRecord,
  refusedOf,
  sendable,
  settle,
  takeForSending,
} from '../../store/queues/queue';
import { kickPelmorUser } from '../account/account';
import { fromList, inRequests, UnusableReply } from './inRequests';
import { postUpload } from './postUpload';
import { GONDERIM_SONUCU, resultOf, type UploadResult } from './uploadSteps';

const QueueReply = v.object({ itemList: v.array(anyRecord) });

/** A document that is sent as it is saved may send its cards during a run; none must go twice. */
const sending = new Queue();
export const sendWaiting = (
  queue: ChangeQueue,
  which: Which = 'all',
  isWaitedFor = false,
): Promise<UploadResult> => sending.add(() => sendQueue(queue, which, isWaitedFor));

/** Of what waits: what never went up, what did and is still here, or of that only what the server has refused. */
export type Which = 'all' | 'untried' | 'tried' | 'sentBack';

/** Without a clear answer nothing changes on the device. */
async function sendQueue(
  queue: ChangeQueue,
  which: Which,
  isWaitedFor: boolean,
): Promise<UploadResult> {
  const { untried, failed, heldBack } = await sendable(db, queue);
  const refused = (await refusedOf(db, queue)).filter((it) => !hasFailed(it));
  const groups = {
    all: [untried, failed],
    // These are taken apart when they fail, also while somebody waits.
    untried: [untried, []],
    tried: [failed],
    sentBack: [failed.filter(isAmong(queue, refused))],
  }[which];
  const pack = fromList(
    (records: QueueRecord[]) => sendRecords(queue, records),
    (record) => noteFailure(queue, record),
  );
  return inRequests(groups, pack, { heldBack, isWaitedFor });
}

async function sendRecords(queue: ChangeQueue, records: QueueRecord[]): Promise<UploadResult> {
  const { taken, wire: sent } = await takeForSending(queue, records);
  if (taken.length === 0) return GONDERIM_SONUCU.EVRAK_YOK;
  const reply = await postUpload(queue.step, sent);
  // The rows went with the session: they would count as deleted here. After the next sign-in it is sent again.
  if (!isSignedIn()) return undefined;
  const { status, userRefused, body } = readReply(reply, QueueReply);
  if (userRefused || status === 666) {
    void kickPelmorUser(true);
    return undefined;
  }
  // A refusal that matches nothing sent could mean any of the records.
  if (status !== 1 || !body?.itemList.every(isAmong(queue, sent))) throw new UnusableReply();

  await settle(queue, taken, body.itemList, sent);
  return resultOf(sent.length, body.itemList.length);
}
