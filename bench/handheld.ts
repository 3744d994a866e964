/*
 * Walks through the terminal as a user does and holds each wait against a limit in milliseconds.
 * Two quotations are stored first: a short one with 200 copies, to be sent, and a long one of 300
 * lines, to be reopened. The long one has to be stored last, because `reopen` opens the first
 * document of the list. Starts, openings, a sheet, scrolling, search and reopening are measured
 * next, then sending and the catalogue. `least` gets a measurement as a function that it may
 * repeat, so each must leave the page ready for another round.
 */
import type { Page } from 'playwright-core';
import { openCatalogue } from '../tests/journeys/catalogueSteps';
import { complete, goBack, openMenu, tap } from '../tests/journeys/steps';
import { mainMenu } from '../tests/journeys/terminal';
import type { Figure } from './all.bench.test';
import { postBeside } from './shared/fetcher';
import { countsFewer, felt, feltStart, readClock } from './shared/handheld';
import { openLargeTerminal } from './shared/largeTerminal';
import { barcodesOf, openSale, scan, watch } from './shared/scanning';
import { timesSlower } from './shared/speed';
import { least } from './shared/timing';

export const name = 'Taps as they feel on a rugged handheld, with 100,000 items';

const SWIPES = 20;
/** Milliseconds that a user looks at rows before he swipes on. */
const LOOK = 500;
const LINES = 300;
const PAGES = 93;
const WAITING = 200;
const TEXTS = ['a', 'sü', 'peynir', 'zeytin'];
const TRACED = ['devtools.timeline', 'disabled-by-default-devtools.timeline'];
const SCREENS = ['ekran_cari', 'ekran_teklif', 'ekran_tahsilat', 'ekran_fiyat_gor'];

declare global {
  var dbShell: typeof import('../src/scripts/store').dbShell;
}

const last = (selector: string) => `.page-current ${selector}`;

/** Stores a quotation, which no risk limit stops, and copies it so often. None of them has been sent. */
async function storeQuotations(page: Page, barcodes: readonly string[], copies: number) {
  await openMenu(page, 'Satış', 'ekran_teklif');
  await openSale(page, '');
  await page.evaluate(watch);
  await scan(page, barcodes);
  // Waited for from before the tap, or a quick request could end unnoticed. The original has thus
  // been sent before it is copied.
  const sent = page.waitForEvent('requestfinished', (it) => it.url().includes('veri_gonder'));
  await complete(page);
  await sent;
  await goBack(page);
  await mainMenu(page);
  await page.evaluate(async (copies) => {
    await loadOperations();
    const same = `evrakTipi, evrakSeri1, evrakSeri2, evrakSira2, evrakBelgeNo, evrakTarih, evrakCariKodu,
      cariHareket, ozelAlan1`;
    // Copies the newest row. With id 7 the copies get the numbers 7001, 7002 and so on, which stay
    // apart from those of other rows for up to 1,000 copies. The uuid and number inside the JSON
    // are changed along with the columns, and state 0 marks a copy as unsent.
    await dbShell.executeSql(
      `WITH RECURSIVE n(no) AS (SELECT 1 UNION ALL SELECT no + 1 FROM n WHERE no < ?)
       INSERT INTO doc2 (evrakUUID, evrakSira1, evrakDetay, evrakAktarimDurum, ${same})
       SELECT evrakUUID || no, id * 1000 + no,
         json_set(evrakDetay, '$.uuid', evrakUUID || no, '$.sira_no', id * 1000 + no), 0, ${same}
       FROM (SELECT * FROM doc2 ORDER BY id DESC LIMIT 1), n`,
      [copies],
    );
  }, copies);
}

/** Runs in the page. */
function toEnd(): void {
  const view = document.querySelector('.page-current .page-content');
  view?.scrollTo(0, view.scrollHeight);
}

