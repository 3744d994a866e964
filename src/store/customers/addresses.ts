import type { O_EVRAK_TIPI } from '../../domain/enums';
import { userText } from '../../domain/user';
import type { Runner } from '../../platform/database';
import { db } from '../databases';
import { READABLE_DETAIL } from '../documents/row';
import { dequeue, enqueueEdits, isAmong, refusedOf, writeRow } from '../queues/queue';
import { queues } from '../queues/queues';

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
  adres_no: number;
}

const ADDRESSES = 'CARI_HESAP_ADRESLERI';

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
    `SELECT id, adres_no, ${FIELDS.map((it) => `CAST(IFNULL(${it}, '') AS TEXT) AS ${it}`).join(', ')}
     FROM CARI_HESAP_ADRESLERI WHERE cari_kodu = ? AND is_delete IS NOT 1 ORDER BY id`,
    [cari_kodu],
  );

/** A member of a stored header; a sale with collection holds its own one level down. */
const ofHeader = (member: string, type = 'INTEGER'): string =>
  `CAST(COALESCE(${READABLE_DETAIL} ->> '$.${member}', ${READABLE_DETAIL} ->> '$.satis.${member}') AS ${type})`;

/** The highest address number that a stored document of the customer `?1` names. */
const HIGHEST_NAMED = `(SELECT IFNULL(MAX(${ofHeader('cari_adres_no')}), 0) FROM doc2 WHERE evrakCariKodu = ?1)`;

/** Neither number nor id of a deleted address is given again while a stored document names it. */
const NEXT_NUMBER = `1 + MAX(${HIGHEST_NAMED},
  (SELECT IFNULL(MAX(adres_no), 0) FROM CARI_HESAP_ADRESLERI WHERE cari_kodu = ?1))`;
const NEXT_ID = `-1 + MIN(0, (SELECT IFNULL(MIN(id), 0) FROM CARI_HESAP_ADRESLERI),
  (SELECT IFNULL(MIN(${ofHeader('cari_adres_id')}), 0) FROM doc2 WHERE evrakAktarimDurum IN (0, 1)))`;

/**
 * Unsent documents with the unsent address `a` that they name. Once a download has brought the server's
 * address of that number, only the text, which a header holds on one line, tells the two apart.
 */
const NAMING_NEW_ADDRESS = `CARI_HESAP_ADRESLERI a CROSS JOIN doc2 ON evrakCariKodu = a.cari_kodu
  WHERE a.id < 0 AND a.dl_pending = 0 AND evrakAktarimDurum IN (0, 1)
    AND ${ofHeader('cari_adres_no')} = a.adres_no AND NOT EXISTS (
      SELECT 1 FROM CARI_HESAP_ADRESLERI s
      WHERE s.cari_kodu = a.cari_kodu AND s.adres_no = a.adres_no AND s.id > 0
        AND replace(replace(s.adres, char(13), ''), char(10), ' ') = ${ofHeader('cari_adres', 'TEXT')})`;

/** The documents of a type that name an address which the server has not accepted. */
export async function waitingForAddresses(tip: O_EVRAK_TIPI): Promise<number[]> {
  const rows = await db.rows<{ id: number }>(
    `SELECT doc2.id FROM ${NAMING_NEW_ADDRESS} AND evrakTipi = ?`,
    [tip],
  );
  return rows.map(({ id }) => id);
}

/** The row itself waits for the upload; nothing is queued. */
export const insertAddress = (tx: Runner, cari_kodu: string, address: Address): Promise<unknown> =>
  tx.run(
    `INSERT INTO CARI_HESAP_ADRESLERI
       (id, adres_no, cari_kodu, ${FIELDS.join(', ')}, plasiyer_kodu, is_update, is_delete)
     VALUES (${NEXT_ID}, ${NEXT_NUMBER}, ?1, ?2, ?3, ?4, ?5, ?6, ?7, 1, 0)`,
    [cari_kodu, ...Object.values(valuesOf(address)), userText('plasiyer_kodu')],
  );

/** A download may have replaced the row since it was shown; its number then finds the server's copy. */
async function rowOf(tx: Runner, cari_kodu: string, { id, adres_no }: StoredAddress) {
  const row = await tx.row<{ id: number; isKnown: number }>(
    `SELECT id, id > 0 OR dl_pending = 1 AS isKnown FROM CARI_HESAP_ADRESLERI
     WHERE cari_kodu = ? AND adres_no = ? ORDER BY id <> ? LIMIT 1`,
    [cari_kodu, adres_no, id],
  );
  if (!row) throw new Error('The address is not stored any more');
  return row;
}

