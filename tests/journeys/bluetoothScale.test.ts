/*
 * Weighs cheese on a scale reached over Bluetooth, prints a label for it and sells it by scanning
 * that label. The weight shown is what lies on the scale less the tares taken so far, and these
 * carry through the whole test, so each expected figure builds on the steps before it. The barcode
 * is read back from the label that the print server received.
 */
import { afterAll, expect, test } from 'vitest';
import { startScale } from '../../peers/scale/scale';
import { setUpLabelPrinter, takeCopies } from './labelSteps';
import { expectAccessible, goBack, onScreen, openStockList, scan, tap } from './steps';
import { confirmDialog, restart, told, useSignedInTerminal } from './terminal';
import { offTheSide } from './tour/look';

const scale = await startScale('Terazi', 'CI_200A');
afterAll(scale.switchOff);
const terminal = useSignedInTerminal({ bluetooth: [{ ...scale, address: '02:00:00:00:00:02' }] });

test("cheese is weighed through the browser's own serial port, labelled, and sold by that label", async () => {
  const { page, server } = terminal;
  const shows = (text: string) => page.locator('.weighing output', { hasText: text }).waitFor();
  const pick = async (name: string) => {
    // The last match in document order is taken, so the same helper serves the stock list page and
    // the popup that opens over it.
    const list = page.locator('.popup.modal-in, .page-current').last();
    await list.getByPlaceholder('Stok Ara').fill(name);
    await page.keyboard.press('Enter');
    await list.locator('.stock-row', { hasText: name }).first().click();
  };
  await setUpLabelPrinter(page);
  await tap(page, 'Terazi Tanımlama');
  await tap(page, 'Yeni Ekle');
  await page.getByLabel('Terazi Model').selectOption('CI-200A');
  // Saving without a device has to be refused first; the same form is then completed and saved.
  await confirmDialog(page, 'KAYDET');
  await told(page, 'Terazi seçimi yapılmalıdır!');
  await page.locator('#device').selectOption('Bluetooth 1');
  await confirmDialog(page, 'KAYDET');
  await told(page, 'Başarıyla kaydedildi!');

  // The cheese is sold by the gram, and its barcode counts them.
  await page.evaluate(async () => {
    await loadOperations();
    const changes = [
      "UPDATE STOK_BIRIMLERI SET birim_adi = 'GRAM' WHERE birim_adi = 'KİLOGRAM'",
      "UPDATE STOKLAR SET birim1_adi = 'GRAM' WHERE birim1_adi = 'KİLOGRAM'",
      'UPDATE terazi_barkod SET barkod_tip = 16 WHERE baslangic_degeri = 27',
    ];
    for (const sql of changes) await dbShell.executeSql(sql, []);
  });
  await restart(page);
  await openStockList(page);
  await pick('Peynir Ezine');
  await page.getByText('Terazi Bilgi').waitFor();
  scale.put(0.1);
  await tap(page, 'Terazi Bilgi');
  await shows('0,10 KG');
  // Without the exact match this name would also find the button 'Dara Alan Stok Seç', and the
  // click would fail on two matches.
  await page.getByRole('button', { name: 'Dara Al', exact: true }).click();
  await shows('0,00 KG');
  scale.put(2.4);
  // 2.40 on the scale less the 0.10 just tared.
  await shows('2,30 KG');
  await tap(page, 'Dara Alan Stok Seç');
  await page.locator('.popup[data-name=document-stokekle]').waitFor();
  await pick('Peynir Tulum');
  await page.locator('.add-popup', { hasText: 'Tulum' }).locator('.add-button').click();
  // Adding the second cheese takes another 1.00 off: 2.30 becomes 1.30.
  await shows('1,30 KG');
  await page.locator('.popup[data-name=document-stokekle]').waitFor({ state: 'detached' });
  await expectAccessible(page);
  expect(await offTheSide(page)).toEqual([]);

  // Neither a lost scale nor a failed print costs the tare.
  scale.hangUp();
  await told(page, 'Teraziyle Bağlantı Kurulamadı!');
  await tap(page, 'Yeniden Bağlan');
  server.printServer.set('off');
  await tap(page, 'Etiket Bas');
  await takeCopies(page);
  await told(page, 'PrintServer');
  server.printServer.set('on');
  // A new weight shows that the scale is read again after the reconnection. Both tares still
  // count: 2.35 - 0.10 - 1.00 = 1.25, which is 1250 in grams.
  scale.put(2.35);
  await shows('1,25 KG');
  await tap(page, 'Etiket Bas');
  await takeCopies(page);
  await told(page, 'Evrak Yazıcıya Gönderildi');
  await expect.poll(() => page.locator('#line-quantity').inputValue()).toBe('1250');

  // Takes 27 and the eleven digits after it, thirteen in all, from a label field.
  const [, barcode = ''] = /\^FD(27\d{11})\^FS/.exec(server.printServer.labels.join()) ?? [];
  // The weighed line is given up, so the quantity expected at the end has to come from the
  // barcode.
  await tap(page, 'Vazgeç');
  await goBack(page);
  await page.locator('.page-current .scan-mode').first().click();
  await scan(page, barcode);
  await expect
    .poll(async () => (await onScreen(page)).lines.join())
    .toMatch(/Ezine.*1\.250,00 GRAM/s);
});
