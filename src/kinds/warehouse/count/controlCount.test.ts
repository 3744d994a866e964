/*
 * Checks that scans are counted on the right line of a control count, with barcodes looked up in a
 * database filled before each test. Scans are replayed in order, then the lines and the verdict
 * are compared.
 */
import { beforeEach, expect, test } from 'vitest';
import { db } from '../../../store/databases';
import { setUpWarehouses } from '../fixture';
import { ControlCount } from './controlCount';

/**
 * The card of S1 knows ADET and KOLİ but not PALET, to which barcode 8693 points. The box factor
 * is stored as -12, yet a box counts as 12 pieces.
 */
const MASTER = `
  INSERT INTO STOK_BIRIMLERI (id, birim_adi) VALUES (7, 'ADET'), (8, 'KOLİ'), (9, 'PALET');
  INSERT INTO STOKLAR (id, stok_kodu, stok_adi, doviz_kur_no, birim1_adi, birim1_katsayi, birim2_adi, birim2_katsayi)
    VALUES (1, 'S1', 'Su', 1, 'ADET', 1, 'KOLİ', -12);
  INSERT INTO BARKOD_TANIMLARI (id, bar_kodu, stok_kodu, birim) VALUES (1, '86911', 'S1', 7), (2, '8691', 'S1', 8), (3, '8693', 'S1', 9),
    (4, 'KOLI-ŞİŞE', 'S1', 8), (5, 'koli-şişe.2', 'S1', 8)`;

beforeEach(async () => {
  await setUpWarehouses();
  // Splitting at the semicolon works as long as no value in `MASTER` contains one.
  for (const sql of MASTER.split(';')) await db.run(sql);
});

const BOX = {
  stok_kodu: 'S1',
  stok_adi: 'Su',
  birim_id: 2,
  birim_adi: 'KOLİ',
  katsayi: 12,
  miktar: 12,
};

// Lines read counted/expected. The two rows of 12 merge into one of 24, and each box scan adds 12.
// A loose piece opens its own line with 0 expected, so the verdict is false although the boxes
// match.
test.each([
  [['8691', '8691'], true, ['KOLİ 24/24']],
  [['869'], false, ['KOLİ 12/24']],
  [['8691', '8691', '86911'], false, ['KOLİ 24/24', 'ADET 1/0']],
  [['', '%', '8_91'], false, ['KOLİ 0/24']],
  // As a scanner types them that has another case, or a Turkish keyboard.
  [['KOLI-ŞİŞE', 'kolı-şİşe', 'KOLI-Şişe.2', 'kolı-ş'], false, ['KOLİ 48/24']],
  // A pallet that the card lacks is not one piece.
  [['8693'], false, ['KOLİ 0/24']],
])('two rows of a box each, and the scans %j', async (scans, isRight, lines) => {
  const control = new ControlCount('IRS', '1', [BOX, BOX]);
  for (const barkod of scans) await control.countBarcode(barkod);
  expect(control.lines.map((it) => `${it.birim_adi} ${it.sayilan_miktar}/${it.miktar}`)).toEqual(
    lines,
  );
  expect(control.isRight).toBe(isRight);
});
