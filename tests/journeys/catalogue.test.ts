/*
 * Drives the picture catalogue: quantities set on cards by button, keyboard and scan, the basket
 * behind them, payments, and how the list holds its place while it scrolls, gets new prices or
 * changes height. Sales are judged by what the back office receives, the rest by what the page
 * shows. The steps within a test build on each other's quantities, so moving one changes the
 * numbers expected later.
 */
import { expect, test } from 'vitest';
import { formatNumeric } from '../../src/base/numbers';
import { card, openCatalogue, stepUp } from './catalogueSteps';
import { typeEntry } from './paymentSteps';
import { choose, expectAccessible, MERCIMEK, onPage, scan, tap, touch } from './steps';
import { confirmDialog, currentPage, downloadPrice, useSignedInTerminal } from './terminal';

const terminal = useSignedInTerminal();

/** Code of the catalogue's first card. */
const LENTILS = '010100001';

test('a sale is made from cards, by unit and by colour, and completed from the basket', async () => {
  const { page, server } = terminal;
  const modal = page.locator('.modal-in');
  await openCatalogue(page);
  const lentils = card(page, 'Mercimek Kırmızı');
  await lentils.getByRole('button', { name: 'Artır' }).dblclick();
  await expect.poll(() => lentils.locator('input').inputValue()).toBe('2');
  // A barcode is no quantity: it adds one.
  await lentils.locator('input').click();
  await scan(page, MERCIMEK);
  await expect.poll(() => lentils.locator('input').inputValue()).toBe('3');
  // What a person has typed before it stands.
  await page.keyboard.type('7', { delay: 300 });
  await scan(page, MERCIMEK);
  await expect.poll(() => lentils.locator('input').inputValue()).toBe('8');
  await lentils.getByRole('button', { name: 'BİRİMLER' }).click();
  await stepUp(modal.locator('li', { hasText: 'KOLİ' }));
  await modal.getByRole('button', { name: 'KAPAT' }).click();
  await expectAccessible(page);

  await tap(page, 'TEMİZLİK VE SARF');
  await tap(page, 'AMBALAJ VE İŞ GİYSİSİ');
  await card(page, 'Aşçı Önlüğü').getByRole('button', { name: 'R/B SEÇ' }).click();
  await modal.getByText('FİLTRELE').click();
  await modal.locator('#renk_label').selectOption('SİYAH');
  await modal.locator('#beden_label').selectOption('M');
  await stepUp(modal);
  await expectAccessible(page);
  await tap(page, 'KAPAT');

  // Lentils by the piece, lentils by the case and the apron count as three, although only two
  // cards were used.
  await tap(page, 'Sepet (3 Ürün)');
  const cases = card(page, 'Birim: KOLİ');
  await cases.locator('.card-menu').click();
  await choose(page, 'Fiyat Analizi');
  const offer = page.locator('.price-analysis label').first();
  await offer.click();
  const each = Number.parseFloat(await offer.locator('.number').innerText());
  await confirmDialog(page, 'FİYAT SEÇ');
  // The offer is a price per piece and a case holds 12, so an offer of 10 would show as 120 here.
  await cases.getByText(`B. Fiyat: ${formatNumeric(12 * each)}`).waitFor();
  // The basket holds a single case, so one step down reaches zero, which has to be confirmed
  // before the card goes.
  await cases.getByRole('button', { name: 'Azalt' }).click();
  await confirmDialog(page);
  await cases.waitFor({ state: 'detached' });
  await expectAccessible(page);

  // The catalogue is found as it was left.
  await tap(page, 'Vazgeç');
  await card(page, 'Aşçı Önlüğü').getByRole('button', { name: 'R/B SEÇ' }).waitFor();
  // The catalogue is still in the category of the apron, where no lentils are listed.
  expect(await page.locator('.stock-card', { hasText: 'Mercimek' }).count()).toBe(0);
  await tap(page, 'Sepet (2 Ürün)');
  await page.getByRole('button', { name: 'Satış Tamamla' }).click();
  await expect.poll(() => currentPage(page)).toBe('satissecim');
  await expect
    .poll(() => server.backOffice.received()[0]?.evrak.stok_listesi)
    .toMatchObject([
      { birimadi: 'ADET', miktar: 8 },
      { renk_label: 'SİYAH', beden_label: 'M', miktar: 1 },
    ]);
});

test('the tap that counts the first typed quantity opens the basket, and an empty one stays shut', async () => {
  const { page } = terminal;
  await openCatalogue(page);
  await expectAccessible(page);
  const basket = page.locator('.page-current .open-basket');
  const tapBasket = async () => {
    const { x = 0, y = 0, width = 0 } = (await basket.boundingBox()) ?? {};
    // Touches the place rather than the button, because a locator's click would wait until the
    // button is enabled, and here it is the touch itself that ends the typing and enables it.
    await touch(page, x + width / 2, y + 20);
  };
  const field = card(page, 'Mercimek Kırmızı').locator('input');
  for (const quantity of ['0', '5']) {
    // Checked before each quantity is typed, so the second round also proves that 0 neither
    // enabled the basket nor left the page.
    expect([await basket.isDisabled(), await currentPage(page)]).toEqual([true, 'document-body2']);
    await field.click();
    await page.keyboard.type(quantity);
    await tapBasket();
  }
  await onPage(page, 'document-body2-basket');
  expect(await field.inputValue()).toBe('5');
});

