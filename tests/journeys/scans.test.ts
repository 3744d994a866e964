/*
 * Tests how stocks get into a document by camera, by scanned barcode, by search and by a script's
 * request. Most journeys place input at an awkward moment, such as during a question or on a
 * slowed device, and then read the document to see that nothing was lost or misread. The browser
 * is started with a filmed barcode as its camera picture, which applies to the whole file.
 */
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { filmBarcode } from './cameraVideo';
import { goBack, IRI_MERCIMEK, MERCIMEK, onScreen, openStockList, scan, startSale } from './steps';
import { confirmDialog, downloadPrice, useSignedInTerminal } from './terminal';

/**
 * The film has to exist before the browser starts, since it is passed as launch arguments, hence
 * the await at module level.
 */
const terminal = useSignedInTerminal({ args: await filmBarcode(MERCIMEK) });

/**
 * Looks in the topmost open popup only, so that a button of the same name on the page behind it is
 * not hit.
 */
const button = (page: Page, name: string) =>
  page.locator('.popup.modal-in').last().getByRole('button', { name });

test('the camera reads a barcode, without a connection too', async () => {
  const { page, context } = terminal;
  await context.setOffline(true);
  // Reloading while offline makes the app start from what the device holds.
  await page.reload();
  await openStockList(page);

  await page.getByRole('button', { name: 'Barkod Kullan' }).click();
  // The camera is opened, cancelled and opened again, so a cancelled reading must leave it usable.
  await button(page, 'Vazgeç').click();
  await page.locator('.popup').waitFor({ state: 'detached' });
  await page.getByRole('button', { name: 'Barkod Kullan' }).click();
  // Recognising a code in moving pictures can take long, hence the generous limit.
  await page.locator('.add-popup', { hasText: MERCIMEK }).waitFor({ timeout: 60_000 });
});

test('a scan is not lost to a search, to a question or to the end of the document', async () => {
  const { page } = terminal;
  await openStockList(page);
  const popup = page.locator('.add-popup');
  // Puts the focus into the search field, so the scan arrives while another input is active.
  await page.getByPlaceholder('Stok Ara').click();
  await scan(page, MERCIMEK);
  await button(page, 'Ekle').click();
  await popup.waitFor({ state: 'detached' });

  await goBack(page);
  const line = page.locator('.line-face');
  await line.waitFor();
  await goBack(page);
  await page.locator('.dialog.modal-in').waitFor();
  // Scanned while the question about leaving is open. After saving is chosen, the popup for this
  // scan must still come, and its piece joins the existing line as the second.
  await scan(page, MERCIMEK);
  await confirmDialog(page, 'Kaydet');
  await button(page, 'Ekle').click();
  await expect.poll(() => line.innerText()).toContain('(2) 2,00 ADET');
});

test('a quantity typed right after a scan is that of its popup, and the next scan is whole, however slow the device', async () => {
  const { page, context } = terminal;
  await startSale(page);
  const device = await context.newCDPSession(page);
  // Both rounds add 12 to the same line of the same document, so the expected quantity is 12 and
  // then 24. The second round runs with the processor slowed sixfold.
  for (const [rate, total] of [
    [1, '12,00 ADET'],
    [6, '24,00 ADET'],
  ] as const) {
    await device.send('Emulation.setCPUThrottlingRate', { rate });
    await page.locator('.barcode-field:focus').waitFor();
    await scan(page, MERCIMEK);
    await page.keyboard.type('12', { delay: 100 });
    await page.keyboard.press('Enter');
    await scan(page, IRI_MERCIMEK);
    await expect.poll(async () => (await onScreen(page)).lines[0]).toContain(total);
    await page.locator('.add-popup', { hasText: 'Kırmızı 2,5 kg' }).waitFor();
    // The second scan is cancelled, so the first line changes by the typed quantity alone.
    await button(page, 'Vazgeç').click();
  }
});

test('a price typed right after a quick scan that lacks one is no quantity', async () => {
  const { page, context } = terminal;
  // Takes the price away, so that a quick scan has to stop and ask for one.
  await downloadPrice(terminal, '010100001', 0);
  await startSale(page);
  await page.locator('.page-current .scan-mode').first().click();
  const device = await context.newCDPSession(page);
  await device.send('Emulation.setCPUThrottlingRate', { rate: 6 });
  await scan(page, MERCIMEK);
  await page.keyboard.type('50', { delay: 100 });
  await page.keyboard.press('Enter');
  // One piece at the typed price of 50, plus 0.50 tax. Taken as a quantity, the 50 would not lead
  // to this total.
  await expect.poll(() => onScreen(page)).toMatchObject({ total: '50,50 TL' });
});

test('a stock is found by its name, and a list goes on where it ends', async () => {
  const { page } = terminal;
  await openStockList(page);
  const rows = page.locator('.page-current .stock-row');
  const search = page.getByPlaceholder('Stok Ara');
  expect(await rows.count()).toBe(20);
  await rows.last().scrollIntoViewIfNeeded();
  await expect.poll(() => rows.count()).toBe(40);

  await search.fill('KIRMIZI');
  // Typing alone does not search: the list keeps its 40 rows until Enter is pressed.
  expect(await rows.count()).toBe(40);
  await search.press('Enter');
  await page.getByText('Stok Bulunamadı!').waitFor();
  await page.getByRole('button', { name: 'Arama Seçenekleri' }).click();
  await page.getByText('İçeren').click();
  await expect.poll(() => rows.count()).toBeGreaterThan(1);
  await page.getByRole('button', { name: 'Kapat', exact: true }).click();
  await page.locator('.sheet-modal').waitFor({ state: 'detached' });
  for (const name of await rows.allInnerTexts()) expect(name).toContain('Kırmızı');

  await rows.first().click();
  await button(page, 'Ekle').click();
  await page.locator('.add-popup').waitFor({ state: 'detached' });
  expect(await page.locator('.stock-row.added').count()).toBe(1);
  expect(await page.locator('.list-total b').innerText()).not.toBe('0,00 TL');
});

test('a stock is chosen for whoever asks for one, or none is', async () => {
  const { page } = terminal;
  await page.evaluate(() => loadOperations());
  // Not awaited at the call, because the promise stays open until a stock is chosen or the page is
  // left. Leaving gives undefined.
  const ask = () => page.evaluate(() => hariciStokEkle());
  const row = page.locator('.popup.modal-in .stock-row').first();

  const left = ask();
  await row.waitFor();
  await page.goBack();
  expect(await left).toBeUndefined();

  const asked = ask();
  await row.click();
  await button(page, 'KOLİ').click();
  const quantity = page.locator('.add-popup input');
  // A quantity of zero is answered with a dialog and leaves the popup open, so the same request
  // can go on with 2,5.
  await quantity.fill('0');
  await button(page, 'Ekle').click();
  await confirmDialog(page);
  await quantity.fill('2,5');
  await button(page, 'Ekle').click();
  const chosen = await asked;
  expect(chosen).toMatchObject({ miktar: 2.5, birim: 'KOLİ' });
  // The weight is that of one unit of the chosen second unit, not multiplied by the 2.5 ordered.
  expect(chosen?.agirlik).toBe(chosen?.stok.birim2_agirlik);
});
