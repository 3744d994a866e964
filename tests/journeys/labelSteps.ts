import type { Page } from 'playwright-core';
import { choose, openSettings, tap } from './steps';
import { confirmDialog, told } from './terminal';

/** From the main menu: binds the print server's label printer to everything. Ends on the settings. */
export async function setUpLabelPrinter(page: Page): Promise<void> {
  await openSettings(page);
  await tap(page, 'Yazıcı Ayarları');
  await page.getByText('Yazıcılar (0)').click();
  await tap(page, 'Yeni Ekle');
  await choose(page, 'Ağ Yazıcısı');
  await page.locator('.dialog select').selectOption('Etiket Yazıcısı');
  await confirmDialog(page);
  await tap(page, 'Düzenle');
  await choose(page, 'Bütün Tasarımlara Uygula');
  await told(page, 'emin misiniz?');
  await tap(page, 'Geri Dön');
  await page.getByText('Terazi Tanımlama').waitFor();
}

/** Every label asks how many: Enter takes the one that is proposed. */
export async function takeCopies(page: Page, copies?: number): Promise<void> {
  const dialog = page.locator('.dialog.modal-in', { hasText: 'Baskı Miktarı' });
  await dialog.locator('input:focus').waitFor();
  if (copies) await dialog.locator('input').fill(String(copies));
  await page.keyboard.press('Enter');
}
