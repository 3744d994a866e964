import { expect, test } from 'vitest';
import { createHandheld, type Handheld } from '../../peers/shell/handheld';
import { MERCIMEK, openStockList, scan } from './steps';
import { signInAsDemo, useTerminal } from './terminal';

// A native shell keeps the password itself, so the user signs in under it.
const terminal = useTerminal();

test('every scan is answered, and none ends up as a quantity', async () => {
  const { page, context } = terminal;
  await context.addInitScript(`window.terminalBridge = (${createHandheld})()`);
  await page.reload();
  await signInAsDemo(terminal);
  await page.evaluate(() => loadOperations());
  await page.evaluate(() => setlocalstorage('tanimli_barkod_okuyucu', 'SE4500'));
  await page.evaluate(() => flushStorage());
  await page.reload();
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
  await scan(page, '0012');
  await popup.waitFor({ state: 'detached' });
});
