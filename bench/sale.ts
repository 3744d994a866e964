import type { Page } from 'playwright-core';
import { ARAC_DEPO, birimId } from '../peers/backOffice/data/company';
import { createWholesaler, type Wholesaler } from '../peers/backOffice/data/wholesaler';
import { createServer } from '../peers/server';
import { allRows } from '../tests/journeys/steps';
import { confirmDialog, openTerminal, root, signInAsDemo } from '../tests/journeys/terminal';
import type { Figure } from './all.bench.test';

export const name = 'Scanning into a sale, with 100,000 items';

const LINES = 300;
const MEASURED = 20;
const ROUNDS = 3;
const SCANS = 100;
const PACE = 150;

/** Barcodes of single pieces that the vehicle carries, each of another item. */
function barcodesOf(wholesaler: Wholesaler): string[] {
  const carried = new Set(
    wholesaler
      .rows('stok_miktar')
      .filter(({ depo_kodu, miktar }) => depo_kodu === ARAC_DEPO && Number(miktar) > 1)
      .map(({ stokkodu }) => stokkodu),
  );
  for (const { ana_stok_kodu } of wholesaler.rows('STOK_DEPOZITO')) carried.delete(ana_stok_kodu);
  const found: string[] = [];
  for (const { bar_kodu, stok_kodu, birim } of wholesaler.rows('BARKOD_TANIMLARI')) {
    if (birim === birimId('ADET') && carried.delete(stok_kodu)) found.push(String(bar_kodu));
  }
  return found;
}

/** All items, but one barcode and the prices of one list are enough of most: they take minutes to load. */
function createRange(): Wholesaler {
  const wholesaler = createWholesaler({ items: 100_000, customers: 100 });
  const isSold = new Set(
    wholesaler
      .rows('stok_miktar')
      .flatMap(({ stokkodu, depo_kodu }) => (depo_kodu === ARAC_DEPO ? [stokkodu] : [])),
  );
  for (const table of ['BARKOD_TANIMLARI', 'STOK_SATIS_FIYAT_LISTELERI'] as const) {
    const seen = new Set<unknown>();
    const rows = wholesaler
      .rows(table)
      .filter(
        ({ stok_kodu }) => isSold.has(stok_kodu) || (!seen.has(stok_kodu) && seen.add(stok_kodu)),
      );
    wholesaler.replace(table, rows);
  }
  wholesaler.replace('STOK_SON_MALIYET_FIYATLARI', []);
  return wholesaler;
}

const press = (page: Page, button: string) =>
  page.locator('.page-current').getByRole('button', { name: button }).click();

async function openSale(page: Page, customer: string): Promise<void> {
  await page.locator('#carisecim').click();
  await page.locator('.popup.modal-in input').fill(customer);
  await page.keyboard.press('Enter');
  await page.locator('.popup.modal-in .pick-row', { hasText: customer }).first().click();
  await page.locator('.popup').waitFor({ state: 'detached' });
  await press(page, 'Başla');
  await page.locator('.page-current .scan-mode').first().click();
}

async function leaveSale(page: Page): Promise<void> {
  await press(page, 'Geri Dön');
  await confirmDialog(page, 'Çık');
  await page.locator('#carisecim').waitFor();
}

/** Notes, inside the page, when each Enter was pressed, when its line was painted, and long frames. */
function watch(): void {
  globalThis.watched = { times: [], frames: [] };
  let pressed = 0;
  addEventListener(
    'keydown',
    ({ key, timeStamp }) => {
      if (key === 'Enter') pressed = timeStamp;
    },
    { capture: true },
  );
  const painted = new MessageChannel();
  painted.port1.onmessage = () => {
    if (pressed > 0) watched.times.push(performance.now() - pressed);
    pressed = 0;
  };
  new MutationObserver((changes) => {
    const isLine = ({ target }: MutationRecord) => (target as Element).closest?.('.lines');
    // A task that a frame posts runs when that frame has been painted.
    if (changes.some(isLine)) requestAnimationFrame(() => painted.port2.postMessage(0));
  }).observe(document, { childList: true, subtree: true });
  new PerformanceObserver((list) => {
    for (const { duration } of list.getEntries()) watched.frames.push(duration);
  }).observe({ type: 'long-animation-frame' });
}

