import { expect, test } from 'vitest';
import { setUpLabelPrinter, takeCopies } from './labelSteps';
import { pdfOfCopy, pdfReader, storeCopy } from './pdfSteps';
import {
  answer,
  bindPrinter,
  complete,
  MERCIMEK,
  openDepot,
  scan,
  scanLines,
  startSale,
  tap,
} from './steps';
import { restart, useSignedInTerminal } from './terminal';
import { downloadAwkwardNames } from './tour/names';

/* What these names do on the screens and in the previews is judged by the tours. */

const terminal = useSignedInTerminal();

test('markup, quotes, commands and great length in names stay text on paper and in the PDF', async () => {
  const { page, server } = terminal;
  const printed = () => answer(page, 'Evrak Yazıcıya Gönderildi');
  await downloadAwkwardNames(terminal);
  for (const keys of ['yazici_fatura', 'yazici_irsaliye_iade', 'yazici_gunluk_ozet']) {
    await bindPrinter(page, keys);
  }

  await startSale(page, 'Ahmet Bakkaliyesi');
  await scanLines(page, MERCIMEK);
  await complete(page);
  await answer(page, 'yazdırmak ister misiniz');
  await printed();
  await expect.poll(() => server.backOffice.received()).toHaveLength(1);
  const sale = { ...server.backOffice.received()[0]?.evrak };

  // The same picture in every run, so that it is read the same way.
  const steady = { ettn: 'E1', belge_no: 'B1', evrak_tarihi: '2025-01-02', evrak_saat: '10:00' };
  await storeCopy(page, { ...sale, ...steady }, 10);
  // A returned dispatch note has a design with a fixed layout.
  const returned = { ...steady, evrak_turu: 1, normal_iade: 1 };
  await storeCopy(page, { ...sale, ...returned }, 1);
  await tap(page, 'Evrak Listesi');
  await page.locator('.page-current .document-face').first().click();
  await page.locator('.document-actions').getByRole('button', { name: 'Yazdır' }).click();
  await printed();

  const { cwd, run } = pdfReader();
  await (await pdfOfCopy(page, 10)).saveAs(`${cwd}/sale.pdf`);
  await run('pdftoppm -r 300 -gray -singlefile sale.pdf page');
  // The fullest page there is: nothing was pushed off it, or under the footer.
  expect(await run('tesseract page.pgm - -l tur --psm 6')).toMatch(
    /SAYIN, <s>.*<img.*Mercimek.*İskonto Toplamı.*YAZIYLA/s,
  );

  await restart(page);
  await page.locator('.page-current #ekran_birim_stok').click();
  await page.locator('.page-current tbody tr').nth(1).waitFor();
  await tap(page, 'Yazdır');
  await printed();

  const papers = server.printServer.papers();
  expect(papers).toHaveLength(3);
  for (const { text, marks, lost, refused } of papers) {
    expect([refused, lost]).toEqual([undefined, []]);
    expect(text).toContain(`<s>"'&lt;$&^XZ`);
    expect(marks.slice(0, -1).map(({ kind }) => kind)).not.toContain('cut');
  }
}, 240_000);

test('and on a label', async () => {
  const { page, server } = terminal;
  await downloadAwkwardNames(terminal);
  await setUpLabelPrinter(page);
  await restart(page);
  await openDepot(page, 'ekran_etiket');
  await page.locator('.page-current .barcode-field:focus').waitFor();
  await scan(page, MERCIMEK);
  await takeCopies(page);
  await answer(page, 'Evrak Yazıcıya Gönderildi');
  // The printer takes whole labels only. It reads _5E as the sign that begins its commands.
  expect(server.printServer.labels).toEqual([
    expect.stringMatching(
      RegExp(`\\^FH\\^FD<s>"'&lt;\\$&_5EXZ i[^^]+\\^FS.*\\^FD${MERCIMEK}\\^FS`, 's'),
    ),
  ]);
}, 240_000);
