/*
 * Gathers the store's queries into `db_templates`, the one object through which scripts reach
 * them. Most go in as they are, while the two lists of stocks pass their rows through `rowSet`
 * first. Those in `singleRows` keep answering with one row here; `faces.ts` turns that into a list
 * when a script calls them. The spreads come in order, so where two sources share a name the later
 * one wins.
 */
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
import { rowSet } from './rowSet';

/** The application reads a list; scripts also call `item` on it. */
const rowsOf =
  <Request, Row>(list: (request: Request) => Promise<Row[]>) =>
  async (request: Request) =>
    rowSet(await list(request));

/** The application reads the one row of these; scripts get a list. */
const singleRows = {
  depo_durum_kontrol_et,
  satinalma_sarti_fiyati_getir,
  satis_fiyati_getir,
  satis_sarti_fiyati_getir,
  son_maliyet_fiyati_getir: costs.son_maliyet_fiyati_getir,
  son_maliyet_fiyati_getir_ana_depo: costs.son_maliyet_fiyati_getir_ana_depo,
  son_maliyet_fiyati_getir_islem_depo: costs.son_maliyet_fiyati_getir_islem_depo,
  son_maliyet_fiyati_getir_islem_ve_ana_depo: costs.son_maliyet_fiyati_getir_islem_ve_ana_depo,
  son_maliyet_fiyati_getir_kaynak_depo: costs.son_maliyet_fiyati_getir_kaynak_depo,
  son_maliyet_fiyati_getir_kaynak_ve_islem_depo:
    costs.son_maliyet_fiyati_getir_kaynak_ve_islem_depo,
};
/**
 * Only names are kept, so `faces.ts` decides by the name under which an operation is called. There
 * an answer of undefined becomes an empty list, and when a script has replaced the operation,
 * `firstRow` is applied to its answer before the application gets it.
 */
export const rowLists: ReadonlySet<PropertyKey> = new Set(Object.keys(singleRows));

/** The query catalogue under the name by which scripts know it. Modules import what they need. */
export const db_templates = {
  ...documentOperations,
  ...lookups,
  ...singleRows,
  _satis_fiyat_ozel_query,
  _satis_fiyatlari_prep,
  _setup_where_clause,
  barkoddan_stok_getir,
  cari_listele,
  depo_listesi_getir,
  depozitolar_getir,
  fiyat_tanim_listesi_getir,
  stok_fiyat_getir: rowsOf(stok_fiyat_getir),
  stoklari_listele: rowsOf(stoklari_listele),
};
