import { rmSync } from 'node:fs';
import type { Page } from 'playwright-core';
import { createServer } from '../peers/server';
import { openCatalogue } from '../tests/journeys/catalogueSteps';
import { complete, goBack, openMenu, tap } from '../tests/journeys/steps';
import { mainMenu, openTerminal, root, signInAsDemo } from '../tests/journeys/terminal';
import type { Figure } from './all.bench.test';
import { clockedBuild, felt, feltStart, readClock, slowDown } from './shared/handheld';
import { barcodesOf, createRange, openSale, scan, watch } from './shared/scanning';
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
export async function storeQuotations(page: Page, barcodes: readonly string[], copies: number) {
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
  const wholesaler = createRange();
  const barcodes = barcodesOf(wholesaler);
  const build = clockedBuild(root);
  const server = await createServer({ root: build, port: 0, wholesaler });
  const terminal = await openTerminal({ server });
  const { page } = terminal;
  await page.addInitScript(readClock);
  await page.reload();
  await signInAsDemo(terminal, 600_000);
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
  const next = () => felt(page, rows, () => page.evaluate(toEnd));
  const times: number[] = [];
  for (let n = 1; n < PAGES; n++) times.push(await next());
  note('Next rows of a list of 100', middle(times.slice(0, ROUNDS)), 100);
  note(`Next rows of a list of ${PAGES * 20}`, middle(times.slice(-ROUNDS)), 100);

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
  const lines = () => tap(page, 'Düzenle');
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
  const cards = () => felt(page, last('.stock-card'), () => page.evaluate(toEnd));
  note('Next 20 cards of the catalogue', await median(cards), 150);
  await terminal.close();
  rmSync(build, { recursive: true, force: true });
  return figures;
}
