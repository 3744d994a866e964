/*
 * Checks a sale as a finger on a small screen meets it: taps in quick succession, and the size and
 * place of the controls. boxOf supplies the boxes from which the tests take their coordinates or
 * compare edges. A viewport stays as it was last set, so the steps of the second test depend on
 * their order.
 */
import type { Locator } from 'playwright-core';
import { expect, test } from 'vitest';
import { expectAccessible, MERCIMEK, onScreen, scan, startSale, tap, touch } from './steps';
import { confirmDialog, currentPage, useSignedInTerminal } from './terminal';

const terminal = useSignedInTerminal();

/**
 * Playwright gives null for an element that is not visible; throwing here spares the callers that
 * case.
 */
async function boxOf(locator: Locator) {
  const box = await locator.boundingBox();
  if (!box) throw new Error('Not on the screen');
  return box;
}

test('the second tap on "Ekle" does not complete the sale that appears beneath', async () => {
  const { page } = terminal;
  await startSale(page);
  await page.locator('.barcode-field:focus').waitFor();
  // Measured before a popup opens, because the taps below go to this point whatever covers it by
  // then.
  const done = await boxOf(page.getByRole('button', { name: 'Tamamla' }));
  const [x, y] = [done.x + done.width / 2, done.y + done.height / 2];

  // Seconds between the two taps, and pixels from the first to the second.
  for (const [seconds, beside] of [
    [0.35, 0],
    [0.12, 30],
  ] as const) {
    await scan(page, MERCIMEK);
    await page.locator('#line-quantity:focus').waitFor();
    const first = await touch(page, x, y);
    await page.locator('.popup').waitFor({ state: 'detached' });
    // The second tap is timed from the first: one at 10.00 is followed at 10.35, then in the next
    // round by 0.12 seconds.
    await touch(page, x + beside, y, first + seconds);
    await page.locator('.line-face').click();
  }
  expect((await onScreen(page)).lines).toEqual([expect.stringContaining('2,00 ADET')]);

  // Touched on its own, the same point does complete the sale, so the earlier taps were held back
  // and had not missed.
  await touch(page, x, y);
  await expect.poll(() => currentPage(page)).toBe('satissecim');
});

test('a sale can be read, typed into and reached on a small screen', async () => {
  const { page } = terminal;
  await page.setViewportSize({ width: 320, height: 533 });
  await expectAccessible(page);
  const entries = page.locator('.page-current .menu-entry');
  expect((await boxOf(entries.nth(1))).y).toBe((await boxOf(entries.first())).y);

  await startSale(page);
  await page.locator('.barcode-field:focus').waitFor();
  await scan(page, MERCIMEK);
  await page.locator('#line-quantity:focus').waitFor();
  const price = page.locator('.line-price input');
  // A lone point could mark decimals or thousands, so the reading is spelled out; with a decimal
  // comma no hint is left.
  await price.fill('1.250');
  expect(await page.locator('.read-as').innerText()).toBe('Okunacak değer: 1250');
  await price.fill('1.250,50');
  expect(await page.locator('.read-as').count()).toBe(0);
  await expectAccessible(page);
  await page.locator('.popup').getByRole('button', { name: 'Ekle', exact: true }).click();
  await page.locator('.line-face', { hasText: '1,00X1.250,50 TL' }).click();
  await expectAccessible(page);

  await tap(page, 'Ara Toplam Iskonto');
  await page.locator('.dialog input').waitFor();
  await expectAccessible(page);
  await confirmDialog(page);

  await page.locator('.line-buttons').getByRole('button', { name: 'İskonto' }).click();
  // What the soft keyboard leaves.
  await page.setViewportSize({ width: 320, height: 280 });
  const ok = await boxOf(page.locator('.dialog').getByRole('button', { name: 'Tamam' }));
  expect(ok.y + ok.height).toBeLessThanOrEqual(280);
  await confirmDialog(page);

  await page.setViewportSize({ width: 640, height: 360 });
  expect((await boxOf(page.locator('.editor-lines'))).height).toBeGreaterThan(280);
});
