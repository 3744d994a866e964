import { chromium } from 'playwright-core';
import { findChromium } from '../../tools/chromium.mjs';
import { least, middle } from './timing';

/** Milliseconds of the fixed piece of work on the machine for which the limits were set. */
const WORK = 15.5;
/** A rugged handheld is so many times slower than that machine. */
const HANDHELD = 6;

/**
 * Runs in a page: sorts names, in milliseconds. It needs hardly any memory: what a browser has given back to the
 * system, it gets anew at a price that changes from minute to minute.
 */
function work(): number {
  const names = Array.from({ length: 1000 }, (_, n) => `Çay ${(n * 7919) % 1000} şişe`);
  const sort = () => names.toSorted((a, b) => a.localeCompare(b, 'tr'));
  sort();
  const start = performance.now();
  for (let n = 0; n < 12; n++) sort();
  return performance.now() - start;
}

/** As the figures are measured, so that a busy machine adds as much to it as to them. */
async function measure(): Promise<number> {
  const browser = await chromium.launch({ executablePath: findChromium() });
  const page = await browser.newPage();
  const times: number[] = [];
  for (let n = 0; n < 20; n++) times.push(await least(() => page.evaluate(work)));
  await browser.close();
  const taken = middle(times);
  console.log(`A fixed piece of work takes ${taken.toFixed(1)} ms; the limits are for ${WORK} ms`);
  return taken;
}

let measured: Promise<number> | undefined;

/** How many times slower than this machine another is: a rugged handheld, or the one that the limits are for. */
export async function timesSlower(machine: 'handheld' | 'reference' = 'handheld'): Promise<number> {
  measured ??= measure();
  return ((machine === 'handheld' ? HANDHELD : 1) * WORK) / (await measured);
}
