import { formatYYYYMMDDTIME } from '../../base/dates';
import { O_EVRAK_TIPI } from '../../domain/enums';
import type { Row, SqlValue } from '../../platform/database';
import { sirket_images_get } from '../../store/companyImages';
import { db } from '../../store/databases';
import { evrak_guncelle, evrak_sil, invoicesPaid } from '../../store/documents/documents';
import { evrak_belge_no_kontrol, isTaken } from '../../store/documents/numbering';
import { marks } from '../../store/documents/row';
import {
  evrak_aktarim_isaretle,
  gonderilecek_evraklari_getir,
  gonderilecek_evraklari_getir2,
} from '../../store/documents/sendQueue';
import {
  son_aracyb_har_kaydet,
  son_aracyb_har_sil,
  son_aracyb_har_tarih_getir,
  terminal_hareket_log,
} from '../../store/documents/terminalLog';
import { namedSaves } from './namedSaves';

// One connection reaches the master data and the documents.
const execute = (sql: string, args?: readonly SqlValue[]): Promise<Row[]> => db.rows(sql, args);

/** All of these types, as they are stored: the unsent first, the newest first. */
const listAll = (tips: O_EVRAK_TIPI | readonly O_EVRAK_TIPI[]) => {
  const types = typeof tips === 'string' ? [tips] : tips;
  return execute(
    `SELECT * FROM doc2 WHERE evrakTipi IN (${marks(types)}) ORDER BY evrakAktarimDurum, id DESC`,
    types,
  );
};

async function logNewestTransfer(log_tipi: string): Promise<void> {
  const newest = await db.row<{ evrakUUID: string }>(
    'SELECT evrakUUID FROM doc2 WHERE evrakTipi = ? ORDER BY id DESC LIMIT 1',
    [O_EVRAK_TIPI.DEPO_SEVK],
  );
  if (!newest) return;
  const now = formatYYYYMMDDTIME(new Date());
  await db.batch([son_aracyb_har_kaydet(log_tipi, newest.evrakUUID, now)]);
}

async function sirket_images_update(
  sirket_kase: string | null,
  sirket_logo: string | null,
): Promise<void> {
  await db.batch([
    { sql: 'DELETE FROM SIRKET_FILES' },
    {
      sql: 'INSERT INTO SIRKET_FILES (sirket_kase, sirket_logo) VALUES (?, ?)',
      args: [sirket_kase, sirket_logo],
    },
  ]);
}

/** Marks invoices as paid outside a transaction. */
async function pavo_faturalar_isaretle(faturalar?: readonly { uuid: string }[]): Promise<void> {
  await db.batch([invoicesPaid(faturalar)]);
}

/** The server has accepted these documents of the marketplace, named by their series and number. */
export async function pazaryeri_aktarim_gonderildi_isaretle(
  evraklar: readonly { seri: string; sira: number | string }[],
  sil: boolean,
): Promise<void> {
  // Other documents may have the same number, and the server does not speak of them here.
  const rows = await db.rows<{ id: number }>(
    `SELECT doc2.id FROM json_each(?) JOIN doc2
       ON evrakSeri1 = value ->> 'seri' AND evrakSira1 = value ->> 'sira'
     WHERE evrakTipi IN (?, ?)`,
    [JSON.stringify(evraklar), O_EVRAK_TIPI.PAZARYERI_SATIS, O_EVRAK_TIPI.PAZARYERI_IADE],
  );
  await evrak_aktarim_isaretle(
    rows.map(({ id }) => id),
    sil,
  );
}

/** The document store's part of `db_templates`. */
export const documentOperations = {
  ...namedSaves,
  _execute: execute,
  _executeDoc: execute,
  /** Whether a stored document of a type has this series and number. */
  cakisan_evrak_kontrol: (tip: O_EVRAK_TIPI, seri: string, sira: number | string) =>
    isTaken({ uniqueAmong: [tip], series: {} }, seri, sira),
  deposayim_evrak_guncelle: evrak_guncelle,
  evrak_aktarim_isaretle,
  evrak_belge_no_kontrol,
  evrak_getir: (id: number) => execute('SELECT * FROM doc2 WHERE id = ?', [id]),
  evrak_guncelle,
  evrak_lck_change: (id: number, lckFlg: number) =>
    execute('UPDATE doc2 SET lckFlg = ? WHERE id = ?', [lckFlg, id]),
  evrak_sil,
  evraklari_getir: listAll,
  evraklari_getir2: listAll,
  gonderilecek_evraklari_getir,
  gonderilecek_evraklari_getir2,
  pavo_faturalar_isaretle,
  pazaryeri_aktarim_gonderildi_isaretle,
  sirket_images_get: async () => [(await sirket_images_get()) ?? []].flat(),
  sirket_images_update,
  son_aracyb_har_kaydet: logNewestTransfer,
  son_aracyb_har_sil: (log_tipi: string, id: number) =>
    db.batch([son_aracyb_har_sil(log_tipi, id)]),
  son_aracyb_har_tarih_getir,
  tahsilatli_satis_evrak_guncelle: evrak_guncelle,
  terminal_hareket_log,
};

/** Writes a value into the table `doc`. `isOld`: it is changed, if it is there; else it must be new. */
export async function insertUpdateDoc(isOld: boolean, _id: string, _value: string): Promise<void> {
  await db.run(
    isOld
      ? 'UPDATE doc SET _value = ?2 WHERE _id = ?1'
      : 'INSERT INTO doc (_id, _value) VALUES (?, ?)',
    [_id, _value],
  );
}
