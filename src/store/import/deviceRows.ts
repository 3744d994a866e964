import type { ChangeQueue } from '../queues/queue';
import { queues } from '../queues/queues';
import type { MasterTable } from '../schema/masterSchema';

/** Codes waiting in an upload queue of the document file. */
const queued = ({ key }: ChangeQueue, member: string): string =>
  `IN (SELECT q.value ->> '${member}' FROM doc, json_each(doc._value) q WHERE doc._id = '${key}')`;

const NEW_ITEM = queued(queues.newItems, 'stok_kodu');

/**
 * Per table, the condition for rows made or confirmed here that the back office lacks. They exist nowhere
 * else and must never be deleted.
 */
const unsentRows: { readonly [T in MasterTable]?: string } = {
  CARI_HESAPLAR: `id < 0 AND cari_kodu ${queued(queues.newCustomers, 'cari_kodu')}`,
  CARI_HESAP_ADRESLERI: 'id < 0 AND dl_pending = 0',
  STOKLAR: `id < 0 AND stok_kodu ${NEW_ITEM}`,
  BARKOD_TANIMLARI: `id < 0 AND bar_kodu ${queued(queues.newBarcodes, 'bar_barkod')}`,
  // A new item is of little use without its price, its cost and its quantity.
  STOK_SATIS_FIYAT_LISTELERI: `id < 0 AND stok_kodu ${NEW_ITEM}`,
  STOK_SON_MALIYET_FIYATLARI: `id < 0 AND stok_kodu ${NEW_ITEM}`,
  stok_miktar: `stokkodu ${NEW_ITEM}`,
  // Forgotten, a vehicle could be loaded a second time on the day.
  LOG: `log_tipi IN ('EVRAK_KAYIT_ARACY', 'EVRAK_KAYIT_ARACB')`,
  // Downloaded again without its mark, it could be confirmed a second time.
  NAKLIYE_STOKLAR: `id ${queued(queues.transitDeliveries, 'id')}`,
};

/**
 * The condition for a table or its twin (text ids also sort below 0); undefined when it has no such
 * rows.
 */
export const unsent = (table: MasterTable): string | undefined =>
  unsentRows[table.replace(/_Guid$/, '') as MasterTable];
