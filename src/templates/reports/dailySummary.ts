import { formatTurkishDateString } from '../../base/dates';
import { toDecimal } from '../../base/numbers';
import { userNumber } from '../../domain/user';
import { ceviriGetir } from '../../languages';
import { words } from '../../languages/words';
import { gunlukOzetRaporu } from '../../store/documents/dailySummary';
import { showFacts } from '../../ui/facts';
import { texts } from './texts';

/** 1234.50 TL: with the user's price decimals, halves away from zero. */
function amount(value: number): string {
  const places = userNumber('ondalik_basamak_fiyat');
  const rounded = Math.sign(value) * toDecimal(Math.abs(value), places);
  return `${rounded.toFixed(places)} TL`;
}

/** Shows what was done today, in figures. */
export async function gunlukOzetGoster(): Promise<void> {
  const day = await gunlukOzetRaporu();
  const rows: readonly [string, string][] = [
    ['Satışlar', amount(day.gunluk_satis_tutar)],
    [ceviriGetir(texts.salesReturns), amount(day.gunluk_satis_iade_tutar)],
    [ceviriGetir(texts.orders), amount(day.gunluk_siparis_tutar)],
    [ceviriGetir(words.receipt), amount(day.gunluk_tahsilat_tutar)],
    [ceviriGetir(words.paying), amount(day.gunluk_tediye_tutar)],
    [ceviriGetir(texts.purchasing), amount(day.gunluk_satinalma_tutar)],
    [ceviriGetir(texts.purchaseReturns), amount(day.gunluk_satinalma_iade_tutar)],
    ['Son Araç Yükleme', day.gunluk_ozet_son_aracy_tarih],
    ['Son Araç Boşaltma', day.gunluk_ozet_son_aracb_tarih],
  ];
  const subtitle = formatTurkishDateString(day.gunluk_ozet_gun);
  await showFacts(
    { title: ceviriGetir(texts.summaryTitle), subtitle },
    rows.map(([label, value]) => ({ label, value, look: 'number' })),
  );
}
