/*
 * Measures how much the first load transfers up to the main menu, and how much longer a start
 * takes with many items than with few. The transfer is summed at the server while a new terminal
 * signs in. Afterwards that terminal and a large one are reloaded in turns, and the ratio of their
 * medians is held against its limit.
 */
import { readdirSync } from 'node:fs';
import type { IncomingMessage, ServerResponse } from 'node:http';
import type { Page } from 'playwright-core';
import { createWholesaler } from '../peers/backOffice/data/wholesaler';
import { createServer } from '../peers/server';
import { openTerminal, root, signInAsDemo } from '../tests/journeys/terminal';
import type { Figure } from './all.bench.test';
import { readClock, startAnew } from './shared/handheld';
import { openLargeTerminal } from './shared/largeTerminal';
import { inTurns } from './shared/timing';

export const name = 'First load and start';

const FIRST_LOAD = 900;
const ROUNDS = 9;

/** Milliseconds from the start of the page until the main menu is on the screen. */
const startTime = (page: Page) => async (): Promise<number> => {
  await startAnew(page);
  return page.evaluate(() => started.elapsed);
};

export async function run(): Promise<Figure[]> {
  const server = await createServer({
    root,
    port: 0,
    wholesaler: createWholesaler({ items: 100 }),
  });
  let transferred = 0;
  let counting = true;
  let menuLoaded = false;
  // At the server: the worker that loads the database reports to nobody else.
  server.server.on('request', ({ url }: IncomingMessage, response: ServerResponse) => {
    if (url?.startsWith('/pelmorapi')) return;
    // The service worker, which fetches everything else, must not come before the menu.
    if (url === '/sw.js') counting = false;
    // Becomes true only when this file is requested while counting is still on, and then stays
    // true. Otherwise the sum would lack a part of the load, so `ok` fails however small it is.
    if (url?.startsWith('/assets/workgroup')) menuLoaded ||= counting;
    if (!counting) return;
    // Whether a reply counts is decided when its request arrives: one that is still under way when
    // counting ends is added all the same. A reply without a length adds 0.
    response.on('finish', () => {
      transferred += Number(response.getHeader('content-length') ?? 0);
    });
  });
  const small = await openTerminal({ server });
  await signInAsDemo(small);

  const large = await openLargeTerminal();
  // An init script takes effect from the next load on. The reloads below depend on it, as they
  // wait for the message that it logs and then read `started`.
  for (const { page } of [large, small]) await page.addInitScript(readClock);
  const [many, few] = await inTurns(ROUNDS, [startTime(large.page), startTime(small.page)]);
  const ratio = many / few;
  await small.close();
  await large.close();

  const kilobytes = transferred / 1024;
  const screens = readdirSync(`${root}/assets`).filter((file) => file.endsWith('.js')).length;
  return [
    {
      figure: `First load to the main menu, compressed (${screens} script files in all)`,
      measured: `${kilobytes.toFixed(0)} KB`,
      limit: `${FIRST_LOAD} KB`,
      ok: menuLoaded && kilobytes <= FIRST_LOAD,
    },
    {
      figure: 'Start to the main menu, 100,000 items against 100',
      measured: `${ratio.toFixed(2)} times`,
      limit: '1.2 times',
      ok: ratio <= 1.2,
    },
  ];
}
