import { chromium } from 'playwright-core';
import { findChromium } from '../../tools/chromium.mjs';
import { least, middle } from './timing';

/** Milliseconds of the fixed piece of work on the machine for which the limits were set. */
const WORK = 16;
/** A rugged handheld is so many times slower than that machine. */
const HANDHELD = 6;

/** Runs in a page: what screens are made of, in milliseconds. */
function work(): number {
  const start = performance.now();
  const rows = Array.from({ length: 1000 }, (_, n) => ({ no: (n * 7919) % 1000, ad: `Çay ${n}` }));
  const sorted = (JSON.parse(JSON.stringify(rows)) as typeof rows)
    .map((row) => ({ ...row, key: row.ad.toLocaleUpperCase('tr').normalize('NFD') }))
    .sort((a, b) => a.no - b.no || a.key.localeCompare(b.key, 'tr'));
  const list = document.createElement('div');
  list.innerHTML = sorted.map(({ ad, no }) => `<p><b>${ad}</b> <i>${no}</i></p>`).join('');
  document.body.append(list);
  const isDrawn = list.offsetHeight > 0;
  list.remove();
  return isDrawn ? performance.now() - start : Number.NaN;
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
