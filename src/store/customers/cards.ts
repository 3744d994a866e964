import { userText } from '../../domain/user';
import type { Runner } from '../../platform/database';
import { db } from '../databases';
import { insertDeviceRow } from '../deviceRow';
import { dequeue, enqueue, isAmong, queued, refusedOf } from '../queues/queue';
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

/** Stores and queues a new customer. False: its code is taken. */
export const addCard = (card: Card, firstAddress?: Address): Promise<boolean> =>
  db.transaction(async (tx) => {
    if (await cardOf(card.cari_kodu, tx)) return false;
    const record = cari_hesaplar(card);
    const { id: _, ...row } = { ...record, doviz_id: cachedData.ANA_DOVIZ?.id ?? 0 };
    await insertDeviceRow(tx, 'CARI_HESAPLAR', row);
    await reindex(tx, 'CARI_HESAPLAR', card.cari_kodu);
    if (firstAddress) await insertAddress(tx, card.cari_kodu, firstAddress);
    await enqueue(tx, queues.newCustomers, record);
    return true;
  });

/** Stores and queues a changed card, unless an earlier change of it still waits for an upload. */
export const changeCard = (card: Card): Promise<'changed' | 'waiting' | 'gone'> =>
  db.transaction(async (tx) => {
    const { newCustomers, changedCustomers } = queues;
    const record = cari_hesaplar(card);
    const isIn = (records: Parameters<typeof isAmong>[1]) =>
      isAmong(changedCustomers, records)(record);
    // A change that the server has refused must be open to correction.
    if (isIn(await queued(tx, changedCustomers)) && !isIn(await refusedOf(tx, changedCustomers))) {
      return 'waiting';
    }
    const row = await tx.row<{ id: number }>(
      `UPDATE CARI_HESAPLAR
       SET is_update = 1, cari_adi = ?, vergi_dairesi = ?, vergi_numarasi = ?, eposta = ?
       WHERE cari_kodu = ? RETURNING id`,
      [card.cari_adi, card.vergi_dairesi, card.vergi_numarasi, card.eposta, card.cari_kodu],
    );
    if (!row) return 'gone';
    await reindex(tx, 'CARI_HESAPLAR', card.cari_kodu);

    if (isIn(await refusedOf(tx, newCustomers))) {
      // A download may have brought the server's own row of that code: then only the change is left.
      if (row.id > 0) await dequeue(tx, newCustomers, record);
      else await enqueue(tx, newCustomers, record, 'rewrite');
    }
    await enqueue(tx, changedCustomers, record);
    return 'changed';
  });
