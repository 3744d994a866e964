/*
 * Checks that the application on a device stays whole while builds change at the server,
 * connections go, or a gateway answers with its own page. `renamedBuild` makes a build that counts
 * as newer, `gatewayBefore` spoils chosen files, and `keptTerminal` gives a signed-in page whose
 * server can be exchanged on the same port. `update` then tells whether a newer build has come
 * whole. Most tests go on to reload, often offline, to see which build really starts. Folders,
 * servers and terminals are given back through `onTestFinished`, so the helpers must be called
 * inside a running test.
 */
import { cpSync, mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import type { OutgoingHttpHeaders, Server } from 'node:http';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { expect, onTestFinished, test } from 'vitest';
import { createServer } from '../../peers/server';
import { answer, onPage, openSettings, tap } from './steps';
import { copyProfile, LIGHT, mainMenu, openTerminal, root, signInAsDemo } from './terminal';

/** The same build with other names of its scripts or its style sheet, as a newer one has them. */
function renamedBuild(ending = 'js'): string {
  const folder = mkdtempSync(join(tmpdir(), 'build-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  cpSync(root, folder, { recursive: true });
  // With 'js', `main-AbCd1234.js` becomes `main-AbCd1234_.js`. The closing `\b` keeps `.json` from
  // matching as `.js`.
  const names = new RegExp(`(-[\\w-]{8})\\.${ending}\\b`, 'g');
  // Used for contents and file names alike, so references still fit the files. `index.html` has no
  // hash in its name. Its revision gets a `_` in front instead, or the service worker would take
  // the page for unchanged.
  const renamed = (text: string) =>
    text.replace(names, `$1_.${ending}`).replace(/"revision":"(?=\w+","url":"index.html")/, '$&_');
  const files = readdirSync(folder, { recursive: true, encoding: 'utf8' });
  // Only these hold references as text. Fonts and wasm are left as they are, byte for byte. The
  // list was read before the loop, so files written here are not renamed a second time.
  for (const file of files.filter((name) => /\.(js|css|html)$/.test(name))) {
    const text = renamed(readFileSync(join(folder, file), 'utf8'));
    rmSync(join(folder, file));
    writeFileSync(join(folder, renamed(file)), text);
  }
  return folder;
}

const SIGN_IN = '<!doctype html><title>Misafir</title><form>Oturum açınız</form>';

/** How a gateway that wants a sign-in answers for a file of this type: by its page, or by leading to that. */
const ANSWERS: readonly ((type: string) => [status: number, headers: OutgoingHttpHeaders])[] = [
  () => [200, { 'Content-Type': 'text/html' }],
  (type) => [200, { 'Content-Type': type }],
  () => [302, { Location: '/sign-in' }],
];
/**
 * The key is how the address ends, the value the type that such a file properly has. With it the
 * second answer looks right by status and type, and just the content is wrong.
 */
const TYPES = {
  '.wasm': 'application/wasm',
  '.js': 'text/javascript',
  '.css': 'text/css',
  '.woff2': 'font/woff2',
  // What has come is kept for the next try, and the page comes last.
  'index.html': 'text/html',
};

/** Puts a gateway before a server. It lets everything pass until it is told what it answers itself. */
function gatewayBefore(server: Server) {
  const gateway = { ending: '', answer: ANSWERS[0], type: 'text/html' };
  // The server's own listener is taken off and called by hand. If both listened, a request would
  // be answered twice.
  const [serve] = server.listeners('request');
  server.removeAllListeners('request');
  server.on('request', (request, response) => {
    const { url = '' } = request;
    // Read at each request, so a test can change the object at any time. The empty ending has to
    // be tested for itself, as every address ends with it. `/sw.js` always passes: with `.js`
    // refused, the worker would otherwise not even begin to install.
    const { ending, answer, type } = gateway;
    if (url === '/sign-in') response.writeHead(200, { 'Content-Type': type }).end(SIGN_IN);
    else if (ending && url !== '/sw.js' && url.endsWith(ending) && answer)
      response.writeHead(...answer(type)).end(SIGN_IN);
    else serve?.(request, response);
  });
  return gateway;
}

test("a gateway's page is kept in place of no file", async () => {
  const server = await createServer({ root, port: 0 });
  const gateway = gatewayBefore(server.server);
  const { page, context, close } = await openTerminal({ server, args: LIGHT });
  onTestFinished(close);
  const device = await context.newCDPSession(page);
  const install = () =>
    page.evaluate(async () => {
      const { installing } = await navigator.serviceWorker.register('/sw.js');
      // The first change after `installing` is to `installed` or to `redundant`, so one event is
      // enough. It relies on a failed try leaving no worker behind: without a new one installing,
      // the promise would never settle.
      await new Promise((done) =>
        installing?.addEventListener('statechange', done, { once: true }),
      );
      return installing?.state;
    });
  for (const [ending, type] of Object.entries(TYPES)) {
    for (const answer of ANSWERS) {
      Object.assign(gateway, { ending, type, answer });
      // The page has fetched some of the files itself.
      await device.send('Network.clearBrowserCache');
      // Ending and number of the answer stand in the array so that a failure names its case. Five
      // endings with three answers make 15 installations, and each has to be given up.
      expect([ending, ANSWERS.indexOf(answer), await install()]).toContain('redundant');
    }
  }
  gateway.ending = '';
  expect(await install()).toBe('installed');
  // Activation comes after installation. Going offline before it could leave the reload without a
  // worker to answer.
  await page.evaluate(() => navigator.serviceWorker.ready);
  await context.setOffline(true);
  await page.reload();
  await page.getByRole('button', { name: 'Oturum Aç' }).waitFor();
});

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

  // `close` alone waits for connections that the browser keeps open. The port must be free before
  // the next server takes it, and the page needs the same one, since its origin includes the port.
  await new Promise((closed) => server.server.close(closed).closeAllConnections());
  const newer = await createServer({ root: renamedBuild(), port: server.port });
  onTestFinished(() => newer.server.close().closeAllConnections());
  // Waited for from before the click, as the page may load again before the click returns. The
  // older page asks for a script whose name the newer server doesn't have.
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
  const { profile, remove } = copyProfile();
  onTestFinished(remove);
  // After a start the browser looks for a newer build by itself, and fails if the server goes meanwhile.
  const looked = new Promise((resolve) => {
    server.server.on('request', ({ url }, response) => {
      if (url === '/sw.js') response.on('finish', resolve);
    });
  });
  const terminal = await openTerminal({ server, profile, args: LIGHT });
  onTestFinished(terminal.close);
  await mainMenu(terminal.page);
  await looked;
  // Holds whichever server runs at present, so the cleanup closes the last one and not the first.
  let { server: serving } = server;
  onTestFinished(() => serving.close().closeAllConnections());
  // Keeps the port, and with it the origin to which the worker and its caches belong. The server
  // is returned so that a test can put a gateway or a listener before the page asks for anything.
  const serve = async (build: string) => {
    await new Promise((closed) => serving.close(closed).closeAllConnections());
    serving = (await createServer({ root: build, port: server.port })).server;
    return serving;
  };
  return { ...terminal, serve };
}

/** Looks for a newer build. True: it has come whole, and waits. */
const update = (page: Page) =>
  page.evaluate(async () => {
    // `update` resolves when the new worker has begun to install, not when its files are there.
    // `installing` becomes null after success and failure alike, but a failure leaves nothing in
    // `waiting`. An older worker that still waits would count as success.
    const registration = await navigator.serviceWorker.ready;
    await registration.update();
    while (registration.installing) await new Promise((resolve) => setTimeout(resolve, 50));
    return registration.waiting !== null;
  });

test('a newer build that does not take over, or too late, leaves the one that runs whole', async () => {
  const { page, context, serve, errors } = await keptTerminal();
  const fetchBuild = () =>
    page.evaluate(async () => {
      const registration = await navigator.serviceWorker.ready;
      await registration.update();
      // Unlike `update`, this insists on a waiting worker. The second condition matters at the
      // second call, when the silent worker of the first is still waiting while the real one
      // installs.
      while (!registration.waiting || registration.installing) {
        await new Promise((resolve) => setTimeout(resolve, 50));
      }
    });
  // The address of the entry script contains its hash, so it tells which build runs.
  const started = () => page.locator('script[type=module]').getAttribute('src');
  const older = await started();
  const newer = renamedBuild();
  const worker = readFileSync(join(newer, 'sw.js'));
  // A worker of nothing but a comment installs at once and waits, but doesn't react to any
  // message. The real one was read beforehand and is put back further down.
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
    // Listens before the message goes out, or the change of worker could be missed. The page of
    // the older build stays open throughout.
    const taken = new Promise((resolve) => {
      navigator.serviceWorker.addEventListener('controllerchange', resolve);
    });
    waiting?.postMessage({ type: 'SKIP_WAITING' });
    await taken;
  });
  await context.setOffline(true);
  // The names are those of the older build, whose page still runs and may load more screens.
  // Offline and with `no-store`, the worker has to supply them. A failed fetch counts as false, so
  // the result lists all lost files and not just the first.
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
  // Polled, because the older cache may be removed a little after the new page has started.
  await expect.poll(() => page.evaluate(async () => (await caches.keys()).length)).toBe(1);
  expect(errors).toEqual([]);
});

