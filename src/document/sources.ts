import type { Numeral } from '../base/numbers';
import type { Deposit, DepositQuery } from '../store/prices/prices';
import type { MasterRow } from '../store/schema/masterSchema';
import type { ListedStock } from '../store/stock/documentLookups';
import type { StockFigures } from '../store/stock/stockFigures';
import type { PriceSources } from './prices';

/** A returnable container that belongs to an item, and how many; -1: the user says it. */
export interface Depozito {
  depozit: Pick<
    Deposit,
    | 'stok_kodu'
    | 'stok_adi'
    | 'birim_pntr'
    | 'birim_adi'
    | 'depodaki_miktar'
    | 'fiyat'
    | 'sira_no'
    | 'kdv_dahil'
    | 'toptan_kdv'
    | 'perakende_kdv'
    | 'doviz_sembol'
    | 'doviz_cinsi'
    | 'doviz_kuru'
    | 'depozito_barkod'
  >;
  miktar: number;
}

export type ClosedFor = Pick<
  MasterRow<'STOK_DEPO_DETAYLARI'>,
  'satisdursun' | 'sipdursun' | 'malkabuldursun'
> & { stok_aktif?: unknown };

/** What an open document asks the master data. */
export interface DocumentSources extends PriceSources {
  depo_durum_kontrol_et(stok_kodu: string, depo_no: Numeral): Promise<ClosedFor | undefined>;
  /** Nothing where the device has no figure for the warehouse. */
  stok_miktari_getir(stok_kodu: string, depo_no: Numeral): Promise<StockFigures | undefined>;
  depozitolar_getir(query: DepositQuery): Promise<Depozito[]>;
  liste_fiyatlari_getir(query: {
    sira_no: Numeral;
    stok_kodlari: readonly string[];
    depo_kodu: Numeral;
    doviz_id: Numeral;
  }): Promise<ListedStock[]>;
}
