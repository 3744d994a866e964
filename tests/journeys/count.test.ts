/*
 * Counts stock, corrects and books the count, then books a consumption and checks the goods
 * against it. Both tests leave a document unfinished and take it up again from the backups, then
 * compare what the back office received. The second needs the number of its own booked document,
 * so the booking must have arrived before the check begins.
 */
import { expect, test } from 'vitest';
import { addQuickly, counted, leaveEditor, pieceBarcodes, resumeCount } from './countSteps';
import {
  allRows,
  complete,
  goBack,
  MERCIMEK,
  MERCIMEK_KOLI,
  onPage,
  openDepot,
  scan,
  tap,
} from './steps';
import { confirmDialog, dialogText, useSignedInTerminal } from './terminal';

const terminal = useSignedInTerminal();

const booked = () => terminal.server.backOffice.received().map(({ evrak }) => evrak);

test('a count is scanned, filtered, corrected, left, taken up again and booked', async () => {
  const { page, server } = terminal;
  const [oldest = '', ...others] = pieceBarcodes(server.wholesaler).slice(0, 65);
  await openDepot(page, 'ekran_deposayim');
  await tap(page, 'Başla');
  await addQuickly(page);
  // 65 different barcodes with the first one repeated give 66 pieces on 65 lines.
  for (const barcode of [oldest, ...others, oldest]) await scan(page, barcode);
  await expect.poll(() => counted(page)).toEqual({ pieces: 66, lines: 65 });
  // The line that grew has come into view, and the others are there when they are scrolled to.
  expect(await page.locator('.line', { hasText: oldest }).innerText()).toContain('2,00');
  expect(await allRows(page)).toHaveLength(65);

  await tap(page, 'Filtre Uygula');
  await page.locator('.filter-sheet h2').click();
  // A scan while the filter sheet is open must not be counted: the pieces are still 66 below.
  await scan(page, oldest);
  await page.locator('#filter_text').fill(others[1] ?? '');
  await page.getByRole('button', { name: 'Uygula', exact: true }).click();
  // The filter narrows the lines, while the pieces go on counting the whole document.
  await expect.poll(() => counted(page)).toEqual({ pieces: 66, lines: 1 });
  await page.locator('.line-face').click();
  await page.getByRole('button', { name: 'Miktar', exact: true }).click();
  await page.locator('.dialog input').fill('-7');
  await confirmDialog(page);
  await tap(page, 'Filtre Temizle');
  // The minus sign is dropped: the filtered line goes from 1 to 7, and 66 - 1 + 7 = 72.
  await expect.poll(() => counted(page)).toEqual({ pieces: 72, lines: 65 });

  await leaveEditor(page);
  await resumeCount(page);
  await complete(page);
  // In the order of scanning: the repeated barcode, an untouched one, the corrected one and 62
  // more, 72 pieces in all.
  const stok_listesi = [2, 1, 7, ...Array(62).fill(1)].map((miktar) => ({ miktar }));
  await expect.poll(booked).toMatchObject([{ sayimbilgisi: '1 - 1.Sayım', stok_listesi }]);
  // Once the count is booked, its backup has to be gone.
  await tap(page, 'Kaydedilmemiş Evraklardan Çağır');
  await page.getByText('Depo Sayım Yedeği Bulunamadı!').waitFor();
});

test('consumption is booked, and the goods are then checked against it', async () => {
  const { page } = terminal;
  await openDepot(page, 'ekran_sarfevrak');
  await page.locator('#sarf_evrak_tip').selectOption('1');
  await tap(page, 'Başla');
  await addQuickly(page);
  for (const barcode of [MERCIMEK, MERCIMEK_KOLI]) await scan(page, barcode);
  await expect.poll(() => counted(page)).toMatchObject({ lines: 2 });
  await leaveEditor(page);
  await tap(page, 'Geri Dön');
  // The consumption is taken up from the backups of the count screen, and must still be booked as
  // a consumption.
  await openDepot(page, 'ekran_deposayim');
  await resumeCount(page);
  await complete(page);
  await expect.poll(booked).toMatchObject([{ seri_no: 'SRF', sarf_evrak_tip: '1' }]);

  // The list leads back to where the next one begins, not to the backups.
  await tap(page, 'Evrak Listesi');
  await onPage(page, 'sarfevrak');
  await tap(page, 'Geri Dön');
  await onPage(page, 'sarfevrakislem');
  await tap(page, 'Geri Dön');
  await openDepot(page, 'ekran_kontrolsayim');
  // Typed in small letters although it was booked as SRF, and the document has to be found all the
  // same.
  await page.locator('#evrakseri').fill('srf');
  await page.locator('#evraksira').fill(String(booked()[0]?.sira_no));
  await tap(page, 'Başla');
  await page.locator('.page-current .line.short').first().waitFor();
  // Only the case is scanned, so the single piece is missing and the check has to fail.
  await scan(page, MERCIMEK_KOLI);
  await tap(page, 'Kontrol Et');
  expect(await dialogText(page)).toBe('Sayım sonucu evrakla uymuyor. Kontrol ediniz.');
  await confirmDialog(page);
  await goBack(page);
  // Declining to leave keeps what was counted, so adding the missing piece is enough to make the
  // check succeed.
  await confirmDialog(page, 'İptal');

  await tap(page, 'Stok Ekle');
  await page.getByPlaceholder('Stok Ara').fill(MERCIMEK);
  await page.getByLabel('Arama Kriteri').selectOption('2');
  // The click below needs exactly one row, so the search must have narrowed the list first.
  await expect.poll(() => page.locator('.stock-row').count()).toBe(1);
  await page.locator('.stock-row').click();
  await tap(page, 'Kontrol Et');
  expect(await dialogText(page)).toBe('Sayım sonucu doğru.');
  await confirmDialog(page);
  expect(await page.locator('#evrakseri').inputValue()).toBe('srf');
});
