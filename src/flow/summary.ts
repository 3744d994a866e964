import type { Evrak } from '../document/types';
import type { Header } from '../domain/evrak';
import type { DlReport, VERI_TIPI } from '../store/documents/dailySummary';

/** How a document stands in the daily summary. */
export const summaryEntry = (
  veriTipi: VERI_TIPI,
  evrak: Header & Partial<Pick<Evrak, 'depoid' | 'depoadi' | 'doviz_kuru'>>,
  tutar: number,
): Omit<DlReport, 'tarih'> => ({
  veriTipi,
  uuid: evrak.uuid ?? '',
  seri: evrak.seri_no ?? '',
  sira: evrak.sira_no ?? '',
  tutar,
  doviz_kuru: Number(evrak.doviz_kuru) || 1,
  cari_kodu: evrak.cari_kodu ?? '',
  cari_adi: evrak.cari_adi ?? '',
  kaynak_depo_kodu: evrak.depoid ?? '',
  kaynak_depo_adi: evrak.depoadi ?? '',
  hedef_depo_kodu: '',
  hedef_depo_adi: '',
});
