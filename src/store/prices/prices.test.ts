/*
 * Checks which price counts when several rows could apply: by list, warehouse, currency, date and
 * source. Each test fills an in-memory store by SQL and asks the price queries, mostly with prices
 * whose digits tell the row they come from. The currencies are also held in a cache, so a test
 * that changes them calls loadCachedData again before it asks. In the results, undefined means
 * that no row was found, and null that a row was found whose price can't be used.
 */
import { beforeEach, expect, test } from 'vitest';
import { ENTEGRASYON_TIP } from '../../domain/enums';
import { glbPelmorUser } from '../../domain/user';
import { db } from '../databases';
import { openMemoryStore } from '../memoryStore';
import { loadCachedData } from '../referenceCache';
import { liste_fiyatlari_getir } from '../stock/documentLookups';
import { fiyat_getir } from '../stock/priceCheck';
import {
  depozitolar_getir,
  type PriceQuery,
  satinalma_sarti_fiyati_getir,
  satis_fiyati_getir,
  satis_sarti_fiyati_getir,
} from './prices';
import * as costs from './purchasePrices';
import { stok_fiyat_getir } from './stockPrice';

/**
 * The statements run in the order given, so an UPDATE can follow the INSERT whose rows it changes.
 */
const fill = (...statements: string[]) => db.batch(statements.map((sql) => ({ sql })));

/** Warehouse 1 is the main one, 4 a vehicle; currency 1 is the main one; list 1 is the default. */
const company = [
  `INSERT INTO DEPOLAR (id, depo_kodu, tipi) VALUES (1, '4', 4), (2, '1', 0), (3, '9', 3)`,
  `INSERT INTO DOVIZ (id, kur_no, sembol, carpan, ana_doviz) VALUES (1, 1, 'TL', 1, 1), (2, 2, 'USD', 40, 0)`,
  `INSERT INTO FIYAT_TANIMLARI (id, default_fiyat) VALUES (1, 'true'), (3, 'false'), (5, 'false')`,
];

beforeEach(async () => {
  await openMemoryStore();
  // This object outlives a test, and one test below sets another integration.
  glbPelmorUser.entegrasyon_tipi = ENTEGRASYON_TIP.KX4;
  await fill(...company);
  // Only after the fill, or the cache would lack the currencies.
  await loadCachedData();
});

/**
 * The digits of a price name its list and warehouse, and a fourth one the currency: 304 is list 3
 * in warehouse 4, and 3012 is list 3 in warehouse 1 in currency 2. The prefix makes text ids for
 * the twin table.
 */
const priceRows = (table: string, text = '') => `
  INSERT INTO ${table} (id, stok_kodu, sira_no, depo_kodu, doviz_kur_no, fiyat) VALUES
  ('${text}1', 'A', 1, '1', 1, 101), ('${text}2', 'A', 3, '4', 1, 304), ('${text}3', 'A', 5, '1', 1, 501),
  ('${text}4', 'A', 3, '1', 2, 3012), ('${text}5', 'A', 3, '1', 1, 301), ('${text}6', 'A', 1, '9', 1, 109)`;

// Warehouse 4 has a price in list 3 only. So the default list falls back to 101 of the main
// warehouse, while the lists 5 and 3 give 304, although 5 comes first: its 501 belongs to the main
// warehouse. That case also shows that satis_fiyat_listesi outranks sira_no, which would have led
// to 101.
test.each<[string, Partial<PriceQuery>, number | undefined]>([
  ['the default list', {}, 101],
  ['a list by its number, the own warehouse first', { sira_no: '3' }, 304],
  ['the warehouse before the priority of lists', { satis_fiyat_listesi: [5, 3], sira_no: 1 }, 304],
  ['the priority of lists', { depo_kodu: '1', satis_fiyat_listesi: [5, 3] }, 501],
  ['the currency asked for', { depo_kodu: '1', sira_no: 3, doviz_listesi: [2] }, 3012],
  ['the document in its own currency', { depo_kodu: '1', sira_no: 3, evrak_doviz_id: 2 }, 3012],
  ['the main currency next', { depo_kodu: '1', sira_no: 3, evrak_doviz_id: 1 }, 301],
  ['a list without the stock', { sira_no: 7 }, undefined],
])('sales price: %s', async (_, query, fiyat) => {
  await fill(priceRows('STOK_SATIS_FIYAT_LISTELERI'));
  // The case is spread last, so that it can replace warehouse 4.
  const price = await satis_fiyati_getir({ stok_kodu: 'A', depo_kodu: '4', ...query });
  expect(price?.fiyat).toBe(fiyat);
});

