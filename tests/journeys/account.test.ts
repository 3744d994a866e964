/*
 * Drives the terminal in a real browser through signing in and out, working offline, going back
 * and changing the language, and judges it by its dialogs, its current page and what the back
 * office received. The tests take page, context and server from one shared terminal object when
 * they run. They switch the connection and the office's behaviour between steps themselves, so the
 * order of those switches is part of what is tested.
 */
import { expect, test } from 'vitest';
import { createHandheld, type Handheld } from '../../peers/shell/handheld';
import { complete, expectAccessible, goBack, MERCIMEK, scanLines, startSale, tap } from './steps';
import {
  confirmDialog,
  currentPage,
  dialogText,
  signInAs,
  signInAsDemo,
  startToSignIn,
  told,
  toldAll,
  useTerminal,
} from './terminal';

const terminal = useTerminal();

test('what keeps a sign-in from working is said, and the form keeps what was typed', async () => {
  const { page, context, server, url } = terminal;
  await page.getByRole('button', { name: 'Oturum Aç' }).click();
  const submit = page.locator('#login-form').getByRole('button', { name: 'Oturum Aç' });
  // Reads the text before confirming, since confirming takes the dialog away, and leaves the form
  // ready for the next attempt.
  const refusal = async () => {
    await submit.click();
    const text = await dialogText(page);
    await confirmDialog(page);
    return text;
  };
  const type = (name: string, text: string) => page.locator(`input[name=${name}]`).fill(text);

  expect(await refusal()).toBe('Kullanıcı Adı Boş Geçilemez');
  await expectAccessible(page);
  await type('kullanici_adi', 'demo');
  expect(await refusal()).toBe('Parola Boş Geçilemez');
  await type('parola', 'yanlış');
  expect(await refusal()).toBe('Yerel Sunucu Adı veya IP Adresi Boş Geçilemez');
  // Puts blanks around the colon, so host:5000 is typed as host : 5000. The next refusal is about
  // the password, which shows that the address was understood all the same.
  await type('uzak_sunucu_adresi', new URL(url).host.replace(':', ' : '));
  expect(await refusal()).toBe('Hatalı Kullanıcı Adı veya Parola. Tekrar Deneyiniz.');

  server.backOffice.misbehave([{ kind: 'nonsense', times: 1 }]);
  expect(await refusal()).toBe('Bağlantı Hatası. Tekrar Deneyiniz.');
  // A second dialog follows the one that refusal has closed, and it has to go before the form can
  // be submitted again.
  await confirmDialog(page);

  await context.setOffline(true);
  expect(await refusal()).toBe('Internet bağlantınız yok. Bağlantı olmadan veri indiremezsiniz.');
  expect(await page.locator('input[name=parola]').inputValue()).toBe('yanlış');
});

test('a user signs in, works on without a connection, and leaves nothing behind', async () => {
  const { page, context } = terminal;
  await signInAsDemo(terminal);

  // Offline, the reload below can only be served by the service worker, so it must be active
  // before the connection is cut.
  await page.evaluate(() => navigator.serviceWorker.ready);
  await context.setOffline(true);
  await page.reload();
  await page.locator('#ekran_satis').waitFor();
  await page.getByRole('button', { name: 'Depo', exact: true }).click();
  await page.locator('#ekran_deposayim').waitFor();

  // A page of the same context shares storage and service worker with the first, so it counts as a
  // second window on the same device.
  const second = await context.newPage();
  await second.goto(page.url());
  // A trial tap fails on what is there but can't be seen.
  await second.getByText('Korvend bu cihazda zaten açık').click({ trial: true });
  await second.close();

  await context.setOffline(false);
  await page.getByRole('button', { name: 'Menü' }).click();
  await page.getByRole('button', { name: 'Oturum Kapat' }).click();
  await confirmDialog(page);
  await page.getByRole('button', { name: 'Demo Kullanıcı' }).waitFor();
  await page.getByRole('button', { name: 'Oturum Aç' }).click();
  for (const input of await page.locator('#login-form input[type=text]').all()) {
    expect(await input.inputValue()).toBe('');
  }
});

