export { db_templates } from './catalogue';
export { insertUpdateDoc } from './documents/catalogue';
export {
  belge_no_sira_getir,
  belgeno_seri_olustur,
  nextNumber as ss_kod_getir2,
  ss_belge_no_olustur,
  ss_kod_ekle,
  ss_kod_numeric_kisim,
  ss_local_ekle,
  ss_local_getir2,
} from './documents/counters';
export { gonderilenEvraklariSil } from './documents/purge';
export { EVRAK_AKTARIM_DURUM } from './documents/row';
export { getDbJsonString } from './inspection';
export { DEPO_KURAL } from './prices/purchasePrices';
export { cachedData, loadCachedData } from './referenceCache';
export { getKirilimText } from './stock/breakTexts';
export { tablo_adi_getir, veri_tablo_adi_nwo } from './tables';