test('an update mends a build in which a gateway has left its page', async () => {
  const { page, context, url, serve } = await keptTerminal();
  // The page, styles, fonts and wasm are overwritten in the cache, the scripts are not. In the
  // newer build the styles, fonts and wasm have the same names as before, so an update that took
  // over kept copies unseen would carry the damage along.
  await page.evaluate(async (text) => {
    const [name = ''] = await caches.keys();
    const cache = await caches.open(name);
    for (const { url } of await cache.keys()) {
      if (!/\.(html|wasm|woff2|css)$/.test(url)) continue;
      await cache.put(url, new Response(text, { headers: { 'Content-Type': 'text/html' } }));
    }
  }, SIGN_IN);
  await serve(renamedBuild());
  await page.reload();
  expect(await page.title()).toBe('Misafir');
  // The application isn't running now, but the worker belongs to the origin, so the sign-in page
  // can ask for an update too.
  expect(await update(page)).toBe(true);
  await context.setOffline(true);
  // Whoever closes it and opens it again has a whole one.
  const again = async () => {
    await page.goto('about:blank');
    await page.goto(url);
    return page.title();
  };
  // The waiting worker takes over once no page uses the old one, which may need more than one
  // round of leaving and returning.
  await expect.poll(again).toBe('Korvend');
  await mainMenu(page);
});