interface Watched {
  times: number[];
  frames: number[];
}
declare global {
  var watched: Watched;
}

/** Types as a scanner does, each when the line of the last one is on the screen. */
async function scan(page: Page, barcodes: readonly string[]): Promise<Watched> {
  await page.evaluate(() => Object.assign(watched, { times: [], frames: [] }));
  for (const [n, barcode] of barcodes.entries()) {
    await page.keyboard.type(barcode);
    await page.keyboard.press('Enter');
    await page.waitForFunction((lines) => watched.times.length > lines, n);
  }
  return page.evaluate(() => watched);
}

const middle = (times: number[]): number =>
  times.sort((a, b) => a - b)[times.length >> 1] as number;

/** Sends scans at the pace of a fast scanner, whatever the terminal makes of them. */
async function rush(page: Page, barcodes: readonly string[]): Promise<boolean> {
  const start = performance.now();
  for (const [n, barcode] of barcodes.entries()) {
    await page.waitForTimeout(Math.max(0, start + n * PACE - performance.now()));
    await page.keyboard.type(barcode);
    await page.keyboard.press('Enter');
  }
  await page.waitForTimeout(1000);
  const lines = await allRows(page);
  return (
    lines.length === barcodes.length &&
    lines
      .reverse()
      .every((text, n) => text.includes(barcodes[n] as string) && text.includes('(1) 1,00 '))
  );
}

export async function run(): Promise<Figure[]> {
  const wholesaler = createRange();
  const barcodes = barcodesOf(wholesaler);
  const customer = String(wholesaler.rows('CARI_HESAPLAR')[0]?.cari_adi);
  const server = await createServer({ root, port: 0, wholesaler });
  const terminal = await openTerminal({ server });
  const { page } = terminal;
  await signInAsDemo(terminal, 600_000);
  await page.evaluate(watch);
  await page.locator('#ekran_satis').click();

  const best = { empty: Number.POSITIVE_INFINITY, full: Number.POSITIVE_INFINITY };
  let longest = Number.POSITIVE_INFINITY;
  // In turns, the best of some: what else the machine does must not decide.
  for (let round = 0; round < ROUNDS; round++) {
    await openSale(page, customer);
    const empty = await scan(page, barcodes.slice(0, MEASURED));
    await scan(page, barcodes.slice(MEASURED, LINES));
    const full = await scan(page, barcodes.slice(LINES, LINES + MEASURED));
    best.empty = Math.min(best.empty, middle(empty.times));
    best.full = Math.min(best.full, middle(full.times));
    longest = Math.min(longest, Math.max(0, ...full.frames));
    await leaveSale(page);
  }

  await openSale(page, customer);
  const isComplete = await rush(page, barcodes.slice(0, SCANS));
  await terminal.close();

  const ratio = best.full / best.empty;
  return [
    {
      figure: `From Enter to the line on screen: ${LINES} lines against an empty document`,
      measured: `${ratio.toFixed(2)} times (${best.full.toFixed(1)} ms against ${best.empty.toFixed(1)} ms)`,
      limit: '2 times',
      ok: ratio <= 2,
    },
    {
      figure: `Longest frame while scanning into ${LINES} lines`,
      measured: longest === 0 ? 'below 50 ms' : `${longest.toFixed(0)} ms`,
      limit: '50 ms',
      ok: longest <= 50,
    },
    {
      figure: `${SCANS} scans, one every ${PACE} ms`,
      measured: isComplete ? 'each added once, in order' : 'not what was scanned',
      limit: 'each added once, in order',
      ok: isComplete,
    },
  ];
}
