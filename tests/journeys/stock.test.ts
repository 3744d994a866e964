/*
 * Follows stock cards and their barcodes through the screens that create, change, find and sell
 * them. Cards and barcodes entered early in a journey are looked up later in it, so the order of
 * the steps matters. Scans are sent as key presses to the page, not to a chosen field, and several
 * steps check where they end up.
 */
import { expect, test } from 'vitest';
import {
  choose,
  fill,
  goBack,
  MERCIMEK,
  onPage,
  onScreen,
  scan,
  select,
  startSale,
  tap,
} from './steps';
import { confirmDialog, told, useSignedInTerminal } from './terminal';

const terminal = useSignedInTerminal();

test('a card is added, gets a barcode and a new price, and the price checker finds it', async () => {
  const { page, context } = terminal;
  await page.locator('#ekran_stok').click();
  await page.locator('.stock-row').first().waitFor();
  await tap(page, 'Yeni Stok Ekle');
  await fill(page, 'stok_kodu', 'incir');
  await fill(page, 'stok_adi', 'Kuru incir');
  await tap(page, 'Kaydet');
  await told(page, 'Fiyat Boş Geçilemez');
  await fill(page, 'fiyat', '12,5');
  // The price field still has the focus from the fill before, so the scanner's keys arrive there.
  // They must not be left in the price.
  await scan(page, MERCIMEK);
  expect(await page.locator('#fiyat').inputValue()).toBe('12,5');
  await page.locator('#birim2_adi').selectOption('KOLİ');
  // One KOLİ holds 12 of the first unit; the price checker below multiplies by this.
  await fill(page, 'birim2_katsayi', '12');
  await tap(page, 'Kaydet');
  await told(page, 'Stok Başarıyla Eklendi!');

  await tap(page, 'Yeni Barkod Ekle');
  // This barcode already belongs to a demo item, so saving it for the new card has to be refused.
  await fill(page, 'birim_tanit_birim_barkod', MERCIMEK);
  await page.locator('#birim_tanit_birim').selectOption('KOLİ');
  await tap(page, 'Kaydet');
  await told(page, 'Barkod kullanımda!');
  await fill(page, 'birim_tanit_birim_barkod', 'INCIR-12');
  await tap(page, 'Kaydet');
  await page.locator('#barkodlistesi', { hasText: 'INCIR-12' }).waitFor();
  await fill(page, 'fiyat', '15');
  await tap(page, 'Kaydet');
  await told(page, 'Stok Başarıyla Güncellendi!');

  await onPage(page, 'stok');
  await page.locator('.page-current .search-kind').selectOption('0');
  await page.locator('.page-current .search-field input').fill('stok.incir');
  await page.keyboard.press('Enter');
  await page.locator('.stock-row', { hasText: 'KURU INCIR' }).click();
  await choose(page, 'Stok Fiyatı Göster');
  const result = page.locator('.dialog.modal-in .price-result');
  // The price was changed from 12,5 to 15, so a box of 12 costs 12 × 15 = 180.00.
  expect(await result.innerText()).toMatch(/Fiyat : 15\.00 TL\s+Birim : KOLİ; 180\.00 TL/);
  await confirmDialog(page);
  await page.getByRole('tab', { name: 'Barkod Kullan' }).click();
  // From here on the price checker has to find its answer in the database on the device.
  await context.setOffline(true);
  await page.evaluate(async () => {
    await loadOperations();
    await dbShell.executeSql('UPDATE STOKLAR SET birim2_katsayi = NULL', []);
  });
  // Stored as INCIR-12 and scanned in small letters: the case must not matter.
  await scan(page, 'incir-12');
  // How many make a box is not known, so it has no price.
  expect(await result.innerText()).toMatch(/Fiyat : 15\.00 TL\s+Depodaki Miktar/);
  await confirmDialog(page);
  await scan(page, '4699500000007');
  await onPage(page, 'workgroup');
});

test('a product is found by a scan or in the list, and gets one more barcode', async () => {
  const { page } = terminal;
  await tap(page, 'Depo');
  await page.locator('#ekran_birim_barkod').click();
  await page.locator('#birim_tanit_stokkodu').click();
  await page.locator('.stock-row').first().click();
  // Keys go to whatever has the focus, so the scan waits until the barcode field has it.
  await page.locator('#birim_tanit_birim_barkod:focus').waitFor();
  await scan(page, '4000001');
  await tap(page, 'Kaydet');
  await told(page, 'Birim barkodu başarıyla kaydedildi!');
  // A barcode that is already known picks its product here, instead of being entered as a new one.
  await scan(page, MERCIMEK);
  await page.locator('#birim_tanit_stokkodu', { hasText: 'Mercimek' }).waitFor();
  // The unit is picked before the new barcode is scanned.
  await select(page, 'birim_tanit_birim', 'KOLİ');
  // Puts the focus on the unit list, away from the barcode field; the scans have to reach the
  // field all the same.
  await page.locator('#birim_tanit_birim').focus();
  for (const barcode of ['4000002', '4000003']) await scan(page, barcode);
  // The second scan replaces the first. Were it appended, the field would hold 40000024000003.
  await expect.poll(() => page.locator('#birim_tanit_birim_barkod').inputValue()).toBe('4000003');
  await goBack(page);
  await page.locator('#ekran_birim_barkod').waitFor();
});