/** Runs in the page: the longest time that a view stays without its rows while the user swipes on. */
async function longestWait({
  rows,
  swipes,
  look,
}: Record<'swipes' | 'look', number> & { rows: string }) {
  // The view is full when the last row reaches the lower edge of the window. Without any row the
  // bottom counts as 0, so the view is not full.
  const isFull = () => {
    const last = [...document.querySelectorAll(rows)].at(-1);
    return (last?.getBoundingClientRect().bottom ?? 0) >= innerHeight;
  };
  let longest = 0;
  for (let swipe = 0; swipe < swipes; swipe++) {
    const view = document.querySelector('.page-current .page-content');
    const start = performance.now();
    view?.scrollBy(0, view.clientHeight);
    // Calls whatever `changed` holds at that moment, so each pass of the loop below can put its
    // own `resolve` there. No change is lost between `isFull` and the wait, since observers are
    // called after the running code has ended.
    const observer = new MutationObserver(() => changed());
    let changed = () => {};
    observer.observe(document, { subtree: true, childList: true });
    while (!isFull()) {
      await new Promise<void>((resolve) => {
        changed = resolve;
      });
    }
    observer.disconnect();
    longest = Math.max(longest, (await painted()) - start);
    await new Promise((looked) => setTimeout(looked, look));
  }
  return longest;
}

/** On a handheld. Here its user looks for a shorter time, in which as much is made ready. */
const swipeOn = (page: Page, rows: string) =>
  least(async () => {
    // With a factor of 4 the user looks for 125 ms here, and a wait of 20 ms counts as 80 ms.
    const slower = await timesSlower();
    return (
      slower * (await page.evaluate(longestWait, { rows, swipes: SWIPES, look: LOOK / slower }))
    );
  });

interface TraceEvent {
  name: string;
  tid: number;
  /** Microseconds. */
  ts: number;
  dur?: number;
  args: { name?: string; data?: { type?: string } };
}

/** The longest task of the screen's thread. Those of taps are none of the work that is traced. */
function longestTask(events: readonly TraceEvent[]): number {
  // The trace names its threads in events of their own; this one gives the id of the thread that
  // runs the page.
  const screen = events.find(({ args }) => args.name === 'CrRendererMain')?.tid;
  const own = events.filter(({ tid }) => tid === screen);
  const taps = own.filter(({ args }) => args.data?.type === 'click');
  // A click at 5000 µs falls into a task that began at 4000 and took 3000, so that task is left
  // out.
  const tasks = own.filter(
    ({ name, ts, dur = 0 }) =>
      name === 'RunTask' && !taps.some((tap) => tap.ts >= ts && tap.ts <= ts + dur),
  );
  return Math.max(...tasks.map(({ dur = 0 }) => dur)) / 1000;
}

/** The longest time that the screen of a handheld stands still while everything is sent. */
async function longestFreeze(page: Page): Promise<number> {
  // Marks every document as unsent, so each round sends the same amount again.
  await page.evaluate(async () => {
    await loadOperations();
    await dbShell.executeSql('UPDATE doc2 SET evrakAktarimDurum = 0');
  });
  await tap(page, 'Gönder / Al');
  const send = page.getByRole('button', { name: 'Veri Gönder' });
  await send.waitFor();
  const browser = page.context().browser();
  if (!browser) throw new Error('The page has no browser');
  // A page itself is told only of tasks that are long on this machine.
  await browser.startTracing(page, { categories: TRACED });
  await send.click();
  await countsFewer(page, 1, 'doc2 WHERE evrakAktarimDurum <> 2');
  const { traceEvents } = JSON.parse(String(await browser.stopTracing()));
  await feltStart(page);
  return longestTask(traceEvents) * (await timesSlower());
}

