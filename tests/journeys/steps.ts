import axe from 'axe-core';
import type { Page } from 'playwright-core';
import { expect } from 'vitest';
import { SETTINGS_PASSWORD } from '../../src/base/settings';

/* What a person does in many journeys. Each step waits for what it needs, never for a time. */

/** Barcodes of the demo's items. */
export const MERCIMEK = '8694821884899';
export const MERCIMEK_KOLI = '8690947680001';
export const IRI_MERCIMEK = '8696809163132';

/** Taps a button of the topmost popup, else of the page. */
export const tap = (page: Page, name: string): Promise<void> =>
  page.locator('.popup.modal-in, .page-current').last().getByRole('button', { name }).click();

/** Presses the back key, no sooner than a person could after the last page has come into view. */
export async function goBack(page: Page): Promise<void> {
  const isThere = () =>
    page.evaluate(() => {
      const { router } = Reflect.get(document.querySelector('.view-main') ?? {}, 'f7View');
      // The browser's history follows the pages a moment later; popups have no entry in it.
      const isFollowed = history.state?.entry === router.history.length;
      return router.allowPageChange && (isFollowed || !!document.querySelector('.popup'));
    });
  await expect.poll(isThere, { interval: 5 }).toBe(true);
  await page.evaluate(() => history.back());
}

declare global {
  /** Set in the page by a journey that picks the demo user's editor itself. */
  var picksEditor: boolean | undefined;
}

/** Runs in every page: the demo user takes the list editor whenever he is asked which he wants. */
export function takeListEditor(): void {
  document.addEventListener('actions:opened', ({ target }) => {
    if (globalThis.picksEditor || !(target instanceof Element)) return;
    const standard = [...target.querySelectorAll('button')].find(({ textContent }) =>
      /Standart .+ Ekranı/.test(textContent),
    );
    // The screen framework has not finished opening it yet.
    setTimeout(() => standard?.click());
  });
}

/** The serious and critical faults of accessibility in what is on the screen. */
export async function accessibilityFaults(page: Page): Promise<string[]> {
  if (!(await page.evaluate(`'axe' in window`))) await page.evaluate(axe.source);
  const { violations } = await page.evaluate<axe.AxeResults>(
    `axe.run(
      [...document.querySelectorAll('.page-current, .modal-in')].slice(-1).concat(document.head),
      { resultTypes: ['violations'] },
    )`,
  );
  return (
    violations
      // Zoom that is forbidden counts only as moderate.
      .filter(({ id, impact }) => id === 'meta-viewport' || /serious|critical/.test(impact ?? ''))
      .flatMap(({ id, nodes }) => nodes.map(({ html }) => `${id}: ${html}`))
  );
}

export async function expectAccessible(page: Page): Promise<void> {
  expect(await accessibilityFaults(page)).toEqual([]);
}

/** On a header page: picks the customer of this name, or else the first. */
export async function pickCustomer(page: Page, name?: string): Promise<void> {
  await page.locator('.page-current #carisecim').click();
  const popup = page.locator('.popup.modal-in');
  if (name) {
    await popup.locator('input').fill(name);
    await page.keyboard.press('Enter');
  }
  await popup
    .locator('.pick-row', { hasText: name ?? '' })
    .first()
    .click();
  await page.locator('.popup').waitFor({ state: 'detached' });
}

/** From a header page to the editor of a new document for a customer. */
export async function startDocument(page: Page, customer?: string): Promise<void> {
  await pickCustomer(page, customer);
  await tap(page, 'Başla');
  await page.locator('.page-current[data-name=document-body]').waitFor();
}

/** From the main menu to the editor of a new sale. */
export async function startSale(page: Page, customer?: string): Promise<void> {
  await page.locator('#ekran_satis').click();
  await startDocument(page, customer);
}

/** From the main menu to the stocks that can be added to a new sale. */
export async function openStockList(page: Page): Promise<void> {
  await startSale(page);
  await page.getByRole('button', { name: 'Stok Ekle' }).click();
  await page.locator('.stock-row').first().waitFor();
}

/** What stands in the editor, as a person reads it. */
export const onScreen = (page: Page): Promise<{ lines: string[]; total: string }> =>
  page.locator('.page-current[data-name=document-body]').evaluate((editor) => {
    const text = (within: Element, selector: string) =>
      within.querySelector(selector)?.textContent?.trim() ?? '';
    const lines = [...editor.querySelectorAll('.line-face')].map(
      (face) => `${text(face, 'strong')}: ${text(face, '.figures b').replace(/^\(\d+\) /, '')}`,
    );
    return { lines: lines.reverse(), total: text(editor, '.sum .number') };
  });

/** Longer than the terminal takes a tap for one that was meant for what lay there before. */
const MILLISECONDS_TO_SEE = 800;

/**
 * Taps with a finger, and answers when. It takes the time that a person needs to see what has come into view, unless
 * a time is given, in seconds: a busy machine can't stretch a double tap.
 */
export async function touch(page: Page, x: number, y: number, time?: number): Promise<number> {
  if (time === undefined) {
    await page.evaluate(
      (ms) => new Promise((seen) => requestAnimationFrame(() => setTimeout(seen, ms))),
      MILLISECONDS_TO_SEE,
    );
  }
  const timestamp = time ?? Date.now() / 1000;
  // Never detached: that would bring a page that was set offline back online.
  const screen = await page.context().newCDPSession(page);
  for (const type of ['touchStart', 'touchEnd'] as const) {
    const touchPoints = type === 'touchStart' ? [{ x, y }] : [];
    await screen.send('Input.dispatchTouchEvent', { type, touchPoints, timestamp });
  }
  return timestamp;
}

