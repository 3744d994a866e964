/*
 * Provides terminals that are already signed in and hold the large range. The first call makes a
 * clocked copy of the build, signs in once and closes that browser; every call then gets a copy of
 * the resulting profile and a server with a range of its own. Everything on disk lies in one
 * temporary folder, which goes when the process exits.
 */
import { cpSync, mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Wholesaler } from '../../peers/backOffice/data/wholesaler';
import { createServer } from '../../peers/server';
import {
  mainMenu,
  openTerminal,
  root,
  signInAsDemo,
  type Terminal,
} from '../../tests/journeys/terminal';
import { addFetcher } from './fetcher';
import { clockedBuild } from './handheld';
import { createRange } from './scanning';

const folder = mkdtempSync(join(tmpdir(), 'bench-'));
// An exit handler can't wait for a promise, so the removal has to be synchronous.
process.on('exit', () => rmSync(folder, { recursive: true, force: true, maxRetries: 5 }));

/** Minutes between periodic downloads: none comes by itself. */
export const PERIOD = 777;

async function serve(build: string) {
  const wholesaler = createRange();
  const server = await createServer({ root: build, port: 0, wholesaler });
  server.backOffice.change({ change: 'user', set: { online_veri_indir_suresi: PERIOD } });
  return { server, wholesaler };
}

let signedIn: Promise<{ build: string; profile: string }> | undefined;

async function signIn() {
  const build = clockedBuild(root, join(folder, 'build'));
  addFetcher(build);
  const profile = join(folder, 'signed-in');
  const { server } = await serve(build);
  const terminal = await openTerminal({ server, profile });
  await signInAsDemo(terminal, 600_000);
  await terminal.page.evaluate(() => navigator.serviceWorker.ready);
  await terminal.close();
  return { build, profile };
}

/** A terminal with 100,000 items at its main menu. They are downloaded once: each gets a copy. */
export async function openLargeTerminal(): Promise<
  Terminal & { wholesaler: Wholesaler; close(): Promise<void> }
> {
  // The promise is kept and not its result, so calls that overlap share one sign-in. A sign-in
  // that fails is kept as well, and each later call fails with it.
  signedIn ??= signIn();
  const { build, profile } = await signedIn;
  const copy = mkdtempSync(join(folder, 'copy-'));
  cpSync(profile, copy, { recursive: true });
  const { server, wholesaler } = await serve(build);
  const terminal = await openTerminal({ server, profile: copy });
  await mainMenu(terminal.page);
  return { ...terminal, wholesaler };
}
