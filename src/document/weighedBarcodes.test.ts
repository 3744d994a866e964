/*
 * Runs barcodes through the removal of their weight, with three scale layouts in a memory store.
 */
import { beforeAll, expect, test } from 'vitest';
import { db } from '../store/databases';
import { openMemoryStore } from '../store/memoryStore';
import { loadCachedData } from '../store/referenceCache';
import { withoutWeight } from './weighedBarcodes';

beforeAll(async () => {
  await openMemoryStore();
  await db.run(`INSERT INTO terazi_barkod (id, barkod_tip, icerik_tipi, baslangic_degeri)
                VALUES (1, 16, 2, '27'), (2, 20, 2, '28'), (3, 16, 1, '29')`);
  // Has to follow the insert, because layouts are looked up in the cached rows.
  await loadCachedData();
});

// Prefix 29 has icerik_tipi 1 and the last barcode has 14 digits, over the limit of 13, so both
// come back whole.
test.each([
  ['2712345006504', '2712345'],
  ['2712345', '2712345'],
  ['2812345678904', '28123456'],
  ['2912345006504', '2912345006504'],
  ['27123450065041', '27123450065041'],
])('%s is known as %s', (barkod, expected) => expect(withoutWeight(barkod)).toBe(expected));