export async function run(): Promise<Figure[]> {
  const terminal = await openLargeTerminal();
  const { page, wholesaler } = terminal;
  const barcodes = barcodesOf(wholesaler);
  // An init script applies to pages loaded from now on, hence the reload.
  await page.addInitScript(readClock);
  await page.reload();
  await mainMenu(page);
  await storeQuotations(page, barcodes.slice(0, 5), WAITING);
  await storeQuotations(page, barcodes.slice(0, LINES), 1);

  const figures: Figure[] = [];
  const note = (figure: string, taken: number, limit: number) =>
    figures.push({
      figure,
      measured: `${taken.toFixed(0)} ms`,
      limit: `${limit} ms`,
      ok: taken <= limit,
    });
  // One list per screen. Each round of `least` adds a time to each list, taken after a fresh
  // start.
  const openings = SCREENS.map((): number[] => []);
  const start = await least(async () => {
    const taken = await feltStart(page);
    for (const [n, id] of SCREENS.entries()) {
      const open = () => page.locator(last(`#${id}`)).click();
      openings[n]?.push(await felt(page, '.page-current[data-name]', open));
      await goBack(page);
      await mainMenu(page);
    }
    return taken;
  });
  note('Start to the main menu', start, 2500);
  // The best time of each screen, then the worst of those: [320, 280] and [250, 260] become 280
  // and 250, and 280 passes.
  const slowest = Math.max(...openings.map((times) => Math.min(...times)));
  note('First opening of a screen after a start, the slowest', slowest, 300);

  await openMenu(page, 'Satış', 'ekran_cari');
  // Opening the sheet is not timed, just the tap that leaves it.
  const cancel = async () => {
    await page.locator(last('.pick-row')).first().click();
    const leave = page.locator('.choices .leave');
    return felt(page, '.choices', () => leave.click());
  };
  note('A choice from a sheet', await least(cancel), 100);
  await goBack(page);

  await openMenu(page, 'Satış', 'ekran_stok');
  const rows = last('.stock-row');
  await page.locator(rows).first().waitFor();
  note('Next rows of a short list, swiping on', await swipeOn(page, rows), 100);
  // Counts from 1 because the first page is loaded already: 92 jumps to the end for 93 pages.
  for (let n = 1; n < PAGES; n++) await felt(page, rows, () => page.evaluate(toEnd));
  note(`Next rows of a list of ${PAGES * 20}`, await swipeOn(page, rows), 100);

  let worst = { text: '', taken: 0 };
  for (const text of TEXTS) {
    const taken = await least(async () => {
      // Filling the field stays outside `felt`, so the typing is not counted.
      await page.locator(last('.search-field input')).fill(text);
      return felt(page, rows, () => page.keyboard.press('Enter'));
    });
    if (taken > worst.taken) worst = { text, taken };
  }
  note(`Item search, from Enter to the rows, the slowest ("${worst.text}")`, worst.taken, 100);
  await goBack(page);

  const reopen = async () => {
    await openMenu(page, 'Satış', 'ekran_teklif');
    await tap(page, 'Evrak Listesi');
    await page.locator(last('.stored-document')).first().click();
    // He is asked which editor he wants.
    await page.evaluate('picksEditor = true');
    await tap(page, 'Düzenle');
    const lines = () => page.getByRole('button', { name: /Standart .+ Ekranı/ }).click();
    // Everything up to this tap is preparation; the time runs from here to the first line.
    const taken = await felt(page, last('.line'), lines);
    await tap(page, 'Geri Dön');
    await page.locator('.dialog.modal-in').getByRole('button', { name: 'Çık' }).click();
    // On its way back, the page would end a reload.
    await page.locator('.page-current').getByRole('button', { name: 'Başla' }).waitFor();
    // Starting anew keeps the next round from finding what this one has already loaded.
    await feltStart(page);
    return taken;
  };
  note(`Stored quotation of ${LINES} lines, from the tap`, await least(reopen), 300);

  await postBeside(page);
  await feltStart(page);
  const freeze = await least(() => longestFreeze(page));
  note(`Screen frozen while ${WAITING} documents are sent`, freeze, 100);
  await openCatalogue(page);
  note('Next cards of the catalogue, swiping on', await swipeOn(page, last('.stock-card')), 150);
  await terminal.close();
  return figures;
}
