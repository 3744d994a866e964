/*
 * Prints stock labels through the terminal and compares them with what the test's print server
 * took in. The journeys cover direct printing, a queue that is edited, fails, resumes and survives
 * restarts, and a queue that goes to the back office where no printer is set. The tests that print
 * bind the label printer first and restart before they scan. Besides the messages on the screen,
 * the barcodes or the number of the received labels are checked.
 */
import { expect, test } from 'vitest';
import { setUpLabelPrinter, takeCopies } from './labelSteps';
import { IRI_MERCIMEK, MERCIMEK, MERCIMEK_KOLI, openDepot, scan, tap } from './steps';
import { restart, told, useSignedInTerminal } from './terminal';

const terminal = useSignedInTerminal();

test('labels are printed at once, by size, and from a queue that outlasts a restart', async () => {
  const { page, server } = terminal;
  const { labels } = server.printServer;
  // A function, because the print server's list goes on growing and each call has to read it
  // afresh. It takes the first 13-digit field of a label; a label without one gives undefined.
  const barcodes = () => labels.map((label) => /\^FD(\d{13})\^FS/.exec(label)?.[1]);
  const openScreen = async () => {
    await openDepot(page, 'ekran_etiket');
    await page.locator('.page-current .barcode-field:focus').waitFor();
  };
  await setUpLabelPrinter(page);
  await restart(page);
  await openScreen();
  await page.getByLabel('Baskı Miktarı').fill('2');
  await page.locator('.barcode-field').focus();
  await scan(page, MERCIMEK);
  await told(page, 'Evrak Yazıcıya Gönderildi');
  expect(barcodes()).toEqual([MERCIMEK, MERCIMEK]);

  await tap(page, 'Stok Seç');
  await page.getByPlaceholder('Stok Ara').fill('nitril');
  await page.keyboard.press('Enter');
  await page.locator('.stock-row', { hasText: 'Eldiven' }).first().click();
  await page.locator('#etiket-size').selectOption('Bütün Bedenler');
  await tap(page, 'Yazdır');
  await takeCopies(page);
  await told(page, 'Evrak Yazıcıya Gönderildi');
  // The first two labels belong to the scan above. More than two different barcodes among the rest
  // show that the sizes were printed with barcodes of their own.
  expect(new Set(barcodes().slice(2)).size).toBeGreaterThan(2);
  // Marks where the queue's own labels will begin, for the comparison after it has run.
  const before = labels.length;

  await page.getByLabel('Etiket Basım Kuyruğu Aktif').check();
  await page.locator('.barcode-field:focus').waitFor();
  // Three of these are queued and '404' is not, as no item has it. Below, dragging puts
  // MERCIMEK_KOLI before MERCIMEK, it gets two copies, and IRI_MERCIMEK is deleted, so three
  // labels are due: MERCIMEK_KOLI twice, then MERCIMEK.
  for (const barcode of [MERCIMEK, MERCIMEK_KOLI, IRI_MERCIMEK, '404']) await scan(page, barcode);
  await told(page, 'Barkod tanımı bulunamadı!');
  await restart(page);
  const button = page.locator('.print-queue-fab');
  const rows = page.locator('.label-queue li');
  await button.click();
  await rows.nth(1).getByLabel('Sırala').dragTo(rows.first());
  await rows.first().getByLabel('Adet').fill('2');
  await page.keyboard.press('Enter');
  await rows.last().getByLabel('Sil').click();
  await told(page, 'silmek istediğinize');
  server.printServer.set('off');
  // The failed run must leave the queue whole: the second start has to bring all three labels,
  // with none doubled.
  await tap(page, 'BAŞLAT');
  await told(page, 'Yazdırma sırasında bir hata oluştu');
  server.printServer.set('on');
  await tap(page, 'BAŞLAT');
  await page.locator('.etiket-baski-on-complete').click();
  await told(page, 'Yazdırma kuyruğu tamamlandı!');
  expect(barcodes().slice(before)).toEqual([MERCIMEK_KOLI, MERCIMEK_KOLI, MERCIMEK]);

  await openScreen();
  await page.getByLabel('Etiket Basım Kuyruğu Aktif').check();
  await page.locator('.barcode-field:focus').waitFor();
  await scan(page, MERCIMEK);
  // The button shows that the scan has reached the queue; a restart before that could lose it.
  await button.waitFor();
  await restart(page);
  await button.click();
  await tap(page, 'ETİKET BASIM EVRAKI GÖNDER');
  await told(page, 'kuyruk silinecektir');
  await told(page, 'Etiket baskı evrakı başarıyla gönderildi!');
  expect(await button.count()).toBe(0);
});

