import type { Header } from '../../domain/evrak';
import { db } from '../../store/databases';
import { DB_TABLES } from '../../store/import/dataSets';
import { downloadData, downloadEnded } from '../../sync/download/download';
import { sendNewCards } from '../../sync/upload/changeUpload';
import { covered } from '../../ui/waiting';

/*
 * The back office keeps what is to be collected on the terminal by the id that it has given the customer.
 * Until he is sent and downloaded, one who was added here has an id that means another customer on each device.
 */

const { CARI_HESAPLAR, CARI_HESAP_ADRESLERI, CARI_HESAP_TEMINATLARI } = DB_TABLES;

/** Whether the document's customer has an id at the back office, which the document then names. */
export async function hasOfficeId(evrak: Header): Promise<boolean> {
  if (Number(evrak.cari_id) >= 0) return true;
  const ids = await db.row<{ cari_id: number; cari_adres_id: number }>(
    `SELECT c.id AS cari_id, IFNULL(a.id, 0) AS cari_adres_id FROM CARI_HESAPLAR c
     LEFT JOIN CARI_HESAP_ADRESLERI a ON a.cari_kodu = c.cari_kodu AND a.adres_no = ?
     WHERE c.cari_kodu = ? AND c.id > 0`,
    [evrak.cari_adres_no ?? null, evrak.cari_kodu ?? ''],
  );
  Object.assign(evrak, ids);
  return ids !== undefined;
}

/** As `hasOfficeId`, but a customer who has none gets one if he can. */
export async function getOfficeId(evrak: Header): Promise<boolean> {
  if (await hasOfficeId(evrak)) return true;
  await covered(async () => {
    await sendNewCards();
    await downloadEnded();
    await downloadData({
      veri_tipleri: [CARI_HESAPLAR, CARI_HESAP_ADRESLERI, CARI_HESAP_TEMINATLARI],
      storeTime: false,
      starter: 'work',
    });
  }, 'Yeni Cari Sunucuya Kaydediliyor...');
  return hasOfficeId(evrak);
}
