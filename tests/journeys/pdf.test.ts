/*
 * Sells one invoice, stores copies of it with different numbers of lines, turns them into PDF
 * files offline and has outside programs read the result. qpdf, pdfinfo, pdftoppm, tesseract with
 * its Turkish data and zbarimg must be installed. A copy's line count is also its document number,
 * by which it is found again in the list.
 */
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { pdfOfCopy, pdfReader, sellAndSend, storeCopy } from './pdfSteps';
import { answer, tap } from './steps';
import { useSignedInTerminal } from './terminal';

const terminal = useSignedInTerminal();

/** Lines of a sale, the pages of its PDF, and what the last page must and must not say. */
const SALES = [
  [3, 1, /10:05.*KDV Matrahı.*Kdv Toplam.*YAZIYLA/s, /Yekün/],
  [7, 2, /YAZIYLA.*Banka Bilgilerimiz/s, /SAYIN/],
  [10, 1, /SAYIN.*KDV Matrahı.*Kdv Toplam.*YAZIYLA/s, /Yekün/],
  [15, 3, /YAZIYLA/, /SAYIN/],
  [23, 3, /SAYIN.*Devreden Yekün.*Nakli Yekün.*YAZIYLA/s, /undefined|NaN/],
] as const;

test('offline, sales become PDF files whose pages and QR code other programs read', async () => {
  const { page, context } = terminal;
  const { cwd, run } = pdfReader();

  const sale = await sellAndSend(terminal);
  // The same picture in every run, so that it is read the same way.
  const steady = {
    ...sale,
    ettn: 'E1',
    belge_no: 'B1',
    evrak_tarihi: '2025-01-02',
    evrak_saat: ' 10:5:7',
  };
  // Ten of these would push the totals off the page.
  const stok_adi = 'TAM YAĞLI OLGUNLAŞTIRILMIŞ EZİNE BEYAZ PEYNİRİ TENEKEDE 17 KG '.repeat(3);
  const wordy = {
    ...steady,
    stok_listesi: sale.stok_listesi?.map((line) => ({ ...line, stok_adi })),
  };
  // The ten lines with long names are still expected to fit on one page.
  for (const [lines] of SALES) await storeCopy(page, lines === 10 ? wordy : steady, lines);
  await storeCopy(page, { ...sale, cari_kodu: 'YOK' }, 1);
  await context.setOffline(true);
  await tap(page, 'Evrak Listesi');

  // Relies on the copy stored last being at the top of the list.
  const orphan = page.locator('.page-current .stored-document').first();
  await orphan.locator('.document-face').click();
  await orphan.getByRole('button', { name: 'PDF HAZIRLA' }).click();
  await answer(page, 'Evrakın carisi (YOK) bu cihazda bulunamadı!');

  for (const [lines, pages, said, unsaid] of SALES) {
    await (await pdfOfCopy(page, lines)).saveAs(join(cwd, 'sale.pdf'));
    // A non-zero exit rejects the call, so a damaged file fails the test without an expectation.
    await run('qpdf --check sale.pdf');
    expect(await run('pdfinfo sale.pdf')).toMatch(RegExp(`Pages: +${pages}\n.*\\(A4\\)`, 's'));
    // Draws just the last page, where the totals are looked for, into last.pgm.
    await run(`pdftoppm -r 200 -gray -f ${pages} -singlefile sale.pdf last`);
    const text = await run('tesseract last.pgm - -l tur --psm 6');
    expect(text).toMatch(said);
    expect(text).not.toMatch(unsaid);
  }

  // The QR code is read from the sale that was really sent, since the copies carry a made-up ettn.
  await page.locator('.page-current .stored-document.sent').click();
  // Waiting starts before the click, so that a quick download is not missed.
  const download = page.waitForEvent('download');
  await page.locator('.choices').getByRole('button', { name: 'PDF Hazırla' }).click();
  await (await download).saveAs(join(cwd, 'sale.pdf'));
  await run('pdftoppm -r 200 -gray -singlefile sale.pdf first');
  expect(JSON.parse(await run('zbarimg -q --raw --oneshot -Sbinary first.pgm'))).toMatchObject({
    ettn: Reflect.get(sale, 'ettn'),
    no: sale.belge_no,
  });
}, 240_000);