test('a queue that is started behind fast scans has them all', async () => {
  const { page, server } = terminal;
  await setUpLabelPrinter(page);
  await restart(page);
  await openDepot(page, 'ekran_etiket');
  await page.getByLabel('Etiket Basım Kuyruğu Aktif').check();
  // Sixty Enter keys are dispatched within one turn of the page, so no asynchronous work of one
  // scan can finish before the next arrives.
  await page.locator('.page-current .barcode-field').evaluate((field, barcode) => {
    for (let n = 0; n < 60; n++) {
      (field as HTMLInputElement).value = barcode;
      field.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true }));
    }
  }, MERCIMEK);
  await page.locator('.print-queue-fab').click();
  await tap(page, 'BAŞLAT');
  await tap(page, 'DURAKLAT');
  const waiting = () => page.locator('.label-queue li').count();
  // Started and paused, the queue has printed some labels and holds the others. Neither number is
  // known beforehand, but together they must come to sixty; polling gives a label that is just
  // being printed time to arrive.
  await expect.poll(async () => server.printServer.labels.length + (await waiting())).toBe(60);
});

test('without a printer the queue collects for the back office; a count of copies serves one scan', async () => {
  const { page } = terminal;
  await page.evaluate(async () => {
    await loadOperations();
    Object.assign(glbPelmorUser, { yetki_etiket_evrak_gonder: 1 });
  });
  await openDepot(page, 'ekran_etiket');
  await page.locator('.page-current .barcode-field:focus').waitFor();
  await scan(page, MERCIMEK);
  await told(page, 'yazıcı ayarı yapılmamış');
  // A download brings another price warehouse.
  await page.evaluate(`
    glbPelmorUser.etiket_fiyat_depo = glbPelmorUser.etiket_eski_fiyat_depo;
    GLOBAL_EVENTS.onDownloadComplete.publish();
  `);
  const warehouse = page.locator('#etiketdepo1 option:checked');
  await expect.poll(() => warehouse.textContent()).toContain('ARAÇ');
  await page.getByLabel('Etiket Basım Kuyruğu Aktif').check();
  await page.locator('.barcode-field:focus').waitFor();
  // The focus stays in the field, so both barcodes are typed into it.
  await page.getByLabel('Baskı Miktarı').fill('3');
  // The first scan uses up the three copies and the count falls back to one, so the second barcode
  // is queued with one.
  for (const barcode of [MERCIMEK, MERCIMEK_KOLI]) await scan(page, barcode);
  await page.locator('.print-queue-fab').click();
  const counts = page.locator('.label-queue').getByLabel('Adet');
  await counts.nth(1).waitFor();
  expect([await counts.first().inputValue(), await counts.last().inputValue()]).toEqual(['3', '1']);
  expect(await page.getByText('BAŞLAT').count()).toBe(0);
  await tap(page, 'ETİKET BASIM EVRAKI GÖNDER');
  await told(page, 'kuyruk silinecektir');
  await told(page, 'başarıyla gönderildi!');
});

test("a stock card's menu prints its label with the only group", async () => {
  const { page, server } = terminal;
  await setUpLabelPrinter(page);
  await restart(page);
  await page.locator('.page-current #ekran_stok').click();
  await page.locator('.page-current .stock-row').first().click();
  await page.locator('.choices').getByRole('button', { name: 'Etiket Yazdır' }).click();
  // A scan that comes meanwhile is no number of copies.
  await page.locator('.dialog.modal-in input:focus').waitFor();
  await scan(page, MERCIMEK);
  await takeCopies(page, 3);
  await told(page, 'Evrak Yazıcıya Gönderildi');
  // Three and no more: neither did the scanned barcode become the number of copies, nor did the
  // scan print a label of its own.
  expect(server.printServer.labels).toHaveLength(3);
});
