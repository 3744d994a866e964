/*
 * Follows picked lines from their barcodes to the text that a till reads, and on to the question
 * whether a symbol can hold it. The tests share one set of lines and change the layout through the
 * user's settings.
 */
import { beforeEach, expect, test } from 'vitest';
import { layOver } from '../domain/user';
import { cachedData } from '../store/referenceCache';
import { generateOrderString } from './checkoutCode';
import { hasCode } from './checkoutImage';

const linesOf = (...rows: [string, number, number][]) =>
  rows.map(([barkod, miktar, fiyat]) => ({ barkod, miktar, fiyat }));

const [A, B, WEIGHED] = ['8690000000012', '8690000000029', '2712345012508'];
/**
 * A comes twice: the pieces add up to 3 and the first price, 15.5, stays. The line with quantity 0
 * drops out. The 1.25 of 2712345 move into its barcode as 01250, so the till gets it once.
 */
const PICKED = linesOf(
  ['2712345', 1.25, 89.9],
  [A, 2, 15.5],
  [B, 1, 7],
  [A, 1, 16],
  ['8690000000036', 0, 12],
);

beforeEach(() => {
  Object.assign(cachedData, {
    terazi_barkod: [{ baslangic_degeri: '27', icerik_tipi: 2, barkod_tip: 19 }],
  });
  layOver({ qr_barmik_sembol_pazaryeri_satis: '*', qr_enpos_odemetus_pazaryeri_satis: '2' });
});

const inLayout = (qr_tip_pazaryeri_satis: number, qr_miktar_toplu_pazaryeri_satis = 0) =>
  layOver({ qr_tip_pazaryeri_satis, qr_miktar_toplu_pazaryeri_satis });

test.each([
  [0, 1, [`${A}*3`, `${B}*1`, `${WEIGHED}*1`]],
  [0, 0, [A, A, A, B, WEIGHED]],
  [2, 1, [A, A, A, B, WEIGHED]],
  [1, 0, [`321QU${A}A3F15K5U${B}A1F7U${WEIGHED}A1K25F89K9P0T2`]],
])('layout %i, with quantities %i', (layout, withQuantities, rows) => {
  inLayout(layout, withQuantities);
  expect(generateOrderString(PICKED)).toBe(rows.join('\r\n'));
});

test('short barcodes come first, and no number carries binary noise', () => {
  inLayout(1);
  // 0.1 + 0.2 and 1.1 * 3 must be written as 0K3 and 3K3.
  const lines = linesOf([A, 0.1, 1.1 * 3], [A, 0.2, 1], ['96385074', 1, 2]);
  expect(generateOrderString(lines)).toBe(`321QU96385074A1F2U${A}A0K3F3K3P0T2`);
});

test.each([0, 1])('symbol %i: what does not fit has no code', (qr_form_factor) => {
  inLayout(2);
  layOver({ qr_form_factor });
  expect(hasCode(PICKED)).toBe(true);
  // 900 pieces write the barcode 900 times, 13498 characters with the line breaks.
  expect(hasCode(linesOf([A, 900, 1]))).toBe(false);
});
