/*
 * Measures two steps on the way from orders to a document: opening a sale from many order lines,
 * and turning pages in a long table of orders. opening() runs in this process, with the network
 * and the browser's globals stubbed, and also counts database reads. paging() drives a real
 * terminal against a server of its own. run() awaits them one after the other, and opening()
 * removes its stubs before paging() needs the real globals.
 */
import type { Page } from 'playwright-core';
import { vi } from 'vitest';
import { createServer } from '../peers/server';
import { begin, OF_CUSTOMER } from '../src/flow/fixture';
import { selectOrders } from '../src/flow/orders/selection';
import { plannedSale } from '../src/kinds/sales/plannedSale';
import { setUpWarehouses } from '../src/kinds/warehouse/fixture';
import { db } from '../src/store/databases';
import { tap } from '../tests/journeys/steps';
import { openTerminal, root, signInAsDemo } from '../tests/journeys/terminal';
import type { Figure } from './all.bench.test';
import { inTurns } from './shared/timing';

export const name = 'Documents from orders';

/**
 * 1,000 lines are ten times 100, so 12 allows growth in proportion to the lines and a little more,
 * but nothing close to quadratic.
 */
const OPEN_LIMIT = 12;
const PAGE_LIMIT = 2;

/** The reply is there at once: waiting for a network would only flatter the ratio. */
function replyWith(lines: number): void {
  // The array fills places 0 to 8 and the object sets later ones, up to 43. The gaps between them,
  // such as 9 to 12, become null in the JSON.
  const data = Array.from({ length: lines }, (_, n) =>
    Object.assign([n + 1, n, `S${n}`, `Stok ${n}`, 2, 'ADET', 1, 'KOLİ', -12], {
      13: 10,
      14: 4,
      16: 12.5,
      18: 1,
      19: 1,
      20: 5,
      30: 4,
      43: 1,
    }),
  );
  // The reply is JSON within JSON: `d` holds a string that has to be parsed again.
  const body = JSON.stringify({ d: JSON.stringify({ status: 1, data }) });
  // A new Response for each call, because a body can be read only once.
  vi.stubGlobal('fetch', async () => new Response(body));
}

async function openOnce(lines: number): Promise<number> {
  const start = performance.now();
  const { draft } = await begin(plannedSale);
  const took = performance.now() - start;
  if (draft.stok_listesi.length !== lines) throw new Error('Lines are missing');
  return took;
}

async function opening(): Promise<Figure[]> {
  await setUpWarehouses({ yerel_sunucu_adresi: 'office.example' });
  await db.run(`WITH RECURSIVE n(i) AS (SELECT 2 UNION ALL SELECT i + 1 FROM n WHERE i < 20000)
    INSERT INTO STOK_MIKTAR (stokkodu, depo_kodu, miktar) SELECT 'S' || i, '1', i FROM n`);
  vi.stubGlobal('navigator', { onLine: true });
  vi.stubGlobal('document', { getElementById: () => null });
  selectOrders(OF_CUSTOMER);
  const reads = [vi.spyOn(db, 'rows'), vi.spyOn(db, 'row')];
  const few = { lines: 100, queries: 0 };
  const many = { lines: 1000, queries: 0 };
  const open = (size: typeof few) => async () => {
    replyWith(size.lines);
    // The spies still run the real queries. Clearing them before each opening makes the count that
    // of one opening, not a sum over the rounds.
    for (const read of reads) read.mockClear();
    const taken = await openOnce(size.lines);
    size.queries = reads.reduce((sum, { mock }) => sum + mock.calls.length, 0);
    return taken;
  };
  const [short, long] = await inTurns(60, [open(few), open(many)]);
  vi.unstubAllGlobals();
  const ratio = long / short;
  // The query figure also asks for more than 0 queries: if the spies saw nothing, 0 against 0
  // would pass without proving anything.
  return [
    {
      figure: 'Opening a planned sale from 1,000 order lines, against 100',
      measured: `${ratio.toFixed(1)} times (${long.toFixed(1)} ms, ${short.toFixed(1)} ms)`,
      limit: `${OPEN_LIMIT} times`,
      ok: ratio <= OPEN_LIMIT,
    },
    {
      figure: 'Its database queries',
      measured: `${many.queries} against ${few.queries}`,
      limit: 'no more',
      ok: few.queries > 0 && many.queries <= few.queries,
    },
  ];
}

/** The median time from a tap on a page button until the rows are laid out, in milliseconds. */
async function turning(page: Page, depo: string, orders: string): Promise<number> {
  await page.getByRole('tab', { name: 'Arama Paneli' }).click();
  await page.locator('.page-current #depoid').selectOption(depo);
  await tap(page, 'Sorgula');
  await page.getByText(`${orders} Sonuçtan 1-10`).waitFor();
  return page.locator('.order-table').evaluate((table: HTMLElement) => {
    const times: number[] = [];
    for (let round = 0; round < 31; round++) {
      const start = performance.now();
      // Even turns click the last button and odd ones the first, so ten clicks go back and forth
      // five times. Reading offsetHeight forces the layout inside the timed span, and the changed
      // text proves that the click redrew the rows at once.
      for (let n = 0; n < 10; n++) {
        const shown = table.querySelector('.order-row')?.textContent;
        table
          .querySelector<HTMLElement>(`.page-numbers > :${n % 2 ? 'first' : 'last'}-child`)
          ?.click();
        if (table.offsetHeight === 0 || table.querySelector('.order-row')?.textContent === shown) {
          throw new Error('The page was not turned');
        }
      }
      times.push((performance.now() - start) / 10);
    }
    // Of 31 sorted times, place 15 is the middle one.
    return times.sort((a, b) => a - b)[15] ?? Number.NaN;
  });
}

async function paging(): Promise<Figure> {
  const server = await createServer({ root, port: 0 });
  const { orders } = server.wholesaler;
  // Empties the server's own array in place and keeps its first order as the pattern for the new
  // ones. Numbers 1 to 50 go to depot 3 and the other 5,000 to depot 1, which are the counts that
  // turning() waits for.
  const [sample] = orders.splice(0);
  for (let sira_no = 1; sample && sira_no <= 5050; sira_no++) {
    orders.push({ ...sample, sira_no, depo_no: sira_no <= 50 ? '3' : '1' });
  }
  const terminal = await openTerminal({ server });
  try {
    const { page } = terminal;
    await signInAsDemo(terminal);
    await page.locator('#ekran_satisplanli').click();
    const [few, many] = await inTurns(3, [
      () => turning(page, '3', '50'),
      () => turning(page, '1', '5,000'),
    ]);
    return {
      figure: 'A page of the planned-sale table among 5,000 orders, against 50',
      measured: `${(many / few).toFixed(2)} times (${many.toFixed(2)} ms, ${few.toFixed(2)} ms)`,
      limit: `${PAGE_LIMIT} times`,
      ok: many <= PAGE_LIMIT * few,
    };
  } finally {
    await terminal.close();
  }
}

export const run = async (): Promise<Figure[]> => [...(await opening()), await paging()];
