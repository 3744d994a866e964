/*
 * Walks through registration from the sign-up form to the main menu, then opens the service link
 * from the settings and has a script sent over it. The server object from openPhone shows what
 * arrived: the new account, and the refusal of the script. Errors gathered along the way are
 * checked last, so they cover the whole journey.
 */
import { expect, test } from 'vitest';
import { answer, openSettings, tap } from './steps';
import { endFirstDownload, mainMenu, openPhone } from './terminal';

test('a company creates its account, and its service link runs no unsigned script', async () => {
  const { page, server, errors } = await openPhone();
  const next = async (heading: string) => {
    await tap(page, 'Devam');
    await page.locator('.page-current h2', { hasText: heading }).waitFor();
  };
  await tap(page, 'Kaydol');
  await page.getByLabel('Firma Ünvanı').fill('Ada Gıda');
  await page.getByLabel('E-posta').fill('ada@firma.example');
  // Typed with a capital, the name reaches the account service as ada_1.
  await page.getByLabel('Kullanıcı Adı').fill('Ada_1');
  for (const field of ['Şifre Giriniz', 'Şifre Tekrar']) {
    await page.getByLabel(field).fill('mor-Vapur 41 zeytin');
  }
  await page.getByText('Güçlü ☻').waitFor();
  await next('Veri Tabanı Bilgileri');
  await next('Genel Ayarlar - 1');
  await next('Genel Ayarlar - 2');
  await page.getByLabel('Fiyat Ondalık').fill('4');
  // Not through next: this step ends in a dialog, not under a new heading.
  await tap(page, 'Devam');
  await answer(page, 'Kaydınız tamamlanmıştır');
  await page.locator('.page-current[data-name=login]').waitFor();
  await answer(page, '');
  await mainMenu(page);
  await endFirstDownload(page);
  expect(server.accountService.created).toMatchObject([
    { user: { kullanici_adi: 'ada_1' }, config: { ondalik_basamak_fiyat: '4' } },
  ]);

  await openSettings(page);
  await tap(page, 'Servis Bağlantısı');
  await answer(page, 'Emin Misiniz');
  await page.getByText('Lütfen İşlem Bitene Kadar Bekleyiniz...').waitFor();
  const { exec, answers, hangUp } = server.deviceManagement;
  // This build names no key that could have signed it.
  exec('return 1');
  // The refusal travels back over the link, so it is polled.
  await expect
    .poll(() => answers)
    .toEqual([{ messageId: 1, status: false, result: 'The script is not signed' }]);
  hangUp();
  await answer(page, 'kapandı');
  await tap(page, 'Geri Dön');
  await mainMenu(page);
  expect(errors).toEqual([]);
});
