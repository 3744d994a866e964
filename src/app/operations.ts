import * as dates from '../common/dates';
import * as dialogs from '../common/dialogs';
import { goBack, navigate } from '../common/screen';
import * as storage from '../common/storage';
import { glbPelmorUser } from '../common/user';
import { scanbarcode } from '../entry/cameraScan';
import { hariciStokEkle } from '../entry/pickStock';
import { ceviriGetir } from '../languages';
import { db_templates } from '../store/catalogue';
import { veri_gonder_tt } from '../sync/documentUpload';
import { getSunucuAdresi } from '../sync/request';
import { cari_bakiye_getir, cari_stok_bakiyesi_getir } from '../templates/balances';

/** What scripts of the back office may call, under names that bundling can't change. */
export const operations = {
  ...dates,
  ...dialogs,
  ...storage,
  cari_bakiye_getir,
  cari_stok_bakiyesi_getir,
  ceviriGetir,
  db_templates,
  getSunucuAdresi,
  glbPelmorUser,
  goBack,
  hariciStokEkle,
  navigate,
  scanbarcode,
  veri_gonder_tt,
};
