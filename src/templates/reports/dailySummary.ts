/*
 * Shows the totals of the day as a list of facts and prints them on request. The rows follow from
 * the field list of `figuresIn`, and the collection and payment totals can carry a button to the
 * cash statement behind them. Open payments are listed below; following one up closes the summary,
 * asks the terminal and builds the summary again from newly read data.
 */
import { html, type TemplateResult } from 'lit-html';
import { ceviriGetir } from '../../languages';
import { words } from '../../languages/words';
import { printDailyReport, reportAmount } from '../../print/fixed/reports';
import { VERI_TIPI } from '../../store/documents/dailySummary';
import { openPayments } from '../../store/documents/paymentJournal';
import { gunlukOzetRaporu } from '../../store/reports/day';
import { figuresIn } from '../../store/reports/figures';
import { showFacts } from '../../ui/facts';
import { oneAtATime } from '../../ui/guard';
import { icon } from '../../ui/icon';
import { covered } from '../../ui/waiting';
import { askTerminalAgain, openPaymentList } from '../payments/openPayments';
import { printReport } from './printReport';
import { texts } from './texts';
import './dailySummary.less';

/**
 * One guarded function serves both buttons, and the statement module is imported only when one of
 * them is tapped.
 */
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

const { TAHSILAT, TEDIYE } = VERI_TIPI;
const PURCHASES: readonly VERI_TIPI[] = [VERI_TIPI.SATINALMA, VERI_TIPI.SATINALMA_IADE];
/**
 * Serves as a sort key, with false as 0 and true as 1. Array sorting is stable, so both groups
 * keep the order of `figuresIn`.
 */
const isPurchase = ({ veriTipi }: { veriTipi: VERI_TIPI }) => PURCHASES.includes(veriTipi);
/** What the user's customers have done comes first. */
const FIGURES = figuresIn('summary').sort(
  (one, other) => Number(isPurchase(one)) - Number(isPurchase(other)),
);

/** Shows what was done today, in figures. */
export async function gunlukOzetGoster(): Promise<void> {
  const day = await covered(gunlukOzetRaporu);
  const payments = await openPayments();
  // Tells leaving through the payment list apart from the other ways in which `showFacts` can end.
  let asks = false;
  const prints = await showFacts(
    { title: ceviriGetir(texts.summaryTitle), subtitle: day.gunluk_ozet_gun },
    [
      ...FIGURES.map(({ field, name, summaryName = name, veriTipi }) => ({
        label: ceviriGetir(summaryName),
        value: `${reportAmount(day[field])} TL`,
        beside:
          veriTipi === TAHSILAT || veriTipi === TEDIYE
            ? statementButton(day[field], veriTipi === TAHSILAT)
            : undefined,
      })),
      { label: 'Son Araç Yükleme', value: day.gunluk_ozet_son_aracy_tarih },
      { label: 'Son Araç Boşaltma', value: day.gunluk_ozet_son_aracb_tarih },
    ].map((fact) => ({ ...fact, look: 'number' })),
    {
      main: html`${icon('print')}<span>${ceviriGetir(words.print)}</span>`,
      below: (close) =>
        openPaymentList(payments, () => {
          // Recorded before closing, since the code after `showFacts` reads it.
          asks = true;
          close();
        }),
    },
  );
  if (asks) {
    await askTerminalAgain();
    // Starting over reads both the totals and the open payments again, and returning here keeps
    // the outdated `day` from being printed.
    return gunlukOzetGoster();
  }
  // Prints the same `day` that was on the screen, not a newer reading.
  if (prints) await printReport(printDailyReport(day));
}
