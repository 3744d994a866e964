import { db } from '../databases';
import { enqueueEdits, writeRow } from '../queues/queue';
import { queues } from '../queues/queues';
import { cachedData } from '../referenceCache';
import { table } from '../tables';
import { STOCK_NAME } from './stockSearch';

const TRANSIT = 15;

export const nakliye_depolari = () => cachedData.DEPOLAR.filter(({ tipi }) => tipi === TRANSIT);

/** Where goods in transit are taken over. Its members begin each record that is sent. */
export interface DepoSevkTeslim {
  /** 0 acceptance, 1 delivery */
  islem_tipi: number;
  giris_depo_id: string;
  nakliye_depo_id: string;
  giris_depo_adi: string;
  nakliye_depo_adi: string;
}

export interface TransitRow {
  id: number;
  stok_kodu: string;
  stok_adi: string;
  /** In base units. */
  miktar: number;
  birimadi: string;
  katsayi: number;
}

/** What waits in a transit warehouse for a branch. */
export const nakliye_stoklari_getir = (teslim: DepoSevkTeslim): Promise<TransitRow[]> =>
  db.rows(
    `SELECT n.id, n.stok_kodu, ${STOCK_NAME}, n.miktar,
       IFNULL(CASE n.birim_pntr WHEN 1 THEN birim1_adi WHEN 2 THEN birim2_adi WHEN 3 THEN birim3_adi
         WHEN 4 THEN birim4_adi END, 'Adet') AS birimadi,
       IFNULL(NULLIF(ABS(CASE n.birim_pntr WHEN 2 THEN birim2_katsayi WHEN 3 THEN birim3_katsayi
         WHEN 4 THEN birim4_katsayi END), 0), 1) AS katsayi
     FROM ${table('NAKLIYE_STOKLAR')} n JOIN ${table('STOKLAR')} s ON s.stok_kodu = n.stok_kodu
     WHERE n.nakliye_durumu = 0 AND n.giris_depo_no = ? AND n.nakliye_depo_no = ? ORDER BY n.id`,
    [teslim.giris_depo_id, teslim.nakliye_depo_id],
  );

/**
 * Marks a row as received and queues its record: both or neither, and once only. False: it waits no more, or
 * not with the quantity that was seen.
 */
export const deposevkteslim_onay = (teslim: DepoSevkTeslim, row: TransitRow): Promise<boolean> =>
  db.transaction(async (tx) => {
    const set = { nakliye_durumu: 1, nakliye_durum_cihaz: 1 };
    const edit = { table: 'NAKLIYE_STOKLAR', where: { id: row.id }, set } as const;
    const waits = { ...edit, where: { id: row.id, miktar: row.miktar, nakliye_durumu: 0 } };
    if ((await writeRow(tx, waits)) === 0) return false;
    const record = {
      ...teslim,
      id: String(row.id),
      stok_kodu: row.stok_kodu,
      stok_adi: row.stok_adi.replaceAll("'", ' '),
      miktar: String(row.miktar),
    };
    await enqueueEdits(tx, queues.transitDeliveries, record, [edit]);
    return true;
  });
