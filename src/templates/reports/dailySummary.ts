import { html, type TemplateResult } from 'lit-html';
import { ceviriGetir } from '../../languages';
import { words } from '../../languages/words';
import { printDailyReport, reportAmount } from '../../print/fixed/reports';
import { gunlukOzetRaporu } from '../../store/reports/day';
import { showFacts } from '../../ui/facts';
import { oneAtATime } from '../../ui/guard';
import { icon } from '../../ui/icon';
import { covered } from '../../ui/waiting';
import { printReport } from './printReport';
import { texts } from './texts';
import './dailySummary.less';

const amount = (value: number): string => `${reportAmount(value)} TL`;

const showStatement = oneAtATime(async (tahsilat_mi: boolean) => {
  const { kasa_hareket_detay_getir } = await import('../payments/cashStatement');
  await kasa_hareket_detay_getir(tahsilat_mi);
});

/** Opens the cash boxes behind a total of at least one lira. */
const statementButton = (total: number, tahsilat_mi: boolean): TemplateResult | undefined =>
  Math.trunc(total) === 0
    ? undefined
    : html`<button
        type="button"
        class="statement-button"
        aria-label=${`${tahsilat_mi ? 'Tahsilat' : 'Tediye'} Kasa Dökümü`}
        @click=${() => showStatement(tahsilat_mi)}
      >${icon('circle-exclamation')}</button>`;

/** Shows what was done today, in figures. */
export async function gunlukOzetGoster(): Promise<void> {
  const day = await covered(gunlukOzetRaporu);
  const rows: readonly [string, string, (TemplateResult | undefined)?][] = [
    ['Satışlar', amount(day.gunluk_satis_tutar)],
    [ceviriGetir(texts.salesReturns), amount(day.gunluk_satis_iade_tutar)],
    [ceviriGetir(texts.orders), amount(day.gunluk_siparis_tutar)],
    [
      ceviriGetir(words.receipt),
      amount(day.gunluk_tahsilat_tutar),
      statementButton(day.gunluk_tahsilat_tutar, true),
    ],
    [
      ceviriGetir(words.paying),
      amount(day.gunluk_tediye_tutar),
      statementButton(day.gunluk_tediye_tutar, false),
    ],
    [ceviriGetir(texts.purchasing), amount(day.gunluk_satinalma_tutar)],
    [ceviriGetir(texts.purchaseReturns), amount(day.gunluk_satinalma_iade_tutar)],
    ['Son Araç Yükleme', day.gunluk_ozet_son_aracy_tarih],
    ['Son Araç Boşaltma', day.gunluk_ozet_son_aracb_tarih],
  ];
  const prints = await showFacts(
    { title: ceviriGetir(texts.summaryTitle), subtitle: day.gunluk_ozet_gun },
    rows.map(([label, value, beside]) => ({ label, value, beside, look: 'number' })),
    { main: html`${icon('print')}<span>${ceviriGetir(words.print)}</span>` },
  );
  if (prints) await printReport(printDailyReport(day));
}
