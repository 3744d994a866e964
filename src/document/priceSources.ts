import {
  depozitolar_getir,
  satinalma_sarti_fiyati_getir,
  satis_fiyati_getir,
  satis_sarti_fiyati_getir,
} from '../store/prices/prices';
import * as lastCosts from '../store/prices/purchasePrices';
import { depo_durum_kontrol_et, liste_fiyatlari_getir } from '../store/stock/documentLookups';
import { stok_miktari_getir } from '../store/stock/stockFigures';
import type { DocumentSources } from './sources';

/** The master data on the device. */
export const documentSources: DocumentSources = {
  satis_fiyati_getir,
  satis_sarti_fiyati_getir,
  satinalma_sarti_fiyati_getir,
  son_maliyet_fiyati_getir_islem_ve_ana_depo: lastCosts.son_maliyet_fiyati_getir_islem_ve_ana_depo,
  son_maliyet_fiyati_getir_ana_depo: lastCosts.son_maliyet_fiyati_getir_ana_depo,
  son_maliyet_fiyati_getir_islem_depo: lastCosts.son_maliyet_fiyati_getir_islem_depo,
  son_maliyet_fiyati_getir_kaynak_ve_islem_depo:
    lastCosts.son_maliyet_fiyati_getir_kaynak_ve_islem_depo,
  son_maliyet_fiyati_getir_kaynak_depo: lastCosts.son_maliyet_fiyati_getir_kaynak_depo,
  depo_durum_kontrol_et,
  stok_miktari_getir,
  depozitolar_getir,
  liste_fiyatlari_getir,
};
