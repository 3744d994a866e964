import { readFileSync } from 'node:fs';
import { pdfOfCopy, sellAndSend, storeCopy } from '../tests/journeys/pdfSteps';
import { tap } from '../tests/journeys/steps';
import { openTerminal, signInAsDemo } from '../tests/journeys/terminal';
import type { Figure } from './all.bench.test';

export const name = 'A sale as a PDF';

const LIMIT = 1.5;

/** In MB: how far the page's process grows at its peak, in a browser that has exported nothing yet. */
async function growth(pages: number): Promise<number> {
  const terminal = await openTerminal();
  const { page, context } = terminal;
  await signInAsDemo(terminal);
  await storeCopy(page, await sellAndSend(terminal), pages * 10);
  await tap(page, 'Evrak Listesi');

  const session = await context.browser()?.newBrowserCDPSession();
  if (!session) throw new Error('The browser names no processes');
  const { processInfo } = await session.send('SystemInfo.getProcessInfo');
  const renderers = processInfo.filter(({ type }) => type === 'renderer');
  const resident = () =>
    renderers.reduce((sum, { id }) => {
      const status = readFileSync(`/proc/${id}/status`, 'utf8');
      return sum + Number(/VmRSS:\s+(\d+)/.exec(status)?.[1]) / 1024;
    }, 0);

  const before = resident();
  let peak = before;
  const watching = setInterval(() => (peak = Math.max(peak, resident())), 10);
  await pdfOfCopy(page, pages * 10).finally(() => clearInterval(watching));
  await terminal.close();
  return peak - before;
}

export async function run(): Promise<Figure[]> {
  const [few, many] = [await growth(5), await growth(30)];
  return [
    {
      figure: 'Memory that 30 pages take at their peak, against 5',
      measured: `${(many / few).toFixed(2)} times (${many.toFixed(0)} MB, ${few.toFixed(0)} MB)`,
      limit: `${LIMIT} times`,
      ok: many <= LIMIT * few,
    },
  ];
}
