import { userText } from '../../domain/user';
import type { Runner } from '../../platform/database';
import { db } from '../databases';
import { insertDeviceRow } from '../deviceRow';
import { recode } from '../documents/recode';
import type { RowEdit } from '../queues/edits';
import { isAnothers, isDisputed, NEW_CUSTOMERS, unsentCardOf } from '../queues/newCards';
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

export const cardOf = (cari_kodu: string, from: Runner = db): Promise<Card | undefined> =>
  from.row(
    `SELECT cari_kodu, IFNULL(cari_adi, '') AS cari_adi, IFNULL(vergi_dairesi, '') AS vergi_dairesi,
       IFNULL(vergi_numarasi, '') AS vergi_numarasi, IFNULL(eposta, '') AS eposta
     FROM CARI_HESAPLAR WHERE cari_kodu = ?`,
    [cari_kodu],
  );

async function insertCard(tx: Runner, card: Card): Promise<boolean> {
  if (await cardOf(card.cari_kodu, tx)) return false;
  const record = cari_hesaplar(card);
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

/** The new card of this code, if it may need another. A download may have replaced its row. */
export async function disputedCustomerOf(cari_kodu: string): Promise<Card | undefined> {
  const unsent = await unsentCardOf(db, NEW_CUSTOMERS, cari_kodu);
  if (!unsent || !(await isDisputed(db, unsent))) return undefined;
  const changes = await queued(db, queues.changedCustomers);
  const latest = changes.find((it) => it.cari_kodu === cari_kodu) ?? unsent.record;
  return {
    cari_kodu,
    cari_adi: String(latest.cari_adi),
    vergi_dairesi: String(latest.vergi_dairesi),
    vergi_numarasi: String(latest.vergi_numarasi),
    eposta: String(latest.eposta),
  };
}

type Refusal = 'waiting' | 'gone' | 'codeTaken';

/** Gives a new card another code. Its unsent addresses, its balance and its documents go with it. */
export async function recodeCard(cari_kodu: string, card: Card): Promise<Refusal | undefined> {
  const unsent = await unsentCardOf(db, NEW_CUSTOMERS, cari_kodu);
  if (!unsent) return 'gone';
  if (await cardOf(card.cari_kodu)) return 'codeTaken';
  await recode(unsent, card.cari_kodu, async (tx) => {
    if (!(await insertCard(tx, card))) throw new Error(`${card.cari_kodu} was taken meanwhile`);
    await tx.run(
      `UPDATE CARI_HESAPLAR SET bakiye = old.bakiye
       FROM (SELECT bakiye FROM CARI_HESAPLAR WHERE cari_kodu = ? AND id < 0) old WHERE cari_kodu = ?`,
      [cari_kodu, card.cari_kodu],
    );
    await tx.run('DELETE FROM CARI_HESAPLAR WHERE cari_kodu = ? AND id < 0', [cari_kodu]);
    await reindex(tx, 'CARI_HESAPLAR', cari_kodu);
    await dequeue(tx, queues.newCustomers, { cari_kodu });
    await dequeue(tx, queues.changedCustomers, { cari_kodu });
    await tx.run(
      `UPDATE CARI_HESAP_ADRESLERI SET cari_kodu = ?
       WHERE cari_kodu = ? AND id < 0 AND dl_pending = 0`,
      [card.cari_kodu, cari_kodu],
    );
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
    const unsent = await unsentCardOf(tx, NEW_CUSTOMERS, cari_kodu);
    if (unsent && isAnothers(unsent)) return 'codeTaken';

    // What the server has refused must be open to correction.
    const isIt = isAmong(changedCustomers, [{ cari_kodu }]);
    const wasRefused = unsent !== undefined && (await isDisputed(tx, unsent));
    const isCorrection = wasRefused || (await refusedOf(tx, changedCustomers)).some(isIt);
    if (!isCorrection && (await queued(tx, changedCustomers)).some(isIt)) return 'waiting';

    const changes = Object.entries(card).filter(([member]) => changed.has(member));
    const set = { ...Object.fromEntries(changes), is_update: 1 };
    const edit: RowEdit = { table: 'CARI_HESAPLAR', where: { cari_kodu }, set };
    if ((await writeRow(tx, edit)) === 0) return 'gone';
    await reindex(tx, 'CARI_HESAPLAR', cari_kodu);

    const record = cari_hesaplar({ ...card, ...(await cardOf(cari_kodu, tx)) });
    if (unsent?.serverName !== undefined) await dequeue(tx, newCustomers, record);
    else if (wasRefused) await enqueue(tx, newCustomers, record, 'rewrite');
    if (changes.length > 0) {
      await enqueueEdits(tx, changedCustomers, record, [edit], 'merge');
    }
    return undefined;
  });
