/*
 * Compares reports with each other, on the screen and on paper, after one sale, and then tests
 * mailing with an answer that comes late. The stock table draws a part of its rows at a time, so a
 * helper scrolls through it in the browser and adds up what passes by. Reports start from a
 * restarted application, which keeps the popup or page of one out of the next.
 */
import { expect, test } from 'vitest';
import { sellAndSend } from './pdfSteps';
import { answer, goBack, startSale, tap } from './steps';
import { currentPage, mainMenu, restart, useSignedInTerminal } from './terminal';

const terminal = useSignedInTerminal();

/** Scrolls through a table; answers with the sum of all rows, and the most that were drawn at once. */
async function scrollDown(content: Element): Promise<{ sum: number; drawn: number }> {
  // Keyed by the text of the second cell, so a row that is still in view after a scroll step
  // counts once.
  const quantities = new Map<string, number>();
  let drawn = 0;
  const look = () => {
    const rows = [...content.querySelectorAll('tbody:not(.widest) tr:has(td)')];
    for (const { children } of rows)
      quantities.set(String(children[1]?.textContent), Number(children[3]?.textContent));
    drawn = Math.max(drawn, rows.length);
  };
  // Goes on as long as the table marks rows that are not drawn yet.
  while (content.querySelector('.more-rows, .table + .more-lines')) {
    look();
    content.scrollBy(0, content.clientHeight);
    // Gives the page a frame to draw the next rows before they are read.
    await new Promise(requestAnimationFrame);
  }
  // The last rows appear when the mark goes, after the loop's own look. An empty table makes the
  // sum below throw, as it has no starting value.
  look();
  return { sum: [...quantities.values()].reduce((a, b) => a + b), drawn };
}

test('the three reports show and print what was sold and what is left', async () => {
  const { page, server } = terminal;
  await sellAndSend(terminal);
  await page.evaluate(async () => {
    await loadOperations();
    setlocalstorage('yazici_gunluk_ozet_yazici_tipi', '1');
    setlocalstorage('yazici_gunluk_ozet_yazici_adresi', '0');
  });
  // Joins all papers printed so far, without line breaks, so words broken across lines are found.
  // Earlier reports are among them, so an expectation needs words of its own report.
  const printed = async () => {
    await tap(page, 'Yazdır');
    await answer(page, 'Evrak Yazıcıya Gönderildi');
    return server.printServer
      .papers()
      .map(({ text }) => text.replaceAll('\n', ''))
      .join('');
  };
  const open = async (entry: string) => {
    await restart(page);
    await page.getByText(entry, { exact: true }).click();
  };
  // Looked up anew at each use, so it serves whichever report is open.
  const cells = page.locator('.page-current tbody tr').locator('td, th');

  await open('Müşteri Bazlı Gün Sonu Raporu');
  const sold = await cells.nth(1).innerText();
  expect(Number(sold)).toBeGreaterThan(0);
  expect(await printed()).toMatch(RegExp(`Alt Toplam : +Satis +${sold}`));

  await open('Günlük Özet');
  await page.locator('.popup dd', { hasText: `${sold} TL` }).waitFor();
  expect(await printed()).toMatch(RegExp(`Satis Toplami : +${sold} TL`));

  await open('Stok Miktar Raporu');
  // Waits for a digit, as the total may be there before its figure.
  const total = page.locator('.page-current tbody th', { hasText: /\d/ });
  await total.waitFor();
  const { sum, drawn } = await page.locator('.page-current .page-content').evaluate(scrollDown);
  expect(sum).toBeCloseTo(Number(await total.innerText()), 4);
  // Shows that the table is drawn in parts and not as a whole.
  expect(drawn).toBeLessThan(100);
  expect(await printed()).toContain('Stok Adi');

  await open('Satış Şartları Raporu');
  await cells.first().waitFor();
  await page.getByPlaceholder('Satış Şartı Ara').fill('böyle biri yok');
  await page.keyboard.press('Enter');
  await page.getByText('Hiç Satış Şartı Bulunamadı.').waitFor();
});

test('ticked documents are mailed, and a late verdict leaves a new sale alone', async () => {
  const { page } = terminal;
  await sellAndSend(terminal);
  await restart(page);
  const tick = async () => {
    await tap(page, 'Mail Gönder');
    await page.getByRole('cell', { name: 'Ahmet Bakkaliyesi' }).click();
  };
  await tick();
  // The filter hides the ticked row, and sending must still include it.
  await page.getByPlaceholder('Cari Ara').fill('böyle biri yok');
  await page.getByText('Cari Bulunamadı').waitFor();
  await tap(page, 'Gönder');
  await answer(page, 'Başarıyla Gönderildi!');
  await mainMenu(page);

  let release = () => {};
  const released = new Promise<void>((resolve) => (release = resolve));
  // Set up after the first mail, which went to the server. This one is held back until release is
  // called, and then reports a customer who was not mailed. The answer is JSON in a string within
  // JSON.
  await page.context().route('**/evrak_mail_gonder', async (route) => {
    await released;
    await route.fulfill({ json: { d: '{"status":2,"mail_gonderilemeyen_cariler":"Ahmet;"}' } });
  });
  await tick();
  await tap(page, 'Gönder');
  await page.locator('.dialog-preloader').waitFor();
  // Going back takes the waiting notice away while the request is still open.
  await goBack(page);
  await page.locator('.dialog-preloader').waitFor({ state: 'detached' });
  await tap(page, 'Geri Dön');
  await startSale(page);
  release();
  await page.locator('.not-mailed li', { hasText: 'Ahmet' }).waitFor();
  await tap(page, 'Kapat');
  await page.locator('.popup').waitFor({ state: 'detached' });
  // The late answer opened a popup over the new sale; with it closed, the sale must still be the
  // current page.
  expect(await currentPage(page)).toBe('document-body');
});
