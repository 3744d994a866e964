/*
 * Opens single screens by their address and works through them as a rep would, with taps, scans
 * and typed amounts, until a document is completed. The small helpers at the top all act on the
 * one signed-in terminal. Most flows end by comparing the last document the back office received
 * with what was entered, and the others look at what the page shows.
 */
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { card, stepUp } from './catalogueSteps';
import {
  answer,
  choose,
  expectAccessible,
  goBack,
  IRI_MERCIMEK,
  MERCIMEK,
  MERCIMEK_KOLI,
  pickCustomer,
  scan,
  takeOrdered,
  tap,
} from './steps';
import {
  confirmDialog,
  currentPage,
  dialogText,
  downloadPrice,
  useSignedInTerminal,
} from './terminal';

const terminal = useSignedInTerminal();

const on = (name: string) => expect.poll(() => currentPage(terminal.page)).toBe(name);
/**
 * Hands back an unfinished assertion: the caller adds the matcher and must await it. It asks again
 * until the newest document fits, so an older one seen at first does no harm, and before anything
 * has arrived the value is simply undefined.
 */
const received = () => expect.poll(() => terminal.server.backOffice.received().at(-1)?.evrak);
const tab = (page: Page, name: string) => page.getByRole('tab', { name }).click();

/**
 * Loads the page afresh, so nothing held in its memory carries over, and waits for the first page
 * to be current before a caller taps on it.
 */
async function open(name: string, first = 'older_start'): Promise<Page> {
  await terminal.page.goto(`${terminal.url}?ekran=${name}`);
  await terminal.page.locator(`.page-current[data-name=${first}]`).waitFor();
  return terminal.page;
}

/**
 * Stops with the amount field open and nothing added, so that a caller can still go back.
 */
async function chooseCash(page: Page): Promise<void> {
  await tap(page, 'Hareket Ekle');
  await page.locator('.choices.modal-in').getByRole('button', { name: 'Nakit' }).click();
  await page.locator('.popup.modal-in #odhrk_meblag').waitFor();
}

/**
 * Accepts the amount the popup offers without typing one. The first test relies on this when it
 * expects the payment to equal the total.
 */
async function payCash(page: Page): Promise<void> {
  await chooseCash(page);
  await tap(page, 'Ekle');
  await page.locator('.folding-row').waitFor();
}

test('on the two tabs, prices follow the payment kind and go back, and the sale is completed', async () => {
  const page = await open('sekmeli-satis');
  const total = () => page.locator('.page-current .total').innerText();
  await pickCustomer(page, 'Işık Şarküteri');
  await tap(page, 'Başla');
  await tab(page, 'Tahsilat');
  await answer(page, 'Hiçbir ürün eklemediniz!');
  await takeOrdered(page, IRI_MERCIMEK);
  await expectAccessible(page);
  await goBack(page);
  await answer(page, 'Ne Yapmak İstersiniz?', 'İptal');

  await tab(page, 'Tahsilat');
  const listed = await total();
  await chooseCash(page);
  // The total already changes when cash is chosen, before a payment is added, and going back from
  // the popup must undo it.
  const inCash = await total();
  expect(inCash).not.toBe(listed);
  await goBack(page);
  await expect.poll(total).toBe(listed);

  await payCash(page);
  await expectAccessible(page);
  await tab(page, 'Satış');
  // Returning to the goods with a payment entered costs that payment, so the total is the listed
  // one again and the cash has to be entered a second time.
  await answer(page, 'ödemeler silinecektir');
  await tab(page, 'Tahsilat');
  await expect.poll(total).toBe(listed);
  await payCash(page);
  await tap(page, 'Tamamla');
  await on('older_start');
  await received().toMatchObject({
    satis: { stok_listesi: [{ miktar: 1, fiyat_liste_no: 3 }] },
    tahsilat: {
      islem_listesi: [{ cinsi: 0, meblag: inCash.replace(' TL', '').replace(',', '.') }],
    },
  });
});

test('while the two tabs ask about an earlier payment, a scan adds nothing', async () => {
  const page = await open('sekmeli-satis');
  // Stores an open payment for the customer code that is picked next; the matching code is what
  // brings up the question. The JSON goes in as a parameter, so its quotes need no escaping in the
  // SQL.
  await page.evaluate(async () => {
    await loadOperations();
    const evrak = { cari_kodu: '120.01.00007' };
    await dbShell.executeSql(
      "INSERT INTO terminal_odemeleri (uuid, evrakTipi, icerik) VALUES ('1', 'TAHSILAT', ?)",
      [JSON.stringify({ evrak, amount: 50 })],
    );
  });
  await pickCustomer(page, '120.01.00007');
  await tap(page, 'Başla');
  await takeOrdered(page, IRI_MERCIMEK);
  await tab(page, 'Tahsilat');
  await expect.poll(() => dialogText(page)).toContain('ödeme alınmış olabilir');
  await scan(page, MERCIMEK);
  await confirmDialog(page);
  await chooseCash(page);
  // count doesn't wait, so an immediate check could miss a late popup. Going through the cash
  // popup first gives one set off by the scan time to appear.
  expect(await page.locator('.add-popup').count()).toBe(0);
});

