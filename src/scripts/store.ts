export {
  belge_no_sira_getir,
  belgeno_seri_olustur,
  nextNumber as ss_kod_getir2,
  ss_belge_no_olustur,
  ss_kod_ekle,
  ss_kod_numeric_kisim,
  ss_local_ekle,
  ss_local_getir2,
} from '../store/documents/counters';
export { gonderilenEvraklariSil } from '../store/documents/purge';
export { EVRAK_AKTARIM_DURUM } from '../store/documents/row';
export { DB_TABLES } from '../store/import/dataSets';
export { getDbJsonString } from '../store/inspection';
export { DEPO_KURAL } from '../store/prices/purchasePrices';
export { cachedData, loadCachedData } from '../store/referenceCache';
export { getKirilimText } from '../store/stock/breakTexts';
export { tablo_adi_getir, veri_tablo_adi_nwo } from '../store/tables';
export { db_templates } from './own/catalogue';
export { insertUpdateDoc } from './own/documents';
export { dbShell, dbShell as dbDoc } from './own/handles';