/** Types a barcode as a scanner does. The keys carry their own time: a busy machine can't slow them. */
export async function scan(page: Page, barcode: string): Promise<void> {
  // Never detached: that would bring a page that was set offline back online.
  const keyboard = await page.context().newCDPSession(page);
  const timestamp = Date.now() / 1000;
  for (const text of `${barcode}\r`) {
    const key = text === '\r' ? 'Enter' : text;
    const windowsVirtualKeyCode = /[a-z\d\r]/i.test(text) ? text.toUpperCase().charCodeAt(0) : 0;
    const event = { key, windowsVirtualKeyCode, timestamp };
    await keyboard.send('Input.dispatchKeyEvent', { type: 'keyDown', text, ...event });
    await keyboard.send('Input.dispatchKeyEvent', { type: 'keyUp', ...event });
  }
}

/** In an editor: switches quick adding on and scans, until each barcode shows in the lines. */
export async function scanLines(page: Page, ...barcodes: string[]): Promise<void> {
  await page.locator('.page-current .scan-mode').first().click();
  for (const barcode of barcodes) {
    const before = await onScreen(page);
    await scan(page, barcode);
    await expect.poll(() => onScreen(page)).not.toEqual(before);
  }
}

/** Completes a document about which nothing is asked, and waits until its editor is gone. */
export async function complete(page: Page): Promise<void> {
  await tap(page, 'Tamamla');
  await page.locator('.page[data-name=document-body]').waitFor({ state: 'detached' });
}

/** From the main menu to an entry of one of its tabs. */
export async function openMenu(page: Page, tab: 'Satış' | 'Depo', entry: string): Promise<void> {
  await page.locator('.bottom-bar').getByRole('button', { name: tab, exact: true }).click();
  await page.locator(`.page-current #${entry}`).click();
}

export const openDepot = (page: Page, entry: string): Promise<void> =>
  openMenu(page, 'Depo', entry);

/** The texts of all rows of the editor, newest first. It draws only those that are scrolled to. */
export const allRows = (page: Page): Promise<string[]> =>
  page.locator('.page-current .lines').evaluate(async (list) => {
    const scrollTo = (end: Element | null) => {
      if (!end?.matches('.more-lines')) return false;
      end.scrollIntoView();
      return new Promise(requestAnimationFrame);
    };
    while (await scrollTo(list.previousElementSibling));
    const seen = new Set<Element>();
    do for (const face of list.querySelectorAll('.line-face')) seen.add(face);
    while (await scrollTo(list.nextElementSibling));
    return [...seen].map(({ textContent }) => textContent);
  });

/** Waits for the dialog that says this, and taps one of its buttons. */
export const answer = (page: Page, text: string | RegExp, button = 'Tamam'): Promise<void> =>
  page
    .locator('.dialog.modal-in', { has: page.locator('.dialog-text', { hasText: text }) })
    .getByRole('button', { name: button })
    .click();

/** From the main menu to the settings. */
export async function openSettings(page: Page): Promise<void> {
  await page.locator('.page-current[data-name=workgroup] .navbar .left button').click();
  await page.locator('.panel').getByRole('button', { name: 'Ayarlar' }).click();
  await page.locator('.dialog input').fill(SETTINGS_PASSWORD);
  await page.keyboard.press('Enter');
  await page.locator('.page-current[data-name=ayarlar]').waitFor();
}

/** Scans an item, and takes the quantity that its popup proposes unless another is given. */
export async function takeOrdered(page: Page, barcode: string, quantity?: number): Promise<void> {
  await page.locator('.page-current .barcode-field:focus').waitFor();
  await scan(page, barcode);
  if (quantity) await page.locator('#line-quantity:focus').fill(String(quantity));
  await page.locator('.popup.modal-in .add-button').click();
  await page.locator('.popup').waitFor({ state: 'detached' });
}

export const onPage = (page: Page, name: string) =>
  page.locator(`.page-current[data-name=${name}]`).waitFor();

export const select = (page: Page, id: string, value: string): Promise<unknown> =>
  page.locator(`.page-current #${id}`).selectOption(value);

/** On a page of open orders. */
export async function findAndTick(page: Page, number: string): Promise<void> {
  await tap(page, 'Sorgula');
  await page.locator('.page-current .order-row', { hasText: number }).click();
}

/** Binds a printer of the demo's print server under these keys. */
export const bindPrinter = (page: Page, keys: string, position = 0) =>
  page.evaluate(
    async ({ keys, position }) => {
      await loadOperations();
      setlocalstorage(`${keys}_yazici_tipi`, '1');
      setlocalstorage(`${keys}_yazici_adresi`, String(position));
    },
    { keys, position },
  );

/** From the main menu: downloads or uploads. */
export async function sync(page: Page, way: string): Promise<void> {
  await tap(page, 'Gönder / Al');
  await page.getByRole('button', { name: way }).click();
}

export const fill = (page: Page, id: string, text: string) =>
  page.locator(`.page-current #${id}`).fill(text);

export const choose = (page: Page, name: string) =>
  page.locator('.choice', { hasText: name }).click();

/** In a list of customers or visits: taps a row, then one of its actions. */
export async function actOn(page: Page, row: string, action: string): Promise<void> {
  await page.locator('.page-current').getByRole('button', { name: row }).first().click();
  await page.locator('.choices').getByRole('button', { name: action }).click();
}

/** From the list of transfers to the editor of a new one. */
export async function startTransfer(
  page: Page,
  type: string,
  from: string,
  to: string,
): Promise<void> {
  await tap(page, 'Yeni Sevk');
  await page.locator('.choices').getByRole('button', { name: type }).click();
  await select(page, 'depoid_kaynak', from);
  await select(page, 'depoid_hedef', to);
  await tap(page, 'Başla');
  await page.locator('.page-current .barcode-field:focus').waitFor();
}
