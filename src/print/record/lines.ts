/*
 * Computes the part of a print record that depends on the lines: the line fields, the summaries by
 * unit and by item, the VAT per rate and the totals. linesAndTotals drives it, and the given Forms
 * decide number formats, the currency of the totals and whether VAT counts. Amounts are summed
 * unrounded, then fitted to the rounded totals of the document model, so that the figures on paper
 * add up. Three currencies meet here: that of a line, that of the document and that of the record.
 */
import { type Form, fixed, short } from '../../base/numbers';
import { exact, roundTo } from '../../base/rounding';
import { roundedParts, roundedSums, Sums, vatRateOf } from '../../document/totals';
import { ISKONTO_NUMBERS, TICARET_TURU } from '../../document/types';
import { payableInLira } from '../../domain/money';
import { userNumber } from '../../domain/user';
import type { Forms } from './forms';
import type { Line, Printed } from './stored';
import { readAmount } from './values';
import { sayiyiYaziyaCevir } from './words';

/**
 * Read at each call, so a changed setting takes effect with the next print.
 */
export const pricePlaces = (): number => userNumber('ondalik_basamak_fiyat');
const quantityPlaces = (): number => userNumber('ondalik_basamak_miktar');

/** The words say the total as it is printed, so it is rounded first. */
export const inWords = (printed: string, dovizkodu: string): string =>
  sayiyiYaziyaCevir(String(readAmount(printed)), 2, dovizkodu, 'KR', '*');

/**
 * A line without a known rate is counted under rate 0.
 */
const vatRate = (line: Line): number => vatRateOf(line) ?? 0;
/**
 * The rates of several discounts are simply added, so 60 and 50 would come to 110; the cap keeps
 * that at %100.
 */
const percent = (rate: number): string => `%${Math.min(exact(rate), 100)}`;

/**
 * Adds the first `count` of the numbered discounts; a count of 0 gives 0.
 */
const summed = (line: Line, member: 'iskonto' | 'iskonto_oran', count: number): number =>
  ISKONTO_NUMBERS.slice(0, count).reduce((sum, n) => sum + line[`${member}${n}`], 0);

/** `factor` leads from the line's currency to the document's, in which its discounts are stored. */
function lineMembers(line: Line, factor: number, { line: form, discounts }: Forms) {
  const places = pricePlaces();
  // Before discounts, in the currency of the line: 20 x 100 is shown as 2000.00 even if 245 are
  // taken off.
  const total = form(line.fiyat * line.miktar, places);
  const single: Record<string, string> = {};
  // Single discounts are listed only in forms that show all ten.
  for (const n of discounts === 10 ? ISKONTO_NUMBERS : []) {
    single[`proddiscountrate${n}`] = percent(line[`iskonto_oran${n}`]);
    // For a TL line in a EUR document at 40 the factor is 1 / 40, so a stored discount of 1 EUR is
    // shown as 40 TL.
    single[`proddiscount${n}`] = fixed(line[`iskonto${n}`] / factor, places);
  }
  return {
    prodcode: line.stok_kodu,
    prodname: line.stok_adi,
    prodcount: form(line.miktar, quantityPlaces()),
    prodprice: `${form(line.fiyat, places)} ${line.doviz_sembol}`,
    prodtax: vatRate(line),
    prodtotal: `${total} ${line.doviz_sembol}`,
    prodtotal_fiyat: total,
    prodtotal_doviz: line.doviz_sembol,
    alsatanadovizsonucfiyat: total,
    alsatdovizcarpan: line.doviz_kuru,
    alsattevkifat: 0,
    aciklama: line.aciklama,
    birim: line.birimadi,
    prodbarkod: line.barkod,
    prodcounter: line.stok_sayac,
    proddiscount: form(summed(line, 'iskonto', discounts) / factor, places),
    ...(discounts > 0 && { proddiscountrate: percent(summed(line, 'iskonto_oran', discounts)) }),
    ...single,
  };
}

/**
 * The running sum for one unit. `line` is the latest one counted, and it lends its names to the
 * summary.
 */
interface UnitSum {
  line: Line;
  miktar: number;
  scans: number;
}

