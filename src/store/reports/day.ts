import { formatYYYYMMDD } from '../../base/dates';
import { roundToKurus } from '../../base/rounding';
import { groupBy } from '../../base/rows';
import { DEPO_SEVK_ISLEM_TIPI } from '../../domain/enums';
import { payableInLira } from '../../domain/money';
import { paymentsTotal } from '../../domain/payments';
import { entriesOfDay, type Summary } from '../documents/dailySummary';
import { son_aracyb_har_tarih_getir, VEHICLE_LOG } from '../documents/terminalLog';
import { type DayAmounts, dayFigures, type Figure } from './figures';

/** Sums in TL; with a payment kind, of the payment entries of that kind. */
function sum(entries: Summary, { veriTipi, cinsi }: Figure): number {
  const amounts = entries
    .filter((entry) => entry.veriTipi === veriTipi)
    .map(({ tutar, doviz_kuru, islem_listesi = [] }) =>
      cinsi === undefined
        ? payableInLira(tutar, doviz_kuru)
        : paymentsTotal(islem_listesi.filter((payment) => payment.cinsi === cinsi)),
    );
  return roundToKurus(amounts.reduce((total, amount) => total + amount, 0));
}

const amountsOf = (entries: Summary) =>
  Object.fromEntries(
    dayFigures.map((figure) => [figure.field, sum(entries, figure)]),
  ) as DayAmounts;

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
