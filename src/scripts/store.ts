import { db } from '../store/databases';
import { masterTables } from '../store/schema/masterSchema';

export {
  belgeno_seri_olustur,
  nextNumber as ss_kod_getir2,
  ss_kod_numeric_kisim,
  ss_local_getir2,
} from '../store/documents/counters';
export { gonderilenEvraklariSil } from '../store/documents/purge';
export { EVRAK_AKTARIM_DURUM } from '../store/documents/row';
export { DB_TABLES } from '../store/import/dataSets';
export { DEPO_KURAL } from '../store/prices/purchasePrices';
export { cachedData, loadCachedData } from '../store/referenceCache';
export { getKirilimText } from '../store/stock/breakTexts';
export { tablo_adi_getir, veri_tablo_adi_nwo } from '../store/tables';
export { db_templates } from './own/catalogue';
export {
  belge_no_sira_getir,
  ss_belge_no_olustur,
  ss_kod_ekle,
  ss_local_ekle,
} from './own/counters';
export { insertUpdateDoc } from './own/documents';
export { dbShell, dbShell as dbDoc } from './own/handles';

/** Writes all master data to the diagnostic log. */
export async function getDbJsonString(): Promise<void> {
  const names = Object.keys(masterTables);
  const results = await db.batch(names.map((name) => ({ sql: `SELECT * FROM master.${name}` })));
  console.info(JSON.stringify(Object.fromEntries(names.map((it, n) => [it, results[n]?.rows]))));
}
