/*
 * Keeps the customer cards made or changed on this device in step with the search index and the
 * upload queues. Adding and changing each run in one transaction, so that the row, its index entry
 * and its queued record are stored together. New cards and changed ones have separate queues, and
 * a card that the server refused as new goes back into the first. Callers learn from the answer
 * why nothing was stored.
 */
import { userText } from '../../domain/user';
import type { Runner } from '../../platform/database';
import { isCodeTaken, mayRecode, recode } from '../cards/following';
import { db } from '../databases';
import { insertDeviceRow } from '../deviceRow';
import type { RowEdit } from '../queues/edits';
import {
  dequeue,
  enqueue,
  enqueueEdits,
  isAmong,
  queued,
  refusedOf,
  writeRow,
} from '../queues/queue';
import { queues } from '../queues/queues';
import { cachedData } from '../referenceCache';
import { reindex } from '../search/searchIndex';
import { type Address, insertAddress } from './addresses';

/** What a user may enter of a customer account. */
export interface Card {
  cari_kodu: string;
  cari_adi: string;
  vergi_dairesi: string;
  vergi_numarasi: string;
  eposta: string;
}

/** The record of both queues. The server takes only the card's members from it. */
const cari_hesaplar = ({ cari_kodu, cari_adi, vergi_dairesi, vergi_numarasi, eposta }: Card) => ({
  cari_kodu,
  cari_adi,
  vergi_dairesi,
  vergi_numarasi,
  plasiyer_kodu: userText('plasiyer_kodu'),
  iskonto_kodu: '',
  fiyat_liste_no: 1,
  cari_cari_kilitli_flg: 'false',
  bakiye: 0,
  risklimiti: 0,
  is_update: 0,
  cari_baglanti_tipi: 0,
  eposta,
  id: 0,
});

/**
 * Missing texts come back empty. Pass the running transaction as `from` to see what it has written
 * so far.
 */
export const cardOf = (cari_kodu: string, from: Runner = db): Promise<Card | undefined> =>
  from.row(
    `SELECT cari_kodu, IFNULL(cari_adi, '') AS cari_adi, IFNULL(vergi_dairesi, '') AS vergi_dairesi,
       IFNULL(vergi_numarasi, '') AS vergi_numarasi, IFNULL(eposta, '') AS eposta
     FROM CARI_HESAPLAR WHERE cari_kodu = ?`,
    [cari_kodu],
  );

/**
 * Checks the code before it writes anything, so that false leaves nothing behind for the caller to
 * undo.
 */
async function insertCard(tx: Runner, card: Card): Promise<boolean> {
  if (await isCodeTaken('customers', card.cari_kodu, tx)) return false;
  const record = cari_hesaplar(card);
  // The currency belongs to the stored row only and the id 0 to the queued record only.
  const { id: _, ...row } = { ...record, doviz_id: cachedData.ANA_DOVIZ?.id ?? 0 };
  await insertDeviceRow(tx, 'CARI_HESAPLAR', row);
  await reindex(tx, 'CARI_HESAPLAR', card.cari_kodu);
  await enqueue(tx, queues.newCustomers, record);
  return true;
}

/** Stores and queues a new customer. False: its code is taken. */
export const addCard = (card: Card, firstAddress?: Address): Promise<boolean> =>
  db.transaction(async (tx) => {
    if (!(await insertCard(tx, card))) return false;
    if (firstAddress) await insertAddress(tx, card.cari_kodu, firstAddress);
    return true;
  });

/**
 * `changeCard` answers 'waiting' and `recodeCard` 'codeTaken'; both may answer 'gone'. Undefined
 * means that it was done.
 */
type Refusal = 'waiting' | 'gone' | 'codeTaken';

/** Gives a new card another code. All that names it goes with it. */
export async function recodeCard(cari_kodu: string, card: Card): Promise<Refusal | undefined> {
  if (!(await mayRecode('customers', cari_kodu))) return 'gone';
  if (await isCodeTaken('customers', card.cari_kodu)) return 'codeTaken';
  await recode('customers', { from: cari_kodu, to: card.cari_kodu }, async (tx) => {
    const { cari_kodu: code, ...set } = card;
    // The row is looked up by its new code, so this relies on `recode` having renamed it before.
    await writeRow(tx, { table: 'CARI_HESAPLAR', where: { cari_kodu: code }, set });
    await reindex(tx, 'CARI_HESAPLAR', code);
    // The record for a new customer carries the whole card, so a separate change has nothing to
    // add.
    await dequeue(tx, queues.changedCustomers, { cari_kodu: code });
    await enqueue(tx, queues.newCustomers, cari_hesaplar(card));
  });
  return undefined;
}

/** Stores and queues the changed members of a card, unless an earlier change of it still waits for an upload. */
export const changeCard = (
  card: Card,
  changed: ReadonlySet<string>,
): Promise<Refusal | undefined> =>
  db.transaction(async (tx) => {
    const { newCustomers, changedCustomers } = queues;
    const { cari_kodu } = card;
    // What the server has refused must be open to correction.
    const isIt = isAmong(changedCustomers, [{ cari_kodu }]);
    const wasRefused = (await refusedOf(tx, newCustomers)).some(isIt);
    const isCorrection = wasRefused || (await refusedOf(tx, changedCustomers)).some(isIt);
    if (!isCorrection && (await queued(tx, changedCustomers)).some(isIt)) return 'waiting';

    // Only members named in `changed` are written; the others in `card` may be older than the
    // stored row.
    const changes = Object.entries(card).filter(([member]) => changed.has(member));
    const set = { ...Object.fromEntries(changes), is_update: 1 };
    const edit: RowEdit = { table: 'CARI_HESAPLAR', where: { cari_kodu }, set };
    if ((await writeRow(tx, edit)) === 0) return 'gone';
    await reindex(tx, 'CARI_HESAPLAR', cari_kodu);

    // Read back after the write, within the transaction: with only `eposta` changed, the record
    // takes the new address from the card just stored and `cari_adi` from what the row already
    // held.
    const record = cari_hesaplar({ ...card, ...(await cardOf(cari_kodu, tx)) });
    if (wasRefused) await enqueue(tx, newCustomers, record, 'rewrite');
    // With nothing changed no change is queued, but a refused new card has still been queued again
    // above.
    if (changes.length > 0) {
      await enqueueEdits(tx, changedCustomers, record, [edit], 'merge');
    }
    return undefined;
  });