test('unknown barcodes are given to stocks in the middle of a sale, which goes on', async () => {
  const { page } = terminal;
  await startSale(page);
  // No stock has this barcode, so the terminal offers a choice of what to do with it.
  await scan(page, '4000002');
  await choose(page, 'Sadece Barkod Ekle');
  await page.locator('.page-current .search-field input').fill('mercimek');
  await page.keyboard.press('Enter');
  await page.locator('.stock-row', { hasText: 'Mercimek' }).first().click();
  await onPage(page, 'document-body');
  await tap(page, 'Ekle');
  await told(page, 'Barkod Eklendi.');

  // The same barcode now leads straight to the popup that adds a line.
  await scan(page, '4000002');
  await page.locator('.add-popup').waitFor();
  await tap(page, 'F. Analiz');
  const row = page.locator('.price-analysis label').first();
  await row.click();
  // A text such as "12.50 TL" gives "12,50", because the price field writes its decimals with a
  // comma.
  const price = (await row.locator('.number').innerText()).split(' ')[0]?.replace('.', ',');
  await confirmDialog(page, 'FİYAT SEÇ');
  await expect.poll(() => page.locator('.line-price input').inputValue()).toBe(price);
  // Leaves the popup without adding the line, which is why the sale holds only PESTIL at the end.
  await goBack(page);
  await page.locator('.add-popup').waitFor({ state: 'detached' });

  await scan(page, '4000003');
  await choose(page, 'Yeni Stok Kartı Ekle');
  await fill(page, 'stok_kodu', '7');
  await fill(page, 'stok_adi', 'Pestil');
  await fill(page, 'fiyat', '20');
  await tap(page, 'Kaydet');
  await told(page, 'Stok Başarıyla Eklendi!');
  await onPage(page, 'document-body');
  await scan(page, '4000003');
  // A new card has a price in list 1 only, and this customer buys by another.
  await page.locator('.line-price input').fill('20');
  await page.locator('.add-popup .add-button').click();
  // The vehicle holds none of it.
  await confirmDialog(page);
  await expect.poll(async () => (await onScreen(page)).lines).toEqual(['PESTIL: 1,00 ADET']);
});

test('the way back from a row leads to where the list stood, and shows what was changed', async () => {
  const { page } = terminal;
  await page.locator('#ekran_stok').click();
  const rows = page.locator('.page-current .stock-row');
  // Scrolls on until four different rows have been the last one, which takes the list well past
  // its first rows. The set ignores repeats, so a round in which no new rows have come yet is
  // simply tried again.
  for (const last = new Set<string>(); last.size < 4; last.add(await rows.last().innerText())) {
    await rows.last().scrollIntoViewIfNeeded();
  }
  // Names are stored without Turkish letters: one that has none stays where it is.
  const card = rows.filter({ hasText: /^[\s!-~]+$/ }).last();
  // The code in its brackets, such as "(incir)", identifies the row after its name has changed.
  const code = /\(.+?\)/.exec(await card.innerText())?.[0];
  // Gives the row's distance from the top of the window in whole pixels, so that fractions can't
  // fail the comparison. The text has to match exactly one row, or evaluate throws.
  const placeOf = (text = '') =>
    rows.filter({ hasText: text }).evaluate((row) => Math.round(row.getBoundingClientRect().top));
  // Scrolls before measuring; otherwise the click could move the list itself and make the measured
  // place worthless.
  await card.scrollIntoViewIfNeeded();
  const before = await placeOf(code);
  await card.click();
  await choose(page, 'Stok Düzenle');
  const name = page.locator('.page-current #stok_adi');
  // Appending leaves the start of the name as it was, so the row keeps its place in the order, and
  // gives the wait below something to look for.
  await name.fill(`${await name.inputValue()} XQ`);
  await tap(page, 'Kaydet');
  await told(page, 'Stok Başarıyla Güncellendi!');
  // Until the new name shows, the old row could still be measured, and the comparison would prove
  // nothing.
  await rows.filter({ hasText: ' XQ' }).waitFor();
  await expect.poll(() => placeOf(code)).toBe(before);
});
