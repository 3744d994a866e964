import { formatYYYYMMDD } from '../../base/dates';
import { roundToKurus } from '../../base/rounding';
import { groupBy } from '../../base/rows';
import { DEPO_SEVK_ISLEM_TIPI, ODEME_CINSI } from '../../domain/enums';
import { payableInLira } from '../../domain/money';
import { paymentsTotal } from '../../domain/payments';
import { entriesOfDay, type Summary, VERI_TIPI } from '../documents/dailySummary';
import { son_aracyb_har_tarih_getir, VEHICLE_LOG } from '../documents/terminalLog';

/** Sums in TL; with a payment kind, of the payment entries of that kind. */
function sum(entries: Summary, veriTipi: VERI_TIPI, cinsi?: ODEME_CINSI): number {
  const amounts = entries
    .filter((entry) => entry.veriTipi === veriTipi)
    .map(({ tutar, doviz_kuru, islem_listesi = [] }) =>
      cinsi === undefined
        ? payableInLira(tutar, doviz_kuru)
        : paymentsTotal(islem_listesi.filter((payment) => payment.cinsi === cinsi)),
    );
  return roundToKurus(amounts.reduce((total, amount) => total + amount, 0));
}

const { TAHSILAT, TEDIYE } = VERI_TIPI;

const amountsOf = (entries: Summary) => ({
  gunluk_satis_tutar: sum(entries, VERI_TIPI.SATIS),
  gunluk_siparis_tutar: sum(entries, VERI_TIPI.SIPARIS),
  gunluk_tahsilat_tutar: sum(entries, TAHSILAT),
  gunluk_tediye_tutar: sum(entries, TEDIYE),
  gunluk_satinalma_tutar: sum(entries, VERI_TIPI.SATINALMA),
  gunluk_satinalma_iade_tutar: sum(entries, VERI_TIPI.SATINALMA_IADE),
  gunluk_satis_iade_tutar: sum(entries, VERI_TIPI.SATIS_IADE),
  gunluk_nakit_tahsilat_tutar: sum(entries, TAHSILAT, ODEME_CINSI.Nakit),
  gunluk_kredikarti_tahsilat_tutar: sum(entries, TAHSILAT, ODEME_CINSI['Kredi Kartı']),
  gunluk_cek_tahsilat_tutar: sum(entries, TAHSILAT, ODEME_CINSI.Çek),
  gunluk_havale_tahsilat_tutar: sum(entries, TAHSILAT, ODEME_CINSI['Havale Sözü']),
  gunluk_senet_tahsilat_tutar: sum(entries, TAHSILAT, ODEME_CINSI.Senet),
  gunluk_nakit_tediye_tutar: sum(entries, TEDIYE, ODEME_CINSI.Nakit),
  gunluk_kredikarti_tediye_tutar: sum(entries, TEDIYE, ODEME_CINSI['Kredi Kartı']),
  gunluk_cek_tediye_tutar: sum(entries, TEDIYE, ODEME_CINSI.Çek),
  gunluk_havale_tediye_tutar: sum(entries, TEDIYE, ODEME_CINSI['Havale Sözü']),
  gunluk_senet_tediye_tutar: sum(entries, TEDIYE, ODEME_CINSI.Senet),
});

export type DayAmounts = ReturnType<typeof amountsOf>;

/** The day in figures, as it is shown and printed. */
export interface GunlukOzetRapor extends DayAmounts {
  gunluk_ozet_gun: string;
  /** When the vehicle was last loaded and unloaded, or a dash. */
  gunluk_ozet_son_aracy_tarih: string;
  gunluk_ozet_son_aracb_tarih: string;
}

export async function gunlukOzetRaporu(): Promise<GunlukOzetRapor> {
  // The amounts are worth showing without the two times.
  const lastTrip = async (kind: DEPO_SEVK_ISLEM_TIPI) =>
    (await son_aracyb_har_tarih_getir(VEHICLE_LOG[kind] ?? '').catch(console.error)) || '-';

  const today = formatYYYYMMDD(new Date());
  return {
    gunluk_ozet_gun: today,
    gunluk_ozet_son_aracy_tarih: await lastTrip(DEPO_SEVK_ISLEM_TIPI.ARAC_YUKLEME),
    gunluk_ozet_son_aracb_tarih: await lastTrip(DEPO_SEVK_ISLEM_TIPI.ARAC_BOSALTMA),
    ...amountsOf(entriesOfDay(today)),
  };
}

export interface CustomerDay extends DayAmounts {
  cari_adi: string;
  gunluk_ozet_gun: string;
}

export interface EndOfDay {
  /** In the order in which the customers first appear. */
  gunluk_ozet_detay_list: CustomerDay[];
  gunluk_ozet_toplam: DayAmounts;
}

export function endOfDay(): EndOfDay {
  const today = formatYYYYMMDD(new Date());
  const entries = entriesOfDay(today);

  return {
    gunluk_ozet_detay_list: groupBy(entries, 'cari_kodu').map((own) => ({
      cari_adi: own[0]?.cari_adi ?? '',
      ...amountsOf(own),
      gunluk_ozet_gun: today,
    })),
    gunluk_ozet_toplam: amountsOf(entries),
  };
}