// Currency 2 loses its rate in one case and its whole row in the other; both must end the same
// way.
test.each([
  ['without a rate', 'UPDATE DOVIZ SET carpan = NULL WHERE id = 2'],
  ['that nobody knows', 'DELETE FROM DOVIZ WHERE id = 2'],
])('a price in a currency %s is unknown, and no other source takes its place', async (_, spoil) => {
  await fill(
    priceRows('STOK_SATIS_FIYAT_LISTELERI'),
    spoil,
    `INSERT INTO SATIS_SARTLARI (id, stok_kodu, cari_kodu, depo_kodu, basla_tarih, bitis_tarih, fiyat, doviz_kur_no)
     VALUES (1, 'A', 'C', '1', '2024-01-01', '2030-01-01', 9, 2)`,
  );
  await loadCachedData();
  const query = { stok_kodu: 'A', depo_kodu: '1', evrak_doviz_id: 1, cari_kodu: 'C' };
  // List 3 has two prices for warehouse 1, and the one in the known currency counts: 301, not
  // 3012.
  expect(await satis_fiyati_getir({ ...query, sira_no: 3 })).toMatchObject({ fiyat: 301 });
  // Now the only price of warehouse 4 in list 3 is in the unknown currency. The answer is null and
  // not the 301 of the main warehouse, which would be a wrong price that looks right.
  await db.run('UPDATE STOK_SATIS_FIYAT_LISTELERI SET doviz_kur_no = 2 WHERE depo_kodu = 4');
  const own = { ...query, depo_kodu: '4', sira_no: 3 };
  expect(await satis_fiyati_getir(own)).toMatchObject({ fiyat: null });
  const agreed = { ...query, datenow: '2025-01-01' };
  expect(await satis_sarti_fiyati_getir(agreed)).toMatchObject({ fiyat: null });
  await fill(
    `INSERT INTO STOKLAR (id, stok_kodu, stok_adi, birim1_adi, birim1_katsayi) VALUES (1, 'A', 'A', 'ADET', 1)`,
  );
  // The agreed price of 9 can't be converted, yet the 101 of the default list must not step in for
  // it.
  expect(await stok_fiyat_getir(agreed)).toMatchObject([{ stok_kodu: 'A', fiyat: null }]);
});

// Currency 7 is not in DOVIZ. Both orders are tried, so that the order of the rows can't make the
// test pass by chance.
test.each([
  [2, 7],
  [7, 2],
])(
  'of the prices in one list, that in a currency which is known counts: %i, %i',
  async (...currencies) => {
    // Each price equals the number of its currency, so 2 is the one that counts. D is the
    // container that goes along with A, which puts the container's price under the same rule.
    const rows = currencies.flatMap((kur_no) =>
      ['A', 'D'].map((stock) => `('${stock}', 1, '1', ${kur_no}, ${kur_no})`),
    );
    await fill(
      `INSERT INTO STOKLAR (id, stok_kodu, stok_adi, birim1_adi, birim1_katsayi)
     VALUES (1, 'A', 'A', 'ADET', 1), (2, 'D', 'D', 'ADET', 1)`,
      `INSERT INTO STOK_SATIS_FIYAT_LISTELERI (stok_kodu, sira_no, depo_kodu, doviz_kur_no, fiyat)
     VALUES ${rows.join(', ')}`,
      `INSERT INTO BARKOD_TANIMLARI (id, bar_kodu, stok_kodu) VALUES (1, '8690000000029', 'D')`,
      `INSERT INTO STOK_DEPOZITO (ana_stok_kodu, depozito_barkod, basla_deger, bitis_deger, ana_depozito)
     VALUES ('A', '8690000000029', 0, 0, 1)`,
    );
    const query = { stok_kodu: 'A', depo_kodu: '1', evrak_doviz_id: 1 };
    const listed = { sira_no: 1, stok_kodlari: ['A'], depo_kodu: '1', doviz_id: 1 };
    const [container] = await depozitolar_getir({ ...query, miktar: 1 });
    // Four ways to the same price: a single lookup, a chosen list, the stock search and the
    // container. The fixed length of 4 also fails the test when one of them finds nothing.
    expect([
      await satis_fiyati_getir(query),
      ...(await liste_fiyatlari_getir(listed)),
      ...(await stok_fiyat_getir({ ...query, stok_kodu_ara: 'A' })),
      container?.depozit,
    ]).toMatchObject(Array.from({ length: 4 }, () => ({ fiyat: 2 })));
  },
);

