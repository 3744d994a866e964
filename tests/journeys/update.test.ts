import { cpSync, mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { createServer } from '../../peers/server';
import { answer, onPage, openSettings, tap } from './steps';
import { LIGHT, mainMenu, openTerminal, root, signInAsDemo } from './terminal';

/** The same build with other names of its files, as a newer one has them. */
function renamedBuild(): string {
  const folder = mkdtempSync(join(tmpdir(), 'build-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  cpSync(root, folder, { recursive: true });
  const renamed = (text: string) =>
    text
      .replace(/(-[\w-]{8})\.js/g, '$1_.js')
      .replace(/"revision":"(?=\w+","url":"index.html")/, '$&_');
  const files = readdirSync(folder, { recursive: true, encoding: 'utf8' });
  for (const file of files.filter((name) => /\.(js|html)$/.test(name))) {
    const text = renamed(readFileSync(join(folder, file), 'utf8'));
    rmSync(join(folder, file));
    writeFileSync(join(folder, renamed(file)), text);
  }
  return folder;
}

test('a newer build that arrives in the very first run is started when a screen needs it', async () => {
  const older = mkdtempSync(join(tmpdir(), 'build-'));
  onTestFinished(() => rmSync(older, { recursive: true }));
  cpSync(root, older, { recursive: true });
  // The application is not kept on the device yet.
  rmSync(join(older, 'sw.js'));
  const server = await createServer({ root: older, port: 0 });
  const terminal = await openTerminal({ server, args: LIGHT });
  onTestFinished(terminal.close);
  const { page } = terminal;
  await signInAsDemo(terminal);

  await new Promise((closed) => server.server.close(closed).closeAllConnections());
  const newer = await createServer({ root: renamedBuild(), port: server.port });
  onTestFinished(() => newer.server.close().closeAllConnections());
  const restarted = page.waitForEvent('load');
  await page.locator('#ekran_satis').click();
  await restarted;
  await mainMenu(page);
  await page.locator('#ekran_satis').click();
  await onPage(page, 'satissecim');
});

/** A signed-in terminal that keeps its build, and what puts another in its place at the server. */
async function keptTerminal() {
  const server = await createServer({ root, port: 0 });
  const terminal = await openTerminal({ server, args: LIGHT });
  onTestFinished(terminal.close);
  await signInAsDemo(terminal);
  await terminal.page.waitForFunction(() => navigator.serviceWorker.controller);
  let { server: serving } = server;
  onTestFinished(() => serving.close().closeAllConnections());
  const serve = async (build: string) => {
    await new Promise((closed) => serving.close(closed).closeAllConnections());
    serving = (await createServer({ root: build, port: server.port })).server;
    return serving;
  };
  return { ...terminal, serve };
}

test('a newer build that does not take over, or too late, leaves the one that runs whole', async () => {
  const { page, context, serve, errors } = await keptTerminal();
  const fetchBuild = () =>
    page.evaluate(async () => {
      const registration = await navigator.serviceWorker.ready;
      await registration.update();
      while (!registration.waiting || registration.installing) {
        await new Promise((resolve) => setTimeout(resolve, 50));
      }
    });
  const started = () => page.locator('script[type=module]').getAttribute('src');
  const older = await started();
  const newer = renamedBuild();
  const worker = readFileSync(join(newer, 'sw.js'));
  writeFileSync(join(newer, 'sw.js'), '// It hears nobody.');
  await serve(newer);
  await fetchBuild();
  await page.reload();
  await mainMenu(page);
  expect(await started()).toBe(older);

  writeFileSync(join(newer, 'sw.js'), worker);
  await serve(newer);
  await fetchBuild();
  await page.evaluate(async () => {
    const { waiting } = await navigator.serviceWorker.ready;
    const taken = new Promise((resolve) => {
      navigator.serviceWorker.addEventListener('controllerchange', resolve);
    });
    waiting?.postMessage({ type: 'SKIP_WAITING' });
    await taken;
  });
  await context.setOffline(true);
  const files = readdirSync(join(root, 'assets')).filter((name) => /\.(js|wasm)$/.test(name));
  const lost = await page.evaluate(async (names) => {
    const { active } = await navigator.serviceWorker.ready;
    while (active?.state !== 'activated') await new Promise((resolve) => setTimeout(resolve, 50));
    const replies = names.map((name) =>
      fetch(`/assets/${name}`, { cache: 'no-store' }).then(
        ({ ok }) => ok,
        () => false,
      ),
    );
    const isThere = await Promise.all(replies);
    return names.filter((_, n) => !isThere[n]);
  }, files);
  expect(lost).toEqual([]);

  await page.reload();
  await mainMenu(page);
  expect(await started()).not.toBe(older);
  await expect.poll(() => page.evaluate(async () => (await caches.keys()).length)).toBe(1);
  expect(errors).toEqual([]);
});

test('an update fetches what is new in it, and takes no room from documents', async () => {
  const { page, context, url, serve } = await keptTerminal();
  const device = await context.newCDPSession(page);
  const used = () =>
    page.evaluate(async () => (await navigator.storage.estimate()).usage ?? Number.NaN);
  const update = () =>
    page.evaluate(async () => {
      const registration = await navigator.serviceWorker.ready;
      await registration.update();
      while (registration.installing) await new Promise((resolve) => setTimeout(resolve, 50));
      return registration.waiting !== null;
    });
  const { origin } = new URL(url);
  // Between two updates a browser forgets what it has fetched.
  await device.send('Network.clearBrowserCache');
  const asked: string[] = [];
  (await serve(renamedBuild())).on('request', ({ url = '' }) => asked.push(url));

  const before = await used();
  await device.send('Storage.overrideQuotaForOrigin', { origin, quotaSize: before + 1_000_000 });
  expect(await update()).toBe(false);
  expect((await used()) - before).toBeLessThan(100_000);
  await device.send('Storage.overrideQuotaForOrigin', { origin });
  expect(await update()).toBe(true);
  expect(asked.filter((path) => path.endsWith('_.js')).length).toBeGreaterThan(100);
  expect(asked.filter((path) => /\.(wasm|woff2)$/.test(path))).toEqual([]);
});

test('a browser fetches a newer build when asked, and restarts into it', async () => {
  const { page, serve, errors } = await keptTerminal();
  await openSettings(page);
  await serve(renamedBuild());
  await tap(page, 'Güncellemeleri Kontrol Et');
  await answer(page, 'Yeni versiyon hazır');
  await mainMenu(page);
  await openSettings(page);
  await tap(page, 'Güncellemeleri Kontrol Et');
  await answer(page, 'Güncel versiyon kullanılmaktadır');
  expect(errors).toEqual([]);
});
