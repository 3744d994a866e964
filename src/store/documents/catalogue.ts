import type { Row, SqlValue } from '../../platform/database';
import { sirket_images_get, sirket_images_update } from '../companyImages';
import { db } from '../databases';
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
  pazaryeri_aktarim_gonderildi_isaretle,
  saveDocument,
  setLock,
} from './documents';
import { namedSaves } from './namedSaves';
import { son_aracyb_har_tarih_getir, terminal_hareket_log } from './terminalLog';

// One connection reaches the master data and the documents.
const execute = (sql: string, args?: readonly SqlValue[]): Promise<Row[]> => db.rows(sql, args);

/** The document store's part of `db_templates`. */
export const documentOperations = {
  ...namedSaves,
  _execute: execute,
  _executeDoc: execute,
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
  pazaryeri_aktarim_gonderildi_isaretle,
  saveDocument,
  setLock,
  sirket_images_get,
  sirket_images_update,
  son_aracyb_har_tarih_getir,
  terminal_hareket_log,
};