test('what a rep has not sent is found again under another address of the same server', async () => {
  const { page, context, url, server } = terminal;
  await signInAs(terminal, 'mikro');
  await startSale(page, 'Ahmet Bakkaliyesi');
  await scanLines(page, MERCIMEK);
  // Cut before the sale is completed, so that the document is finished but can't leave the device.
  await context.setOffline(true);
  await complete(page);
  // From then on it waits for its user.
  await page.locator('.notice', { hasText: 'Bağlantı bekliyor' }).waitFor();
  await goBack(page);
  await context.setOffline(false);
  await page.getByRole('button', { name: 'Menü' }).click();
  await page.getByRole('button', { name: 'Oturum Kapat' }).click();
  await told(page, '1 evrak veya değişiklik henüz sunucuya gönderilmedi');

  await page.getByRole('button', { name: 'Demo Kullanıcı' }).waitFor();
  // Without the company's tax number the user is asked, again if the page ends before he answers.
  server.backOffice.change({ change: 'user', kullanici_adi: 'mikro', set: { sirket_vkn: '' } });
  // Only the host is written differently; the port is that of the same server, so the waiting
  // document may well belong to this sign-in.
  await startToSignIn({ page, url }, 'mikro', `127.0.0.1:${server.port}`);
  await toldAll(page, 'okunamadı');
  const question = 'şimdi oturum açtığınız firmaya mı ait';
  await page.getByText(question).waitFor({ timeout: 60_000 });
  // Reloads without having answered, so the question must come up a second time.
  await page.reload();
  await told(page, question);
  await told(page, 'bu oturuma alındı');
  await tap(page, 'Gönder / Al 1 bekliyor');
  await page.getByRole('button', { name: 'Veri Gönder' }).click();
  // Exactly one: the document taken over from the earlier sign-in arrives, and arrives once. It is
  // polled because sending goes on after the tap.
  await expect.poll(() => server.backOffice.received()).toHaveLength(1);
});

test('the browser’s back button and the key of a native shell follow one policy', async () => {
  const { page, context } = terminal;
  // The function is pasted into the page as source text, so createHandheld must be self-contained
  // and can't use imports or outer variables. Init scripts run only when a page loads, hence the
  // reload.
  await context.addInitScript(`window.terminalBridge = (${createHandheld})()`);
  await page.reload();
  const back = () => page.evaluate(() => history.back());
  const pressKey = () => page.evaluate(() => (window.terminalBridge as Handheld).pressBack());
  await signInAsDemo(terminal);

  const calls = await page.evaluate(() => (window.terminalBridge as Handheld).calls);
  expect(calls[0]).toBe('splash.hide');

  await page.locator('#ekran_satis').click();
  await expect.poll(() => currentPage(page)).toBe('satissecim');
  const search = page.locator('#depo-smart-selector');
  // Both clicks happen in one call inside the page, closer together than two separate taps could
  // be. The wait below accepts a single match only, so a second open popup would fail it.
  await search.evaluate((link: HTMLElement) => {
    link.click();
    link.click();
  });
  await page.locator('.popup.modal-in').waitFor();
  await pressKey();
  await page.locator('.popup').waitFor({ state: 'detached' });
  // The key was used up by the popup; it takes another step back, this time the browser's, to
  // leave the page.
  expect(await currentPage(page)).toBe('satissecim');
  await back();
  await expect.poll(() => currentPage(page)).toBe('workgroup');

  await back();
  expect(await dialogText(page)).toBe('Uygulamayı kapatmak istediğinizden emin misiniz?');
  // The key closes the question as if it were declined, and the terminal stays on its first page.
  await pressKey();
  await page.locator('.dialog').waitFor({ state: 'detached' });
  expect(await currentPage(page)).toBe('workgroup');
});

test('the language is chosen once and holds after the restart', async () => {
  const { page } = terminal;
  await page.locator('select[name=dil]').selectOption('en');
  // Declining must put the old language back into the field, which is polled because that happens
  // after the dialog closes.
  await confirmDialog(page, 'Vazgeç');
  await expect.poll(() => page.locator('select[name=dil]').inputValue()).toBe('tr');
  await page.locator('select[name=dil]').selectOption('en');
  await confirmDialog(page);
  // The English label appears only once the restarted page has come up in the chosen language.
  await page.getByRole('button', { name: 'Demo User' }).waitFor();
});
