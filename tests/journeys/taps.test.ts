/*
 * Touches the terminal at raw screen points and chosen moments, to check which taps count and
 * which are ignored. `see` yields the centre of a control and the moment it could be seen there; a
 * test adds a delay to that moment and passes both to `touch`. The tests share `terminal`, whose
 * fields are filled anew before each test, so they have to be read inside a test and not while the
 * file loads.
 */
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { openCatalogue } from './catalogueSteps';
import { complete, MERCIMEK, onScreen, scanLines, startSale, tap, touch } from './steps';
import { backedUp, currentPage, dialogText, kill, useSignedInTerminal } from './terminal';

/* Each touch has a time of its own, in seconds, counted from when its control was painted. */

const terminal = useSignedInTerminal();

interface Seen {
  x: number;
  y: number;
  /**
   * Seconds since the epoch, not since the page began, so times from different pages can be
   * compared.
   */
  time: number;
}

/** Where the first of these lies, and when it could be seen there. */
const see = (page: Page, selector: string): Promise<Seen> =>
  page.evaluate(async (selector) => {
    for (;;) {
      await new Promise(requestAnimationFrame);
      const control = document.querySelector(selector);
      const box = control?.getBoundingClientRect();
      if (!control || !box || control.matches(':disabled')) continue;
      const [x, y] = [box.x + box.width / 2, box.y + box.height / 2];
      // A control that is covered, or whose centre is off the screen, is not hit here, so the wait
      // goes on. The loop has no limit of its own: a control that never comes holds the test until
      // its timeout.
      if (!control.contains(document.elementFromPoint(x, y))) continue;
      // The code resumes inside the frame's callbacks, before that frame is drawn. A task posted
      // from there runs after them, so the clock is not read too early.
      const time = await scheduler.postTask(() => performance.timeOrigin + performance.now(), {
        priority: 'user-blocking',
      });
      return { x, y, time: time / 1000 };
    }
  }, selector);

async function slowDown(page: Page, rate: number): Promise<void> {
  const session = await page.context().newCDPSession(page);
  await session.send('Emulation.setCPUThrottlingRate', { rate });
}

test.each([1, 6])(
  'who taps as soon as he sees loses no tap, on a device %d times slower',
  async (rate) => {
    const { page } = terminal;
    await slowDown(page, rate);
    // Each tap has to bring the next control, so a lost one shows as a `see` that does not return.
    // The last tap is proved by the added row instead.
    for (const control of [
      '.page-current #ekran_satis',
      '.page-current #carisecim',
      '.popup.modal-in .pick-row',
      '.page-current .action-bar .button-fill',
      '.page-current .editor-actions .button',
      '.page-current .stock-row',
      '.popup.modal-in .add-button',
    ]) {
      const { x, y, time } = await see(page, control);
      await touch(page, x, y, time + 0.15);
    }
    await page.locator('.stock-row.added').waitFor();
  },
);

test('taps on "+" all count, and a second one on "Sepet" completes nothing', async () => {
  const { page, server } = terminal;
  await openCatalogue(page);
  const card = '.page-current .stock-card:nth-child(5)';
  // As low as it can be tapped.
  await page.locator(card).evaluate((it) => {
    it.scrollIntoView({ block: 'end' });
    const bar = document.querySelector('.page-current .action-bar');
    // Scrolls on by the height of the bar, which would otherwise lie over the card.
    it.closest('.page-content')?.scrollBy(0, bar?.clientHeight ?? 0);
  });
  const plus = await see(page, `${card} .count-stepper button:last-child`);
  // The touches fall 1, 1.5, 2, 2.5 and 3 seconds after the button was seen, all on one point, and
  // the field must then say 5.
  for (let n = 0; n < 5; n++) await touch(page, plus.x, plus.y, plus.time + 1 + n / 2);
  await expect.poll(() => page.locator(`${card} input`).inputValue()).toBe('5');

  await slowDown(page, 6);
  const { x, y, time } = await see(page, '.page-current .action-bar .button-fill');
  await touch(page, x, y, time + 1);
  const beneath = await see(page, '.page-current .editor-actions .button-fill');
  // Only the time comes from the new page. The point is still that of "Sepet", as a double tap
  // would have it.
  await touch(page, x, y, beneath.time + 0.3);
  await page.locator('.basket-card').first().click();
  expect(await currentPage(page)).toBe('document-body2-basket');
  expect(server.backOffice.received()).toEqual([]);
});

test('a double tap on a sent sale leaves the sheet open that its first tap has brought', async () => {
  const { page } = terminal;
  await startSale(page);
  await scanLines(page, MERCIMEK);
  await complete(page);
  await tap(page, 'Evrak Listesi');
  const { x, y, time } = await see(page, '.page-current .stored-document.sent button');
  await touch(page, x, y, time + 1);
  const sheet = await see(page, '.choices.modal-in');
  await touch(page, x, y, sheet.time + 0.1);
  // `count` does not wait, so this is the state right after the touch.
  expect(await page.locator('.choices.modal-in').count()).toBe(1);
  // Nor does it cost the next Enter.
  await page.keyboard.press('Shift+Tab');
  await page.keyboard.press('Enter');
  await page.locator('.choices').waitFor({ state: 'detached' });
  // One that is meant still closes it.
  await touch(page, x, y, sheet.time + 1);
  const again = await see(page, '.choices.modal-in');
  await touch(page, x, y, again.time + 1);
  await page.locator('.choices').waitFor({ state: 'detached' });
});

test('a double click on a field leaves the keypad open that its first click has brought', async () => {
  const { page } = terminal;
  await page.locator('#ekran_satis').click();
  await page.locator('.page-current').getByText('Diğer Bilgiler').click();
  await page.locator('.page-current #aciklama').evaluate(async (field) => {
    // `initKeypad` is read from the globals by its name, so they have to be there first.
    await loadOperations();
    Reflect.get(globalThis, 'initKeypad')(field);
  });
  await page.locator('.page-current #aciklama').dblclick();
  expect(await page.locator('.keypad').count()).toBe(1);
});

test('the question about an interrupted sale takes no tap that was meant for the menu', async () => {
  await startSale(terminal.page);
  await scanLines(terminal.page, MERCIMEK);
  const sold = await onScreen(terminal.page);
  // What is not yet on the disk dies with the process, and the end of this test compares the
  // restored sale with `sold`.
  await backedUp(terminal.page);
  await kill(terminal.page);
  // Opened before the dead page is closed, so that the context is never without a page.
  const page = await terminal.context.newPage();
  await terminal.page.close();
  terminal.page = page;
  await page.goto(terminal.url);

  const drop = '.dialog.modal-in .color-red';
  const { x, y, time } = await see(page, drop);
  await touch(page, x, y, time + 0.6);
  // A tap 0.6 seconds after the question appeared must leave it unanswered; the later one at the
  // same point brings the next question.
  expect(await dialogText(page)).toMatch('Tamamlanmamış');
  // What lies below it is nothing that a person taps.
  const below = await page.evaluate(
    ([x, y]) => document.elementsFromPoint(x, y).filter((it) => it.matches('.page button')).length,
    [x, y] as const,
  );
  expect(below).toBe(0);

  await touch(page, x, y);
  await expect.poll(() => dialogText(page)).toMatch('emin misiniz');
  await page.getByRole('button', { name: 'Vazgeç' }).click();
  await page.getByRole('button', { name: 'Devam Et' }).click();
  await expect.poll(() => onScreen(page)).toEqual(sold);
});
