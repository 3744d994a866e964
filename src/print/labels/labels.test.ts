/*
 * Tests labels from the lookup of a barcode to the text for the printer, against one in-memory
 * store that is filled once. Most cases look up an item, fill a small design and compare the text;
 * others expand open sizes and units, refill waiting labels, or draw a label and read its barcode
 * back. The store is shared and some of the later tests change prices and bindings in it, so the
 * order of the tests matters.
 */
import { readFileSync } from 'node:fs';
import { createRequire } from 'node:module';
import { beforeAll, expect, onTestFinished, test } from 'vitest';
import { ready } from 'zpl-renderer-js';
import { prepareZXingModule, readBarcodes } from 'zxing-wasm/reader';
import type { BaseDocument } from '../../document/document';
import { setOpenDocument } from '../../document/open';
import { layOver } from '../../domain/user';
import { db } from '../../store/databases';
import { openMemoryStore } from '../../store/memoryStore';
import { loadCachedData } from '../../store/referenceCache';
import { labelGroups } from '../printers/bindings';
import { labelTarget } from '../transports/send';
import { fillDesign, labelText } from './design';
import { expandLabel } from './expand';
import { storeDesigns } from './fixture';
import { designsOf } from './groups';
import { type LabelRequest, labelValues } from './lookup';
import { setEtiketYaziciItemSsablon } from './placeholders';
import { refill } from './refill';

const APPLE = '8694821884899';
/**
 * Holds signs that mean something in ZPL or in a quoted string, so it reads back only if each of
 * them is escaped.
 */
const AWKWARD = 'A^1\\_"~';

beforeAll(async () => {
  await openMemoryStore();
  // E has a box of 12 and prices in both currencies, G has sizes and a name full of printer
  // commands, and N has a barcode without a unit. T has typographic signs, P a currency without a
  // rate, O an unreadable price, and X belongs to a stock that has no card.
  const rows = [
    `DEPOLAR (id, depo_kodu, tipi) VALUES (1, '9', 0), (2, '2', 1)`,
    'DOVIZ (id, kur_no, carpan, ana_doviz) VALUES (1, 0, 1, 1), (2, 1, 40, 0)',
    `STOK_BIRIMLERI (id, birim_adi) VALUES (7, 'ADET'), (8, 'KOLİ'), (9, '')`,
    `terazi_barkod (id, barkod_tip, icerik_tipi, baslangic_degeri) VALUES (1, 19, 2, '27')`,
    `STOK_BEDEN_TANIMLARI (id, beden_kodu, beden_kirilim_1, beden_kirilim_5) VALUES (1, 'B', 'Küçük', 'Büyük')`,
    `STOKLAR (stok_kodu, stok_adi, kisa_adi, stok_beden_kodu, birim1_adi, birim1_katsayi, birim2_adi, birim2_katsayi,
       birim2_agirlik, aciklama, skt, skt_tarih_tipi)
     VALUES ('E', 'ELMA KIRMIZI', 'Kış Elması', '', 'ADET', 1, 'KOLİ', -12, 6, '<p>Taze &amp; g&uuml;zel</p>', 1, 2),
       ('G', 'A^XZ~JR' || char(10) || '"B', '', 'B', 'ADET', 1, 'KOLİ', -2, 0, '', 0, 0),
       ('N', ' ', '', '', 'ADET', 1, 'Koli', -10, 0, '', NULL, NULL),
       ('T', 'Aydın’ın “Köy” – Йогурт…', 'Dağ… Balı', '', 'ADET', 1, '', 0, 0, '1&ndash;2&hellip; “ğ”', 0, 0),
       ('P', 'PARASIZ', '', '', 'ADET', 1, '', 0, 0, '', 0, 0),
       ('O', 'OKUNMAZ', '', '', 'ADET', 1, '', 0, 0, '', 0, 0)`,
    `BARKOD_TANIMLARI (bar_kodu, stok_kodu, barkod_tipi, birim, beden)
     VALUES ('${APPLE}', 'E', 0, 7, 0), ('KOLI', 'E', 2, 8, 0), ('2700012', 'E', 2, 7, 0), ('INCIR-1', 'E', 0, 7, 0), ('${AWKWARD}', 'E', 2, 7, 0),
       ('T', 'T', 2, 7, 0), ('P', 'P', 2, 7, 0), ('O', 'O', 2, 7, 0),
       ('G1', 'G', 2, 7, 1), ('G5', 'G', 2, 7, 5), ('G5K', 'G', 2, 8, 5), ('N', 'N', 2, 9, 0), ('NK', 'N', 2, 8, 0),
       ('X', 'GONE', 2, 7, 0)`,
    `STOK_SATIS_FIYAT_LISTELERI (stok_kodu, sira_no, depo_kodu, fiyat, doviz_kur_no, fiyat_degisiklik_tarihi)
     VALUES ('E', 1, '2', 1, 1, ''), ('E', 1, '2', 8.004, 0, '2024-03-05 09:05:00'), ('E', 1, '9', 10, 0, ''), ('E', 2, '9', 7, 0, ''),
       ('E', 2, '2', 6, 0, ''), ('E', 3, '9', 5, 0, ''), ('G', 4, '9', 3, 0, ''), ('N', 1, '2', 4, 0, ''), ('N', 2, '2', NULL, 0, ''), ('N', 1, '9', 0.2, 1, ''), ('N', 3, '2', 0.5, 1, ''),
       ('T', 1, '2', 1, 0, ''), ('P', 1, '2', 1, 55, ''),
       ('O', 1, '2', NULL, 0, ''), ('O', 1, '9', 3, 0, '')`,
  ];
  await db.batch(rows.map((values) => ({ sql: `INSERT INTO ${values}` })));
  await storeDesigns('RAF');
  layOver({ satisfiyat_tip1: 1, satisfiyat_tip2: 2, satisfiyat_tip3: 3 });
  layOver({ ondalik_basamak_fiyat: 2, ondalik_basamak_miktar: 3 });
  // Comes after the inserts, because the prices rely on the main currency and the main warehouse
  // that are cached here.
  await loadCachedData();
});

