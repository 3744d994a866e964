/*
 * Runs the stock and sales term queries against a small in-memory database, filled anew before
 * each test.
 */
import { beforeEach, expect, test } from 'vitest';
import { layOver } from '../../domain/user';
import { db } from '../databases';
import { openMemoryStore } from '../memoryStore';
import { salesTerms, stockQuantities, totalQuantity } from './masterData';

/**
 * Some rows are there to be left out: a quantity of 0, item S9 and warehouse 9, which have no
 * card, and a customer without a name. Warehouse '2' is no code, so it is found by id as Merkez.
 */
const MASTER = `
  INSERT INTO DEPOLAR (id, depo_kodu, depo_adi) VALUES (1, '5', 'Araç'), (2, 'MRK', 'Merkez');
  INSERT INTO STOKLAR (id, stok_kodu, stok_adi) VALUES (1, 'S1', 'Su'), (2, 'S2', 'Un'), (3, 'S0', 'Tuz');
  INSERT INTO STOK_MIKTAR (stokkodu, depo_kodu, miktar) VALUES
    ('S1', '5', 0.1 + 0.2), ('S2', '5', 0), ('S1', '2', -2), ('S9', '5', 7), ('S2', '9', 7), ('S0', '5', 9);
  INSERT INTO CARI_HESAPLAR (id, cari_kodu, cari_adi) VALUES (1, 'C1', 'ALİ Gıda'), (2, 'C2', 'Çarşı'), (3, 'C3', NULL);
  INSERT INTO SATIS_SARTLARI (id, cari_kodu, stok_kodu, basla_tarih, fiyat) VALUES
    (1, 'C1', 'S1', '2025-02-01', 1), (2, 'C2', 'S1', '2025-01-01', 2), (3, 'C1', 'S2', '2025-01-01', 3),
    (4, 'C3', 'S1', '2025-01-01', 4), (5, 'C1', 'S9', '2025-01-01', 5)`;

beforeEach(async () => {
  await openMemoryStore();
  for (const sql of MASTER.split(';')) await db.run(sql);
});

// Without a warehouse 9 - 2 + 0.3 = 7.3; in '5' alone 9 + 0.3 = 9.3.
test.each([
  ['', ['Araç Tuz 9', 'Merkez Su -2', 'Araç Su 0.3'], 7.3],
  ['5', ['Araç Tuz 9', 'Araç Su 0.3'], 9.3],
])('the stock of a user with the warehouse "%s", by item code', async (own, rows, total) => {
  layOver({ varsayilan_kaynak_depo_kodu: own });
  const found = await stockQuantities();
  expect(found.map((it) => `${it.depo_adi} ${it.stok_adi} ${it.miktar}`)).toEqual(rows);
  expect(await totalQuantity()).toBe(total);
});

// Prices 3 and 2 share a date, so the higher id comes first.
test.each([
  ['', [1, 3, 2]],
  [' ali ', [1, 3]],
  ['CARSI', [2]],
])('the terms for "%s", newest first', async (text, prices) => {
  const found = await salesTerms(text, { limit: 20, offset: 0 });
  expect(found.map(({ fiyat }) => fiyat)).toEqual(prices);
});
