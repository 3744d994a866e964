import { expect, test } from 'vitest';
import { createHandheld } from '../../peers/shell/handheld';
import { tap } from './steps';
import { confirmDialog, dialogText, useSignedInTerminal } from './terminal';

declare global {
  var getlocalstorage: typeof import('../../src/base/operations').getlocalstorage;
  var navigate: typeof import('../../src/ui/operations').navigate;
}

const terminal = useSignedInTerminal();

const DEVICES = {
  paired: [{ address: '02:00:00:00:00:01', name: 'Mobil' }],
  usbPrinters: ['Kasa'],
};

test('the printer pages store what is picked, and nothing of a change that is cancelled', async () => {
  const { page } = terminal;
  const open = async (name: string) => {
    await page.evaluate((path) => navigate(path), `/zpages/ayarlar/${name}/`);
    await page.locator(`.page-current[data-name=${name}]`).waitFor();
    await tap(page, 'Değiştir');
  };
  const pick = (field: string, label: string) =>
    page
      .locator('.modal-in')
      .getByRole('combobox', { name: field, exact: true })
      .selectOption({ label });
  const shows = (...values: unknown[]) =>
    expect.poll(() => page.locator('.page-current dd').allInnerTexts()).toEqual(values);
  const stored = (...keys: string[]) => page.evaluate((keys) => keys.map(getlocalstorage), keys);
  await page.evaluate(() => loadOperations());

  await open('yazici_deposevk');
  await tap(page, 'Kaydet');
  expect(await dialogText(page)).toBe('Deposevk adı girmelisiniz!');
  await confirmDialog(page);
  await page.getByLabel('Deposevk Adı').fill('MERKEZ');
  await pick('Yazıcı Tipi', 'Ağ Yazıcısı');
  await tap(page, 'Kaydet');
  await pick('Yazıcı', 'Form Yazıcısı');
  await confirmDialog(page);
  await shows('Ağ Yazıcısı', 'Form Yazıcısı', expect.stringMatching(/SEVK/));

  await page.evaluate(`window.terminalBridge = (${createHandheld})(${JSON.stringify(DEVICES)})`);
  await open('yazici_fatura');
  await pick('Yazıcı Tipi', 'USB Yazıcı');
  await confirmDialog(page);
  await pick('Yazıcı', 'Kasa');
  await confirmDialog(page, 'Vazgeç');
  await shows('Yazıcı ayarı yapılmadı', '', '');
  await tap(page, 'Değiştir');
  await pick('Yazıcı Tipi', 'USB Yazıcı');
  await confirmDialog(page);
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
  expect(await stored(...keys)).toEqual(['02:00:00:00:00:01', '1', '2']);
});