/**
 * Prices come from warehouse 2 and old prices from warehouse 9, unless a test says otherwise.
 */
const lookUp = (request: Partial<LabelRequest>) =>
  labelValues({ barkod: '', stok_kodu: '', depo: '2', eskiDepo: '9', ...request });

// A box of E costs 12 × 8.00 = 96, not 12 × 8.004 = 96.05, and the row in the main currency wins
// over the one in USD. The old price is 12 × 10 = 120, so the discount is 24 / 120 = 20 %, and 6
// kg give 16 a kilo. List 3 has no price in warehouse 2 and takes 5 from warehouse 9, hence 60.
// For N, 0.5 and 0.2 USD at a rate of 40 give 20 and 8.
test.each([
  // 12 pieces, at the price that one of them costs at the till.
  [
    'KOLI',
    ' $FIYAT$9$| $ESKI FIYAT$9$| $INDIRIMORAN$9$| $KG FIYATI$9$',
    ' 96,00| 120,00| 20| 16,00',
  ],
  [
    'KOLI',
    ' $FIYAT2$9$| $FIYAT3$9$| $BIRIM2 FIYAT$9$| $BIRIM ADI$9$',
    ' 72,00| 60,00| 96.00| KOLI',
  ],
  ['G5', ' $STOK SKT$10$', ' 31.01.2025'],
  ['N', ' $STOK SKT$10$', ' '],
  ['KOLI', ' $STOK ADI SATIR$6$| $STOK ADI SATIR$6$| $STOK ADI SATIR$6$', ' ELMA| KIRMIZ|  '],
  ['KOLI', ' $KISAAD$9$| $KISAAD2$9$| $STOK ACIKLAMA$20$', ' Kış|  Elmasi| Taze & güzel'],
  // Signs that printers lack, in those that they have; letters stay.
  [
    'T',
    ' $STOK ADI$26$| $KISAAD$7$| $STOK ACIKLAMA$12$',
    ` Aydin'in "Koy" - Йогурт...| Dağ...| 1-2... "ğ"`,
  ],
  ['KOLI', ' $SAAT$9$| $STOK SKT$10$| $CARIADI$9$', ' 9:5| 03.03.2025| '],
  [
    'KOLI',
    '$FIYAT$9$|5$ NET|X$toString$3$Y|X$FIYAT$Y|X$FIYAT$2$$FIYAT$2$',
    '$FIYAT$9$|5 NET|XY|XY|X96$FIYAT$2$',
  ],
  ['2700012013002', ' $BARKOD$13$| $MIKTAR$9$', ' 2700012| 1,300'],
  // Two of its prices are in USD.
  [
    'N',
    ' $STOK ADI$9$| $FIYAT$9$| $FIYAT3$9$| $ESKI FIYAT$9$| $INDIRIMORAN$9$',
    ' N| 4,00| 20,00| 8,00| 50',
  ],
  [
    'G5',
    '^XA^FD$STOK ADI$20$^FS| $BEDENKIRILIM$9$| $FIYAT$9$',
    '^XA^FH^FDA_5EXZ_7EJR "B^FS| Buyuk| 3,00',
  ],
])('%s fills %s', async (barkod, design, filled) => {
  // Designs are filled line by line, and the bar stands for a line break to keep the table
  // readable. The filled text ends each line with a break, so one more bar closes the expected
  // value.
  const sablon = design.replaceAll('|', '\n');
  const label = setEtiketYaziciItemSsablon(
    await lookUp({ barkod }),
    { sablon },
    new Date(2025, 0, 31),
  );
  expect(labelText(label).replaceAll('\n', '|')).toBe(`${filled}|`);
});

