/*
 * Compares the memory that a long and a short PDF export take at their peak. storeSales() first
 * leaves both documents in a browser profile; growth() then opens that profile in a new browser
 * for each size and samples the memory of its renderers during the export. The profile is a
 * temporary directory, removed at the end even after a failure.
 */
import { mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { pdfOfCopy, sellAndSend, storeCopy } from '../tests/journeys/pdfSteps';
import { tap } from '../tests/journeys/steps';
import { LIGHT, mainMenu, openTerminal, signInAsDemo } from '../tests/journeys/terminal';
import type { Figure } from './all.bench.test';

export const name = 'A sale as a PDF';

const LIMIT = 1.5;
const [FEW, MANY] = [5, 30];
const LINES_A_PAGE = 10;

async function storeSales(profile: string): Promise<void> {
  const terminal = await openTerminal({ profile, args: LIGHT });
  await signInAsDemo(terminal);
  const sale = await sellAndSend(terminal);
  // Stores copies of 5 * 10 = 50 and 30 * 10 = 300 lines. growth() finds them again by these line
  // counts.
  for (const pages of [FEW, MANY]) await storeCopy(terminal.page, sale, pages * LINES_A_PAGE);
  await terminal.close();
}

/** In MB: how far the page's process grows at its peak, in a browser that has exported nothing yet. */
async function growth(profile: string, pages: number): Promise<number> {
  const { page, context, close } = await openTerminal({ profile });
  await mainMenu(page);
  await page.locator('#ekran_satis').click();
  await tap(page, 'Evrak Listesi');
  await page.locator('.page-current .stored-document').first().waitFor();

  const session = await context.browser()?.newBrowserCDPSession();
  if (!session) throw new Error('The browser names no processes');
  const { processInfo } = await session.send('SystemInfo.getProcessInfo');
  const renderers = processInfo.filter(({ type }) => type === 'renderer');
  // Reads Linux's /proc, where VmRSS is in kB, hence the division by 1024. The sum covers the
  // renderers that were running when the list was taken.
  const resident = () =>
    renderers.reduce((sum, { id }) => {
      const status = readFileSync(`/proc/${id}/status`, 'utf8');
      return sum + Number(/VmRSS:\s+(\d+)/.exec(status)?.[1]) / 1024;
    }, 0);

  const before = resident();
  let peak = before;
  // Samples every 10 ms, so a shorter peak can be missed. The timer is cleared even when the
  // export fails.
  const watching = setInterval(() => (peak = Math.max(peak, resident())), 10);
  await pdfOfCopy(page, pages * LINES_A_PAGE).finally(() => clearInterval(watching));
  await close();
  return peak - before;
}

export async function run(): Promise<Figure[]> {
  const profile = mkdtempSync(join(tmpdir(), 'pdf-bench-'));
  try {
    await storeSales(profile);
    // The awaits run one after the other: two browsers must not share a profile at the same time.
    const [few, many] = [await growth(profile, FEW), await growth(profile, MANY)];
    return [
      {
        figure: `Memory that ${MANY} pages take at their peak, against ${FEW}`,
        measured: `${(many / few).toFixed(2)} times (${many.toFixed(0)} MB, ${few.toFixed(0)} MB)`,
        limit: `${LIMIT} times`,
        ok: many <= LIMIT * few,
      },
    ];
  } finally {
    rmSync(profile, { recursive: true, force: true });
  }
}
