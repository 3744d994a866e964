import sqlite3InitModule from '@sqlite.org/sqlite-wasm';
import { createWholesaler } from '../peers/backOffice/data/wholesaler';
import { Engine, type SqlValue } from '../src/platform/database';
import { db } from '../src/store/databases';
import { DB_TABLES } from '../src/store/import/dataSets';
import type { PageJob } from '../src/store/import/import';
import { openMemoryStore } from '../src/store/memoryStore';
import { forgetSearchIndex } from '../src/store/search/searchJobs';
import type { Figure } from './all.bench.test';
import { inTurns, timed } from './shared/timing';

export const name = 'Master data: storing a download';

const ROWS = 30_000;
const PAGE = 5000;
const ROUNDS = 15;
/** It is 1.3 to 1.4 on a quiet machine, and up to 1.6 on one that has much else to do. */
const LIMIT = 1.8;
const SETS = ['STOKLAR', 'BARKOD_TANIMLARI', 'STOK_SATIS_FIYAT_LISTELERI'] as const;

interface DataSet {
  table: (typeof SETS)[number];
  template: string[];
  pages: SqlValue[][][];
}

/**
 * The least that the engine needs for the same table and indexes: a page a transaction, plain prepared
 * inserts, and values bound by SQLite's own functions without the package's wrappers.
 */
async function directBinds({ table, template, pages }: DataSet): Promise<() => Promise<number>> {
  const sqlite3 = await sqlite3InitModule();
  const layout = await db.rows<{ sql: string }>(
    'SELECT sql FROM master.sqlite_schema WHERE tbl_name = ? COLLATE NOCASE ORDER BY rowid',
    [table],
  );

  return async () => {
    const engine = new Engine(sqlite3, new sqlite3.oo1.DB(':memory:'));
    engine.batch(layout);
    const target = `${table} (${template.join()}) VALUES (${template.map(() => '?').join()})`;
    const taken = await timed(() => {
      for (const rows of pages) {
        engine.atomic(() => engine.insertEach(target, rows, [...template.keys()]));
      }
    });
    engine.close();
    return taken;
  };
}

/** Into an empty table, as a download does it. Like the baseline, it starts from parsed rows. */
function download({ table, template, pages }: DataSet, stage?: PageJob['stage']) {
  const veri_tipi = DB_TABLES[table];
  return async () => {
    // Searches get their index after a download.
    await db.batch([{ sql: `DELETE FROM ${table}` }, ...forgetSearchIndex(table)]);
    let taken = 0;
    for (const [page, data] of pages.entries()) {
      const text = JSON.stringify({ d: JSON.stringify({ status: 1, template, data }) });
      const reply = new TextEncoder().encode(text);
      const { id } = await db.job('readPage', { reply: reply.buffer, veri_tipi });
      const last = page === pages.length - 1;
      const job = { id, veri_tipi, table, page, last, twins: false };
      taken += await timed(() =>
        db.job('storePage', {
          ...job,
          ...(stage && { stage }),
          statements: [],
        }),
      );
    }
    return taken + (await timed(() => db.job('dropRetired')));
  };
}

export async function run(): Promise<Figure[]> {
  await openMemoryStore();
  const wholesaler = createWholesaler({ items: ROWS, customers: 100 });
  const figures: Figure[] = [];
  for (const table of SETS) {
    const rows = wholesaler.rows(table) as Record<string, SqlValue>[];
    const template = Object.keys(rows[0] ?? {});
    const pages = Array.from({ length: ROWS / PAGE }, (_, n) =>
      rows.slice(n * PAGE, (n + 1) * PAGE).map((row) => template.map((it) => row[it] ?? null)),
    );
    const set = { table, template, pages };
    const [direct, merged, replaced] = await inTurns(
      ROUNDS,
      [await directBinds(set), download(set), download(set, 'incoming')],
      // Other work slows the two down by different amounts, and the median with them.
      (times) => Math.min(...times),
    );
    for (const [way, taken] of Object.entries({ merged, replaced })) {
      figures.push({
        figure: `${ROWS.toLocaleString('en')} rows of ${table}, ${way}, against direct binds`,
        measured: `${(taken / direct).toFixed(2)} times (${taken.toFixed(0)} ms against ${direct.toFixed(0)} ms)`,
        limit: `${LIMIT} times`,
        ok: taken / direct <= LIMIT,
      });
    }
  }
  return figures;
}