/** Keys that are whole numbers come first and ascend, the others keep their order: paper shows that. */
const keyed = <Value>(): Record<string, Value> => Object.create(null);

/**
 * Each quantity is rounded before it is added, as it is on its printed line: at two places, two
 * lines of 0.004 add up to 0, not to 0.01. The entry is replaced by a new object, so sums for the
 * document and for an item never share one.
 */
function count(sums: Record<string, UnitSum>, line: Line): void {
  const { miktar = 0, scans = 0 } = sums[line.birimadi] ?? {};
  sums[line.birimadi] = {
    line,
    miktar: miktar + roundTo(line.miktar, quantityPlaces()),
    scans: scans + Math.trunc(line.stok_sayac),
  };
}

function unitSummaries(lines: readonly Line[]) {
  const units = keyed<UnitSum>();
  const items = keyed<Record<string, UnitSum>>();
  for (const line of lines) {
    // The item's sums are put into `items` at once, because count writes into this same object. An
    // item sold in two units gets one entry for each.
    const item = items[line.stok_kodu] ?? keyed();
    items[line.stok_kodu] = item;
    count(units, line);
    count(item, line);
  }
  return {
    totalprodcounter: Object.values(units).reduce((sum, { scans }) => sum + scans, 0),
    unitinfo: Object.values(units).map(({ line, miktar, scans }) => ({
      unitinfo_birimadi: line.birimadi,
      unitinfo_miktar: fixed(miktar, quantityPlaces()),
      unitinfo_barkodsayi: scans,
    })),
    unitinfo_stockcode: Object.values(items)
      .flatMap((item) => Object.values(item))
      .map(({ line, miktar, scans }) => ({
        unitinfo_stockcode_stokadi: line.stok_adi,
        unitinfo_stockcode_stokkodu: line.stok_kodu,
        unitinfo_stockcode_birimadi: line.birimadi,
        unitinfo_stockcode_miktar: fixed(miktar, quantityPlaces()),
        unitinfo_stockcode_barkodsayi: scans,
      })),
  };
}

/**
 * Unrounded, in the currency of the record.
 */
interface RateSums {
  kdv_toplam: number;
  /**
   * After discounts and without VAT.
   */
  kdv_matrah: number;
  iskonto: number;
}

/** VAT and base of each rate to the kuruş, in the order of the rates: they add up to those of the document. */
function shownRates(rates: readonly RateSums[], sums: ReturnType<typeof roundedSums>, kur: number) {
  // Rounding each rate by itself could miss the document's total: 0.05994 and 0.0666 would become
  // 0.06 and 0.07, although the VAT shown is 0.12. So the total is given and the parts are fitted
  // to it.
  const parts = (member: 'kdv_toplam' | 'kdv_matrah', total: number) =>
    roundedParts(
      rates.map((rate) => rate[member] * kur),
      total,
    );
  const vat = parts('kdv_toplam', sums.kdv);
  const base = parts('kdv_matrah', sums.ara_toplam);
  return rates.map((_, n) => ({ kdv: vat[n] ?? 0, matrah: base[n] ?? 0 }));
}

/**
 * The lines of a document and all that is summed over them. VAT and discounts count with the sign they
 * are stored with, negative on a return line.
 */
