/*
 * Sets up a Bluetooth printer through the settings screens, prints one sale on it, then prints
 * that sale again with the printer switched off, broken off midway and working once more. The
 * terminal and the checks share one printer, whose papers add up through the test, so the expected
 * counts depend on the order of the prints.
 */
import { afterAll, expect, test } from 'vitest';
import { startSerialPrinter } from '../../peers/printer/serialPrinter';
import { SETTINGS_PASSWORD } from '../../src/base/settings';
import { choose, complete, MERCIMEK, scanLines, startSale, tap } from './steps';
import { confirmDialog, restart, told, useSignedInTerminal } from './terminal';

const printer = await startSerialPrinter('Mobil Yazıcı');
afterAll(printer.switchOff);
const terminal = useSignedInTerminal({ bluetooth: [{ ...printer, address: '02:00:00:00:00:01' }] });

test("a printer is set up and prints through the browser's own serial port, also after mishaps", async () => {
  const { page, server } = terminal;
  const add = async (type: string) => {
    await tap(page, 'Yeni Ekle');
    await choose(page, type);
    await page.getByText('Yazıcı Seçiniz').waitFor();
    await confirmDialog(page);
  };
  await page.getByRole('button', { name: 'Menü' }).click();
  await page.getByRole('button', { name: 'Ayarlar' }).click();
  await page.locator('.dialog input').fill(SETTINGS_PASSWORD);
  await confirmDialog(page);
  await tap(page, 'Yazıcı Ayarları');
  await page.getByText('Yazıcılar (0)').click();
  await add('Ağ Yazıcısı');
  await add('Bluetooth Yazıcısı');
  await page.getByRole('listitem').filter({ hasText: 'Bluetooth 1' }).getByText('Düzenle').click();
  await choose(page, 'Bütün Tasarımlara Uygula');
  await told(page, 'emin misiniz?');
  await page.getByText('Tasarımlar (').click();
  await expect.poll(() => page.locator('#design-0').inputValue()).toBe('1');

  // After a new start the browser's port has to be found again.
  await restart(page);
  await startSale(page, 'Ahmet Bakkaliyesi');
  await scanLines(page, MERCIMEK);
  await complete(page);
  await told(page, 'yazdırmak ister misiniz?');
  await told(page, 'Yazdırma İşlemi Tamamlandı');
  await expect.poll(() => printer.papers).toHaveLength(1);
  const [paper] = printer.papers;
  expect(paper).toMatchObject({ refused: undefined, lost: [], qrCodes: [expect.any(String)] });
  // The s flag lets the match run over several lines, and the i flag accepts the name in either
  // case.
  expect(paper?.text).toMatch(/AHMET BAKKALIYESI.*GENEL TOPLAM/is);
  expect(paper?.marks.at(-1)).toEqual({ kind: 'cut' });

  // Printing again looks for a document marked as sent, so the sale must have reached the back
  // office first.
  await expect.poll(() => server.backOffice.received()).toHaveLength(1);
  await tap(page, 'Evrak Listesi');
  const printAgain = async (outcome: string) => {
    // A locator that matches twice makes the click fail, so this relies on the list holding
    // exactly one sent document.
    await page.locator('.page-current .stored-document.sent').click();
    await choose(page, 'Yazdır');
    await told(page, outcome);
  };
  printer.switchOff();
  await printAgain('Bluetooth cihazına bağlanılamadı');
  await printer.switchOn();
  printer.breakAfter(300);
  await printAgain('ERROR Cihazla bağlantı koptu.');
  // Lifts the limit set above, which would otherwise still apply to the next print.
  printer.breakAfter(Number.POSITIVE_INFINITY);
  await printAgain('Yazdırma İşlemi Tamamlandı');
  // The refused connection leaves no paper but the broken print does: first sale, torn paper, full
  // reprint. Index 2 is therefore the reprint.
  await expect.poll(() => printer.papers).toHaveLength(3);
  expect(printer.papers[2]?.text).toBe(paper?.text);
});