test('the basket of a sale with collection leads to its payments, which outlast a way back', async () => {
  const { page, server } = terminal;
  await openCatalogue(page, 'ekran_tahsilatlisatis');
  await stepUp(card(page, 'Mercimek Kırmızı'));
  await tap(page, 'Sepet (1 Ürün)');
  await tap(page, 'Tahsilat');
  await typeEntry(page, 'Nakit', '5');
  const add = async () => {
    await tap(page, 'Ekle');
    await page.locator('.payment-entry').waitFor({ state: 'detached' });
  };
  await add();
  await tap(page, 'Vazgeç');
  // The next tap must not reach the collection page while it is still closing.
  await page.locator('.sale-collection').waitFor({ state: 'detached' });

  await tap(page, 'Tahsilat');
  await tap(page, 'Hareket Ekle');
  await choose(page, 'Kredi Kartı');
  await page.locator('.payment-entry').waitFor();
  await add();
  await tap(page, 'Tahsilat Tamamla');
  await onPage(page, 'tahsilatlisatissecim');
  await expect
    .poll(() => server.backOffice.received()[0]?.evrak)
    .toMatchObject({
      satis: { stok_listesi: [{ miktar: 1 }] },
      tahsilat: { islem_listesi: [{ cinsi: 0, meblag: '5' }, { cinsi: 19 }] },
    });
});

test('distant cards are dropped, and come back with new prices without moving what is in view', async () => {
  const { page } = terminal;
  // Three columns, which a page of twenty does not fill.
  await page.setViewportSize({ width: 500, height: 640 });
  await openCatalogue(page);
  const lentils = card(page, 'Mercimek Kırmızı 1 kg Gümüşdere');
  await stepUp(lentils);
  const content = page.locator('.page-current .catalogue');
  /** Scrolls until `isThere`, and answers with how far any card in view has jumped meanwhile. */
  const scrollUntil = async (by: number, isThere: () => Promise<boolean>) => {
    let jumped = 0;
    // Nothing limits the number of steps: if the condition is never met, only the test's timeout
    // ends the loop.
    while (!(await isThere())) {
      jumped += await content.evaluate(async (view, pixels) => {
        view.scrollBy(0, pixels);
        const shown = [...view.querySelectorAll('.stock-card')].find(
          (it) => it.getBoundingClientRect().bottom > 200,
        );
        if (!shown) throw new Error('No card is in view');
        // Measured after the scroll, so only later shifts count. A card removed during the three
        // frames measures as zero and shows up as a jump, and rounding down ignores shifts of less
        // than a pixel.
        const before = shown.getBoundingClientRect();
        for (let frame = 0; frame < 3; frame++) await new Promise(requestAnimationFrame);
        const { x, y } = shown.getBoundingClientRect();
        return Math.floor(Math.hypot(x - before.x, y - before.y));
      }, by);
    }
    return jumped;
  };

  const inView = () =>
    content.evaluate((view) => {
      const cards = [...view.querySelectorAll('.stock-card')];
      const shown = cards.find((it) => it.getBoundingClientRect().top > 200);
      // Name and height on the screen together tell whether the view is the same, not merely the
      // scroll offset.
      return [shown?.querySelector('strong')?.textContent, shown?.getBoundingClientRect().top];
    });

  expect(await scrollUntil(500, async () => (await lentils.count()) === 0)).toBe(0);
  const left = await inView();
  await tap(page, 'Sepet (1 Ürün)');
  // The card is out of the page at this moment, so the new price has to appear when it is built
  // again.
  await downloadPrice(terminal, LENTILS, 999);
  await tap(page, 'Vazgeç');
  await page.locator('.page-current .to-top').waitFor();
  await expect.poll(inView).toEqual(left);
  expect(await lentils.count()).toBe(0);
  expect(await scrollUntil(-500, async () => (await lentils.count()) > 0)).toBe(0);
  expect(await lentils.locator('input').inputValue()).toBe('1');
  const price = () => lentils.locator('.card-price').innerText();
  expect(await price()).toContain('999,00');

  // Who is typing a quantity meanwhile goes on.
  await lentils.locator('input').selectText();
  await page.keyboard.type('1');
  await downloadPrice(terminal, LENTILS, 888);
  await expect.poll(price).toContain('888,00');
  // The 12 expected below needs the field to keep its text, focus and cursor through the price
  // change; had the text been selected again, the 2 would replace the 1.
  await page.keyboard.type('2');
  await page.keyboard.press('Enter');
  await expect.poll(() => lentils.locator('input').inputValue()).toBe('12');
});

test('a card that is typed in stays where it is when the soft keyboard goes', async () => {
  const { page } = terminal;
  await openCatalogue(page);
  const field = page.locator('.stock-card input').nth(12);
  await field.click();
  await page.setViewportSize({ width: 360, height: 350 });
  // As the browser does for the keyboard.
  await field.scrollIntoViewIfNeeded();
  // Measured while the window is low, then compared once it has its height back.
  const typedIn = await field.boundingBox();
  await page.setViewportSize({ width: 360, height: 640 });
  expect(await field.boundingBox()).toEqual(typedIn);
});