// ZPL gets ^FH only when a value needs it, and then the underscores in the fixed text of that same
// field are escaped too, but not those of the next field. A design that brings its own ^FH keeps
// its escape sign. A value is refused outside a field, or where the line offers no known way to
// quote it.
test.each([
  ['^XA^FD$X$20$^FS', '1/2" \\ _', '^XA^FD1/2" \\ _^FS'],
  ['^XA|^FDa_$X$20$_b^FS^FDc_', '^XZ~', '^XA|^FH^FDa_5F_5EXZ_7E_5Fb^FS^FDc_'],
  ['^XA^FH\\^FD$X$20$^FS', 'a\\5E^', '^XA^FH\\^FDa\\5C5E\\5E^FS'],
  ['^XA^FD^FS^BY$X$20$', '^XZ', undefined],
  ['A5,5,0,1,1,1,N,"$X$20$"', '1/2" \\', 'A5,5,0,1,1,1,N,"1/2\\" \\\\"'],
  ['TEXT 5,5,"1",0,1,1,"$X$20$"', '1/2"^', 'TEXT 5,5,"1",0,1,1,"1/2\\["]^"'],
  ['TEXT 5,5,"1",0,1,1,"$X$20$"', '\\[R]', undefined],
  ['PRINT "$X$20$"', '1/2"', undefined],
  ['PRINT $X$20$', '~JR', undefined],
])('%s says %s as it is, or refuses it', (design, value, expected) => {
  // Stays a function, as toThrow has to call it itself. The fill ignores the placeholder's length,
  // so values arrive uncut.
  const filled = () => labelText(fillDesign(design.replaceAll('|', '\n'), () => value));
  if (expected === undefined) expect(filled).toThrow('etiket yazıcısının dilinde');
  else expect(filled().replaceAll('\n', '|')).toBe(`${expected}|`);
});

// An empty request matches no barcode. O has a price of 3 in warehouse 9, but its unreadable one
// in warehouse 2 is found first and must not be replaced by that.
test.each([
  ['', 'Barkod tanımı bulunamadı!'],
  ['X', 'Depoda Stok Bulunamadı'],
  ['P', 'PARASIZ\nDepoda Tanımlı Fiyat Bulunamadı'],
  ['O', 'OKUNMAZ\nDepoda Tanımlı Fiyat Bulunamadı'],
])('%j is refused', (barkod, message) => expect(lookUp({ barkod })).rejects.toThrow(message));

// Cut to one character, 96,00 would read as 9, so a price that doesn't fit is refused. The list 2
// price of N is null, which differs from a list that has no row.
test.each([
  ['KOLI', ' $FIYAT$1$', 'sığmıyor'],
  ['N', ' $FIYAT2$9$', 'N\nDepoda Tanımlı Fiyat Bulunamadı'],
])('%s never fills %s with another price', async (barkod, sablon, message) => {
  // The lookup itself succeeds; only the filling may fail here.
  const values = await lookUp({ barkod });
  expect(() => setEtiketYaziciItemSsablon(values, { sablon })).toThrow(message);
});

test('a group without its six designs and a USB printer are refused', async () => {
  await expect(designsOf('YOK')).rejects.toThrow('Eksik Tasarımlar');
  expect(() => labelTarget({ tipi: '2', adi: 'USB', adresi: 'USB' })).toThrow('yalnızca');
});

test('open sizes give a label for each barcode that fits', async () => {
  const values = await lookUp({ stok_kodu: 'G' });
  // The barcodes come in the order they were stored. G5K is a box of 2, so it costs 2 × 3 = 6, and
  // the sizes are cut to three letters.
  const designs = { sablon: ' $BARKOD$9$\n $BEDENKIRILIM$3$\n $FIYAT$9$\n $BIRIM ADI$4$' };
  expect(await expandLabel(values, designs, { sizes: [1, 5] })).toMatchObject({
    data: [
      ' G1\n Kuc\n 3,00\n ADET\n',
      ' G5\n Buy\n 3,00\n ADET\n',
      // A box costs more than a piece.
      ' G5K\n Buy\n 6,00\n KOLI\n',
    ],
    barkod: 'G5K',
  });
  // An empty design has no place for a barcode, so the two choices yield a single label, named
  // after the last barcode that fits.
  expect(await expandLabel(values, {}, { sizes: [5], unit: 'ADET' })).toMatchObject({
    data: ['\n'],
    barkod: 'G5',
  });
  await expect(expandLabel(values, designs, { sizes: [2] })).rejects.toThrow('Barkod tanımı');
});

