/*
 * Runs the quantity, price and discount dialogs against real documents, with only the questions
 * and alerts replaced. A test puts its answers in screen.typed, calls a dialog and then compares
 * the line with the alerts that were collected. An answer serves one question: a dialog that
 * refuses it asks again, gets undefined and ends, leaving the line as it was.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { BaseDocument } from '../../document/document';
import { header, rules, setUpUser, sources, stock } from '../../document/fixture';
import { DEPOMIKTAR_KONTROL_TIP } from '../../document/options';
import { SaleDocument } from '../../document/sale';
import { SATIR_TIP } from '../../domain/enums';
import type { ValuesQuestion } from '../../ui/askValues';
import { fiyatDegistir, iskontoDegistir, miktarDegistir } from './lineDialogs';

/**
 * Vitest moves vi.mock above the imports, so the state that its factories use has to be hoisted
 * with it.
 */
const screen = vi.hoisted(() => ({
  typed: [] as string[] | undefined,
  shown: [] as unknown[],
  alerts: [] as string[],
}));
// Asked again, the user cancels.
vi.mock('../../ui/askValues', () => ({
  askValues: async ({ fields }: ValuesQuestion) => {
    const { typed } = screen;
    screen.shown = fields.map(({ value }) => value);
    // Cleared only after it was read. If it stayed, a refused answer would come back on every
    // retry and the dialog would never end.
    screen.typed = undefined;
    return typed;
  },
}));
vi.mock('../../ui/dialogs', () => ({
  showAlert: async (text: string) => void screen.alerts.push(text),
}));

beforeEach(() => {
  setUpUser();
  screen.alerts = [];
});

const NOT_NUMERIC = 'Miktar numerik bir değer olmalı';
const ABOVE_ZERO = 'Lütfen sıfırdan büyük bir değer giriniz.';

// 2.346 is rounded to 2.35, and by the same rounding 0.001 becomes 0 and is refused. For 11 the
// stock control is given only the growth, 11 - 1 = 10 times birim_katsayi, since the line already
// holds 1.
test.each([
  ['4', 4, []],
  ['-4', 4, []],
  ['2.346', 2.35, []],
  ['', 1, [NOT_NUMERIC]],
  ['0.001', 1, [ABOVE_ZERO]],
  ['11', 1, ['Satış Miktarı Eldeki Miktardan Fazla Olamaz!']],
])('the quantity %j makes it %d', async (typed, miktar, alerts) => {
  const options = { depo_miktar_kontrol_tip: DEPOMIKTAR_KONTROL_TIP.DURDUR };
  const document = new BaseDocument(header(), rules({ options }), {}, sources());
  const line = await document.satirEkle(stock({ depodaki_miktar: 10 }), 1);
  screen.typed = [typed];
  await miktarDegistir(document, line);
  expect([line.miktar, screen.alerts]).toEqual([miktar, alerts]);
});

test('goods that come back may come back in any number', async () => {
  const options = { depo_miktar_kontrol_tip: DEPOMIKTAR_KONTROL_TIP.DURDUR };
  const document = new SaleDocument(header(), rules({ options }), {}, sources());
  const returned = stock({ depodaki_miktar: 0, satir_tip: SATIR_TIP.IADE });
  const line = await document.satirEkle(returned, -3);
  screen.typed = ['5'];
  await miktarDegistir(document, line);
  // The user sees and types quantities without a sign. As the line is at -3, the 5 is checked as
  // -5, a growth of -2, which passes even with a stock of 0.
  expect([line.miktar, screen.alerts]).toEqual([-5, []]);
});

// The 0 is numeric, so it is the option that refuses it; the price then stays at the 100 of the
// fixture.
test.each([
  [false, 100, [ABOVE_ZERO]],
  [true, 0, []],
])('a price of 0, allowed: %s', async (sifir_fiyat_girebilir, fiyat, alerts) => {
  const document = new BaseDocument(
    header(),
    rules({ options: { sifir_fiyat_girebilir } }),
    {},
    sources(),
  );
  const line = await document.satirEkle(stock(), 1);
  screen.typed = ['0'];
  await fiyatDegistir(document, line);
  expect([line.fiyat, screen.alerts]).toEqual([fiyat, alerts]);
});

test('the dialog sets the rates that it shows, and leaves the others', async () => {
  const document = new BaseDocument(header(), rules(), {}, sources());
  const line = await document.satirEkle(stock({ tmp_iskonto1: 10, tmp_iskonto8: 2 }), 1);
  screen.typed = ['10', '', '5', '0', '0', '0', '0'];
  await iskontoDegistir(document, line);
  expect(line).toMatchObject({ iskonto_oran1: 10, iskonto_oran2: 0, iskonto_oran3: 5 });
  expect(line.iskonto_oran8).toBe(2);
  // Each rate takes its part of what the one before left: 100 * 0.9 * 0.95 * 0.98 = 83.79, so
  // 16.21 is taken off. The 2 percent of the eighth rate, which the dialog doesn't show, counts
  // too.
  expect(document.dip_toplam.iskonto).toBeCloseTo(16.21);
});

test('no discount takes more than there is; the others that were typed stay', async () => {
  const document = new BaseDocument(header(), rules(), {}, sources());
  const line = await document.satirEkle(stock({ tmp_iskonto1: 10 }), 1);
  const typed = ['110', '5', '0', '0', '0', '0', '0'];
  screen.typed = typed;
  await iskontoDegistir(document, line);
  // The second question shows what was typed, not the rates of the line, so the 5 needn't be typed
  // again. Cancelling it leaves the line at 10.
  expect([screen.alerts.length, screen.shown, line.iskonto_oran1]).toEqual([1, typed, 10]);
  // A script asks nobody.
  document.satirIskontoUygula(line, 110, 0, 0);
  // Set directly on the document, 110 passes no dialog, so it is finish that has to turn it down.
  expect(await document.finish()).toMatchObject({ status: false });
});
