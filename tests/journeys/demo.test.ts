/*
 * Takes one browser context through the demo's page and the terminal together. The codes drawn on
 * the page are read back from screenshots and scanned into a sale, which must then show up on that
 * same page. The map of codes, keyed by the heading of each card, carries the first half over into
 * the second.
 */
import { expect, test } from 'vitest';
import { readCode } from './codes';
import { complete, onScreen, scanLines, startSale } from './steps';
import { useSignedInTerminal } from './terminal';

const terminal = useSignedInTerminal();

test("a newcomer sells with the barcodes of the demo's page and sees the sale arrive there", async () => {
  const { page, context, server } = terminal;
  const demo = await context.newPage();
  // Under the terminal's own name, its service worker must leave the page to the server.
  const refused = await demo.goto(`${terminal.url}_demo/`);
  expect([refused?.status(), refused?.fromServiceWorker()]).toEqual([403, false]);
  await demo.goto(`${server.url}_demo/`);

  const codes = new Map<string, string>();
  for (const card of await demo.locator('figure').all()) {
    const read = await readCode(await card.screenshot());
    const code = await card.locator('code').innerText();
    expect(read).toBe(code);
    codes.set(await card.locator('h3').innerText(), code);
  }
  expect(codes.size).toBeGreaterThanOrEqual(6);
  await demo.getByLabel('Message').fill('Depo kapalı');
  await demo.keyboard.press('Enter');
  await demo.getByRole('cell', { name: 'Depo kapalı' }).waitFor();
  await demo.getByRole('button', { name: 'Send it back' }).click();
  await demo.getByText('To come: Send it back').waitFor();
  await demo.getByRole('button', { name: 'Back to the first day' }).click();
  await demo.getByText('None is planned').waitFor();

  await page.bringToFront();
  await startSale(page, 'Ahmet Bakkaliyesi');
  const sorts = ['One piece', 'With units', 'Weighed', 'With colours and sizes', 'With a deposit'];
  await scanLines(page, ...sorts.map((sort) => codes.get(sort) ?? ''));
  const { lines, total } = await onScreen(page);
  // The s flag lets .* run across the joined line breaks, so the pattern fixes the order of the
  // items too.
  expect(lines.join('\n')).toMatch(/KOLİ.*Peynir.*1,25 KİLOGRAM.*Eldiven.*Damacana/s);
  await complete(page);

  await demo.bringToFront();
  // The total was read from the editor before the sale was completed, so the page has to show the
  // same amount in this customer's row.
  await demo.locator('#documents tr', { hasText: 'Ahmet Bakkaliyesi' }).getByText(total).waitFor();
});
