import { userText } from '../../domain/user';
import type { Runner } from '../../platform/database';
import { db } from '../databases';
import {
  dequeue,
  enqueueEdits,
  forgetRefusal,
  sentKey,
  waitingIn,
  wasSent,
  writeRow,
} from '../queues/queue';
import { queues } from '../queues/queues';
import { HIGHEST_NAMED, NEXT_ID, NEXT_NUMBER } from './addressNumbers';

/** What a user may enter of an address. `konumx` is the latitude, `konumy` the longitude. */
export interface Address {
  adres: string;
  tel: string;
  fax: string;
  konumx: string;
  konumy: string;
}

export interface StoredAddress extends Address {
  id: number;
  cari_kodu: string;
  adres_no: number;
}

const ADDRESSES = 'CARI_HESAP_ADRESLERI';

/** The numbers of new addresses that the server may know. */
const SENT = waitingIn(sentKey(queues.newAddresses), 'adres_no');

const FIELDS = ['adres', 'tel', 'fax', 'konumx', 'konumy'] as const;

const valuesOf = ({ adres, tel, fax, konumx, konumy }: Address) => ({
  adres,
  tel,
  fax,
  konumx: konumx || 0,
  konumy: konumy || 0,
});

/** A customer's addresses, without those whose deletion waits for an upload. */
export const addressesOf = (cari_kodu: string): Promise<StoredAddress[]> =>
  db.rows(
    `SELECT id, cari_kodu, adres_no, ${FIELDS.map((it) => `CAST(IFNULL(${it}, '') AS TEXT) AS ${it}`).join(', ')}
     FROM CARI_HESAP_ADRESLERI WHERE cari_kodu = ? AND is_delete IS NOT 1 ORDER BY id`,
    [cari_kodu],
  );

/** The row itself waits for the upload; nothing is queued. */
export const insertAddress = (tx: Runner, cari_kodu: string, address: Address): Promise<unknown> =>
  tx.run(
    `INSERT INTO CARI_HESAP_ADRESLERI
       (id, adres_no, cari_kodu, ${FIELDS.join(', ')}, plasiyer_kodu, is_update, is_delete)
     VALUES (${NEXT_ID}, ${NEXT_NUMBER}, ?1, ?2, ?3, ?4, ?5, ?6, ?7, 1, 0)`,
    [cari_kodu, ...Object.values(valuesOf(address)), userText('plasiyer_kodu')],
  );

/** A download may have replaced a row made here since it was shown; its number then finds the server's copy. */
const findRow = (tx: Runner, { id, cari_kodu, adres_no }: StoredAddress) =>
  tx.row<{ id: number; isAccepted: number }>(
    `SELECT id, id > 0 OR dl_pending = 1 AS isAccepted FROM CARI_HESAP_ADRESLERI
     WHERE id = ?1 OR (?1 < 0 AND cari_kodu = ?2 AND adres_no = ?3) ORDER BY id <> ?1 LIMIT 1`,
    [id, cari_kodu, adres_no],
  );

export const isStored = async (address: StoredAddress): Promise<boolean> =>
  (await findRow(db, address)) !== undefined;

async function rowOf(tx: Runner, address: StoredAddress) {
  const row = await findRow(tx, address);
  if (!row) throw new Error('The address is not stored any more');
  const { cari_kodu, adres_no } = address;
  const isSent = await wasSent(tx, queues.newAddresses, { cari_kodu, adres_no });
  return { id: row.id, isKnown: isSent || row.isAccepted === 1 };
}

/** Stores and queues the changed members of an address. */
export const changeAddress = (
  address: StoredAddress,
  changed: ReadonlySet<string>,
): Promise<unknown> =>
  db.transaction(async (tx) => {
    const { id, isKnown } = await rowOf(tx, address);
    const values = valuesOf(address);
    const changes = Object.entries(values).filter(([member]) => changed.has(member));
    const set = { ...Object.fromEntries(changes), is_update: 1 };
    await writeRow(tx, { table: ADDRESSES, where: { id }, set });
    const { cari_kodu, adres_no } = address;
    const which = { cari_kodu, adres_no };
    if (!isKnown) {
      // What was changed while it got no answer would lie over this.
      await dequeue(tx, queues.changedAddresses, which);
      return forgetRefusal(tx, queues.newAddresses, which);
    }
    if (changes.length === 0) return;
    const plasiyer_kodu = userText('plasiyer_kodu');
    const record = { ...which, ...values, plasiyer_kodu, is_update: 0, is_delete: 0, id };
    await enqueueEdits(tx, queues.changedAddresses, record, [
      { table: ADDRESSES, where: which, set },
    ]);
  });

/** True: the server has the address, and its deletion waits for an upload. */
export const deleteAddress = (address: StoredAddress): Promise<boolean> =>
  db.transaction(async (tx) => {
    const { id, isKnown } = await rowOf(tx, address);
    const { cari_kodu, adres_no } = address;
    // A refused change of it would be refused for ever, or come to the next address of this number.
    await dequeue(tx, queues.changedAddresses, { cari_kodu, adres_no });
    if (isKnown) {
      const set = { is_update: 1, is_delete: 1 };
      await writeRow(tx, { table: ADDRESSES, where: { id }, set });
      const record = { cari_adres_id: String(id), cari_adres_no: String(adres_no), cari_kodu };
      await enqueueEdits(tx, queues.deletedAddresses, record, [
        { table: ADDRESSES, where: { cari_kodu, adres_no }, set },
      ]);
      return true;
    }
    await dequeue(tx, queues.newAddresses, { cari_kodu, adres_no });
    // The later ones close the gap, unless a document or the server may know one of these numbers.
    await tx.run(
      `UPDATE CARI_HESAP_ADRESLERI SET adres_no = adres_no - 1
       WHERE cari_kodu = ?1 AND adres_no > ?2 AND ${HIGHEST_NAMED} < ?2 AND NOT EXISTS (
         SELECT 1 FROM CARI_HESAP_ADRESLERI
         WHERE cari_kodu = ?1 AND adres_no >= ?2 AND (id > 0 OR dl_pending = 1 OR adres_no ${SENT}))`,
      [cari_kodu, adres_no],
    );
    return false;
  });