export function linesAndTotals(evrak: Printed, forms: Forms) {
  // Forms in TL override the currency of the document.
  const dovizkodu = (!forms.inLira && evrak.doviz_sembol) || 'TL';
  const dovizcarpan = forms.inLira ? 1 : evrak.doviz_kuru;
  // Leads from the document's currency to the record's: the document's rate for forms in TL,
  // otherwise 1.
  const toRecord = evrak.doviz_kuru / dovizcarpan;
  const hasVat = forms.discounts > 0;
  const retail = evrak.ticaret_turu === TICARET_TURU.PERAKENDE;

  const kdv_bilgileri: Record<string, RateSums> = {};
  let gross = 0;
  let goods = 0;
  for (const line of evrak.stok_listesi) {
    // From the line's currency through TL to the record's: 400 TL in a EUR document at 40 are 10.
    const amount = (line.fiyat * line.miktar * line.doviz_kuru) / dovizcarpan;
    gross += amount;
    // Transfers stop here, so their map of rates stays empty and their totals rest on `gross`.
    if (!hasVat) continue;
    // Retail prices contain VAT, so 118 at 18 % count as 100 of goods.
    goods += retail ? amount / (1 + vatRate(line) / 100) : amount;
    const vat = line.vergi_tutar * toRecord;
    // All ten discounts count, even where the form shows only five, together with the two kept
    // apart from them.
    const given = summed(line, 'iskonto', 10) + line.iskonto_cari + line.iskonto_araToplam;
    const discount = given * toRecord;
    const sums = kdv_bilgileri[vatRate(line)];
    // For a retail line the VAT is still inside the amount and has to come off the base: 118 -
    // 11.80 - 16.20 = 90.
    kdv_bilgileri[vatRate(line)] = {
      kdv_toplam: (sums?.kdv_toplam ?? 0) + vat,
      kdv_matrah: (sums?.kdv_matrah ?? 0) + amount - discount - (retail ? vat : 0),
      iskonto: (sums?.iskonto ?? 0) + discount,
    };
  }

  const { dip_toplam } = new Sums(evrak);
  const shown = roundedSums(dip_toplam, toRecord);
  // Without VAT the gross sum serves as both subtotal and total.
  const { ara_toplam, kdv, tevkifat, yekun } = hasVat
    ? shown
    : { ara_toplam: gross, kdv: 0, tevkifat: 0, yekun: gross };
  // Needed even when the record is in another currency, because the QR code takes its sums in TL.
  const inLira = roundedSums(dip_toplam, evrak.doviz_kuru);
  const rates = Object.values(kdv_bilgileri);
  const discounts = rates.reduce((sum, { iskonto }) => sum + iskonto, 0);
  // The rates are in the record's currency already, hence the factor 1; the next call multiplies
  // by dovizcarpan to reach TL. Both results are matched by position below, which holds because
  // values and entries of an object come in the same order.
  const shownAt = shownRates(rates, shown, 1);
  const inLiraAt = shownRates(rates, inLira, dovizcarpan);
  const byRate = Object.fromEntries(
    Object.entries(kdv_bilgileri).map(([rate, sums], n) => [
      rate,
      { ...sums, ...shownAt[n], lira: inLiraAt[n] },
    ]),
  );

  const money = (form: Form, value: number) => `${form(value, 2)} ${dovizkodu}`;
  // A rate that doesn't occur is printed as zero, not left blank.
  const vatAt = (rate: number) => money(forms.subtotal, byRate[rate]?.kdv ?? 0);
  const invoicetotal = money(forms.invoicetotal, yekun);
  const words = inWords(invoicetotal, dovizkodu);
  // vergidahil adds the withheld VAT back: with 110 to pay and 10 withheld it is 120. The sums for
  // the code are left out entirely when the form has no VAT.
  return {
    dovizkodu,
    dovizcarpan,
    prods: evrak.stok_listesi.map((line) =>
      lineMembers(line, line.doviz_kuru / evrak.doviz_kuru, forms),
    ),
    ...unitSummaries(evrak.stok_listesi),
    // For the code of an e-document, whose sums are in TL.
    ...(hasVat && {
      kdv_bilgileri: byRate,
      vergidahil: inLira.yekun + inLira.tevkifat,
      odenecek: inLira.yekun,
      malhizmettoplam: payableInLira(goods, dovizcarpan),
    }),
    subtotal: money(forms.subtotal, ara_toplam),
    tax1: vatAt(1),
    tax8: vatAt(8),
    tax18: vatAt(18),
    taxtotal: money(forms.taxtotal, kdv),
    taxdiscount: money(tevkifat === 0 ? short : forms.taxtotal, tevkifat),
    totaldiscount: forms.totaldiscount
      ? money(forms.totaldiscount, discounts)
      : roundTo(discounts, 2),
    invoicetotal,
    invoicetotaltext: forms.capitals ? words.toUpperCase() : words,
  };
}
