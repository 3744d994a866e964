import sqlite3InitModule from '@sqlite.org/sqlite-wasm';
import { createWholesaler } from '../peers/data/wholesaler';
import { DB_TABLES } from '../src/common/enums';
import { Engine, type SqlValue } from '../src/platform/database';
import type { Stage } from '../src/store/dataSets';
import { importJobs } from '../src/store/import';
import { dbEntities, masterTables } from '../src/store/masterSchema';

export const name = 'Master data: storing a download';

const PAGE = 5000;
const LIMIT = 1.5;
const SETS = ['STOKLAR', 'BARKOD_TANIMLARI', 'STOK_SATIS_FIYAT_LISTELERI'] as const;

/** The best of a few runs, each on an emptied table, in milliseconds. */
function time(prepare: () => void, work: () => void): number {
  let best = Number.POSITIVE_INFINITY;
  for (let run = 0; run < 5; run++) {
    prepare();
    const start = performance.now();
    work();
    best = Math.min(best, performance.now() - start);
  }
  return best;
}

export async function run() {
  const sqlite3 = await sqlite3InitModule();
  const connection = new sqlite3.oo1.DB(':memory:');
  const engine = new Engine(sqlite3, connection);
  engine.attach('master', ':memory:');
  engine.attach('documents', ':memory:');
  engine.run('CREATE TABLE documents.doc (_id, _value)');
  const wholesaler = createWholesaler({ items: 6000 });
  const results: { figure: string; measured: string; limit: string; ok: boolean }[] = [];

  for (const table of SETS) {
    const columns = Object.entries(masterTables[table]).map((column) => column.join(' '));
    engine.run(`CREATE TABLE master.${table} (${columns.join(', ')})`);
    for (const index of dbEntities.indexes.filter((one) => one.table === table)) {
      const unique = index.unique ? 'UNIQUE' : '';
      engine.run(
        `CREATE ${unique} INDEX master.${index.name} ON ${table} (${index.columns.join(', ')})`,
      );
    }
    const rows = wholesaler.rows(table).slice(0, PAGE) as Record<string, SqlValue>[];
    const template = Object.keys(rows[0] ?? {});
    const values = rows.map((row) => template.map((column) => row[column] ?? null));
    const text = JSON.stringify({ d: JSON.stringify({ status: 1, template, data: values }) });
    const empty = () => void engine.run(`DELETE FROM ${table}`);

    const insert = `INSERT OR REPLACE INTO ${table} (${template.join(', ')})
                    VALUES (${template.map(() => '?').join(', ')})`;
    const plain = time(empty, () => {
      connection.transaction(() => {
        const statement = connection.prepare(insert);
        for (const row of values) statement.bind(row).stepReset();
        statement.finalize();
      });
    });
    const parsing = time(empty, () => void JSON.parse(JSON.parse(text).d));

    const veri_tipi = DB_TABLES[table];
    const job = { veri_tipi, table, text, first: true, twins: false, keepBalances: true };
    const merged = time(empty, () => void importJobs.storePage(engine, job)) - parsing;
    const stage: Stage = 'incoming';
    const replaced =
      time(empty, () => {
        importJobs.storePage(engine, { ...job, stage });
        importJobs.completeSet(engine, { veri_tipi, table, stage, statements: [] });
      }) - parsing;

    for (const [way, taken] of Object.entries({ merged, replaced })) {
      results.push({
        figure: `${PAGE} rows of ${table}, ${way}, against one prepared insert (${plain.toFixed(0)} ms)`,
        measured: `${(taken / plain).toFixed(2)} times`,
        limit: `${LIMIT} times`,
        ok: taken / plain <= LIMIT,
      });
    }
  }
  engine.close();
  return results;
}
