import { type Form, fixed, short } from '../../base/numbers';
import { exact, roundTo, roundToKurus } from '../../base/rounding';
import { Sums, vatRateOf } from '../../document/totals';
import { ISKONTO_NUMBERS, TICARET_TURU } from '../../document/types';
import { payableInLira } from '../../domain/money';
import { userNumber } from '../../domain/user';
import type { Forms } from './forms';
import type { Line, Printed } from './stored';
import { readAmount } from './values';
import { sayiyiYaziyaCevir } from './words';

export const pricePlaces = (): number => userNumber('ondalik_basamak_fiyat');
const quantityPlaces = (): number => userNumber('ondalik_basamak_miktar');

/** The words say the total as it is printed, so it is rounded first. */
export const inWords = (printed: string, dovizkodu: string): string =>
  sayiyiYaziyaCevir(String(readAmount(printed)), 2, dovizkodu, 'KR', '*');

const vatRate = (line: Line): number => vatRateOf(line) ?? 0;
const percent = (rate: number): string => `%${Math.min(exact(rate), 100)}`;

const summed = (line: Line, member: 'iskonto' | 'iskonto_oran', count: number): number =>
  ISKONTO_NUMBERS.slice(0, count).reduce((sum, n) => sum + line[`${member}${n}`], 0);

/** `factor` leads from the line's currency to the document's, in which its discounts are stored. */
function lineMembers(line: Line, factor: number, { line: form, discounts }: Forms) {
  const places = pricePlaces();
  const total = form(line.fiyat * line.miktar, places);
  const single: Record<string, string> = {};
  for (const n of discounts === 10 ? ISKONTO_NUMBERS : []) {
    single[`proddiscountrate${n}`] = percent(line[`iskonto_oran${n}`]);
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

interface UnitSum {
  line: Line;
  miktar: number;
  scans: number;
}

/** Keys that are whole numbers come first and ascend, the others keep their order: paper shows that. */
const keyed = <Value>(): Record<string, Value> => Object.create(null);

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

interface RateSums {
  kdv_toplam: number;
  kdv_matrah: number;
  kdv_tevkifat: number;
  iskonto: number;
}

/**
 * The lines of a document and all that is summed over them. VAT and discounts count with the sign they
 * are stored with, negative on a return line. The total is what is to be paid, to the kuruş, and the sums
 * above it lead there: subtotal + VAT - withheld VAT.
 */
export function linesAndTotals(evrak: Printed, forms: Forms) {
  const dovizkodu = (!forms.inLira && evrak.doviz_sembol) || 'TL';
  const dovizcarpan = forms.inLira ? 1 : evrak.doviz_kuru;
  const toRecord = evrak.doviz_kuru / dovizcarpan;
  const hasVat = forms.discounts > 0;
  const retail = evrak.ticaret_turu === TICARET_TURU.PERAKENDE;

  const kdv_bilgileri: Record<string, RateSums> = {};
  let gross = 0;
  for (const line of evrak.stok_listesi) {
    const amount = (line.fiyat * line.miktar * line.doviz_kuru) / dovizcarpan;
    gross += amount;
    if (!hasVat) continue;
    const vat = line.vergi_tutar * toRecord;
    const given = summed(line, 'iskonto', 10) + line.iskonto_cari + line.iskonto_araToplam;
    const discount = given * toRecord;
    const sums = kdv_bilgileri[vatRate(line)];
    kdv_bilgileri[vatRate(line)] = {
      kdv_toplam: (sums?.kdv_toplam ?? 0) + vat,
      kdv_matrah: (sums?.kdv_matrah ?? 0) + amount - discount - (retail ? vat : 0),
      kdv_tevkifat: (sums?.kdv_tevkifat ?? 0) + (vat * Math.max(line.tevkifat_oran, 0)) / 100,
      iskonto: (sums?.iskonto ?? 0) + discount,
    };
  }

  const overRates = (member: keyof RateSums, each = (amount: number) => amount) =>
    Object.values(kdv_bilgileri).reduce((sum, sums) => sum + each(sums[member]), 0);
  const { yekun } = new Sums(evrak).dip_toplam;
  const total = hasVat ? payableInLira(yekun, toRecord) : roundToKurus(gross);
  const vat = overRates('kdv_toplam', roundToKurus);
  // Rounding leaves a kuruş over: best where nothing else is to be seen that it would contradict.
  const isWithheld = roundToKurus(overRates('kdv_tevkifat')) !== 0;
  const subtotal = isWithheld ? roundToKurus(overRates('kdv_matrah')) : total - vat;
  const withheld = isWithheld ? subtotal + vat - total : 0;
  const discounts = overRates('iskonto');

  const money = (form: Form, value: number) => `${form(value, 2)} ${dovizkodu}`;
  const vatAt = (rate: number) => money(forms.subtotal, kdv_bilgileri[rate]?.kdv_toplam ?? 0);
  const invoicetotal = money(forms.invoicetotal, total);
  const words = inWords(invoicetotal, dovizkodu);
  return {
    dovizkodu,
    dovizcarpan,
    prods: evrak.stok_listesi.map((line) =>
      lineMembers(line, line.doviz_kuru / evrak.doviz_kuru, forms),
    ),
    ...unitSummaries(evrak.stok_listesi),
    ...(hasVat && { kdv_bilgileri }),
    // What is to be paid in TL, where that is less than goods and VAT.
    ...(isWithheld && { odenecek: payableInLira(yekun, evrak.doviz_kuru) }),
    subtotal: money(forms.subtotal, subtotal),
    tax1: vatAt(1),
    tax8: vatAt(8),
    tax18: vatAt(18),
    taxtotal: money(forms.taxtotal, vat),
    taxdiscount: money(isWithheld ? forms.taxtotal : short, withheld),
    totaldiscount: forms.totaldiscount
      ? money(forms.totaldiscount, discounts)
      : roundTo(discounts, 2),
    invoicetotal,
    invoicetotaltext: forms.capitals ? words.toUpperCase() : words,
  };
}
