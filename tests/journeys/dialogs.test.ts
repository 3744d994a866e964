/*
 * Drives a signed-in terminal by keyboard, scanner, mouse and finger, and checks where the focus
 * goes when dialogs open, close or take each other's place. Keys go to whatever holds the focus,
 * so the tests wait for a :focus locator before they scan or type.
 */
import { expect, test } from 'vitest';
import {
  expectAccessible,
  IRI_MERCIMEK,
  MERCIMEK,
  onPage,
  scan,
  startSale,
  tap,
  touch,
} from './steps';
import { confirmDialog, useSignedInTerminal } from './terminal';

const terminal = useSignedInTerminal();

test('a keyboard stays in what has opened, and comes back to where it was', async () => {
  const { page } = terminal;
  // An explicit role stands in front of the label, as in "dialog …"; without a role attribute only
  // the label or the text is left.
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
  // Shift+Tab goes round to the last control, and Tab from there to the first. That is a button
  // and not the dialog itself, whose role would come first in the text.
  await page.keyboard.press('Shift+Tab');
  expect(await focused()).toBe('Vazgeç');
  await page.keyboard.press('Tab');
  expect(await focused()).toMatch(/^Veri İndir/);
  await page.keyboard.press('Escape');
  // The first locator also stops matching when the dialog merely loses the focus, so .choices has
  // to be gone as well before the focus is read.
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
  // Bound to the name of the item, so that a price left from the scan before cannot satisfy it.
  const result = (item: string) =>
    page.locator('.dialog.modal-in', { hasText: item }).locator('.price').first().waitFor();
  await scan(page, MERCIMEK);
  await result('Mercimek Kırmızı 1 kg');
  await page.locator('.dialog:focus').waitFor();
  await scan(page, IRI_MERCIMEK);
  await result('Mercimek Kırmızı 2,5 kg');
  expect(await page.locator('.dialog').count()).toBe(1);
});

test.each(['mouse', 'finger'])(
  'a number that is pressed by a %s is still replaced by what is typed',
  async (by) => {
    const { page } = terminal;
    // Looked up anew at each use: the quantity at first, later the price or the discount.
    const field = page.locator('.modal-in input:focus');
    /** Before its first digit. */
    const press = async () => {
      const { x = 0, y = 0, height = 0 } = (await field.boundingBox()) ?? {};
      if (by === 'finger') await touch(page, x + 4, y + height / 2);
      else await page.mouse.click(x + 4, y + height / 2);
    };
    const typed = async (button: string, presses: number, keys: string) => {
      await page.locator('.line-buttons').getByRole('button', { name: button }).click();
      await field.waitFor();
      for (let n = 0; n < presses; n++) await press();
      await page.keyboard.type(keys);
      const text = await field.inputValue();
      await confirmDialog(page);
      return text;
    };
    await startSale(page);
    await scan(page, MERCIMEK);
    await field.waitFor();
    // What a button has made of it is as new, pressed or not.
    for (const [step, presses] of [
      ['Artır', 0],
      ['Azalt', 1],
      ['Artır', 1],
    ] as const) {
      await tap(page, step);
      if (presses) await press();
      await page.keyboard.type('10');
      expect(await field.inputValue()).toBe('10');
    }
    await tap(page, 'Ekle');
    await page.locator('.line-face').click();
    // One press leaves the number to be replaced as a whole. After two, the 1 goes in before the
    // 250 and makes 1250.
    expect(await typed('Fiyat', 1, '250')).toBe('250');
    // Who presses again means the place, but in a 0 there is none.
    expect(await typed('Fiyat', 2, '1')).toBe('1250');
    // Put in before the 0, the 10 would have made 100.
    expect(await typed('İskonto', 2, '10')).toBe('10');
  },
);
