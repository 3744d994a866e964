import { formatYYYYMMDDTIME } from '../../base/dates';
import { fixed } from '../../base/numbers';
import { getlocalstorage } from '../../base/storage';
import { userNumber, userText } from '../../domain/user';
import type { DayAmounts, EndOfDay, GunlukOzetRapor } from '../../store/reports/day';
import type { StockQuantity } from '../../store/reports/masterData';
import type { PrintJob } from '../job';
import { DAILY_SUMMARY, keyOf } from '../printers/bindings';
import { Sheet } from './sheet';

/** 1234.50, as reports show and print an amount. */
export const reportAmount = (value: number): string =>
  fixed(value, userNumber('ondalik_basamak_fiyat'));

function newSheet(): Sheet {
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

const RULE = '='.repeat(77);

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
  labelled(sheet, 'Satış Toplamı :', `${reportAmount(day.gunluk_satis_tutar)} TL`);
  labelled(sheet, 'Sipariş Toplamı :', `${reportAmount(day.gunluk_siparis_tutar)} TL`);
  labelled(sheet, 'Tahsilat Toplamı :', `${reportAmount(day.gunluk_tahsilat_tutar)} TL`);
  labelled(sheet, 'Tediye Toplamı :', `${reportAmount(day.gunluk_tediye_tutar)} TL`);
  representative(sheet);
  labelled(sheet, 'Son Araç Yükleme :', day.gunluk_ozet_son_aracy_tarih);
  labelled(sheet, 'Son Araç Boşaltma :', day.gunluk_ozet_son_aracb_tarih);
  timeStamp(sheet);
  sheet.printaddverticalposition(10);
  return sheet.finish();
}

export function printReportStok(rows: readonly StockQuantity[]): PrintJob {
  const sheet = newSheet();
  const row = (depo: string | null, stok: string | null, miktar: string) => {
    sheet.printaddverticalrow();
    sheet.printtext(depo, 1, 20);
    sheet.printtext(stok, 21, 45);
    sheet.printnumber(miktar, 67, 10);
  };
  row('Depo', 'Stok Adı', 'Miktar');
  line(sheet, RULE);
  sheet.printaddverticalposition(4);
  for (const { depo_adi, stok_adi, miktar } of rows) row(depo_adi, stok_adi, String(miktar));
  representative(sheet);
  timeStamp(sheet);
  return sheet.finish();
}

type Place = readonly [start: number, width: number];

/** Where an amount stands under its caption, in a customer's row and among the totals. */
const COLUMNS: readonly [keyof DayAmounts, string, caption: Place, row: Place, total: Place][] = [
  ['gunluk_satis_tutar', 'Satış', [21, 6], [21, 6], [21, 6]],
  ['gunluk_satis_iade_tutar', 'Satış İade', [28, 11], [28, 10], [28, 11]],
  ['gunluk_tahsilat_tutar', 'Tahsilat', [38, 7], [38, 11], [38, 7]],
  ['gunluk_tediye_tutar', 'Tediye', [46, 7], [44, 7], [44, 7]],
  ['gunluk_nakit_tahsilat_tutar', 'Nkt Tah', [55, 8], [56, 10], [55, 8]],
  ['gunluk_kredikarti_tahsilat_tutar', 'K.K Tah', [62, 8], [65, 8], [62, 8]],
  ['gunluk_cek_tahsilat_tutar', 'Çek Tah', [69, 8], [72, 7], [69, 8]],
  ['gunluk_nakit_tediye_tutar', 'Nkt Ted', [75, 8], [80, 7], [75, 8]],
  ['gunluk_kredikarti_tediye_tutar', 'K.K Ted', [82, 8], [87, 7], [82, 8]],
  ['gunluk_cek_tediye_tutar', 'Çek Ted', [89, 8], [94, 7], [89, 8]],
];

export function printReportDetayliGunSonu({
  gunluk_ozet_detay_list,
  gunluk_ozet_toplam,
}: EndOfDay): PrintJob {
  const sheet = newSheet();
  const begin = (text: string) => {
    sheet.printaddverticalrow();
    sheet.printtext(text, 1, 20);
  };
  line(sheet, 'Müşteri Bazlı Detaylı Gün Sonu Raporu');
  line(sheet, RULE);
  begin('Cari Adı');
  for (const [, caption, place] of COLUMNS) sheet.printtext(caption, ...place);
  line(sheet, RULE);
  sheet.printaddverticalposition(6);
  for (const customer of gunluk_ozet_detay_list) {
    begin(customer.cari_adi);
    for (const [field, , , place] of COLUMNS) {
      sheet.printnumber(reportAmount(customer[field]), ...place);
    }
  }
  begin('Alt Toplam :');
  for (const [field, , , , place] of COLUMNS) {
    sheet.printnumber(reportAmount(gunluk_ozet_toplam[field]), ...place);
  }
  representative(sheet);
  timeStamp(sheet);
  return sheet.finish();
}
