import type { Page } from 'playwright-core';
import {
  addQuickly,
  counted,
  leaveEditor,
  pieceBarcodes,
  resumeCount,
} from '../tests/journeys/countSteps';
import { openDepot, tap } from '../tests/journeys/steps';
import type { Figure } from './all.bench.test';
import { openLargeTerminal } from './shared/largeTerminal';
import { scan, sendScans, watch } from './shared/scanning';
import { middle } from './shared/timing';

export const name = 'Counting, with 100,000 items';

const LINES = 3000;
/** The middle one of the first so many scans is the 10th. */
const MEASURED = 20;
const ROUNDS = 3;
const SCANS = 300;
const PACE = 100;
const LIMIT = 1.5;
const LONG_COUNT = 'LONG';

async function startCount(page: Page, name: string): Promise<void> {
  await page.locator('.page-current #sayim_tanim').fill(name);
  await tap(page, 'Başla');
  await addQuickly(page);
}

/** Enters barcodes as fast as they are taken. */
async function fill(page: Page, barcodes: readonly string[]): Promise<void> {
  for (const barcode of barcodes) {
    await page.keyboard.insertText(barcode);
    await page.keyboard.press('Enter');
  }
  while ((await counted(page)).pieces < barcodes.length) await page.waitForTimeout(200);
}

/** The figures once they have stood still for a second: on a busy machine scans wait in their queue. */
async function settled(page: Page): ReturnType<typeof counted> {
  const { pieces } = await counted(page);
  await page.waitForTimeout(1000);
  const now = await counted(page);
  return now.pieces === pieces ? now : settled(page);
}

/** Each scan follows the last at once, so it waits behind the backup of that one. */
const timeOf = async (page: Page, barcodes: readonly string[]): Promise<number> =>
  middle((await scan(page, barcodes)).times);

export async function run(): Promise<Figure[]> {
  const terminal = await openLargeTerminal();
  const { page, wholesaler } = terminal;
  const unused = pieceBarcodes(wholesaler);
  await openDepot(page, 'ekran_deposayim');
  const first = unused.splice(0, LINES);
  await startCount(page, LONG_COUNT);
  await fill(page, first);
  await leaveEditor(page);
  await page.evaluate(watch);

  const short: number[] = [];
  const long: number[] = [];
  // In turns, the median round: what else the machine does must not decide.
  for (let round = 0; round < ROUNDS; round++) {
    await startCount(page, 'SHORT');
    short.push(await timeOf(page, unused.splice(0, MEASURED)));
    await leaveEditor(page);
    await resumeCount(page, LONG_COUNT);
    long.push(await timeOf(page, unused.splice(0, MEASURED)));
    await leaveEditor(page);
  }

  await resumeCount(page, LONG_COUNT);
  const before = await counted(page);
  // New items, and between them old ones from all over the count.
  const mixed = unused
    .slice(0, SCANS / 2)
    .flatMap((barcode, n) => [barcode, first[(n * 997) % LINES] ?? '']);
  await sendScans(page, mixed, PACE);
  const promptly = (await counted(page)).pieces - before.pieces;
  const after = await settled(page);
  await leaveEditor(page);
  await resumeCount(page, LONG_COUNT);
  const backedUp = await counted(page);
  await terminal.close();

  const [tenth, last] = [middle(short), middle(long)];
  const [added, kept] = [after.pieces - before.pieces, backedUp.pieces - before.pieces];
  return [
    {
      figure: `From Enter to the line on screen: item ${LINES} against item 10`,
      measured: `${(last / tenth).toFixed(2)} times (${last.toFixed(1)} ms against ${tenth.toFixed(1)} ms)`,
      limit: `${LIMIT} times`,
      ok: last / tenth <= LIMIT,
    },
    {
      figure: `${SCANS} more scans, one every ${PACE} ms`,
      measured: `${added} additions (${promptly} within a second of the last), ${kept} in the backup`,
      limit: `${SCANS} additions`,
      ok: added === SCANS && kept === SCANS && after.lines - before.lines === SCANS / 2,
    },
  ];
}
