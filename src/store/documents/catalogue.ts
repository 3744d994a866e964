import type { Row, SqlValue } from '../../platform/database';
import { sirket_images_get, sirket_images_update } from '../companyImages';
import { db } from '../databases';
import {
  clearLock,
  evrak_getir,
  evrak_guncelle,
  evrak_sil,
  pavo_faturalar_isaretle,
  saveDocument,
  setLock,
} from './documents';
import { evraklari_getir } from './listing';
import { namedSaves } from './namedSaves';
import { cakisan_evrak_kontrol, evrak_belge_no_kontrol } from './numbering';
import {
  evrak_aktarim_isaretle,
  gonderilecek_evraklari_getir,
  gonderilecek_evraklari_getir2,
  pazaryeri_aktarim_gonderildi_isaretle,
} from './sendQueue';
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
