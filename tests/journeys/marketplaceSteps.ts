/*
 * Drives the marketplace screens: from the main menu to the connected list, from a card to its
 * editor, from a scan to a picked line. The locators look at the current page alone. Opening,
 * claiming and picking wait for the state that the next step starts from, so they can follow one
 * another directly.
 */
import type { Page } from 'playwright-core';
import { scan } from './steps';
import { confirmDialog } from './terminal';

export const cards = (page: Page) => page.locator('.page-current .order-card');
export const lines = (page: Page) => page.locator('.page-current .line');
export const editor = (page: Page) => page.locator('.page-current[data-name=document-body]');

export async function openOrders(page: Page): Promise<void> {
  await page.locator('#ekran_satis_pazaryeri').click();
  await page.getByRole('img', { name: 'Bağlı', exact: true }).waitFor();
  await cards(page).first().waitFor();
}

/** Both taps in one turn of the page: a busy machine can't part them. */
export const doubleTap = (page: Page, no: string | RegExp) =>
  cards(page)
    .filter({ hasText: no })
    .evaluate((card: HTMLElement) => {
      card.click();
      card.click();
    });

export async function claim(page: Page, no: string | RegExp): Promise<void> {
  await doubleTap(page, no);
  await confirmDialog(page);
  // A refused claim opens no editor and would time out here, so a race for an order uses doubleTap
  // and looks at the outcome itself.
  await editor(page).waitFor();
}

/** Scans an item and takes the quantity that its popup offers. */
export async function pick(page: Page, barcode: string): Promise<void> {
  await scan(page, barcode);
  await page.locator('.popup.modal-in').getByRole('button', { name: 'Ekle', exact: true }).click();
  await page.locator('.popup .refused, .popup [data-first]').waitFor({ state: 'detached' });
}
