/*
 * Follows an invoice from sale to paper with a simulated print server: printed text, QR code, a
 * printer that is off, a reprint, and a user who is blocked during the next sale. The printer is
 * set up before the first sale, because completing it leads straight to the question about
 * printing.
 */
import { expect, test } from 'vitest';
import { SETTINGS_PASSWORD } from '../../src/base/settings';
import { readCode } from './codes';
import {
  complete,
  goBack,
  MERCIMEK,
  MERCIMEK_KOLI,
  onScreen,
  scanLines,
  startDocument,
  startSale,
  tap,
} from './steps';
import { confirmDialog, told, useSignedInTerminal } from './terminal';

const terminal = useSignedInTerminal();

test('a rep completes a sale, says yes, and holds an invoice whose QR code can be read', async () => {
  const { page, context, server } = terminal;
  await page.evaluate(async () => {
    await loadOperations();
    setlocalstorage('yazici_fatura_yazici_tipi', '1');
    setlocalstorage('yazici_fatura_yazici_adresi', '0');
  });
  await startSale(page, 'Ahmet Bakkaliyesi');
  await scanLines(page, MERCIMEK, MERCIMEK_KOLI);
  // Read before the sale is completed and its screen is left. '1.234,50 TL' becomes '1234.50' and
  // stays text, as the paper and the QR code are compared with it literally.
  const total = (await onScreen(page)).total.replace(/[^\d,]/g, '').replace(',', '.');
  await complete(page);
  await told(page, 'Evrakı yazdırmak ister misiniz?');
  await told(page, 'Evrak Yazıcıya Gönderildi');

  const [paper] = server.printServer.papers();
  expect(paper?.lost).toEqual([]);
  expect(paper?.text).toMatch(RegExp(`AHMET BAKKALIYESI.*GENEL TOPLAM +\\*${total} TL`, 'si'));
  await expect.poll(() => server.backOffice.received()).toHaveLength(1);
  const { ettn, belge_no } = server.backOffice.received()[0]?.evrak ?? {};
  // The server's demo page draws the paper, so the code is read from a picture of it.
  const demo = await context.newPage();
  await demo.goto(`${server.url}_demo/`);
  const code = await readCode(await demo.getByRole('img', { name: 'QR code' }).screenshot());
  expect(JSON.parse(code ?? '')).toMatchObject({ ettn, no: belge_no, odenecek: total });
  await demo.close();

  server.printServer.set('off');
  await tap(page, 'Evrak Listesi');
  await page.locator('.page-current .stored-document.sent').click();
  await page.locator('.choices').getByRole('button', { name: 'Yazdır' }).click();
  await told(page, 'PrintServer bağlantı kurulamıyor.');

  server.printServer.set('on');
  await tap(page, 'Yazdırılan Son Evrakı Tekrar Yazdır');
  await page.locator('.dialog input').fill(SETTINGS_PASSWORD);
  await confirmDialog(page);
  await told(page, 'Evrak Yazıcıya Gönderildi');
  // Two papers and no third: the attempt without a printer left nothing behind, and the reprint
  // equals the first.
  expect(server.printServer.papers().map(({ text }) => text)).toEqual([paper?.text, paper?.text]);

  // The upload of the next one learns that the user is no longer accepted.
  server.backOffice.change({ change: 'user', set: { durum: 0 } });
  await goBack(page);
  await startDocument(page, 'Ahmet Bakkaliyesi');
  await scanLines(page, MERCIMEK);
  await complete(page);
  // The sale is still completed and printed; the refusal shows up after that.
  await told(page, 'Evrakı yazdırmak ister misiniz?');
  await told(page, 'Evrak Yazıcıya Gönderildi');
  await told(page, 'pasife alındı');
});
