import { appendFileSync, cpSync, mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { createServer } from '../../peers/server';
import { answer, openSettings, tap } from './steps';
import { LIGHT, mainMenu, openTerminal, root, signInAsDemo } from './terminal';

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
