/*
 * Measures in a real Chromium what one changed order costs in a long list. run() bundles
 * marketplace/page.ts in memory, loads the result into a blank page and calls the global redrawOne
 * that the bundle defines there. Lists of 10 and of 500 orders are measured in turns; the figures
 * compare their times and count the cards touched.
 */
import { join } from 'node:path';
import { chromium } from 'playwright-core';
import * as v from 'valibot';
import { build } from 'vite';
import { WaitingOrders } from '../src/services/marketplace/rows';
import { findChromium } from '../tools/chromium.mjs';
import type { Figure } from './all.bench.test';
import { inTurns } from './shared/timing';

export const name = 'The live order list';

const LIMIT = 2;

/**
 * Parsing throws on a row that does not fit the schema, so the values must keep this order. The
 * dates lie 60,000 ms, a minute, apart.
 */
const ordersOf = (length: number) =>
  v.parse(
    WaitingOrders,
    Array.from({ length }, (_, n) => [
      'PZR',
      n,
      `/Date(${1.8e12 + n * 60_000})/`,
      'C1',
      'Ayşe',
      n % 2,
      `guid-${n}`,
      9_000_000 + n,
      100 + n,
      null,
      n,
    ]),
  );

export async function run(): Promise<Figure[]> {
  const entry = join(import.meta.dirname, 'marketplace/page.ts');
  const built = await build({
    configFile: false,
    logLevel: 'silent',
    resolve: { conditions: ['browser', 'production'] },
    define: { __APP_VERSION__: '""' },
    build: { write: false, lib: { entry, formats: ['iife'], name: 'bench', cssFileName: 'bench' } },
  });
  const browser = await chromium.launch({ executablePath: findChromium() });
  try {
    const page = await browser.newPage({ viewport: { width: 360, height: 640 } });
    // build() may give one result, an array, or a watcher, which has no output and is skipped.
    // Styles are added too, since the timed redraw includes the layout.
    for (const file of [built].flat().flatMap((it) => ('output' in it ? it.output : []))) {
      if (file.type === 'chunk') await page.addScriptTag({ content: file.code });
      else await page.addStyleTag({ content: String(file.source) });
    }
    const measure = (length: number) =>
      page.evaluate((orders) => redrawOne(orders), ordersOf(length));
    let touched = 0;
    const [few, many] = await inTurns(15, [
      async () => (await measure(10)).time,
      async () => {
        const among = await measure(500);
        // Keeps the worst of the runs, so a single one that touches a second card fails the
        // figure.
        touched = Math.max(touched, among.touched);
        return among.time;
      },
    ]);
    return [
      {
        figure: 'Cards touched by one changed order among 500',
        measured: String(touched),
        limit: '1',
        ok: touched === 1,
      },
      {
        figure: 'Its redraw, from the loaded list to the layout: among 500 against among 10',
        measured: `${(many / few).toFixed(2)} times (${many.toFixed(0)} µs against ${few.toFixed(0)} µs)`,
        limit: `${LIMIT} times`,
        ok: many / few <= LIMIT,
      },
    ];
  } finally {
    await browser.close();
  }
}
