import { cpSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { mainMenu } from '../../tests/journeys/terminal';

/** A rugged handheld is so many times slower than the machine that builds this. */
const SLOWER = 6;

declare global {
  /** Milliseconds that the database worker has been busy. */
  var workerTime: number;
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

/** A copy of the build whose database worker measures itself: a browser slows only the page down. */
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
}

export async function slowDown(page: Page): Promise<void> {
  const session = await page.context().newCDPSession(page);
  await session.send('Emulation.setCPUThrottlingRate', { rate: SLOWER });
}

/** Runs in the page: notes when the first touch, key or scrolling is answered by what `brings` finds. */
function watchFor({ brings, slower }: { brings: string; slower: number }): void {
  const newest = () => [...document.querySelectorAll(brings)].at(-1);
  const before = newest();
  let start = 0;
  let worker = 0;
  const begin = ({ timeStamp }: Event) => {
    if (start > 0) return;
    start = timeStamp;
    worker = workerTime;
  };
  const types = ['click', 'keydown', 'scroll'];
  for (const type of types) addEventListener(type, begin, { capture: true });
  globalThis.shown = new Promise((resolve) => {
    const painted = () => {
      for (const type of types) removeEventListener(type, begin, { capture: true });
      resolve(performance.now() - start + (slower - 1) * (workerTime - worker));
    };
    const observer = new MutationObserver(() => {
      if (start === 0 || newest() === before) return;
      observer.disconnect();
      // An urgent task that a frame posts runs as soon as that frame has been painted.
      requestAnimationFrame(() => scheduler.postTask(painted, { priority: 'user-blocking' }));
    });
    observer.observe(document, { subtree: true, childList: true, attributeFilter: ['class'] });
  });
}

/** Milliseconds on a handheld from an act to the frame with another last element of this selector. */
export async function felt(page: Page, brings: string, act: () => Promise<unknown>) {
  await page.evaluate(watchFor, { brings, slower: SLOWER });
  await act();
  return page.evaluate(() => shown);
}

/** The same for a start, which ends with the main menu. */
export async function feltStart(page: Page): Promise<number> {
  await page.reload();
  await mainMenu(page);
  return page.evaluate((slower) => performance.now() + (slower - 1) * workerTime, SLOWER);
}
