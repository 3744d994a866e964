import type { Page } from 'playwright-core';
import { birimId } from '../../peers/backOffice/data/company';
import type { Wholesaler } from '../../peers/backOffice/data/wholesaler';
import { tap } from './steps';
import { confirmDialog } from './terminal';

/** Barcodes of single pieces, each of another item. */
export function pieceBarcodes(wholesaler: Wholesaler): string[] {
  const pieces = wholesaler
    .rows('BARKOD_TANIMLARI')
    .filter(({ birim }) => birim === birimId('ADET'));
  return [...new Map(pieces.map((row) => [row.stok_kodu, String(row.bar_kodu)])).values()];
}

/** Switches quick adding on, in an editor that is about to open. */
export const addQuickly = (page: Page): Promise<void> =>
  page.locator('.page-current .scan-mode').first().click();

/** From the start page of counts to the editor of a backup: the newest, or the one of this name. */
export async function resumeCount(page: Page, name = ''): Promise<void> {
  await tap(page, 'Kaydedilmemiş Evraklardan Çağır');
  await page.locator('.page-current button.backup-row', { hasText: name }).first().click();
  await page.getByRole('button', { name: 'Sayıma Başla' }).click();
  await confirmDialog(page);
  await addQuickly(page);
}

export async function leaveEditor(page: Page): Promise<void> {
  await tap(page, 'Geri Dön');
  await confirmDialog(page, 'Çık');
  await page.locator('.page[data-name=document-body]').waitFor({ state: 'detached' });
}

/** The two figures below the lines of a count. */
export async function counted(page: Page): Promise<{ pieces: number; lines: number }> {
  const shown = await page.locator('.page-current .grand :is(b, dd)').allTextContents();
  const [pieces = 0, lines = 0] = shown.map((text) =>
    Number.parseInt(text.replaceAll('.', ''), 10),
  );
  return { pieces, lines };
}
