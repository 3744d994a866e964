import type { Page } from 'playwright-core';
import { openCatalogue } from '../tests/journeys/catalogueSteps';
import { complete, goBack, openMenu, tap } from '../tests/journeys/steps';
import { mainMenu } from '../tests/journeys/terminal';
import type { Figure } from './all.bench.test';
import { felt, feltStart, readClock, slowDown } from './shared/handheld';
import { openLargeTerminal } from './shared/largeTerminal';
import { barcodesOf, openSale, scan, watch } from './shared/scanning';
import { middle } from './shared/timing';

export const name = 'Taps as they feel on a rugged handheld, with 100,000 items';

const ROUNDS = 5;
const LINES = 300;
const PAGES = 93;
const WAITING = 200;
const TEXTS = ['a', 'sü', 'peynir', 'zeytin'];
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
  const sent = page.waitForEvent('requestfinished', (it) => it.url().includes('veri_gonder'));
  await complete(page);
  await sent;
  await goBack(page);
  await mainMenu(page);
  await page.evaluate(async (copies) => {
    await loadOperations();
    const same = `evrakTipi, evrakSeri1, evrakSeri2, evrakSira2, evrakBelgeNo, evrakTarih, evrakCariKodu,
      cariHareket, ozelAlan1`;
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
async function longestWait(rows: string): Promise<number> {
  const frame = () => new Promise(requestAnimationFrame);
  let longest = 0;
  for (let swipe = 0; swipe < 20; swipe++) {
    const view = document.querySelector('.page-current .page-content');
    const start = performance.now();
    view?.scrollBy(0, view.clientHeight);
    const end = () => [...document.querySelectorAll(rows)].at(-1)?.getBoundingClientRect().bottom;
    do await frame();
    while ((end() ?? 0) < innerHeight);
    longest = Math.max(longest, performance.now() - start);
    // As long as it takes to look at them.
    await new Promise((looked) => setTimeout(looked, 500));
  }
  return longest;
}

async function median(measure: () => Promise<number>): Promise<number> {
  const times: number[] = [];
  for (let round = 0; round < ROUNDS; round++) times.push(await measure());
  return middle(times);
}

/** The longest time that the screen stands still while everything is sent. */
async function longestFreeze(page: Page): Promise<number> {
  await page.evaluate(async () => {
    await loadOperations();
    globalThis.watched = { times: [], frames: [0] };
    new PerformanceObserver((list) => {
      for (const { duration } of list.getEntries()) watched.frames.push(duration);
    }).observe({ type: 'longtask' });
  });
  await tap(page, 'Gönder / Al');
  await page.getByRole('button', { name: 'Veri Gönder' }).click();
  await page.waitForFunction(
    async () => {
      const sql = 'SELECT count(*) AS left FROM doc2 WHERE evrakAktarimDurum <> 2';
      const { rows } = await dbShell.executeSql(sql);
      return Number(rows.item(0)?.left) === 0;
    },
    undefined,
    { polling: 1000, timeout: 300_000 },
  );
  return page.evaluate(() => Math.max(...watched.frames));
}

export async function run(): Promise<Figure[]> {
  const terminal = await openLargeTerminal();
  const { page, wholesaler } = terminal;
  const barcodes = barcodesOf(wholesaler);
  await page.addInitScript(readClock);
  await page.reload();
  await mainMenu(page);
  await storeQuotations(page, barcodes.slice(0, 5), WAITING);
  await storeQuotations(page, barcodes.slice(0, LINES), 1);
  await slowDown(page);

  const figures: Figure[] = [];
  const note = (figure: string, taken: number, limit: number) =>
    figures.push({
      figure,
      measured: `${taken.toFixed(0)} ms`,
      limit: `${limit} ms`,
      ok: taken <= limit,
    });
  note('Start to the main menu', await median(() => feltStart(page)), 2500);

  let slowest = 0;
  for (const id of SCREENS) {
    const open = () => page.locator(last(`#${id}`)).click();
    slowest = Math.max(slowest, await felt(page, '.page-current[data-name]', open));
    await goBack(page);
    await mainMenu(page);
  }
  note('First opening of a screen after a start, the slowest', slowest, 300);

  await openMenu(page, 'Satış', 'ekran_cari');
  const cancel = async () => {
    await page.locator(last('.pick-row')).first().click();
    const leave = page.locator('.choices .leave');
    return felt(page, '.choices', () => leave.click());
  };
  note('A choice from a sheet', await median(cancel), 100);
  await goBack(page);

  await openMenu(page, 'Satış', 'ekran_stok');
  const rows = last('.stock-row');
  await page.locator(rows).first().waitFor();
  note('Next rows of a short list, swiping on', await page.evaluate(longestWait, rows), 100);
  for (let n = 1; n < PAGES; n++) await felt(page, rows, () => page.evaluate(toEnd));
  note(`Next rows of a list of ${PAGES * 20}`, await page.evaluate(longestWait, rows), 100);

  let worst = { text: '', taken: 0 };
  for (const text of TEXTS) {
    const taken = await median(async () => {
      await page.locator(last('.search-field input')).fill(text);
      return felt(page, rows, () => page.keyboard.press('Enter'));
    });
    if (taken > worst.taken) worst = { text, taken };
  }
  note(`Item search, from Enter to the rows, the slowest ("${worst.text}")`, worst.taken, 100);
  await goBack(page);

  await openMenu(page, 'Satış', 'ekran_teklif');
  await tap(page, 'Evrak Listesi');
  await page.locator(last('.stored-document')).first().click();
  // He is asked which editor he wants.
  await page.evaluate('picksEditor = true');
  await tap(page, 'Düzenle');
  const lines = () => page.getByRole('button', { name: /Standart .+ Ekranı/ }).click();
  note(
    `Stored quotation of ${LINES} lines, from the tap`,
    await felt(page, last('.line'), lines),
    300,
  );
  await tap(page, 'Geri Dön');
  await page.locator('.dialog.modal-in').getByRole('button', { name: 'Çık' }).click();
  await feltStart(page);

  note(`Screen frozen while ${WAITING} documents are sent`, await longestFreeze(page), 100);
  await feltStart(page);
  await openCatalogue(page);
  const cards = await page.evaluate(longestWait, last('.stock-card'));
  note('Next cards of the catalogue, swiping on', cards, 150);
  await terminal.close();
  return figures;
}
