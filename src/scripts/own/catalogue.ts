import { cari_listele } from '../../store/customers/customerSearch';
import * as lookups from '../../store/customers/lookups';
import {
  _satis_fiyat_ozel_query,
  _satis_fiyatlari_prep,
  depozitolar_getir,
  satinalma_sarti_fiyati_getir,
  satis_fiyati_getir,
  satis_sarti_fiyati_getir,
} from '../../store/prices/prices';
import * as costs from '../../store/prices/purchasePrices';
import { stok_fiyat_getir } from '../../store/prices/stockPrice';
import { _setup_where_clause } from '../../store/sql';
import { depo_durum_kontrol_et } from '../../store/stock/documentLookups';
import {
  barkoddan_stok_getir,
  depo_listesi_getir,
  fiyat_tanim_listesi_getir,
  stoklari_listele,
} from '../../store/stock/stockSearch';
import { documentOperations } from './documents';

/** The query catalogue under the name by which scripts know it. Modules import what they need. */
export const db_templates = {
  ...documentOperations,
  ...lookups,
  ...costs,
  _satis_fiyat_ozel_query,
  _satis_fiyatlari_prep,
  _setup_where_clause,
  barkoddan_stok_getir,
  cari_listele,
  depo_durum_kontrol_et,
  depo_listesi_getir,
  depozitolar_getir,
  fiyat_tanim_listesi_getir,
  satinalma_sarti_fiyati_getir,
  satis_fiyati_getir,
  satis_sarti_fiyati_getir,
  stok_fiyat_getir,
  stoklari_listele,
};