/** Stores and queues the changed members of an address. */
export const changeAddress = (
  cari_kodu: string,
  address: StoredAddress,
  changed: ReadonlySet<string>,
): Promise<void> =>
  db.transaction(async (tx) => {
    const { id, isKnown } = await rowOf(tx, cari_kodu, address);
    const values = valuesOf(address);
    const changes = Object.entries(values).filter(([member]) => changed.has(member));
    const set = { ...Object.fromEntries(changes), is_update: 1 };
    await writeRow(tx, { table: ADDRESSES, where: { id }, set });
    const which = { cari_kodu, adres_no: address.adres_no };
    if (!isKnown) return correctRefused(tx, id, which);
    if (changes.length === 0) return;
    const plasiyer_kodu = userText('plasiyer_kodu');
    const record = { ...which, ...values, plasiyer_kodu, is_update: 0, is_delete: 0, id };
    await enqueueEdits(tx, queues.changedAddresses, record, [
      { table: ADDRESSES, where: which, set },
    ]);
  });

/** A refused address whose number the server has given to another takes the next free one, with its documents. */
async function correctRefused(
  tx: Runner,
  id: number,
  which: { cari_kodu: string; adres_no: number },
): Promise<void> {
  const { newAddresses } = queues;
  if (!isAmong(newAddresses, await refusedOf(tx, newAddresses))(which)) return;
  await dequeue(tx, newAddresses, which);
  const next = await tx.row<{ adres_no: number }>(
    `SELECT ${NEXT_NUMBER} AS adres_no FROM CARI_HESAP_ADRESLERI
     WHERE cari_kodu = ?1 AND adres_no = ?2 AND id > 0`,
    [which.cari_kodu, which.adres_no],
  );
  if (!next) return;
  const headers = ['$', '$.satis', '$.tahsilat', '$.satis.tahsilat'];
  await tx.run(
    `UPDATE doc2 SET evrakDetay = json_replace(evrakDetay,
       ${headers.map((it) => `'${it}.cari_adres_no', CAST(?1 AS INTEGER)`).join(', ')})
     WHERE id IN (SELECT doc2.id FROM ${NAMING_NEW_ADDRESS} AND a.id = ?2)`,
    [next.adres_no, id],
  );
  await tx.run('UPDATE CARI_HESAP_ADRESLERI SET adres_no = ? WHERE id = ?', [next.adres_no, id]);
}

/** True: the server has the address, and its deletion waits for an upload. */
export const deleteAddress = (cari_kodu: string, address: StoredAddress): Promise<boolean> =>
  db.transaction(async (tx) => {
    const { id, isKnown } = await rowOf(tx, cari_kodu, address);
    const { adres_no } = address;
    if (isKnown) {
      const set = { is_update: 1, is_delete: 1 };
      await writeRow(tx, { table: ADDRESSES, where: { id }, set });
      // A refused change of it would be refused for ever.
      await dequeue(tx, queues.changedAddresses, { cari_kodu, adres_no });
      const record = { cari_adres_id: String(id), cari_adres_no: String(adres_no), cari_kodu };
      await enqueueEdits(tx, queues.deletedAddresses, record, [
        { table: ADDRESSES, where: { cari_kodu, adres_no }, set },
      ]);
      return true;
    }
    await tx.run('DELETE FROM CARI_HESAP_ADRESLERI WHERE id = ?', [id]);
    await dequeue(tx, queues.newAddresses, { cari_kodu, adres_no });
    // The later ones close the gap, unless a document or the server knows one of these numbers.
    await tx.run(
      `UPDATE CARI_HESAP_ADRESLERI SET adres_no = adres_no - 1
       WHERE cari_kodu = ?1 AND adres_no > ?2 AND ${HIGHEST_NAMED} < ?2 AND NOT EXISTS (
         SELECT 1 FROM CARI_HESAP_ADRESLERI
         WHERE cari_kodu = ?1 AND adres_no >= ?2 AND (id > 0 OR dl_pending = 1))`,
      [cari_kodu, adres_no],
    );
    return false;
  });
