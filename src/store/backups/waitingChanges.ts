import type { Runner } from '../../platform/database';
import {
  type ChangeQueue,
  COPIED,
  COPY,
  identityOf,
  isAmong,
  overName,
  type QueueRecord,
  queued,
  readList,
  refusalsKey,
  refusedOf,
  sentKey,
  writeList,
} from '../queues/queue';

/* What a backup and its return mean for the changes that wait. */

/** A backup takes along what waits: another device may send it. */
export async function noteCopied(tx: Runner, queue: ChangeQueue): Promise<void> {
  const known = (await readList(tx, sentKey(queue))).filter((it) => it[COPIED] !== COPY.TAKEN);
  const isKnown = isAmong(queue, known);
  const taken = (await queued(tx, queue)).filter((it) => !isKnown(it));
  await writeList(tx, sentKey(queue), [
    ...known,
    ...taken.map((it) => ({ ...it, [COPIED]: COPY.TAKEN })),
  ]);
}

/**
 * After a restore: what is over since the backup leaves the queue, as if the server had accepted it just now.
 * `sent` is what stood on its way before; what doesn't come back leaves its name to others. Where another device has
 * taken the backup (`isOwn` is false), nobody here can say which new cards it has sent since.
 */
export async function leaveOver(
  tx: Runner,
  queue: ChangeQueue,
  isOver: (name: string) => Promise<boolean>,
  isOwn: boolean,
  sent: readonly QueueRecord[],
): Promise<void> {
  const [waiting, refused] = [await queued(tx, queue), await refusedOf(tx, queue)];
  const over: QueueRecord[] = [];
  for (const record of [...waiting, ...refused]) {
    if (await isOver(overName(queue, record))) over.push(record);
  }
  const isAmongThem = isAmong(queue, over);
  const left = (records: readonly QueueRecord[]) => records.filter((it) => !isAmongThem(it));
  if (!queue.rows) await writeList(tx, queue.key, left(waiting));
  await writeList(tx, refusalsKey(queue), left(refused));
  const still = sent.filter(isAmong(queue, [...waiting, ...refused]));
  const mayBeThere = left([...(await readList(tx, sentKey(queue))), ...still]);
  if (queue.comesBack) mayBeThere.push(...over);
  if (queue.comesBack && !isOwn) {
    mayBeThere.push(...left(waiting).map((it) => ({ ...it, [COPIED]: COPY.BROUGHT })));
  }
  // The last word about each counts.
  const known = new Map(mayBeThere.map((record) => [identityOf(queue, record), record]));
  await writeList(tx, sentKey(queue), [...known.values()]);
  for (const record of over) await queue.onAccepted?.(tx, record);
}
