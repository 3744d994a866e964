import { expect, test } from 'vitest';
import { expectAccessible, IRI_MERCIMEK, MERCIMEK, onPage, scan, tap } from './steps';
import { useSignedInTerminal } from './terminal';

const terminal = useSignedInTerminal();

test('a keyboard stays in what has opened, and comes back to where it was', async () => {
  const { page } = terminal;
  const focused = () =>
    page.evaluate(() => {
      const { activeElement: it } = document;
      return `${it?.role ?? ''} ${it?.ariaLabel ?? it?.textContent.trim()}`.trim();
    });
  const dialog = page.locator('[role=dialog]:focus');
  await tap(page, 'Gönder / Al');
  await dialog.waitFor();
  expect(await dialog.getAttribute('aria-label')).toMatch(/^Veri İndir/);
  await expectAccessible(page);
  // A scanner's Enter presses nothing.
  await page.keyboard.press('Enter');
  await page.keyboard.press('Shift+Tab');
  expect(await focused()).toBe('Vazgeç');
  await page.keyboard.press('Tab');
  expect(await focused()).toMatch(/^Veri İndir/);
  await page.keyboard.press('Escape');
  await dialog.or(page.locator('.choices')).waitFor({ state: 'detached' });
  expect(await focused()).toMatch(/^Gönder \/ Al/);

  await page.locator('#ekran_satis').click();
  await onPage(page, 'satissecim');
  await page.keyboard.press('Tab');
  await page.keyboard.press('Tab');
  const outline = () =>
    page.locator('.button:focus').evaluate((it) => getComputedStyle(it).outlineStyle);
  await expect.poll(outline).toBe('solid');
});

test('a scan at the price checker takes the place of the price in view', async () => {
  const { page } = terminal;
  await page.locator('#ekran_fiyat_gor').click();
  await page.locator('.page-current .barcode-field:focus').waitFor();
  const result = (item: string) =>
    page.locator('.dialog.modal-in', { hasText: item }).locator('.price').first().waitFor();
  await scan(page, MERCIMEK);
  await result('Mercimek Kırmızı 1 kg');
  await page.locator('.dialog:focus').waitFor();
  await scan(page, IRI_MERCIMEK);
  await result('Mercimek Kırmızı 2,5 kg');
  expect(await page.locator('.dialog').count()).toBe(1);
});