test('the stock list of the two tabs keeps to the agreed range, and matches anywhere in a name', async () => {
  const page = await open('sekmeli-satis');
  const codes = () => page.locator('.stock-row .quiet').allTextContents();
  await pickCustomer(page, '120.01.00008');
  await tap(page, 'Başla');
  await tap(page, 'Stok Ekle');
  // The letters come from the middle of Mercimek, so a search that matched only the beginnings of
  // names would find nothing.
  await page.locator('.page-current .search-field input').fill('rcimek');
  await page.keyboard.press('Enter');
  await expect.poll(codes).toEqual(['010100001', '010100097', '010100193']);
  await expectAccessible(page);
  await tap(page, 'Gruba Göre Ara');
  await page.locator('.dialog.modal-in').getByRole('button', { name: 'Vazgeç' }).click();
  await expect.poll(async () => (await codes()).length).toBeGreaterThanOrEqual(20);

  // The downloads that follow search again, but don't ask again.
  await scan(page, '8690000000017');
  await choose(page, 'Vazgeç');
  await page.evaluate(async () => {
    await loadOperations();
    // Awaits both downloads in turn, so the search each of them sets off has had its chance to ask
    // before the choices are counted.
    for (let n = 0; n < 2; n++) await online_veri_indir();
  });
  expect(await page.locator('.choices.modal-in').count()).toBe(0);
});

test.each([
  ['kartli-satis', 'Satış Tamamla'],
  ['kartli-tahsilatli-satis', 'Tahsilata Geç'],
  ['kartli-sube-siparis', 'Sipariş Tamamla'],
])('%s is filled from cards and completed from the basket', async (name, leadsOn) => {
  const page = await open(name);
  // The branch order has no customer to pick and starts straight away.
  if (name !== 'kartli-sube-siparis') await pickCustomer(page, 'Ahmet Bakkaliyesi');
  await tap(page, 'Başla');
  await stepUp(card(page, 'Mercimek Kırmızı'));
  await expectAccessible(page);
  await tap(page, 'Sepet (1 Ürün)');
  // The second step up: one from the card and one here make the quantity of 2 expected below.
  await stepUp(page.locator('.basket-card'));
  await expectAccessible(page);
  await tap(page, leadsOn);
  const lines = { stok_listesi: [{ birimadi: 'ADET', miktar: 2 }] };
  const isCollected = name === 'kartli-tahsilatli-satis';
  if (isCollected) {
    await payCash(page);
    await tap(page, 'Tahsilat Tamamla');
  }
  await on('older_start');
  // A sale with collection arrives with its goods under satis, while the other two carry their
  // lines at the top level.
  await received().toMatchObject(isCollected ? { satis: lines } : lines);
});

test('a scan that lacks a price asks for it over the basket, though that was opened meanwhile', async () => {
  const page = await open('kartli-satis');
  // A price of 0 is what makes the later scan of this item ask for one.
  await downloadPrice(terminal, '010100001', 0);
  await pickCustomer(page, 'Ahmet Bakkaliyesi');
  await tap(page, 'Başla');
  await stepUp(card(page, 'Mercimek Yeşil'));
  await page.getByText('Sepet (1 Ürün)').waitFor();
  // Opens the basket on the Enter key, so that it comes up while a scan is still being dealt with.
  // Without a basket button on the page the listener does nothing.
  await page.evaluate(() => {
    addEventListener('keydown', ({ key }) => {
      if (key === 'Enter') document.querySelector<HTMLElement>('.open-basket')?.click();
    });
  });
  await scan(page, MERCIMEK);
  // The selector matches only while the field has the focus, so the price question must lie on top
  // and be ready for typing.
  await page.locator('.line-price input:focus').fill('50');
  await tap(page, 'Ekle');
  await expect.poll(() => page.locator('.basket-card').count()).toBe(2);
});

test('a count is entered on the older list, filtered, corrected and saved', async () => {
  const page = await open('sayim-listesi');
  const rows = page.locator('.page-current .line-face');
  await page.locator('#sayim_evrak_no').fill('7');
  await tap(page, 'Başla');
  await takeOrdered(page, MERCIMEK_KOLI);
  await tap(page, 'Stok Ekle');
  await on('deposayimstokekle');
  await scan(page, MERCIMEK);
  await expect.poll(() => page.locator('.stock-row').count()).toBe(1);
  await page.locator('.stock-row').click();
  // Also demands the focus: the rep should be able to type the count without tapping the field
  // first.
  await page.locator('#sayim_miktar:focus').fill('5');
  await expectAccessible(page);
  await page.keyboard.press('Enter');
  await page.locator('.popup').waitFor({ state: 'detached' });
  await goBack(page);

  await tap(page, 'Filtre Uygula');
  await page.locator('#filter_text').fill('yok');
  await page.keyboard.press('Enter');
  await expect.poll(() => rows.count()).toBe(0);
  await tap(page, 'Filtre Temizle');
  // The first row is the piece entered last, as the change to 6 ADET shows, whereas the document
  // sent below begins with the case.
  await rows.first().click();
  await page.getByRole('button', { name: 'Miktar', exact: true }).click();
  await page.locator('.dialog input').fill('6');
  await page.keyboard.press('Enter');
  await rows.getByText('6 ADET').waitFor();
  await expectAccessible(page);
  await goBack(page);
  await answer(page, 'Evrakı Kaydetmek', 'Evet');
  // toMatchObject compares arrays at full length, so these two lines must be the only ones:
  // filtering has lost none, and the correction replaced the 5 instead of adding a line.
  await received().toMatchObject({
    stok_listesi: [
      { birimadi: 'KOLİ', miktar: 1 },
      { birimadi: 'ADET', miktar: 6 },
    ],
  });
});
