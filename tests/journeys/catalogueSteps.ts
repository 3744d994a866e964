/*
 * Steps shared by tests of the picture catalogue: the way into it, finding a card, and raising its
 * quantity by one.
 */
import type { Locator, Page } from 'playwright-core';
import { pickCustomer, tap } from './steps';

/** From the main menu to the cards of a new sale, or of another document. */
export async function openCatalogue(page: Page, entry = 'ekran_satis'): Promise<void> {
  await page.evaluate(() => {
    // Set before the entry is opened, since the editor is chosen by button further on.
    globalThis.picksEditor = true;
  });
  await page.locator(`.page-current #${entry}`).click();
  await pickCustomer(page);
  await tap(page, 'Başla');
  await page.getByRole('button', { name: /Resimli .+ Ekranı/ }).click();
  await page.locator('.page-current .stock-card').first().waitFor();
}

/**
 * Finds catalogue and basket cards alike, and takes the first whose text contains the name.
 */
export const card = (page: Page, name: string): Locator =>
  page.locator('.page-current :is(.stock-card, .basket-card)', { hasText: name }).first();

export const stepUp = (within: Locator): Promise<void> =>
  within.getByRole('button', { name: 'Artır' }).click();