// The document is in currency 3, in which the stock has no price. Both ways must then take the
// main currency, 100 TL, and not the row in currency 2 that was inserted first.
test('a list that is chosen and a scan agree on the currency of a price', async () => {
  await fill(
    `INSERT INTO DOVIZ (id, kur_no, sembol, carpan) VALUES (3, 3, 'EUR', 50)`,
    `INSERT INTO STOKLAR (id, stok_kodu) VALUES (1, 'A')`,
    `INSERT INTO STOK_SATIS_FIYAT_LISTELERI (stok_kodu, sira_no, depo_kodu, doviz_kur_no, fiyat)
     VALUES ('A', 3, '1', 2, 5), ('A', 3, '1', 1, 100)`,
  );
  await loadCachedData();
  const query = { sira_no: 3, depo_kodu: '1' };
  const scanned = await satis_fiyati_getir({ ...query, stok_kodu: 'A', evrak_doviz_id: 3 });
  expect(scanned).toMatchObject({ fiyat: 100, sembol: 'TL' });
  expect(await liste_fiyatlari_getir({ ...query, stok_kodlari: ['A'], doviz_id: 3 })).toMatchObject(
    [{ fiyat: 100, sembol: 'TL' }],
  );
});

test('the price checker shows no price for one that can not be read', async () => {
  await fill(
    priceRows('STOK_SATIS_FIYAT_LISTELERI'),
    `UPDATE STOK_SATIS_FIYAT_LISTELERI SET fiyat = NULL WHERE depo_kodu = '4'`,
  );
  // Warehouse 4 has a row in list 3, but without a price: nothing is shown, rather than the 301 of
  // the main warehouse.
  expect(await fiyat_getir('A', '3', '4')).toEqual([]);
  // In list 1 it has no row at all, so here the main warehouse does step in.
  expect(await fiyat_getir('A', '1', '4')).toEqual([{ fiyat: 101, sembol: 'TL' }]);
});

/**
 * The last two values are the discount isk1 of 5 and the main currency.
 */
const condition = (id: number, depo: string, from: string, to: string, fiyat: number) =>
  `(${id}, 'A', 'C', '${depo}', '${from}', '${to}', ${fiyat}, 5, 1)`;

test.each([
  ['SATIS_SARTLARI', satis_sarti_fiyati_getir],
  ['satinalma_sartlari', satinalma_sarti_fiyati_getir],
] as const)(
  '%s: the latest start counts, from the first day to the last',
  async (table, source) => {
    // The dates are written in several forms on purpose: with a blank or a "T" before the time,
    // without a time, and with an end at midnight or at 23:59:59. A last day counts in full in
    // each of them.
    await fill(
      `INSERT INTO ${table} (id, stok_kodu, cari_kodu, depo_kodu, basla_tarih, bitis_tarih, fiyat, isk1, doviz_kur_no)
     VALUES ${[
       condition(1, '1', '2024-03-01 00:00:00', '2024-03-31 00:00:00', 90),
       condition(2, '1', '2024-03-10 08:00:00', '2024-03-20 00:00:00', 80),
       condition(3, '4', '2024-03-15T00:00:00', '2024-03-15T00:00:00', 70),
       condition(4, '1', '2024-03-10', '2024-03-12 23:59:59', 60),
     ].join(', ')}`,
    );
    const on = async (day: string) => {
      const query = { stok_kodu: 'A', cari_kodu: 'C', depo_kodu: '4', datenow: `${day} 00:00:00Z` };
      return (await source(query))?.fiyat;
    };
    expect(await on('2024-02-29')).toBeUndefined();
    expect(await on('2024-03-01')).toBe(90);
    // Conditions 1, 2 and 4 all cover the 10th. Condition 4 ends on the 12th, so on the 13th the
    // 80 of condition 2 is back, and after the 20th the 90 of condition 1.
    expect(await on('2024-03-10')).toBe(60);
    expect(await on('2024-03-13')).toBe(80);
    // A condition of a single day, and the only one of warehouse 4 itself.
    expect(await on('2024-03-15')).toBe(70);
    expect(await on('2024-03-20')).toBe(80);
    expect(await on('2024-03-31')).toBe(90);
    expect(await on('2024-04-01')).toBeUndefined();
    // Without a warehouse the condition of the main one is found, and a date without a time will
    // do.
    expect(await source({ stok_kodu: 'A', cari_kodu: 'C', datenow: '2024-03-01' })).toMatchObject({
      isk1: 5,
      sembol: 'TL',
      doviz_cinsi: 1,
    });
  },
);

