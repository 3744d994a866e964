import { db } from '../../store/databases';
import { DB_TABLES, dataSets } from '../../store/import/dataSets';
import { type ChangeQueue, sendable } from '../../store/queues/queue';
import { newCardsIn, queues } from '../../store/queues/queues';
import { downloadData, downloadEnded } from '../download/download';
import { sendWaiting } from './queueUpload';
import { GONDERIM_SONUCU, type UploadResult, type UploadSenders } from './uploadSteps';

const { BAGLANAMADI, EVRAK_YOK, GONDERILDI, REDDEDILEN_VAR } = GONDERIM_SONUCU;

/** Brings what is new in these tables. False: it has not all come. */
async function refresh(tables: readonly string[]): Promise<boolean> {
  const sets = [...dataSets.values()].filter(({ table }) => tables.includes(table));
  await downloadEnded();
  const { complete } = await downloadData({
    veri_tipleri: [...sets.map(({ type }) => type), DB_TABLES.SILINEN_KAYITLAR],
    storeTime: false,
    starter: 'periodic',
    confirm: async () => true,
  });
  return complete;
}

/** Where the cards stand that a queue changes or adds to. The server wants more of them than what was edited. */
const cardsOf = ({ about, newest, tables }: ChangeQueue): string[] =>
  newest ? Object.keys(tables) : Object.keys(about?.newCards.tables ?? {}).slice(0, 1);

/**
 * Sends what waits in a queue. The office may have changed the same cards, or their codes: what is new there comes
 * first. A new card that is sent back may have another's code; then it gets a free one, and goes again.
 */
export async function sendChanges(queue: ChangeQueue): Promise<UploadResult> {
  const { records } = await sendable(db, queue);
  if (queue.about && records.length > 0 && !(await refresh(cardsOf(queue)))) return BAGLANAMADI;
  const result = await sendWaiting(queue);
  const isOfNewCards = Object.values<ChangeQueue>(newCardsIn).includes(queue);
  if (result !== REDDEDILEN_VAR || !isOfNewCards) return result;
  if (!(await refresh(Object.keys(queue.tables).slice(0, 1)))) return result;
  const again = await sendWaiting(queue);
  // It has gone up before the cards of the office came down.
  return again === EVRAK_YOK ? GONDERILDI : again;
}

/** Sends what a document may name and the server lacks, for as long as the server answers. */
export async function sendNewCards(): Promise<void> {
  for (const queue of Object.values(newCardsIn)) {
    const result = await sendChanges(queue);
    if (result === undefined || result === BAGLANAMADI) return;
  }
}

export const queueSenders: UploadSenders = Object.fromEntries(
  Object.values(queues).map((queue) => [queue.step, () => sendChanges(queue)]),
);
