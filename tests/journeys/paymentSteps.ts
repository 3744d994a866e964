import type { Page } from 'playwright-core';
import { tap } from './steps';

/** Opens the entry popup of a payment kind and types its amount. */
export async function typeEntry(page: Page, kind: string, amount: string): Promise<void> {
  await tap(page, 'Hareket Ekle');
  await page.locator('.choice', { hasText: kind }).click();
  await page.locator('#odhrk_meblag').fill(amount);
}

export async function addEntry(page: Page): Promise<void> {
  await tap(page, 'Ekle');
  await page.locator('.payment-entry').waitFor({ state: 'detached' });
}