// The two digits of a cost are its warehouse and its source warehouse: 49 is warehouse 4 supplied
// from 9. The first rule gives 11 although warehouse 4 has a cost of its own, because a vehicle is
// not of the main warehouse's type; the next test has the opposite case. Without a source
// warehouse, the rule that goes by it finds nothing.
test('the last cost goes by the rule for warehouses', async () => {
  await fill(
    `INSERT INTO STOK_SON_MALIYET_FIYATLARI (id, stok_kodu, depo_kodu, kaynak_depo_kodu, doviz_kur_no, fiyat)
     VALUES (1, 'A', '1', '1', 1, 11), (2, 'A', '4', '9', 1, 49), (3, 'A', '9', '9', 1, 99)`,
  );
  const query = { stok_kodu: 'A', depo_kodu: '4', kaynak_depo_kodu: '9' };
  const found = await Promise.all([
    costs.son_maliyet_fiyati_getir_islem_ve_ana_depo(query),
    costs.son_maliyet_fiyati_getir_ana_depo(query),
    costs.son_maliyet_fiyati_getir_islem_depo(query),
    costs.son_maliyet_fiyati_getir_kaynak_ve_islem_depo(query),
    costs.son_maliyet_fiyati_getir_kaynak_depo(query),
    costs.son_maliyet_fiyati_getir_kaynak_depo({ stok_kodu: 'A', depo_kodu: '4' }),
  ]);
  expect(found.map((price) => price?.fiyat)).toEqual([11, 11, 49, 49, 99, undefined]);
});

// Warehouse 9 gets type 0, like the main one. Its own rows then win in all three sources: 109 over
// 101, 99 over 90 and 19 over 11.
test('where the main warehouse is of the same type, the price of the own one counts', async () => {
  const period = "'2024-01-01', '2024-12-31'";
  await fill(
    'UPDATE DEPOLAR SET tipi = 0 WHERE id = 3',
    priceRows('STOK_SATIS_FIYAT_LISTELERI'),
    `INSERT INTO SATIS_SARTLARI
      (id, stok_kodu, cari_kodu, depo_kodu, basla_tarih, bitis_tarih, fiyat, doviz_kur_no)
     VALUES (1, 'A', 'C', '1', ${period}, 90, 1), (2, 'A', 'C', '9', ${period}, 99, 1)`,
    `INSERT INTO STOK_SON_MALIYET_FIYATLARI (id, stok_kodu, depo_kodu, kaynak_depo_kodu, doviz_kur_no, fiyat)
     VALUES (1, 'A', '1', '1', 1, 11), (2, 'A', '9', '9', 1, 19)`,
  );
  const query = { stok_kodu: 'A', cari_kodu: 'C', depo_kodu: '9', datenow: '2024-06-01' };
  const found = await Promise.all([
    satis_fiyati_getir(query),
    satis_sarti_fiyati_getir(query),
    costs.son_maliyet_fiyati_getir_islem_ve_ana_depo(query),
  ]);
  expect(found.map((price) => price?.fiyat)).toEqual([109, 99, 19]);
});

// The ordinary price table stays empty and DOVIZ is emptied, so an answer can only come from the
// twins. Their ids are texts, which is why the document's currency is asked for as "g2".
test('prices come from the twins that one integration fills', async () => {
  await fill(
    priceRows('STOK_SATIS_FIYAT_LISTELERI_Guid', 'g'),
    `INSERT INTO DOVIZ_Guid SELECT 'g' || id, kur_no, sembol, kur_adi, carpan, ana_doviz, firma_no, last_update FROM DOVIZ`,
    'DELETE FROM DOVIZ',
  );
  // Set before the cache is loaded, so that the currencies are read from the twin.
  glbPelmorUser.entegrasyon_tipi = ENTEGRASYON_TIP.MIKROV16;
  await loadCachedData();
  const query = { stok_kodu: 'A', depo_kodu: '1', sira_no: 3, evrak_doviz_id: 'g2' };
  expect(await satis_fiyati_getir(query)).toMatchObject({ fiyat: 3012, sembol: 'USD' });
});

