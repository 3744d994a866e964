/*
 * Sets up printers in two ways: on separate pages for single purposes, and from the settings menu
 * for all designs at once. A simulated handheld, put on the window as terminalBridge, supplies one
 * Bluetooth and one USB printer. The tests walk through the chain of questions and then compare
 * what the page shows with what is stored. The bridge lives in the loaded document, so it has to
 * be put in place after the last load.
 */
import { expect, test } from 'vitest';
import { createHandheld } from '../../peers/shell/handheld';
import { SETTINGS_PASSWORD } from '../../src/base/settings';
import { answer, choose, openSettings, tap } from './steps';
import { confirmDialog, dialogText, useSignedInTerminal } from './terminal';

/**
 * Types for functions that exist in the page, used in callbacks that run there; nothing is defined
 * here.
 */
declare global {
  var getlocalstorage: typeof import('../../src/scripts/base').getlocalstorage;
  var navigate: typeof import('../../src/scripts/ui').navigate;
}

const terminal = useSignedInTerminal();

const DEVICES = {
  paired: [{ address: '02:00:00:00:00:01', name: 'Mobil' }],
  usbPrinters: ['Kasa'],
};

test('the printer pages store what is picked, and nothing of a change that is cancelled', async () => {
  const { page } = terminal;
  // Moves within the running application instead of loading an address, which would drop the
  // bridge.
  const open = async (name: string) => {
    await page.evaluate((path) => navigate(path), `/zpages/ayarlar/${name}/`);
    await page.locator(`.page-current[data-name=${name}]`).waitFor();
    await tap(page, 'Değiştir');
  };
  // Exact, because 'Yazıcı' is also the beginning of 'Yazıcı Tipi' and 'Yazıcı Kafası'.
  const pick = (field: string, label: string) =>
    page
      .locator('.modal-in')
      .getByRole('combobox', { name: field, exact: true })
      .selectOption({ label });
  // Compares all values of the page in order, so one too many or too few fails as well.
  const shows = (...values: unknown[]) =>
    expect.poll(() => page.locator('.page-current dd').allInnerTexts()).toEqual(values);
  const stored = (...keys: string[]) => page.evaluate((keys) => keys.map(getlocalstorage), keys);

  // Nothing leads to them but their address, behind the settings' password.
  await page.goto(`${terminal.url}?ekran=yazici-deposevk`);
  await page.locator('.dialog input').fill(SETTINGS_PASSWORD);
  await confirmDialog(page);
  await page.locator('.page-current[data-name=yazici_deposevk]').waitFor();
  await page.evaluate(() => loadOperations());
  await tap(page, 'Değiştir');
  // Saving without a name is refused, and the form stays open to be filled in.
  await tap(page, 'Kaydet');
  expect(await dialogText(page)).toBe('Deposevk adı girmelisiniz!');
  await confirmDialog(page);
  await page.getByLabel('Deposevk Adı').fill('MERKEZ');
  await pick('Yazıcı Tipi', 'Ağ Yazıcısı');
  await tap(page, 'Kaydet');
  await pick('Yazıcı', 'Form Yazıcısı');
  await confirmDialog(page);
  await shows('Ağ Yazıcısı', 'Form Yazıcısı', expect.stringMatching(/SEVK/));

  // The function's source text is inserted and run in the page, so createHandheld may use nothing
  // from its own module; the devices travel as JSON.
  await page.evaluate(`window.terminalBridge = (${createHandheld})(${JSON.stringify(DEVICES)})`);
  await open('yazici_etiket');
  await page.getByLabel('Etiket Grup Adı').fill('RAF');
  await tap(page, 'Kaydet');
  await confirmDialog(page);
  // No type or printer was picked: with the bridge there, confirming takes Bluetooth and the one
  // paired device.
  await shows('Bluetooth Yazıcı', 'Mobil', ...Array(3).fill(expect.stringMatching(/ETİKETİ/)));

  await open('yazici_fatura');
  await pick('Yazıcı Tipi', 'USB Yazıcı');
  await confirmDialog(page);
  await pick('Yazıcı', 'Kasa');
  // Cancelled at the second question, after the type was already confirmed. The page must still
  // say that nothing is set up.
  await confirmDialog(page, 'Vazgeç');
  await shows('Yazıcı ayarı yapılmadı', '', '');
  await tap(page, 'Değiştir');
  await pick('Yazıcı Tipi', 'USB Yazıcı');
  await confirmDialog(page);
  // Accepts the printer without picking it, as the handheld has just one for USB.
  await confirmDialog(page);
  await shows('USB Yazıcı', 'Kasa', expect.stringMatching(/FATURA/));

  await open('yazici_ekstre');
  await confirmDialog(page);
  await pick('Sayfa Sonu', 'Kağıdı Kes');
  await pick('Yazıcı Kafası', 'IBM 4610 - TG3 - Noktavuruşlu Kafa');
  await confirmDialog(page);
  await shows('Bluetooth Yazıcı', 'Mobil');
  const keys = ['yazici_adresi', 'sayfasonu_islemi', 'yazicitip'].map(
    (it) => `yazici_ekstre_${it}`,
  );
  // The printer is kept by its address, not by the name shown, and the two picked options as '1'
  // and '2'.
  expect(await stored(...keys)).toEqual(['02:00:00:00:00:01', '1', '2']);
});

test('a USB printer is added from the menu and takes all but labels; a design shows its preview', async () => {
  const { page } = terminal;
  const boundTo = (row: string) =>
    page.getByRole('combobox', { name: row, exact: true }).locator(':checked').textContent();
  await openSettings(page);
  await page.evaluate(`window.terminalBridge = (${createHandheld})(${JSON.stringify(DEVICES)})`);
  await tap(page, 'Yazıcı Ayarları');
  await page.getByText('Yazıcılar (0)').click();
  await tap(page, 'Yeni Ekle');
  await choose(page, 'USB Yazıcısı');
  await page.getByText('Yazıcı Seçiniz').waitFor();
  await confirmDialog(page);
  await tap(page, 'Düzenle');
  await choose(page, 'Bütün Tasarımlara Uygula');
  await answer(page, 'emin misiniz?');
  // The open bracket leaves out the count, so any number of designs matches.
  await page.getByText('Tasarımlar (').click();
  await expect.poll(() => boundTo('Fatura Yazıcısı')).toContain('Kasa');
  await page.evaluate(() => loadOperations());
  // Applying the printer to all designs must pass over the labels, so both keys are still empty.
  const labelKeys = ['etiket_yazici_ayarlari', 'yazici_etiket_yazici_tipi2'];
  expect(await page.evaluate((keys) => keys.map(getlocalstorage), labelKeys)).toEqual(['', '']);

  await tap(page, 'Tasarım Ön İzleme');
  await confirmDialog(page);
  expect(await page.locator('.design-preview').innerText()).toMatch(/Ornek\sUrun\s2/);
});
