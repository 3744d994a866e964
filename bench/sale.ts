/*
 * Measures scanning into a sale in a real browser: into an empty and a long document, at a fixed
 * fast pace, and during a background download. run() prepares one terminal and opens a new sale
 * for each part, leaving the one before it first. The rounds give times and frames, rush() checks
 * that no scan is lost or doubled, and whileReplacing() compares scans at rest with scans during
 * the download. That download is started early through the timer that catchTimer() intercepts in
 * the page.
 */
import type { Page } from 'playwright-core';
import type { Wholesaler } from '../peers/backOffice/data/wholesaler';
import { allRows } from '../tests/journeys/steps';
import { confirmDialog, mainMenu } from '../tests/journeys/terminal';
import type { Figure } from './all.bench.test';
import { postBeside } from './shared/fetcher';
import { openLargeTerminal, PERIOD } from './shared/largeTerminal';
import { barcodesOf, openSale, press, scan, sendScans, watch } from './shared/scanning';
import { timesSlower } from './shared/speed';
import { middle } from './shared/timing';

export const name = 'Scanning into a sale, with 100,000 items';

const LINES = 300;
const MEASURED = 20;
const ROUNDS = 2;
const SCANS = 100;
const PACE = 150;
const REPLACED = ['STOKLAR', 'BARKOD_TANIMLARI', 'STOK_SATIS_FIYAT_LISTELERI'] as const;

async function leaveSale(page: Page): Promise<void> {
  await press(page, 'Geri Dön');
  await confirmDialog(page, 'Çık');
  await page.locator('#carisecim').waitFor();
}

/** Sends scans at the pace of a fast scanner, whatever the terminal makes of them. */
async function rush(page: Page, barcodes: readonly string[]): Promise<boolean> {
  await sendScans(page, barcodes, PACE);
  // The rows are read from the newest down, so they are reversed to match the order of the scans.
  // Comparing the count, the barcode and a quantity of one catches a scan that was lost, doubled
  // or out of place.
  const lines = await allRows(page);
  return (
    lines.length === barcodes.length &&
    lines
      .reverse()
      .every((text, n) => text.includes(barcodes[n] as string) && text.includes('(1) 1,00 '))
  );
}

/**
 * Sorts a copy, so the caller keeps its order. Of 100 times it takes place 95, the 96th smallest.
 * The list must not be empty.
 */
const percentile95 = (times: readonly number[]): number =>
  times.toSorted((a, b) => a - b)[Math.floor(times.length * 0.95)] as number;

declare global {
  /** Starts the periodic download before its time, and ends with it. */
  var downloadNow: () => Promise<void>;
}

/** Catches the timer of the periodic download, which is set again when a download has ended. */
function catchTimer(period: number): void {
  const { setTimeout } = window;
  let ended = () => {};
  Object.assign(window, {
    setTimeout(ring: () => void, delay?: number, ...args: unknown[]) {
      // The delay is what tells the download's timer from others, so `period` must equal it
      // exactly, in ms. When that timer is set again, the download has ended, and ended() resolves
      // the promise of downloadNow(); the first time it does nothing.
      if (delay === period) {
        ended();
        globalThis.downloadNow = () =>
          new Promise((resolve) => {
            // Set before ring() starts the download, so that even an end that comes at once is
            // noticed.
            ended = resolve;
            ring();
          });
      }
      return setTimeout(ring, delay, ...args);
    },
  });
}

/** Scans for as long as a download in the background replaces items, barcodes and prices. */
async function whileReplacing(
  page: Page,
  wholesaler: Wholesaler,
  barcodes: readonly string[],
): Promise<Figure> {
  const atRest = (await scan(page, barcodes.slice(0, SCANS))).times;
  // Changes the first row of each table in the server's own data, in place. An empty table is
  // passed over.
  for (const table of REPLACED) Object.assign(wholesaler.rows(table)[0] ?? {}, { firma_no: 2 });
  await page.evaluate(async (tables) => {
    await loadOperations();
    for (const table of tables) setlocalstorage(`son_veri_tarihi_${table}`, '');
  }, REPLACED);
  let isRunning = true;
  const download = page
    .evaluate(() => downloadNow())
    .finally(() => {
      isRunning = false;
    });
  const during: number[] = [];
  // Scans in groups of 20 until the download settles, starting again at the first barcode after
  // the last. 300 is a multiple of 20, so the groups stay whole.
  for (let n = 0; isRunning; n = (n + MEASURED) % barcodes.length) {
    during.push(...(await scan(page, barcodes.slice(n, n + MEASURED))).times);
  }
  // Throws here if the download failed, so its times are not reported.
  await download;
  const [rest, busy] = [percentile95(atRest), percentile95(during)];
  return {
    figure: `Scan to line during a replacement against at rest, 95th percentile of ${during.length}`,
    measured: `${(busy / rest).toFixed(2)} times (${busy.toFixed(0)} ms against ${rest.toFixed(0)} ms; longest ${Math.max(...during).toFixed(0)} ms)`,
    limit: '2.5 times',
    ok: busy / rest <= 2.5,
  };
}

export async function run(): Promise<Figure[]> {
  const terminal = await openLargeTerminal();
  const { page, wholesaler } = terminal;
  const barcodes = barcodesOf(wholesaler);
  const customer = String(wholesaler.rows('CARI_HESAPLAR')[0]?.cari_adi);
  await postBeside(page);
  // An init script takes effect from the next load on, hence the reload. watch() comes after it,
  // because a reload discards what was set up in the page.
  await page.addInitScript(catchTimer, PERIOD * 60_000);
  await page.reload();
  await mainMenu(page);
  await page.evaluate(watch);
  await page.locator('#ekran_satis').click();

  const rounds: Record<'empty' | 'full' | 'frame', number>[] = [];
  // In turns, the median round: what else the machine does must not decide.
  for (let round = 0; round < ROUNDS; round++) {
    await openSale(page, customer);
    const empty = await scan(page, barcodes.slice(0, MEASURED));
    // Fills the document from 20 lines to 300, untimed. The next 20 barcodes, 300 to 319, are then
    // measured on top of those.
    await scan(page, barcodes.slice(MEASURED, LINES));
    const full = await scan(page, barcodes.slice(LINES, LINES + MEASURED));
    // With no frames recorded, the 0 keeps Math.max from giving -Infinity. The report then says
    // "below 50 ms".
    rounds.push({
      empty: middle(empty.times),
      full: middle(full.times),
      frame: Math.max(0, ...full.frames),
    });
    await leaveSale(page);
  }

  await openSale(page, customer);
  const isComplete = await rush(page, barcodes.slice(0, SCANS));
  await leaveSale(page);
  await openSale(page, customer);
  const replacing = await whileReplacing(page, wholesaler, barcodes.slice(0, LINES));
  await terminal.close();

  const median = (of: keyof (typeof rounds)[number]) => middle(rounds.map((round) => round[of]));
  const [empty, full] = [median('empty'), median('full')];
  // The frame time is scaled by the speed factor because its limit is a fixed 50 ms. The ratios
  // need no such factor: both of their times come from the same machine.
  const longest = median('frame') * (await timesSlower('reference'));
  const ratio = full / empty;
  return [
    {
      figure: `From Enter to the line on screen: ${LINES} lines against an empty document`,
      measured: `${ratio.toFixed(2)} times (${full.toFixed(1)} ms against ${empty.toFixed(1)} ms)`,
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
    replacing,
  ];
}
