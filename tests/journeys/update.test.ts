import {
  appendFileSync,
  cpSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  rmSync,
  writeFileSync,
} from 'node:fs';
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
  const renamed = (text: string) => text.replace(/(-[\w-]{8})\.js/g, '$1_.js');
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

test('a browser fetches a newer build when asked, and restarts into it', async () => {
  const served = mkdtempSync(join(tmpdir(), 'build-'));
  onTestFinished(() => rmSync(served, { recursive: true }));
  cpSync(root, served, { recursive: true });
  const server = await createServer({ root: served, port: 0 });
  const terminal = await openTerminal({ server, args: LIGHT });
  onTestFinished(terminal.close);
  const { page } = terminal;
  await signInAsDemo(terminal);
  await page.waitForFunction(() => navigator.serviceWorker.controller);
  await openSettings(page);

  appendFileSync(join(served, 'sw.js'), '\n// A newer build.');
  // A server serves the build that it was started with.
  await new Promise((closed) => server.server.close(closed).closeAllConnections());
  const newer = await createServer({ root: served, port: server.port });
  onTestFinished(() => newer.server.close().closeAllConnections());
  await tap(page, 'Güncellemeleri Kontrol Et');
  await answer(page, 'Yeni versiyon hazır');
  await mainMenu(page);
  await openSettings(page);
  await tap(page, 'Güncellemeleri Kontrol Et');
  await answer(page, 'Güncel versiyon kullanılmaktadır');
  expect(terminal.errors).toEqual([]);
});
