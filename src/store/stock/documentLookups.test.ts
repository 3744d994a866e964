/*
 * Checks the price list and warehouse lookups against a store in memory. The rows are written once
 * before the tests, which only read them.
 */
import { beforeAll, expect, test } from 'vitest';
import { db } from '../databases';
import { openMemoryStore } from '../memoryStore';
import { loadCachedData } from '../referenceCache';
import { depo_durum_kontrol_et, liste_fiyatlari_getir } from './documentLookups';

beforeAll(async () => {
  await openMemoryStore();
  const rows: Record<string, readonly (readonly (string | number)[])[]> = {
    'DEPOLAR (id, depo_kodu, tipi)': [
      [9, '1', 0],
      [10, '5', 4],
    ],
    'DOVIZ (id, kur_no, sembol, carpan)': [
      [1, 1, 'TL', 1],
      [2, 2, 'USD', 35],
    ],
    'STOKLAR (id, stok_kodu, toptan_kdv, perakende_kdv)': [
      [1, 'A', 4, 3],
      [2, "B'", 4, 3],
      [3, 'C', 4, 3],
    ],
    'STOK_SATIS_FIYAT_LISTELERI (id, stok_kodu, sira_no, depo_kodu, doviz_kur_no, fiyat)': [
      [1, 'A', 2, '0', 1, 10],
      [2, 'A', 2, '5', 2, 20],
      [3, 'A', 2, '5', 1, 30],
      [4, "B'", 2, '1', 1, 40],
      [5, 'C', 3, '5', 1, 50],
      [6, 'C', 2, '9', 1, 60],
    ],
    'STOK_DEPO_DETAYLARI (id, stok_kodu, depo_no, satisdursun)': [[1, 'A', 5, 1]],
  };
  for (const [into, values] of Object.entries(rows)) {
    for (const row of values) {
      // Only the values are bound; the table and its columns come from the key as SQL text.
      await db.run(`INSERT INTO ${into} VALUES (${row.map(() => '?').join()})`, row);
    }
  }
  // Follows the inserts, because the price lookup takes the main currency from cachedData.
  await loadCachedData();
});

test('one price a stock: of the warehouse before the main one, then in the currency of the document', async () => {
  const query = { sira_no: '2', depo_kodu: 5, stok_kodlari: ['A', "B'", 'C'] };
  const prices = async (doviz_id: number) =>
    (await liste_fiyatlari_getir({ ...query, doviz_id })).map((row) => [row.stok_kodu, row.fiyat]);
  // A has 30 in warehouse 5 and currency 1, which goes before 20 in currency 2 and 10 in warehouse
  // 0. B' has only the main warehouse's 40. C is missing: its rows are in list 3 or warehouse 9.
  expect(await prices(1)).toEqual([
    ['A', 30],
    ["B'", 40],
  ]);
  // Currency 2 now puts 20 before 30 within warehouse 5.
  expect(await prices(2)).toContainEqual(['A', 20]);
});

test('a warehouse is asked by its code, as a number or a text', async () => {
  expect(await depo_durum_kontrol_et('A', '5')).toMatchObject({ satisdursun: 1 });
  expect(await depo_durum_kontrol_et('A', 6)).toBeUndefined();
});
