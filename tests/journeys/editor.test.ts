/*
 * Follows a sale through its editor: how scans and dialogs change the lines, what a restart brings
 * back, and what stays in view above a soft keyboard. The first two tests compare all quantities
 * on the screen after a step, in the order shown. The third shrinks the viewport in place of a
 * keyboard and has coveredFields focus one field after the other.
 */
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { goBack, IRI_MERCIMEK, MERCIMEK, scan, startSale } from './steps';
import { backedUp, confirmDialog, currentPage, mainMenu, useSignedInTerminal } from './terminal';

const terminal = useSignedInTerminal();

/**
 * Does not wait for lines to appear, so callers poll where the screen is still to change.
 */
const quantities = (page: Page): Promise<string[]> =>
  page.locator('.page-current .line .figures > b').allInnerTexts();

test('each scan counts once, and a dialog changes the line that it was opened for', async () => {
  const { page } = terminal;
  await startSale(page);
  await page.locator('.barcode-field:focus').waitFor();
  await page.locator('.scan-mode').first().click();

  // The double click may open only one list, since a single step back has to reach the editor
  // again.
  await page.getByRole('button', { name: 'Stok Ekle' }).dblclick();
  await page.locator('.stock-row').first().waitFor();
  await scan(page, MERCIMEK);
  await expect.poll(() => page.locator('.list-total b').innerText()).not.toBe('0,00 TL');
  await goBack(page);
  await expect.poll(() => quantities(page)).toEqual(['(1) 1,00 ADET']);
  await page.locator('.barcode-field:focus').waitFor();

  await page.locator('.line-face').click();
  await page.getByRole('button', { name: 'Miktar' }).click();
  // This scan comes while the dialog of the first line is open. The new line is shown above the
  // old one, so the 7,5 must turn up in the second text.
  await scan(page, IRI_MERCIMEK);
  await expect.poll(() => quantities(page)).toHaveLength(2);
  await page.locator('.dialog input').fill('7,5');
  await page.keyboard.press('Enter');
  await expect.poll(() => quantities(page)).toEqual(['(1) 1,00 ADET', '(1) 7,50 ADET']);

  await goBack(page);
  await confirmDialog(page, 'İptal');
  expect(await currentPage(page)).toBe('document-body');
  await goBack(page);
  await confirmDialog(page, 'Çık');
  await expect.poll(() => currentPage(page)).toBe('satissecim');
});

test('the only item of a company is in each new sale at once, but not twice after a restart', async () => {
  const { page } = terminal;
  await page.evaluate(async (barcode) => {
    await loadOperations();
    await dbShell.executeSql(
      'DELETE FROM STOKLAR WHERE stok_kodu <> (SELECT stok_kodu FROM BARKOD_TANIMLARI WHERE bar_kodu = ?)',
      [barcode],
    );
  }, MERCIMEK);
  await page.reload();
  await mainMenu(page);
  await startSale(page);
  // The 10 is no quantity: the lines below still show 1,00.
  await page.locator('.dialog input').fill('10');
  await confirmDialog(page);
  const add = async () => {
    await page.getByRole('button', { name: 'Stok Ekle' }).click();
    await confirmDialog(page, 'Vazgeç');
  };
  await add();
  expect(await quantities(page)).toEqual(['(1) 1,00 ADET', '(1) 1,00 ADET']);

  // Reloading sooner could bring back an older state of the sale than the one just compared.
  await backedUp(page);
  await page.reload();
  await confirmDialog(page, 'Devam Et');
  await add();
  // Two pieces from before the restart and one from add make three. Had the restart added the item
  // by itself, there would be four.
  expect(await quantities(page)).toEqual(['(2) 2,00 ADET', '(1) 1,00 ADET']);
});

/** The fields that something covers while they have the focus, which goes through all of them and back. */
const coveredFields = (page: Page): Promise<string[]> =>
  page.evaluate(() => {
    const top = [...document.querySelectorAll('.page-current, .modal-in')].at(-1);
    const fields = [...(top?.querySelectorAll<HTMLElement>('input:not([type=checkbox])') ?? [])];
    const isCovered = (field: HTMLElement) => {
      // A field that has the focus already would get no focus event, so it is taken away first.
      field.blur();
      field.focus();
      const { left, width, top, bottom } = field.getBoundingClientRect();
      // Probes 4 pixels inside the upper and the lower edge. Outside the viewport elementFromPoint
      // gives null, which counts as covered too.
      const hits = [top + 4, bottom - 4].map((y) => document.elementFromPoint(left + width / 2, y));
      return hits.some((hit) => hit !== field);
    };
    return [...fields, ...fields.toReversed()].filter(isCovered).map((field) => field.outerHTML);
  });

test('the soft keyboard leaves the field that is typed in and the main button in view', async () => {
  const { page } = terminal;
  await startSale(page);
  await page.locator('.barcode-field:focus').waitFor();
  await scan(page, MERCIMEK);
  await page.locator('#line-quantity:focus').waitFor();
  // What it leaves of a phone and of a small handheld, upright and held sideways.
  for (const [width, height] of [
    [360, 350],
    [320, 270],
    [640, 180],
    [533, 140],
  ] as const) {
    await page.setViewportSize({ width, height });
    expect(await coveredFields(page), `${width} × ${height}`).toEqual([]);
    // A trial checks that the button could take the click but does not click, so the popup stays
    // open for the next size.
    await page.locator('.add-button').click({ trial: true });
  }
  await page.locator('.add-button').click();
  await page.locator('.popup').waitFor({ state: 'detached' });
  expect(await coveredFields(page)).toEqual([]);
  const main = page.getByRole('button', { name: 'Tamamla' });
  const lowerEdge = await main.evaluate((it) => it.getBoundingClientRect().bottom);
  // The last size of the loop, 140 pixels high, is still in force.
  expect(lowerEdge).toBeLessThan(140);
  await main.click();
  await page.locator('.page[data-name=document-body]').waitFor({ state: 'detached' });
});
