import * as dates from '../base/dates';
import * as storage from '../base/storage';
import { glbPelmorUser } from '../domain/user';
import { scanbarcode } from '../entry/scan/cameraScan';
import { hariciStokEkle } from '../entry/search/pickStock';
import { ceviriGetir } from '../languages';
import { db_templates } from '../store/catalogue';
import { getSunucuAdresi } from '../sync/request';
import { veri_gonder_tt } from '../sync/upload/documentUpload';
import { cari_bakiye_getir, cari_stok_bakiyesi_getir } from '../templates/customers/balances';
import * as dialogs from '../ui/dialogs';
import { goBack, navigate } from '../ui/screen';
import { hidePreloader2, showPreloader2 } from '../ui/waiting';

/** What scripts of the back office may call, under names that bundling can't change. */
export const operations = {
  ...dates,
  ...dialogs,
  ...storage,
  hidePreloader2,
  showPreloader2,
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
