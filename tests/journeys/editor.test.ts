import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { confirmDialog, currentPage, signInAsDemo, useTerminal } from './terminal';

const terminal = useTerminal();

const MERCIMEK = '8694821884899';
const IRI_MERCIMEK = '8696809163132';

async function scan(page: Page, barcode: string): Promise<void> {
  await page.keyboard.type(barcode);
  await page.keyboard.press('Enter');
}

const quantities = (page: Page): Promise<string[]> =>
  page.locator('.page-current .line .figures > b').allInnerTexts();

test('each scan counts once, and a dialog changes the line that it was opened for', async () => {
  const { page } = terminal;
  await signInAsDemo(terminal);
  await page.locator('#ekran_satis').click();
  await page.locator('#carisecim').click();
  await page.locator('.popup.modal-in .pick-row').first().click();
  await page.locator('.popup').waitFor({ state: 'detached' });
  await page.getByRole('button', { name: 'Başla' }).click();
  await page.locator('.scan-mode').first().click();

  await page.getByRole('button', { name: 'Stok Ekle' }).dblclick();
  await page.locator('.stock-row').first().waitFor();
  await scan(page, MERCIMEK);
  await expect.poll(() => page.locator('.list-total b').innerText()).not.toBe('0,00 TL');
  await page.evaluate(() => history.back());
  await expect.poll(() => quantities(page)).toEqual(['(1) 1,00 ADET']);

  await page.locator('.line-face').click();
  await page.getByRole('button', { name: 'Miktar' }).click();
  await scan(page, IRI_MERCIMEK);
  await expect.poll(() => quantities(page)).toHaveLength(2);
  await page.locator('.dialog input').fill('7,5');
  await page.keyboard.press('Enter');
  await expect.poll(() => quantities(page)).toEqual(['(1) 1,00 ADET', '(1) 7,50 ADET']);

  await page.evaluate(() => history.back());
  await confirmDialog(page, 'İptal');
  expect(await currentPage(page)).toBe('document-body');
  await page.evaluate(() => history.back());
  await confirmDialog(page, 'Çık');
  await expect.poll(() => currentPage(page)).toBe('satissecim');
});
