import { sirket_images_get, sirket_images_update } from './companyImages';
import {
  cakisan_evrak_kontrol,
  clearLock,
  evrak_aktarim_isaretle,
  evrak_belge_no_kontrol,
  evrak_getir,
  evrak_guncelle,
  evrak_sil,
  evraklari_getir,
  gonderilecek_evraklari_getir,
  gonderilecek_evraklari_getir2,
  pavo_faturalar_isaretle,
  saveDocument,
  setLock,
} from './documents';
import { son_aracyb_har_tarih_getir, terminal_hareket_log } from './terminalLog';

/** The document store's share of `db_templates`. */
export const documentOperations = {
  cakisan_evrak_kontrol,
  clearLock,
  evrak_aktarim_isaretle,
  evrak_belge_no_kontrol,
  evrak_getir,
  evrak_guncelle,
  evrak_sil,
  evraklari_getir,
  gonderilecek_evraklari_getir,
  gonderilecek_evraklari_getir2,
  pavo_faturalar_isaretle,
  saveDocument,
  setLock,
  sirket_images_get,
  sirket_images_update,
  son_aracyb_har_tarih_getir,
  terminal_hareket_log,
};
