/*
 * Fills an in-memory database with the rows of a wholesaler of 420 articles, table by table, so
 * that an unknown column or a repeated key makes the insert fail. It then looks for articles
 * without a default price and checks the long barcodes.
 */
import { expect, test } from 'vitest';
import { openMemoryStore } from '../../../src/store/memoryStore';
import { type MasterTable, masterTables } from '../../../src/store/schema/masterSchema';
import type { AnyRow } from './rows';
import { createWholesaler } from './wholesaler';

const wholesaler = createWholesaler({ items: 420 });
const rows = (table: MasterTable) => wholesaler.rows(table) as AnyRow[];

test('every row fits the tables of the terminal, and no key comes twice', async () => {
  const db = await openMemoryStore();
  for (const table of Object.keys(masterTables) as MasterTable[]) {
    await db.batch(
      rows(table).map((row) => ({
        sql: `INSERT INTO ${table} (${Object.keys(row)}) VALUES (${Object.keys(row).fill('?')})`,
        args: Object.values(row),
      })),
    );
  }
  const priceless = await db.rows(
    `SELECT stok_kodu FROM STOKLAR WHERE stok_kodu NOT IN (
      SELECT stok_kodu FROM STOK_SATIS_FIYAT_LISTELERI JOIN DOVIZ ON kur_no = doviz_kur_no
      JOIN FIYAT_TANIMLARI ON FIYAT_TANIMLARI.id = sira_no AND default_fiyat = 'true')`,
  );
  expect(priceless).toEqual([]);
  await db.close();
});

test('long barcodes carry their check digit', () => {
  const codes = rows('BARKOD_TANIMLARI').map((row) => String(row.bar_kodu));
  const long = codes.filter((code) => code.length === 13);
  // Digits count once and three times in turn from the left, check digit included, so a valid code
  // adds up to a multiple of ten: 2100000000005 gives 2 + 3 + 5 = 10.
  const sum = (code: string) =>
    [...code].reduce((all, digit, i) => all + Number(digit) * (i % 2 ? 3 : 1), 0);
  expect(long.length).toBeGreaterThan(1000);
  expect(long.filter((code) => sum(code) % 10 !== 0)).toEqual([]);
});
