import { HAS_DESK } from '../../base/settings';
import { LCK_FLG, type O_EVRAK_TIPI } from '../../domain/enums';
import { storedKinds } from '../../domain/storedKinds';
import { allDeskRecords } from '../airport';
import { newCards } from '../cards/following';
import { isNamedIn } from '../cards/recoding';
import { type Register, registers } from '../cards/registers';
import { db } from '../databases';
import { type ChangeQueue, isAmong, queued, refusedOf } from '../queues/queue';
import { queues } from '../queues/queues';
import { EVRAK_AKTARIM_DURUM, OUTCOME, sqlValue, UNSENT } from './row';
import { type QueuedDocument, unsentWith } from './sendQueue';

/** How far a document has come since it was stored. Its row may be gone once it is sent. */
export async function sendState(id: number): Promise<'sent' | 'refused' | 'failed' | 'waiting'> {
  const row = await db.row<{ durum: EVRAK_AKTARIM_DURUM; reddedildi: OUTCOME | null }>(
    'SELECT evrakAktarimDurum AS durum, reddedildi FROM doc2 WHERE id = ?',
    [id],
  );
  if (!row || row.durum === EVRAK_AKTARIM_DURUM.AKTARILDI) return 'sent';
  if (row.reddedildi === OUTCOME.FAILED) return 'failed';
  return row.reddedildi === OUTCOME.REFUSED ? 'refused' : 'waiting';
}

export interface Unsent {
  /** Not counting those that were refused. */
  waiting: number;
  refused: number;
}

/** How many documents of these types the server still lacks. */
export async function countUnsent(tips: readonly O_EVRAK_TIPI[]): Promise<Unsent> {
  const row = await db.row<Unsent>(
    `SELECT count(*) FILTER (WHERE reddedildi IS NOT ${OUTCOME.REFUSED}) AS waiting,
       count(*) FILTER (WHERE reddedildi = ${OUTCOME.REFUSED}) AS refused
     FROM doc2 WHERE ${UNSENT} AND lckFlg & ? = 0
       AND evrakTipi IN (SELECT value FROM json_each(?))`,
    [LCK_FLG.PAVO_CANCEL_SALE_LCK, JSON.stringify(tips)],
  );
  return row ?? { waiting: 0, refused: 0 };
}

/** The types of which the server has refused documents that it still lacks, with the number of those not yet changed. */
export const refusedTypes = (): Promise<{ tip: O_EVRAK_TIPI; refused: number }[]> =>
  db.rows(
    `SELECT evrakTipi AS tip, count(*) FILTER (WHERE reddedildi = ${OUTCOME.REFUSED}) AS refused FROM doc2
     WHERE ${UNSENT} AND reddedildi IN (${OUTCOME.REFUSED}, ${OUTCOME.CORRECTED}) GROUP BY evrakTipi`,
  );

/** The same with all else that the server lacks: cards, confirmed transits, odometer readings, the vehicle desk's. */
export async function countUnsentWork(tips: readonly O_EVRAK_TIPI[]): Promise<Unsent> {
  const work = { ...(await countUnsent(tips)) };
  for (const queue of Object.values<ChangeQueue>(queues)) {
    const isRefused = isAmong(queue, await refusedOf(db, queue));
    for (const record of await queued(db, queue)) work[isRefused(record) ? 'refused' : 'waiting']++;
  }
  if (HAS_DESK) work.waiting += (await allDeskRecords()).length;
  return work;
}

/** Whether a backup has brought documents of a customer here that nobody has sent since: he may have paid them. */
export const hasRestored = async (cari_kodu: string): Promise<boolean> =>
  (await db.row(
    `SELECT 1 FROM doc2 WHERE evrakCariKodu = ? AND evrakAktarimDurum = ${EVRAK_AKTARIM_DURUM.BEKLIYOR}
       AND reddedildi = ${OUTCOME.RESTORED}`,
    [cari_kodu],
  )) !== undefined;

const NO_ADDRESS = { cari_adres_no: 0, cari_adres: '' };
const NO_CUSTOMER = { cari_kodu: '', cari_adi: '', ...NO_ADDRESS };

/**
 * Who is only carried along in documents stays out of them while the server lacks him, and so does a new address.
 * That is for good: what gets no answer goes up again as it was, also when he has got in meanwhile.
 */
export async function leaveOutCarried(
  tip: O_EVRAK_TIPI,
  taken: readonly QueuedDocument[],
): Promise<void> {
  if (!storedKinds.get(tip)?.carriesCustomer) return;
  const cards = await newCards();
  for (const evrak of taken) {
    const isNew = (register: Register) =>
      cards.some((it) => it.register === register && isNamedIn(evrak, register, it.codes));
    const isHeNew = isNew(registers.customers);
    if (!isHeNew && !isNew(registers.addresses)) continue;
    const left = isHeNew ? NO_CUSTOMER : NO_ADDRESS;
    Object.assign(evrak, left);
    await db.run(
      'UPDATE doc2 SET evrakCariKodu = ?, evrakDetay = json_patch(evrakDetay, ?) WHERE id = ?',
      [sqlValue(evrak.cari_kodu), JSON.stringify(left), evrak.pelmor_evrak_id],
    );
  }
}

/** The documents that name a new card which the server lacks: it could book them on another. */
export async function waitingForCards(tip: O_EVRAK_TIPI): Promise<number[]> {
  const { carriesCustomer } = storedKinds.get(tip) ?? {};
  const cards = (await newCards()).filter(
    ({ register }) => !carriesCustomer || register === registers.items,
  );
  if (cards.length === 0) return [];
  const codes = cards.flatMap((it) => [...it.codes.values()]);
  // This is asked before each request, and few name one.
  const names = codes.map(({ from, cari_kodu }) => cari_kodu ?? from);
  return (await unsentWith(tip, [...new Set(names)]))
    .filter((evrak) => cards.some(({ register, codes }) => isNamedIn(evrak, register, codes)))
    .map(({ pelmor_evrak_id }) => pelmor_evrak_id);
}