test('a hard reload after an update that broke off leaves the whole build', async () => {
  const { page, context, serve } = await keptTerminal();
  const newer = renamedBuild();
  const gateway = gatewayBefore(await serve(newer));
  // One of the last files, and of a screen.
  const [missing = ''] = readdirSync(join(newer, 'assets')).filter((it) => it.startsWith('barkod'));
  // The whole file name serves as the ending, so this one file is refused and the rest of the
  // newer build arrives.
  gateway.ending = missing;
  expect(await update(page)).toBe(false);
  const device = await context.newCDPSession(page);
  const restarted = page.waitForEvent('load');
  // With `ignoreCache` the page comes from the server past the worker. So the newer build runs, as
  // the `_.js` below shows, although it isn't kept. Offline, the start has to come from a build
  // that was kept whole.
  await device.send('Page.reload', { ignoreCache: true });
  await restarted;
  await mainMenu(page);
  expect(await page.locator('script[type=module]').getAttribute('src')).toContain('_.js');
  await openSettings(page);
  await context.setOffline(true);
  await page.reload();
  await mainMenu(page);
});

test('an update that broke off is not started, even where the page of the whole build is lost', async () => {
  const { page, serve } = await keptTerminal();
  const start = await page.locator('script[type=module]').getAttribute('src');
  const gateway = gatewayBefore(await serve(renamedBuild()));
  // `main-AbCd1234.js` gives `main-AbCd1234_.js`: the entry script of the newer build is what
  // fails to come.
  gateway.ending = String(start).replace('.js', '_.js');
  expect(await update(page)).toBe(false);
  await page.evaluate(async () => {
    // The first cache is that of the whole build. Were the page of the other one used in its
    // place, it would name a script that never arrived.
    const [name = ''] = await caches.keys();
    await (await caches.open(name)).delete('/index.html');
  });
  // The server has gone back.
  await serve(root);
  await page.reload();
  await mainMenu(page);
});

test('an update fetches what is new in it, and takes no room from documents', async () => {
  const { page, context, url, serve } = await keptTerminal();
  const device = await context.newCDPSession(page);
  /** How many files are kept, of all builds. */
  const kept = () =>
    page.evaluate(async () => {
      const builds = await Promise.all((await caches.keys()).map((name) => caches.open(name)));
      return (await Promise.all(builds.map((build) => build.keys()))).flat().length;
    });
  const { origin } = new URL(url);
  // Between two updates a browser forgets what it has fetched.
  await device.send('Network.clearBrowserCache');
  // Collects the requests of both tries below, the one that runs out of room and the one that
  // succeeds.
  const asked: string[] = [];
  (await serve(renamedBuild())).on('request', ({ url = '' }) => asked.push(url));

  const before = await kept();
  const { usage = 0 } = await page.evaluate(() => navigator.storage.estimate());
  // Leaves about a million bytes, too few for the newer build. The try has to fail and to give
  // back what it had stored, so the number of kept files is as before.
  await device.send('Storage.overrideQuotaForOrigin', { origin, quotaSize: usage + 1_000_000 });
  expect(await update(page)).toBe(false);
  expect(await kept()).toBe(before);
  await device.send('Storage.overrideQuotaForOrigin', { origin });
  expect(await update(page)).toBe(true);
  expect(asked.filter((path) => path.endsWith('_.js')).length).toBeGreaterThan(100);
  // Fonts and wasm have kept their names, and the browser's own cache was emptied. No request for
  // them means that they were taken from the build on the device.
  expect(asked.filter((path) => /\.(wasm|woff2)$/.test(path))).toEqual([]);
});

test('a browser fetches a newer build when asked, and restarts into it', async () => {
  const { page, serve, errors } = await keptTerminal();
  await openSettings(page);
  // Nothing but styles has changed in it.
  await serve(renamedBuild('css'));
  await tap(page, 'Güncellemeleri Kontrol Et');
  await answer(page, 'Yeni versiyon hazır');
  await mainMenu(page);
  // One cache means that the older build was cleared away after the restart.
  await expect.poll(() => page.evaluate(async () => (await caches.keys()).length)).toBe(1);
  await openSettings(page);
  await tap(page, 'Güncellemeleri Kontrol Et');
  // The same question once more, now from the newer build, must find nothing to fetch.
  await answer(page, 'Güncel versiyon kullanılmaktadır');
  expect(errors).toEqual([]);
});
