/*
 * Kills browsers over and over while they store sales, then compares what their databases hold
 * with what was expected and with what the back office has received. The page in ./killed is built
 * and served once for all. terminalOf wraps a profile that outlives its browser, and
 * killAndCompare opens, reads, sells and kills in a loop before it sends everything. Terminals run
 * beside each other on one server and are told apart by seri_no, which names the profile's folder
 * and picks out its documents.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { availableParallelism, tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { type BrowserContext, chromium, type Page } from 'playwright-core';
import { build } from 'vite';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { createWholesaler } from '../../peers/backOffice/data/wholesaler';
import { createServer } from '../../peers/server';
import { DEMO_PASSWORD } from '../../src/base/settings';
import { findChromium } from '../../tools/chromium.mjs';
import type { Trade } from './killed/page';
import { LIGHT } from './terminal';

/**
 * Shared out among the terminals: with four of them, each goes through 25 rounds.
 */
const KILLS = 100;
/** Terminals that are killed beside each other. */
const TERMINALS = Math.min(availableParallelism(), 4);

const folder = mkdtempSync(join(tmpdir(), 'killed-'));
const wholesaler = createWholesaler({ items: 10 });
/**
 * A killed browser is taken out again, so afterAll finds only those that a failed run has left.
 */
const open = new Set<BrowserContext>();
let server: Awaited<ReturnType<typeof createServer>>;

beforeAll(async () => {
  const root = join(folder, 'page');
  // Without the project's configuration file, what the page needs from it has to be given here.
  await build({
    configFile: false,
    logLevel: 'error',
    root: join(import.meta.dirname, 'killed'),
    define: { __APP_VERSION__: '"0"' },
    worker: { format: 'es' },
    build: { target: 'es2022', outDir: root },
  });
  server = await createServer({ root, port: 0, wholesaler });
});
afterAll(async () => {
  // A terminal that has failed is still open.
  await Promise.all([...open].map((context) => context.close()));
  server.server.closeAllConnections();
  server.server.close();
  rmSync(folder, { recursive: true, force: true });
});

/**
 * A listed process may have ended meanwhile. ESRCH says just that and is passed over; other errors
 * are thrown.
 */
function signalIfAlive(id: number, signal: string): void {
  try {
    process.kill(id, signal);
  } catch (error) {
    if (!(error instanceof Error && 'code' in error && error.code === 'ESRCH')) throw error;
  }
}

/** A terminal with a browser and a profile of its own. After a kill it can be opened again. */
function terminalOf(trade: Trade) {
  let context: BrowserContext | undefined;
  let page: Page;
  return {
    async open(): Promise<Page> {
      // After the kill of a renderer the browser is still there and is used again. After that of a
      // browser a new one starts on the same folder, and so on the same stored data.
      context ??= await chromium.launchPersistentContext(join(folder, trade.seri_no), {
        executablePath: findChromium(),
        args: ['--disable-background-networking', '--disable-quic', ...LIGHT],
      });
      open.add(context);
      page = await context.newPage();
      await page.goto(`http://localhost:${server.port}/`);
      await page.evaluate((trade) => terminal.open(trade), trade);
      return page;
    },
    /** Ends the whole browser in the midst of things, or the page's process with its database worker. */
    async kill(type: 'browser' | 'renderer'): Promise<void> {
      if (!context) throw new Error('The terminal is not open');
      if (type === 'renderer') {
        const session = await context.newCDPSession(page);
        // Waited for before the crash is sent, or the event could go by unnoticed.
        const crashed = page.waitForEvent('crash');
        // The page is gone before it can answer.
        session.send('Page.crash').catch(() => undefined);
        await crashed;
        return page.close();
      }
      const session = await context.browser()?.newBrowserCDPSession();
      // The process ids have to be asked for while the browser can still answer.
      const processes = await session?.send('SystemInfo.getProcessInfo');
      if (!processes) throw new Error('The browser names no processes');
      const closed = context.waitForEvent('close');
      // All are stopped first, so that none can put things in order when it sees another go.
      for (const signal of ['SIGSTOP', 'SIGKILL']) {
        for (const { id } of processes.processInfo) signalIfAlive(id, signal);
      }
      await closed;
      open.delete(context);
      context = undefined;
    },
  };
}

/**
 * Takes every TERMINALS-th kill, starting with its own number: terminal 1 of 4 has 1, 5, 9 and so
 * on up to 97.
 */
async function killAndCompare(number: number): Promise<void> {
  const trade = {
    parola: DEMO_PASSWORD,
    cari_kodu: String(wholesaler.rows('CARI_HESAPLAR')[0]?.cari_kodu),
    stok_kodu: String(wholesaler.rows('STOKLAR')[0]?.stok_kodu),
    depoid: '4',
    seri_no: `K${number}`,
  };
  const killed = terminalOf(trade);
  const read = async (page: Page) => {
    const { sales, books, expected } = await page.evaluate(() => terminal.read());
    expect(books).toEqual(expected);
    return sales;
  };

  // The last number that the page has reported, kept beyond the kill. The next round must find at
  // least as many sales; there may be more, as a sale can be stored without its report getting
  // through.
  let reported = 0;
  for (let kill = number; kill < KILLS; kill += TERMINALS) {
    const page = await killed.open();
    const sales = await read(page);
    expect(sales.length).toBeGreaterThanOrEqual(reported);

    page.on('console', (message) => {
      if (message.type() === 'debug') reported = Number(message.text());
    });
    // Numbering goes on behind the sales found: after 7 of them the next is 8.
    const selling = page.evaluate(([trade, first]) => terminal.sellForEver(trade, first), [
      trade,
      sales.length + 1,
    ] as const);
    // It ends with the page, or fails before.
    selling.catch(() => undefined);
    // The first message shows that selling is under way. With selling in the race, an early
    // failure is thrown here and does not leave the test waiting.
    await Promise.race([selling, page.waitForEvent('console')]);
    // Spreads the moment of the kill over 0 to 199 ms, the same in each run: number 5 waits 185
    // ms, number 6 waits 222 % 200 = 22.
    await Promise.race([selling, wait((kill * 37) % 200)]);
    await killed.kill(kill % 10 === 0 ? 'browser' : 'renderer');
  }

  const page = await killed.open();
  await read(page);
  await page.evaluate(() => terminal.send());
  const sales = await read(page);
  await killed.kill('browser');
  const booked = server.backOffice
    .received()
    .filter(({ evrak }) => evrak.seri_no === trade.seri_no);
  // Sorted, because the order of arrival does not matter. A sale that is missing, unknown or
  // listed twice makes the lists differ.
  expect(booked.map(({ uuid }) => uuid).sort()).toEqual(sales.map(({ uuid }) => uuid).sort());
  expect(booked.some(({ altered, sameNumber }) => altered || sameNumber)).toBe(false);
  expect(sales.every(({ durum }) => durum === 2)).toBe(true);
}

test('killed while it stores, changes and sends sales, a terminal has each of them whole or not at all', {
  timeout: 300_000,
}, async () => {
  const terminals = Array.from({ length: TERMINALS }, (_, number) => killAndCompare(number));
  // One that fails leaves the others to come to their ends.
  await Promise.allSettled(terminals);
  // allSettled swallows failures, so they come out only here, when no terminal needs the shared
  // server any more.
  await Promise.all(terminals);
});
