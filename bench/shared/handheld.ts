import { cpSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { mainMenu } from '../../tests/journeys/terminal';
import { timesSlower } from './speed';

/*
 * Nothing is slowed down: a browser's own throttling slows the same work by another factor each time. What is
 * measured here is work, which takes `timesSlower` times as long on a handheld.
 */

declare global {
  /** Milliseconds that the database worker has been busy. */
  var workerTime: number;
  /** Milliseconds that the start has taken until the main menu, and the worker's part of them. */
  var started: { elapsed: number; worker: number };
  /** When what was changed just now would be on the screen, were there no frame to wait for. */
  var painted: () => Promise<number>;
  var shown: Promise<number>;
}

/** Runs first in the database worker: each reply tells how long it has been busy in all. */
const CLOCK = `{
  let [open, since, busy] = [0, 0, 0];
  const send = postMessage.bind(globalThis);
  addEventListener('message', () => {
    if (open++ === 0) since = performance.now();
  });
  // After a reload it waits until the last worker has let go of the files: no work, on any device.
  const wait = setTimeout;
  globalThis.setTimeout = (run, delay) => {
    const begun = performance.now();
    return wait(() => {
      since += performance.now() - begun;
      run();
    }, delay);
  };
  globalThis.postMessage = (reply) => {
    const now = performance.now();
    busy += now - since;
    since = now;
    open -= 1;
    send({ ...reply, busy });
  };
}
`;

/** A copy of the build whose database worker measures itself. */
export function clockedBuild(build: string, copy: string): string {
  cpSync(build, copy, { recursive: true });
  const assets = join(copy, 'assets');
  const worker = readdirSync(assets).find((file) => file.startsWith('databaseWorker'));
  const path = join(assets, worker ?? '');
  writeFileSync(path, CLOCK + readFileSync(path, 'utf8'));
  return copy;
}

/** Runs in each page, before its own scripts. */
export function readClock(): void {
  globalThis.workerTime = 0;
  globalThis.Worker = class extends Worker {
    constructor(url: string | URL, options?: WorkerOptions) {
      super(url, options);
      this.addEventListener('message', ({ data }) => {
        globalThis.workerTime = data?.busy ?? globalThis.workerTime;
      });
    }
  };
  // The menu leaves much to be done behind it. The slower the machine, the more of that would be counted here.
  new MutationObserver(async (_, observer) => {
    if (!document.querySelector('.page-current #ekran_satis')) return;
    observer.disconnect();
    globalThis.started = { elapsed: await painted(), worker: workerTime };
    console.debug('started');
  }).observe(document, { subtree: true, childList: true, attributeFilter: ['class'] });
  globalThis.painted = async () => {
    let idle = Number.POSITIVE_INFINITY;
    const noteIdle = () => {
      idle = performance.now();
    };
    void scheduler.postTask(noteIdle, { priority: 'background' });
    await new Promise(requestAnimationFrame);
    // The next frame comes as late on a slow device.
    const waited = Math.max(0, performance.now() - idle);
    // An urgent task that a frame posts runs as soon as that frame has been painted.
    return scheduler.postTask(() => performance.now() - waited, { priority: 'user-blocking' });
  };
}

/** Runs in the page: notes when the first touch, key or scrolling is answered by what `brings` finds. */
function watchFor(brings: string): void {
  const newest = () => [...document.querySelectorAll(brings)].at(-1);
  const before = newest();
  let start = 0;
  const begin = ({ timeStamp }: Event) => {
    start ||= timeStamp;
  };
  const types = ['click', 'keydown', 'scroll'];
  for (const type of types) addEventListener(type, begin, { capture: true });
  globalThis.shown = new Promise((resolve) => {
    const observer = new MutationObserver(async () => {
      if (start === 0 || newest() === before) return;
      observer.disconnect();
      for (const type of types) removeEventListener(type, begin, { capture: true });
      resolve((await painted()) - start);
    });
    observer.observe(document, { subtree: true, childList: true, attributeFilter: ['class'] });
  });
}

/** Milliseconds on a handheld from an act to the frame with another last element of this selector. */
export async function felt(page: Page, brings: string, act: () => Promise<unknown>) {
  await page.evaluate(watchFor, brings);
  await act();
  return (await page.evaluate(() => shown)) * (await timesSlower());
}

/** Ends when the page has noted its main menu: the driver looks for that only now and then. */
export async function startAnew(page: Page): Promise<void> {
  const menu = page.waitForEvent('console', (message) => message.text() === 'started');
  await page.reload({ waitUntil: 'commit' });
  await menu;
}

/**
 * The same for a start, which ends with the main menu. Much of it is no work of the page: files are fetched, and the
 * last page has to let go of them. That takes as long on a handheld as on the machine that the limits are for.
 */
export async function feltStart(page: Page): Promise<number> {
  const session = await page.context().newCDPSession(page);
  await session.send('Performance.enable');
  await startAnew(page);
  const { metrics } = await session.send('Performance.getMetrics');
  await mainMenu(page);
  const { elapsed, worker } = await page.evaluate(() => started);
  // In seconds, since this page was opened.
  const screen = metrics.find(({ name }) => name === 'TaskDuration')?.value ?? Number.NaN;
  const elsewhere = await timesSlower('reference');
  return elapsed * elsewhere + ((await timesSlower()) - elsewhere) * (worker + screen * 1000);
}

/** Waits until a query counts fewer. The driver's own `waitForFunction` takes the promise of an answer for a yes. */
export const countsFewer = (page: Page, than: number, query: string): Promise<void> =>
  page.evaluate(
    async ({ than, query }) => {
      await loadOperations();
      const count = async () => {
        const { rows } = await dbShell.executeSql(`SELECT count(*) AS count FROM ${query}`);
        return Number(rows.item(0)?.count);
      };
      while ((await count()) >= than) await new Promise((resolve) => setTimeout(resolve, 100));
    },
    { than, query },
  );
