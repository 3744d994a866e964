/*
 * Measures how long the screen's thread is blocked while 100,000 items are downloaded into a new
 * Chromium profile. The benchmark logs in through a first attachment, starts recording long tasks
 * in the page and detaches. It then waits for the server to see the second request for the time,
 * attaches again and reads the recorded tasks. The terminal is served from `dist/terminal`, so it
 * must have been built before.
 */
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { existsSync, mkdtempSync, readFileSync, rmSync } from 'node:fs';
import type { IncomingMessage } from 'node:http';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { chromium, type Page } from 'playwright-core';
import { createWholesaler } from '../peers/backOffice/data/wholesaler';
import { createServer } from '../peers/server';
import { endFirstDownload, promiseStorage } from '../tests/journeys/terminal';
import type { Figure } from './all.bench.test';
import { timesSlower } from './shared/speed';

export const name = 'Master data: the first download';

const ITEMS = 100_000;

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
  // Port 0 lets Chromium choose a free port, which it writes on the first line of this file in its
  // profile.
  const portFile = join(profile, 'DevToolsActivePort');
  while (!existsSync(portFile)) await wait(100);
  await wait(500);
  const [port] = readFileSync(portFile, 'utf8').split('\n');
  const connect = () => chromium.connectOverCDP(`http://127.0.0.1:${port}`);
  return {
    async attach<T>(work: (page: Page) => Promise<T>): Promise<T> {
      const connection = await connect();
      const result = await work(connection.contexts()[0]?.pages()[0] as Page);
      // Over CDP this ends the connection and leaves Chromium running with its page.
      await connection.close();
      return result;
    },
    async close() {
      const connection = await connect();
      const session = await connection.newBrowserCDPSession();
      // Listened for before the close is sent, or a quick exit could be missed and the wait never
      // end.
      const ended = once(browser, 'exit');
      // The connection may break before the reply comes, which is no failure here.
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
  // Listens before the browser starts, so the first request is counted. Resolving again on later
  // requests has no effect.
  const ended = new Promise<void>((resolve) => {
    server.on('request', ({ url }: IncomingMessage) => {
      if (url?.endsWith('get_server_time')) asked += 1;
      if (asked === 2) resolve();
    });
  });
  const browser = await openBrowser();
  await browser.attach(async (page) => {
    await promiseStorage(page.context(), true);
    await page.goto(`http://localhost:${port}/`);
    await page.getByRole('button', { name: 'Demo Kullanıcı' }).click();
    await page.locator('#login-form button.button-fill').click();
    await page.locator('.dialog.modal-in button').click();
    await page.locator('.veri-indir-modal').waitFor({ timeout: 60_000 });
    await page.evaluate(() => {
      const tasks: number[] = [];
      // On `window` the list outlives this attachment; the second one reads it there, and a reload
      // would lose it.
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
    await endFirstDownload(page);
    return page.evaluate(() => (window as unknown as { tasks: number[] }).tasks);
  });
  await browser.close();
  server.close();
  // Tasks under 50 ms are not reported, so an empty list gives 0. A task of 60 ms on a machine
  // with factor 0.8 counts as 48 ms and passes; with 1.2 it counts as 72 ms and fails.
  const longest = Math.max(0, ...tasks) * (await timesSlower('reference'));
  return {
    figure: `Longest task on the screen's thread while ${ITEMS.toLocaleString('en')} items and all that belongs to them arrive (${seconds.toFixed(0)} s)`,
    measured: longest > 0 ? `${longest.toFixed(0)} ms` : 'below 50 ms',
    limit: '50 ms',
    ok: longest <= 50,
  };
}

export const run = async (): Promise<Figure[]> => [await longestTask()];
