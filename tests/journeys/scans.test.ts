import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { createHandheld, type Handheld } from '../../peers/shell/handheld';
import type { operations } from '../../src/app/operations';
import { filmBarcode } from './cameraVideo';
import { confirmDialog, signInAsDemo, useTerminal } from './terminal';

const MERCIMEK = '8694821884899';
const terminal = useTerminal({ args: await filmBarcode(MERCIMEK) });

declare global {
  var terminalOperations: typeof operations;
}

/** From the main menu to the stocks that can be added to a new sale. */
async function openStockList(page: Page): Promise<void> {
  await page.locator('#ekran_satis').click();
  await page.locator('#carisecim').click();
  await page.locator('.popup.modal-in .pick-row').first().click();
  await page.locator('.popup.modal-in').waitFor({ state: 'detached' });
  await page.getByRole('button', { name: 'Başla' }).click();
  await page.getByRole('button', { name: 'Stok Ekle' }).click();
  await page.locator('.stock-row').first().waitFor();
}

const button = (page: Page, name: string) =>
  page.locator('.popup.modal-in').last().getByRole('button', { name });

test('the camera reads a barcode, without a connection too', async () => {
  const { page, context } = terminal;
  await signInAsDemo(terminal);
  await page.evaluate(() => navigator.serviceWorker.ready);
  await context.setOffline(true);
  await page.reload();
  await openStockList(page);

  await page.getByRole('button', { name: 'Barkod Kullan' }).click();
  await button(page, 'Vazgeç').click();
  await page.locator('.popup').waitFor({ state: 'detached' });
  await page.getByRole('button', { name: 'Barkod Kullan' }).click();
  await page.locator('.add-popup', { hasText: MERCIMEK }).waitFor({ timeout: 60_000 });
});

test('every scan is answered, and none ends up as a quantity', async () => {
  const { page, context } = terminal;
  await context.addInitScript(`window.terminalBridge = (${createHandheld})()`);
  await page.reload();
  await signInAsDemo(terminal);
  await page.evaluate(() => {
    terminalOperations.setlocalstorage('tanimli_barkod_okuyucu', 'SE4500');
  });
  await page.reload();
  await openStockList(page);

  await page.evaluate((se4500) => {
    (window.terminalBridge as Handheld).broadcast('com.se4500.onDecodeComplete', { se4500 });
  }, MERCIMEK);
  const popup = page.locator('.add-popup.modal-in', { hasText: MERCIMEK });
  const quantity = popup.locator('#line-quantity');
  await expect.poll(() => quantity.evaluate((field) => field.matches(':focus'))).toBe(true);

  // A second scanner that types, and then a person.
  await page.keyboard.type('8690947680001');
  await page.keyboard.press('Enter');
  await popup.getByText('8690947680001').waitFor();
  expect(await quantity.inputValue()).toBe('1');
  await page.keyboard.type('1234567', { delay: 100 });
  await page.keyboard.press('Enter');
  expect(await quantity.inputValue()).toBe('1234567');
  // As quick as a scanner, but no barcode; and after a swipe, which is half a tap to the framework.
  const fingers = await context.newCDPSession(page);
  for (const [type, ...touchPoints] of [
    ['touchStart', { x: 200, y: 500 }],
    ['touchMove', { x: 200, y: 400 }],
    ['touchEnd'],
  ] as const) {
    await fingers.send('Input.dispatchTouchEvent', { type, touchPoints });
  }
  await quantity.fill('');
  await page.keyboard.type('0012');
  await page.keyboard.press('Enter');
  await popup.waitFor({ state: 'detached' });
});

test('a scan is not lost to a search, to a question or to the end of the document', async () => {
  const { page } = terminal;
  await signInAsDemo(terminal);
  await openStockList(page);
  const popup = page.locator('.add-popup');
  const scan = async () => {
    await page.keyboard.type(MERCIMEK);
    await page.keyboard.press('Enter');
  };
  await page.getByPlaceholder('Stok Ara').click();
  await scan();
  await button(page, 'Ekle').click();
  await popup.waitFor({ state: 'detached' });

  await page.evaluate(() => history.back());
  const line = page.locator('.line-face');
  await line.waitFor();
  await page.evaluate(() => history.back());
  await page.locator('.dialog.modal-in').waitFor();
  await scan();
  await confirmDialog(page, 'Kaydet');
  await button(page, 'Ekle').click();
  await expect.poll(() => line.innerText()).toContain('(2) 2,00 ADET');
});

test('a stock is found by its name, and a list goes on where it ends', async () => {
  const { page } = terminal;
  await signInAsDemo(terminal);
  await openStockList(page);
  const rows = page.locator('.page-current .stock-row');
  const search = page.getByPlaceholder('Stok Ara');
  expect(await rows.count()).toBe(20);
  await rows.last().scrollIntoViewIfNeeded();
  await expect.poll(() => rows.count()).toBe(40);

  await search.fill('MERCIMEK');
  expect(await rows.count()).toBe(40);
  await search.press('Enter');
  await page.getByText('Stok Bulunamadı!').waitFor();
  await page.getByRole('button', { name: 'Arama Seçenekleri' }).click();
  await page.getByText('İçeren').click();
  await expect.poll(() => rows.count()).toBeGreaterThan(1);
  await page.getByRole('button', { name: 'Kapat', exact: true }).click();
  await page.locator('.sheet-modal').waitFor({ state: 'detached' });
  for (const name of await rows.allInnerTexts()) expect(name).toContain('Mercimek');

  await rows.first().click();
  await button(page, 'Ekle').click();
  await page.locator('.add-popup').waitFor({ state: 'detached' });
  expect(await page.locator('.stock-row.added').count()).toBe(1);
  expect(await page.locator('.list-total b').innerText()).not.toBe('0,00 TL');
});

test('a stock is chosen for whoever asks for one, or none is', async () => {
  const { page } = terminal;
  await signInAsDemo(terminal);
  const ask = () => page.evaluate(() => terminalOperations.hariciStokEkle());
  const row = page.locator('.popup.modal-in .stock-row').first();

  const left = ask();
  await row.waitFor();
  await page.goBack();
  expect(await left).toBeUndefined();

  const asked = ask();
  await row.click();
  await button(page, 'KOLİ').click();
  const quantity = page.locator('.add-popup input');
  await quantity.fill('0');
  await button(page, 'Ekle').click();
  await confirmDialog(page);
  await quantity.fill('2,5');
  await button(page, 'Ekle').click();
  const chosen = await asked;
  expect(chosen).toMatchObject({ miktar: 2.5, birim: 'KOLİ' });
  expect(chosen?.agirlik).toBe(chosen?.stok.birim2_agirlik);
});
