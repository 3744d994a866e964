/*
 * Checks that the daily summary, the stock report and the end of day fit the 48 columns of an 80
 * mm roll without cutting a figure. Each test runs on the in-memory store with a user laid over
 * it, whose name the stock report prints.
 */
import { beforeEach, expect, test } from 'vitest';
import { setlocalstorage } from '../../base/storage';
import { layOver } from '../../domain/user';
import { openMemoryStore } from '../../store/memoryStore';
import { endOfDay, gunlukOzetRaporu } from '../../store/reports/day';
import { outputText, type PrintJob } from '../job';
import { printDailyReport, printReportDetayliGunSonu, printReportStok } from './reports';

beforeEach(async () => {
  await openMemoryStore();
  layOver({ kullanici_adi: 'rep', ondalik_basamak_fiyat: 2 });
});

/** By row number: the printer's commands stand in row 0. */
const rowsOf = (job: PrintJob) =>
  outputText(job)
    .split('\n')
    .map((row) => row.trimEnd());

test.each([
  ['', '', '\x1b@', '\n'.repeat(5)],
  ['0', '1', '\x1b@\x1bc\x00\x02', '\f'],
  ['2', '2', '\b\r\x1bc\x00\x04', '\x1bf\r'],
])('the summary with page end "%s" and head "%s"', async (pageEnd, head, start, end) => {
  // The summary takes its page end and head from local storage, so both have to be set before the
  // job is built.
  setlocalstorage('yazici_gunluk_ozet_sayfasonu_islemi', pageEnd);
  setlocalstorage('yazici_gunluk_ozet_yazicitip', head);
  const job = printDailyReport({ ...(await gunlukOzetRaporu()), gunluk_satis_tutar: 1234.5 });
  expect(rowsOf(job).slice(0, 2)).toEqual([start.trimEnd(), ' Satis Toplami :     1234.50 TL']);
  // Split again without `rowsOf`, whose `trimEnd` would also remove the `\f` or `\r` that ends the
  // page.
  const rows = outputText(job).split('\n');
  // It is as long as it was with fewer figures.
  expect(rows.slice(10).join('\n')).toBe(end);
  // What 80 mm hold.
  expect(Math.max(...rows.map((row) => row.length))).toBeLessThanOrEqual(48);
});

test('the stock report fits a roll of 80 mm, by warehouse: a name is cut, a quantity never', () => {
  const row = { depo_adi: 'Araç', stok_kodu: 'S1', stok_adi: 'x'.repeat(50), miktar: -1234567.125 };
  // The third row belongs to the first warehouse again and is expected under that heading, before
  // `Merkez`, not under a second one.
  const rows = rowsOf(
    printReportStok([row, { ...row, depo_adi: 'Merkez' }, { ...row, stok_adi: 'Su', miktar: 5 }]),
  );
  expect(Math.max(...rows.map((text) => text.length))).toBe(48);
  // The quantity takes 12 of the 48 columns and the blanks before and after the name take 2, which
  // leaves 34 of its 50 letters.
  expect(rows.slice(5, 11)).toEqual([
    ' Depo : Arac',
    ` ${'x'.repeat(34)} -1234567.125`,
    ` ${'Su'.padEnd(46)}5`,
    ' Depo : Merkez',
    ` ${'x'.repeat(34)} -1234567.125`,
    ' Temsilci Adi :      rep',
  ]);
});

test('the end of day fits a roll of 80 mm, with whole amounts', () => {
  // Supplies every total that a day needs, so that the test only sets the amounts it expects to
  // see.
  const none = endOfDay().gunluk_ozet_toplam;
  const day = { ...none, gunluk_satis_tutar: 1234567.89, gunluk_cek_tahsilat_tutar: 2500 };
  const customer = { ...day, cari_adi: 'Bakkal', gunluk_ozet_gun: '' };
  const rows = rowsOf(
    printReportDetayliGunSonu({
      gunluk_ozet_detay_list: [customer, { ...customer, gunluk_nakit_tediye_tutar: 1 }],
      gunluk_ozet_toplam: day,
    }),
  );
  expect(Math.max(...rows.map((row) => row.length))).toBeLessThanOrEqual(48);
  // Amounts stand two to a row, and those not set above take no room. The third amount of the
  // second customer therefore opens a row of its own. Two entries with the same name stay apart.
  expect(rows.slice(3, 8)).toEqual([
    ' Bakkal',
    ' Satis       1234567.89  Cek Tah        2500.00',
    ' Bakkal',
    ' Satis       1234567.89  Cek Tah        2500.00',
    ' Nkt Ted           1.00',
  ]);
});
