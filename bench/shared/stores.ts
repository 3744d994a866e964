/*
 * Fills in-memory databases with generated master data, and times the same work in a small and a
 * large one. A store is filled through the calls that the application itself uses, and has to be
 * made current again before work can run in it. The comparison switches between the two stores in
 * every round and gives a median for each, in the order in which they were passed.
 */
import { birimId } from '../../peers/backOffice/data/company';
import { createWholesaler } from '../../peers/backOffice/data/wholesaler';
import type { Database, SqlValue } from '../../src/platform/database';
import { openDatabases } from '../../src/store/databases';
import { openMemoryStore } from '../../src/store/memoryStore';
import { loadCachedData } from '../../src/store/referenceCache';
import type { MasterTable } from '../../src/store/schema/masterSchema';
import { setUpDatabases } from '../../src/store/schema/setUp';
import { rebuildSearchIndex } from '../../src/store/search/searchIndex';
import { inTurns, timed } from './timing';

export const SCANS = 500;
const TABLES: readonly MasterTable[] = [
  'STOKLAR',
  'BARKOD_TANIMLARI',
  'STOK_SATIS_FIYAT_LISTELERI',
  'SATIS_SARTLARI',
  'stok_miktar',
  'CARI_HESAPLAR',
  'CARI_STOK_TEMIN',
  'STOK_BIRIMLERI',
  'DEPOLAR',
  'DOVIZ',
  'FIYAT_TANIMLARI',
  'terazi_barkod',
];

export interface Store {
  items: number;
  database: Database;
  barcodes: string[];
  customer: string;
}

export async function openStore(items: number): Promise<Store> {
  const database = await openMemoryStore();
  const wholesaler = createWholesaler({ items });
  for (const table of TABLES) {
    const rows = wholesaler.rows(table) as Record<string, SqlValue>[];
    const columns = Object.keys(rows[0] ?? {});
    // The rows of a batch travel as one bound JSON text, each as an array. `value ->> 2` takes the
    // third element, so the values must stand in the order of `columns`.
    const sql = `INSERT INTO ${table} (${columns.join(', ')})
                 SELECT ${columns.map((_, n) => `value ->> ${n}`).join(', ')} FROM json_each(?)`;
    // 12,000 rows go in as 5000, 5000 and 2000. An empty table never gets here, so its statement
    // without columns is not run.
    for (let from = 0; from < rows.length; from += 5000) {
      const values = rows.slice(from, from + 5000).map((row) => columns.map((it) => row[it]));
      await database.run(sql, [JSON.stringify(values)]);
    }
  }
  await loadCachedData();
  await rebuildSearchIndex();
  const codes = wholesaler
    .rows('BARKOD_TANIMLARI')
    .filter(({ birim }) => birim === birimId('ADET'));
  // Spreads the scans evenly over the codes: of 2000 codes it takes numbers 0, 4, 8 and so on, and
  // of 250 each one twice.
  const barcodes = Array.from({ length: SCANS }, (_, n) =>
    String(codes[Math.floor((n * codes.length) / SCANS)]?.bar_kodu),
  );
  const customer = String(wholesaler.rows('SATIS_SARTLARI')[0]?.cari_kodu);
  return { items, database, barcodes, customer };
}

/** Every operation asks the database in use. */
export async function use(store: Store): Promise<void> {
  await openDatabases(store.database, 'test');
  await setUpDatabases();
  await loadCachedData();
}

/** What `work` takes in each store. */
export function compare(
  [small, large]: readonly [Store, Store],
  work: (store: Store) => Promise<unknown>,
) {
  const within = (store: Store) => async () => {
    await use(store);
    // Changing the store has dropped the prepared statements.
    await work(store);
    // Only this second run is timed; the first one and the change of store stay outside the
    // figure.
    return timed(() => work(store));
  };
  return inTurns(15, [within(small), within(large)]);
}
