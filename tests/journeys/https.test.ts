/*
 * Signs in over HTTPS at a back office on another origin, and takes a sale through a day that
 * begins offline. openCompanyOffice runs this back office inside the test, and hands over the port
 * to sign in at and the object whose received documents are checked at the end. The page gets
 * there through the relay path of the terminal's server, which refuses addresses that it does not
 * list.
 */
import { once } from 'node:events';
import { createServer as createHttpServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { expect, onTestFinished, test } from 'vitest';
import { createBackOffice } from '../../peers/backOffice';
import { createWholesaler } from '../../peers/backOffice/data/wholesaler';
import { DEMO_PASSWORD } from '../../src/base/settings';
import { complete, MERCIMEK, scanLines, startSale } from './steps';
import { confirmDialog, dialogText, endFirstDownload, mainMenu, openPhone } from './terminal';

/** On an origin of its own, and like a real one without CORS headers. */
async function openCompanyOffice() {
  const office = createBackOffice({ wholesaler: createWholesaler({ items: 420 }) });
  const server = createHttpServer((request, response) => {
    // bind keeps the original method working on its response; the wrapper gives the response back,
    // as setHeader does.
    const setHeader = response.setHeader.bind(response);
    response.setHeader = (name, value) =>
      /^access-control/i.test(name) ? response : setHeader(name, value);
    void office.handle(request, response);
  });
  // Port 0 lets the system choose a free one, which address() can tell only after listening has
  // begun.
  await once(server.listen(0, '127.0.0.1'), 'listening');
  // Connections still open would hold up the closing, so they are cut as well, also after a
  // failure.
  onTestFinished(() => void server.close().closeAllConnections());
  return { office, port: (server.address() as AddressInfo).port };
}

test('over HTTPS a rep signs in at the company’s back office, downloads and sells', async () => {
  const { office, port } = await openCompanyOffice();
  const { page, context, errors } = await openPhone(`http://127.0.0.1:${port}`);
  const type = (name: string, text: string) => page.locator(`input[name=${name}]`).fill(text);
  // Fills in the address only; name and password stay in the form from one attempt to the next.
  const signInAt = async (address: string) => {
    await type('uzak_sunucu_adresi', address);
    await page.locator('#login-form').getByRole('button', { name: 'Oturum Aç' }).click();
    await confirmDialog(page);
  };

  await page.getByRole('button', { name: 'Oturum Aç' }).click();
  await type('kullanici_adi', 'demo');
  await type('parola', DEMO_PASSWORD);
  // The same back office, under a name that is not listed.
  await signInAt(`localhost:${port}`);
  expect(await dialogText(page)).toContain('terminalin sunucusu da bu adresi tanımıyor');
  await confirmDialog(page);
  const unlisted = `/relay/http/localhost:${port}/pelmorapi.asmx/`;
  expect(
    await page.evaluate(async (url) => (await fetch(url, { method: 'POST' })).status, unlisted),
  ).toBe(403);

  await signInAt(`http://127.0.0.1:${port}/`);
  await mainMenu(page);
  await endFirstDownload(page);

  // The day begins without a connection.
  await page.evaluate(() => navigator.serviceWorker.ready);
  // The reload needs the service worker for the page, and the sale needs the downloaded data, so
  // both come before this.
  await context.setOffline(true);
  await page.reload();
  await mainMenu(page);
  await startSale(page, 'Ahmet Bakkaliyesi');
  await scanLines(page, MERCIMEK);

  await context.setOffline(false);
  await complete(page);
  // The array must match in length too: one document, and it arrived once.
  await expect.poll(() => office.received()).toMatchObject([{ arrivals: 1 }]);
  expect(errors).toEqual([]);
});

test('the demo on the page’s own origin is reached over HTTPS too', async () => {
  const { page } = await openPhone();
  await page.getByRole('button', { name: 'Demo Kullanıcı' }).click();
  await page.locator('#login-form').getByRole('button', { name: 'Oturum Aç' }).click();
  expect(await dialogText(page)).toContain('Giriş Başarılı');
});
