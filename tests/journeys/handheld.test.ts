/*
 * Runs the terminal under a simulated native shell, which an init script puts at
 * window.terminalBridge. Such a script takes effect with the next load, so each test adds it, then
 * reloads, then signs in. After that the tests reach into the page to broadcast scans or to look
 * up the calls that the bridge has recorded.
 */
import { expect, test } from 'vitest';
import { createHandheld, type Handheld } from '../../peers/shell/handheld';
import { answer, MERCIMEK, openSettings, openStockList, scan, tap } from './steps';
import { mainMenu, restart, signInAsDemo, useTerminal } from './terminal';

// A native shell keeps the password itself, so the user signs in under it.
const terminal = useTerminal();

test('every scan is answered, and none ends up as a quantity', async () => {
  const { page, context } = terminal;
  // The function travels as source text and is run in the page on each load, so it cannot use
  // anything from the scope of its module.
  await context.addInitScript(`window.terminalBridge = (${createHandheld})()`);
  await page.reload();
  await signInAsDemo(terminal);
  await openSettings(page);
  await tap(page, 'Barkod Okuyucu Tanımlama');
  await page.getByText('LÜTFEN BARKOD OKUTUNUZ').waitFor();
  // The scan made during the set-up has the same action and key as the real one further down.
  await page.evaluate(() => {
    (window.terminalBridge as Handheld).broadcast('com.se4500.onDecodeComplete', { se4500: '1' });
  });
  await answer(page, 'Barkod Okuyucu Tanımlandı!');
  await restart(page);
  await openStockList(page);

  await page.evaluate((se4500) => {
    (window.terminalBridge as Handheld).broadcast('com.se4500.onDecodeComplete', { se4500 });
  }, MERCIMEK);
  const popup = page.locator('.add-popup.modal-in', { hasText: MERCIMEK });
  const quantity = popup.locator('#line-quantity');
  await expect.poll(() => quantity.evaluate((field) => field.matches(':focus'))).toBe(true);

  // A second scanner that types, and then a person.
  await scan(page, '8690947680001');
  await popup.getByText('8690947680001').waitFor();
  // The quick keys have gone to the item as a barcode, and the quantity still has its 1.
  expect(await quantity.inputValue()).toBe('1');
  // At 100 ms a key this is a person's pace, so even seven digits with an Enter stay a quantity.
  await page.keyboard.type('1234567', { delay: 100 });
  await page.keyboard.press('Enter');
  expect(await quantity.inputValue()).toBe('1234567');
  // As quick as a scanner, but no barcode; and after a swipe, which is half a tap to the framework.
  const fingers = await context.newCDPSession(page);
  // The touch ends without points: the rest element is then an empty array, as the protocol wants
  // it.
  for (const [type, ...touchPoints] of [
    ['touchStart', { x: 200, y: 500 }],
    ['touchMove', { x: 200, y: 400 }],
    ['touchEnd'],
  ] as const) {
    await fingers.send('Input.dispatchTouchEvent', { type, touchPoints });
  }
  await quantity.fill('');
  await scan(page, '0012');
  await popup.waitFor({ state: 'detached' });
});

test('a shell keeps backups in its public folder, and installs a newer package', async () => {
  const { page, context, server } = terminal;
  await context.addInitScript(`window.terminalBridge = (${createHandheld})()`);
  await page.reload();
  await signInAsDemo(terminal);
  server.backOffice.change({ change: 'app-version', version: '99.0.0' });
  await openSettings(page);
  await tap(page, 'Güncellemeleri Kontrol Et');
  await page.waitForFunction(() =>
    (window.terminalBridge as Handheld).calls.includes('package.install'),
  );
  await tap(page, 'Yedek İndir');
  await answer(page, 'Yedek Korvend klasörüne başarıyla alındı');
  await mainMenu(page);
  await tap(page, 'Gönder / Al');
  await page.getByRole('button', { name: 'Veri İçeri Aktar' }).click();
  await page.locator('.popup .list-button-row').click();
  await answer(page, 'evraklarınız silinecektir');
  // Listened for before the answer that sets off the reload, or the event could be missed.
  const restarted = page.waitForEvent('load');
  await answer(page, 'yedeklemek istiyor musunuz', 'Hayır');
  await restarted;
  await openStockList(page);
});
