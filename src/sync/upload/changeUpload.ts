import { db } from '../../store/databases';
import { DB_TABLES, dataSets } from '../../store/import/dataSets';
import { type ChangeQueue, isAmong, readList, sendable, sentKey } from '../../store/queues/queue';
import { newCardsIn, queues } from '../../store/queues/queues';
import { comesWhole } from '../download/checkpoint';
import { type DownloadRequest, downloadData, downloadEnded } from '../download/download';
import { gravestOf } from './inRequests';
import { sendWaiting, type Which } from './queueUpload';
import { GONDERIM_SONUCU, resultOf, type UploadResult, type UploadSenders } from './uploadSteps';

const { EVRAK_YOK, GONDERILDI, REDDEDILEN_VAR } = GONDERIM_SONUCU;
/** The office has said what it has of them. */
const isAnswer = (result: UploadResult): boolean =>
  result === EVRAK_YOK || result === GONDERILDI || result === REDDEDILEN_VAR;

const all = Object.values<ChangeQueue>(queues);
const ofNewCards = Object.values<ChangeQueue>(newCardsIn);

/** Where the cards stand that a queue changes or adds to. The server wants more of them than what was edited. */
function cardsOf(queue: ChangeQueue): string[] {
  const { about, newest, tables } = queue;
  if (about && newest) return Object.keys(tables);
  return [about?.newCards, queue].flatMap((it) => it?.cardTable ?? []);
}

/** What counts is how each record has ended: what failed on the way may have got in since, or is given back. */
async function endOf(queue: ChangeQueue, result: UploadResult): Promise<UploadResult> {
  if (result === undefined || result === EVRAK_YOK) return result;
  const { untried, failed, heldBack } = await sendable(db, queue);
  const isUnanswered = isAmong(queue, await readList(db, sentKey(queue)));
  const isOpen = untried.length > 0 || failed.some(isUnanswered);
  return isOpen && !isAnswer(result) ? result : resultOf(1, failed.length + heldBack);
}

const waits = async (queue: ChangeQueue): Promise<boolean> => {
  const { untried, failed } = await sendable(db, queue);
  return untried.length + failed.length > 0;
};

function setsOf(changed: readonly ChangeQueue[]): number[] {
  const tables = changed.flatMap(cardsOf);
  return [...dataSets.values()]
    .filter(({ table }) => tables.includes(table))
    .map(({ type }) => type);
}

/** Brings what an upload has to know of these data sets. */
export async function bringNews(
  veri_tipleri: readonly number[],
  sendCards?: DownloadRequest['sendCards'],
): Promise<boolean> {
  await downloadEnded();
  const request = { veri_tipleri, storeTime: false, starter: 'work', sendCards } as const;
  return (await downloadData(request)).complete;
}

/** Brings what is new of the cards that these changes are about. New ones go up on the way: so theirs come too. */
const refresh = (
  changed: readonly ChangeQueue[],
  sendCards: DownloadRequest['sendCards'],
): Promise<boolean> => bringNews([...setsOf(changed), DB_TABLES.SILINEN_KAYITLAR], sendCards);

/**
 * Sends the changes of one run, each queue once. The office may have changed the same cards, or their codes: what is
 * new there comes first, and once for all. What can't be had of it keeps nothing back.
 */
export function changesOfRun(isWaitedFor = false): (queue: ChangeQueue) => Promise<UploadResult> {
  const results = new Map<ChangeQueue, Map<Which, UploadResult>>();
  let refreshed: Promise<boolean> | undefined;

  async function sendOnce(queue: ChangeQueue, which: Which = 'all'): Promise<UploadResult> {
    const own = results.get(queue) ?? new Map<Which, UploadResult>();
    results.set(queue, own);
    // A download has sent again what was tried before.
    const part = which === 'all' && own.has('tried') ? 'untried' : which;
    if (!own.has('all') && !own.has(part)) {
      own.set(part, await sendWaiting(queue, part, isWaitedFor));
    }
    return gravestOf(new Set(own.values()));
  }

  async function refreshOnce(): Promise<boolean> {
    const waiting: ChangeQueue[] = [];
    for (const queue of all) if (await waits(queue)) waiting.push(queue);
    // Where all cards come, new ones go up only with the next download.
    const areLate = setsOf(waiting.filter((it) => ofNewCards.includes(it))).some(comesWhole);
    const isFresh = await refresh(waiting, sendOnce);
    return isFresh && areLate ? refresh(waiting, sendOnce) : isFresh;
  }

  return async (queue) => {
    if (cardsOf(queue).length > 0 && (await waits(queue))) refreshed ??= refreshOnce();
    const isFresh = await refreshed;
    const result = await endOf(queue, await sendOnce(queue));
    if (!isFresh || !ofNewCards.includes(queue) || !isAnswer(result)) return result;
    // One that had another's code has a free one by now, and goes again.
    const again = await sendWaiting(queue, 'sentBack', isWaitedFor);
    if (again === GONDERILDI) await refresh([queue], undefined);
    return endOf(queue, again === EVRAK_YOK ? result : again);
  };
}

/** Sends what a document may name and the server lacks. */
export async function sendNewCards(): Promise<void> {
  const send = changesOfRun(true);
  for (const queue of ofNewCards) if ((await send(queue)) === undefined) return;
}

/** For one run. */
export function queueSenders(): UploadSenders {
  const send = changesOfRun();
  return Object.fromEntries(all.map((queue) => [queue.step, () => send(queue)]));
}