test('containers go along by quantity, or one for one with a main one', async () => {
  // The first one begins with 0, which it would lose if it were handled as a number.
  const barcodes = ['0123456789012', '8690000000029', '8690000000036'];
  // The prices 10, 11 and 12 belong to D0, D1 and D2. Stock A takes D0 for quantities from 1 to 12
  // and D1 up to 100; M has a main container besides one by quantity.
  await fill(
    ...barcodes.flatMap((barcode, i) => [
      `INSERT INTO STOKLAR (id, stok_kodu, birim1_adi, birim1_katsayi, birim2_adi, birim2_katsayi)
       VALUES (${i}, 'D${i}', 'KASA', 12, 'ADET', -1)`,
      `INSERT INTO BARKOD_TANIMLARI (id, bar_kodu, stok_kodu) VALUES (${i}, '${barcode}', 'D${i}')`,
      `INSERT INTO STOK_SATIS_FIYAT_LISTELERI (id, stok_kodu, sira_no, depo_kodu, doviz_kur_no, fiyat)
       VALUES (${i}, 'D${i}', 1, '1', 1, ${10 + i})`,
    ]),
    `INSERT INTO BARKOD_TANIMLARI (id, bar_kodu, stok_kodu) VALUES (9, 'MAIN', 'M')`,
    `INSERT INTO STOK_DEPOZITO (ana_stok_kodu, depozito_barkod, basla_deger, bitis_deger, ana_depozito) VALUES
     ('A', '${barcodes[0]}', 1, 12, 0), ('A', '${barcodes[1]}', 12, 100, 0),
     ('M', '${barcodes[0]}', 1, 12, 0), ('M', '${barcodes[2]}', 0, 0, 1),
     ('O', '${barcodes[2]}', 0, 0, 0)`,
  );
  // Reduces each answer to the container's stock code and how many of it go along.
  const of = async (stok: { stok_kodu: string } | { barkod: string }, miktar: number) =>
    (await depozitolar_getir({ depo_kodu: '4', miktar, ...stok })).map((entry) => [
      entry.depozit.stok_kodu,
      entry.miktar,
    ]);
  const a = { stok_kodu: 'A' };
  expect(await of(a, 5)).toEqual([['D0', 1]]);
  // A return counts by its size: 30 lies between 12 and 100, so one D1 goes along.
  expect(await of(a, -30)).toEqual([['D1', 1]]);
  // Above the last range its container is repeated and rounded up: 150 / 100 gives 2, and 250 /
  // 100 gives 3.
  expect(await of(a, 150)).toEqual([['D1', 2]]);
  expect(await of(a, 250)).toEqual([['D1', 3]]);
  // Below the first range no container goes along.
  expect(await of(a, 0.4)).toEqual([]);
  // The barcode is found in spite of its case. The quantity 6 also lies in the range of D0, but
  // the main container replaces it and comes once for each piece.
  expect(await of({ barkod: 'main' }, 6)).toEqual([['D2', 6]]);
  expect(await of({ stok_kodu: 'O' }, 6)).toEqual([['D2', -1]]);
  const [entry] = await depozitolar_getir({ ...a, depo_kodu: '4', miktar: 5 });
  // Warehouse 4 has no price for D0, so the 10 is that of the main warehouse.
  expect(entry?.depozit).toMatchObject({
    depozito_barkod: barcodes[0],
    fiyat: 10,
    birim_pntr: 2,
    birim_adi: 'ADET',
  });
  // With no factor for the first unit the container must still come, now in that unit instead of
  // the second.
  await db.run('UPDATE STOKLAR SET birim1_katsayi = NULL');
  const [unread] = await depozitolar_getir({ ...a, depo_kodu: '4', miktar: 5 });
  expect(unread?.depozit).toMatchObject({ birim_pntr: 1, birim_adi: 'KASA' });
});
