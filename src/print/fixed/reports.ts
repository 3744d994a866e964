/*
 * Lays out the daily summary, the stock by warehouse and the end of day by customer as print jobs.
 * Each print starts a fresh sheet, adds its rows from top to bottom and ends with finish(), which
 * closes the page and hands back the segments. Which amounts appear, and in what order, comes from
 * figuresIn. Sending the job is left to the caller.
 */
import { formatYYYYMMDDTIME } from '../../base/dates';
import { fixed } from '../../base/numbers';
import { groupBy } from '../../base/rows';
import { getlocalstorage } from '../../base/storage';
import { userNumber, userText } from '../../domain/user';
import type { EndOfDay, GunlukOzetRapor } from '../../store/reports/day';
import { type DayAmounts, type Figure, figuresIn } from '../../store/reports/figures';
import type { StockQuantity } from '../../store/reports/masterData';
import type { PrintJob } from '../job';
import { DAILY_SUMMARY, keyOf } from '../printers/bindings';
import { RIGHT, Sheet } from './sheet';

/** 1234.50, as reports show and print an amount. */
export const reportAmount = (value: number): string =>
  fixed(value, userNumber('ondalik_basamak_fiyat'));

function newSheet(): Sheet {
  // An unset or empty setting becomes -1, which no table in Sheet knows: the paper is only fed and
  // no head is chosen. A stored '0' is a non-empty string, so it stays 0 and ends the page with a
  // form feed.
  const setting = (field: string) => Number(getlocalstorage(keyOf(DAILY_SUMMARY, field)) || -1);
  return new Sheet({
    sayfasonuislemi: setting('sayfasonu_islemi'),
    yazicitip: setting('yazicitip'),
  });
}

function line(sheet: Sheet, text: string): void {
  sheet.printaddverticalrow();
  sheet.printtext(text, 1, 100);
}

/** Papers are in Turkish, whatever language the user reads. */
const captionOf = ({ name, shortName = typeof name === 'string' ? name : name.tr }: Figure) =>
  shortName;

/** What a roll of 80 mm holds behind the first column. */
const NARROW = 47;
const RULE = '='.repeat(NARROW);

/**
 * The value follows at once in column 21, so there is a blank between the two only if the caption
 * has fewer than 20 characters.
 */
function labelled(sheet: Sheet, caption: string, value: string): void {
  sheet.printaddverticalrow();
  sheet.printtext(caption, 1, 20);
  sheet.printtext(value, 21, 50);
}

const representative = (sheet: Sheet) =>
  labelled(sheet, 'Temsilci Adı :', userText('kullanici_adi'));
const timeStamp = (sheet: Sheet) => labelled(sheet, 'Tarih-Saat :', formatYYYYMMDDTIME(new Date()));

export function printDailyReport(day: GunlukOzetRapor): PrintJob {
  const sheet = newSheet();
  for (const figure of figuresIn('summaryPaper')) {
    labelled(sheet, `${captionOf(figure)} Toplamı :`, `${reportAmount(day[figure.field])} TL`);
  }
  representative(sheet);
  labelled(sheet, 'Son Araç Yükleme :', day.gunluk_ozet_son_aracy_tarih);
  labelled(sheet, 'Son Araç Boşaltma :', day.gunluk_ozet_son_aracb_tarih);
  timeStamp(sheet);
  sheet.printaddverticalposition(10);
  return sheet.finish();
}

export function printReportStok(rows: readonly StockQuantity[]): PrintJob {
  const sheet = newSheet();
  const row = (stok: string, miktar: string) => {
    // Sets the quantity flush with column 47 and cuts the name instead. For '12.5' the name gets
    // 47 - 4 - 1 = 42 columns, and the quantity stands in 44 to 47.
    const name = NARROW - miktar.length - 1;
    sheet.printaddverticalrow();
    sheet.printtext(stok, 1, name);
    sheet.printtext(miktar, name + 2);
  };
  row('Stok Adı', 'Miktar');
  line(sheet, RULE);
  // Heading and rule took rows 1 and 2, so rows 3 and 4 stay blank.
  sheet.printaddverticalposition(4);
  for (const own of groupBy(rows, 'depo_adi')) {
    line(sheet, `Depo : ${own[0]?.depo_adi ?? ''}`.slice(0, NARROW));
    for (const { stok_adi, miktar } of own) row(stok_adi, String(miktar));
  }
  representative(sheet);
  timeStamp(sheet);
  return sheet.finish();
}

/** Where a caption begins. A roll of 80 mm holds two with their amounts. */
const PLACES = [1, 25] as const;
const CAPTION = 10;
const AMOUNT = 12;

/** The amounts of a day under their heading, but for those that are 0. */
function amounts(sheet: Sheet, heading: string, day: DayAmounts): void {
  line(sheet, heading.slice(0, NARROW));
  // Zeros go before places are given out, so that the remaining amounts close up in pairs.
  const figures = figuresIn('endOfDayPaper').filter(({ field }) => day[field] !== 0);
  for (const [n, figure] of figures.entries()) {
    const start = PLACES[n % PLACES.length] ?? 1;
    const amount = reportAmount(day[figure.field]);
    if (start === 1) sheet.printaddverticalrow();
    sheet.printtext(captionOf(figure), start, CAPTION);
    // Amounts end at columns 22 and 46. One of more than 12 characters widens its field rather
    // than lose digits.
    sheet.printtext(amount, start + CAPTION, Math.max(AMOUNT, amount.length), RIGHT);
  }
}

export function printReportDetayliGunSonu({
  gunluk_ozet_detay_list,
  gunluk_ozet_toplam,
}: EndOfDay): PrintJob {
  const sheet = newSheet();
  line(sheet, 'Müşteri Bazlı Detaylı Gün Sonu Raporu');
  line(sheet, RULE);
  for (const customer of gunluk_ozet_detay_list) amounts(sheet, customer.cari_adi, customer);
  line(sheet, RULE);
  amounts(sheet, 'Alt Toplam :', gunluk_ozet_toplam);
  representative(sheet);
  timeStamp(sheet);
  return sheet.finish();
}