// No barcode of N names ADET, so the one without a unit stands in at 4. For Koli there is NK, at
// 10 × 4 = 40.
test.each([
  ['ADET', ' N\n 4,00\n ADET\n'],
  ['Koli', ' NK\n 40,00\n Koli\n'],
])('a barcode that names no unit has the price of the one chosen: %s', async (unit, label) => {
  const values = await lookUp({ barkod: 'N' });
  const designs = { sablon: ' $BARKOD$9$\n $FIYAT$9$\n $BIRIM ADI$4$' };
  expect((await expandLabel(values, designs, { unit })).data).toEqual([label]);
});

test('a waiting label bears the price of now, and goes to the printer of now', async () => {
  // The stored text and address are out of date on purpose: only the origin may decide what is
  // printed, and the group's present printer where it goes.
  const item = {
    ...{ uuid: '', data: '8,00', barkod: 'G1', stok_adi: '', stok_kodu: 'G', count: 1, depo: '2' },
    ...{ url: 'broken', bluetoothAddr: '' },
    origin: { grup_adi: 'RAF', barkod: '', stok_kodu: 'G', choice: { sizes: [5], unit: 'KOLİ' } },
  };
  labelGroups.bind('RAF', { tipi: '0', adi: 'Yeni', adresi: 'NEW' });
  // A box now costs 2 × 4 = 8. The price stays changed, and is null at the end, so tests that need
  // G at 3 must run before this one.
  await db.run("UPDATE STOK_SATIS_FIYAT_LISTELERI SET fiyat = 4 WHERE stok_kodu = 'G'");
  const { data, url, bluetoothAddr } = await refill(item);
  expect([data, url, bluetoothAddr]).toEqual([[expect.stringContaining('8,00 TL')], '', 'NEW']);
  expect(String(data)).toContain('G5K');
  await db.run("UPDATE STOK_SATIS_FIYAT_LISTELERI SET fiyat = NULL WHERE stok_kodu = 'G'");
  await expect(refill(item)).rejects.toThrow('Depoda Tanımlı Fiyat Bulunamadı');
});

test('a waiting label bears no customer of a document that is open when its turn comes', async () => {
  const design = ' $CARIADI$9$';
  await db.run('INSERT INTO YAZICI_SABLONLARI (id, tasarim) VALUES (99, ?)', [design]);
  // Binds the one design to all six targets, since designsOf refuses a group that lacks any of
  // them.
  await db.run(`INSERT INTO KULLANICI_YAZICISABLONLARI (yazicisablon_id, hedef_yazici, grup_adi)
    SELECT 99, value, 'CARI' FROM json_each('[8, 9, 10, 11, 12, 13]')`);
  setOpenDocument({ evrak: { cari_adi: 'Bakkal' } } as BaseDocument);
  // The open document is global and would otherwise put its customer on the labels of later tests.
  onTestFinished(() => setOpenDocument(undefined));
  const values = await lookUp({ barkod: 'KOLI' });
  expect(labelText(setEtiketYaziciItemSsablon(values, { sablon: design }))).toBe(' Bakkal\n');
  const item = {
    ...{ uuid: '', data: '', barkod: 'KOLI', stok_adi: '', stok_kodu: 'E', count: 1, depo: '2' },
    ...{ url: '', bluetoothAddr: '' },
    origin: { grup_adi: 'CARI', barkod: 'KOLI', stok_kodu: '', choice: {} },
  };
  expect((await refill(item)).data).toEqual([' \n']);
});

// INCIR-1 is registered with the same type as the apple but can't be an EAN, so it is drawn as
// Code 128.
test.each([
  [APPLE, 'EAN13'],
  ['INCIR-1', 'Code128'],
  ['2700012013002', 'Code128'],
  [AWKWARD, 'Code128'],
])(
  'another renderer draws the label for %s, and its barcode reads back',
  async (barkod, format) => {
    const reader = createRequire(import.meta.url).resolve('zxing-wasm/reader/zxing_reader.wasm');
    // The reader gets its WebAssembly from the installed package. Copying into a Uint8Array gives
    // a buffer of exactly the file's bytes, while a Node Buffer may share a larger one.
    prepareZXingModule({ overrides: { wasmBinary: new Uint8Array(readFileSync(reader)).buffer } });
    const label = setEtiketYaziciItemSsablon(
      await lookUp({ barkod, forced: true }),
      await designsOf('RAF'),
    );
    const png = await (await ready).api.zplToBase64Async(labelText(label), 60, 40);
    expect(await readBarcodes(Buffer.from(png, 'base64'))).toMatchObject([
      { text: barkod, format },
    ]);
  },
  60_000,
);
