import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { existsSync, mkdtempSync, readFileSync, rmSync } from 'node:fs';
import type { IncomingMessage } from 'node:http';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import sqlite3InitModule from '@sqlite.org/sqlite-wasm';
import { chromium, type Page } from 'playwright-core';
import { createWholesaler } from '../peers/backOffice/data/wholesaler';
import { createServer } from '../peers/server';
import { DB_TABLES } from '../src/domain/enums';
import { Engine, type SqlValue } from '../src/platform/database';
import { importJobs } from '../src/store/import/import';
import { dbEntities, masterTables } from '../src/store/schema/masterSchema';
import { indexOf, searchSources } from '../src/store/search/searchJobs';
import type { Figure } from './all.bench.test';

export const name = 'Master data: storing a download';

const ITEMS = 100_000;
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

async function againstPlainInsert(): Promise<Figure[]> {
  const sqlite3 = await sqlite3InitModule();
  const connection = new sqlite3.oo1.DB(':memory:');
  const engine = new Engine(sqlite3, connection);
  engine.attach('master', ':memory:');
  engine.attach('documents', ':memory:');
  engine.run('CREATE TABLE documents.doc (_id, _value)');
  const wholesaler = createWholesaler({ items: 6000 });
  const results: Figure[] = [];

  for (const [table, columns] of Object.entries(masterTables)) {
    const list = Object.entries(columns).map((column) => column.join(' '));
    engine.run(`CREATE TABLE master.${table} (${list.join(', ')})`);
  }
  for (const { name: index, table, columns, unique } of dbEntities.indexes) {
    engine.run(
      `CREATE ${unique ? 'UNIQUE' : ''} INDEX master.${index} ON ${table} (${columns.join(', ')})`,
    );
  }
  const searchIndex = `CREATE VIRTUAL TABLE IF NOT EXISTS master.${indexOf('STOKLAR')}
    USING fts5(${Object.keys(searchSources.STOKLAR.fields).join(', ')}, tokenize = 'trigram case_sensitive 1', detail = none, columnsize = 0)`;

  for (const table of SETS) {
    const rows = wholesaler.rows(table).slice(0, PAGE) as Record<string, SqlValue>[];
    const template = Object.keys(rows[0] ?? {});
    const values = rows.map((row) => template.map((column) => row[column] ?? null));
    const text = JSON.stringify({ d: JSON.stringify({ status: 1, template, data: values }) });
    const reply = new TextEncoder().encode(text).buffer;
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

    const veri_tipi = DB_TABLES[table];
    const job = { veri_tipi, table, first: true, last: true, twins: false, keepBalances: true };
    for (const stage of [undefined, 'incoming'] as const) {
      let id = 0;
      const taken = time(
        () => {
          empty();
          // Changed rows are indexed along; a replacement leaves that for later.
          engine.run(searchIndex);
          id = importJobs.readPage(engine, { reply, veri_tipi }).id;
        },
        () => importJobs.storePage(engine, { ...job, id, ...(stage && { stage }), statements: [] }),
      );
      const way = stage ? 'replaced' : 'merged';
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

/**
 * Chromium with nobody attached but now and then: a debugger reads every reply along, on the screen's
 * thread. It has a profile on the disk, as a phone has: in a private window files are slow.
 */
async function openBrowser() {
  const profile = mkdtempSync(join(tmpdir(), 'download-'));
  const browser = spawn(
    process.env.CHROMIUM ?? '/usr/bin/chromium',
    [
      '--headless=new',
      '--no-sandbox',
      '--disable-background-networking',
      '--remote-debugging-port=0',
      `--user-data-dir=${profile}`,
      'about:blank',
    ],
    { stdio: 'ignore' },
  );
  const portFile = join(profile, 'DevToolsActivePort');
  while (!existsSync(portFile)) await wait(100);
  await wait(500);
  const [port] = readFileSync(portFile, 'utf8').split('\n');
  const connect = () => chromium.connectOverCDP(`http://127.0.0.1:${port}`);
  return {
    async attach<T>(work: (page: Page) => Promise<T>): Promise<T> {
      const connection = await connect();
      const result = await work(connection.contexts()[0]?.pages()[0] as Page);
      await connection.close();
      return result;
    },
    async close() {
      const connection = await connect();
      const session = await connection.newBrowserCDPSession();
      const ended = once(browser, 'exit');
      await session.send('Browser.close').catch(() => {});
      await ended;
      rmSync(profile, { recursive: true, force: true, maxRetries: 20 });
    },
  };
}

/** How long the screen does not answer while everything is downloaded for the first time. */
async function longestTask(): Promise<Figure> {
  const wholesaler = createWholesaler({ items: ITEMS });
  const { server, port } = await createServer({ root: 'dist/terminal', port: 0, wholesaler });
  // The terminal asks for the time when a download begins and when it ends.
  let asked = 0;
  const ended = new Promise<void>((resolve) => {
    server.on('request', ({ url }: IncomingMessage) => {
      if (url?.endsWith('get_server_time')) asked += 1;
      if (asked === 2) resolve();
    });
  });
  const browser = await openBrowser();
  await browser.attach(async (page) => {
    await page.goto(`http://localhost:${port}/`);
    await page.getByRole('button', { name: 'Demo Kullanıcı' }).click();
    await page.locator('#login-form button.button-fill').click();
    await page.locator('.dialog.modal-in button').click();
    await page.locator('.veri-indir-modal').waitFor({ timeout: 60_000 });
    await page.evaluate(() => {
      const tasks: number[] = [];
      Object.assign(window, { tasks });
      new PerformanceObserver((list) => {
        for (const { duration } of list.getEntries()) tasks.push(duration);
      }).observe({ entryTypes: ['longtask'] });
    });
  });
  const start = performance.now();
  await ended;
  const seconds = (performance.now() - start) / 1000;
  const tasks = await browser.attach(async (page) => {
    await page.locator('.veri-indir-modal').waitFor({ state: 'detached' });
    const complaint = page.locator('.dialog-text');
    if (await complaint.isVisible()) throw new Error(await complaint.innerText());
    return page.evaluate(() => (window as unknown as { tasks: number[] }).tasks);
  });
  await browser.close();
  server.close();
  return {
    figure: `Longest task on the screen's thread while ${ITEMS.toLocaleString('en')} items and all that belongs to them arrive (${seconds.toFixed(0)} s)`,
    measured: tasks.length > 0 ? `${Math.max(...tasks).toFixed(0)} ms` : 'below 50 ms',
    limit: '50 ms',
    ok: tasks.length === 0,
  };
}

export const run = async (): Promise<Figure[]> => [
  ...(await againstPlainInsert()),
  await longestTask(),
];
