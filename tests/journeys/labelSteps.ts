import type { Page } from 'playwright-core';
import { expect } from 'vitest';
import { openSettings, tap } from './steps';
import { confirmDialog, dialogText } from './terminal';

export async function told(page: Page, text: string, button?: string): Promise<void> {
  await expect.poll(() => dialogText(page)).toContain(text);
  await confirmDialog(page, button);
}

/** From the main menu: binds the print server's label printer to everything. Ends on the settings. */
export async function setUpLabelPrinter(page: Page): Promise<void> {
  const choose = (name: string) => page.locator('.choices').getByRole('button', { name }).click();
  await openSettings(page);
  await tap(page, 'Yazıcı Ayarları');
  await page.getByText('Yazıcılar (0)').click();
  await tap(page, 'Yeni Ekle');
  await choose('Ağ Yazıcısı');
  await page.locator('.dialog select').selectOption('Etiket Yazıcısı');
  await confirmDialog(page);
  await tap(page, 'Düzenle');
  await choose('Bütün Tasarımlara Uygula');
  await told(page, 'emin misiniz?');
  await tap(page, 'Geri Dön');
  await page.getByText('Terazi Tanımlama').waitFor();
}
