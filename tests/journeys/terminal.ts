import { createHash, X509Certificate } from 'node:crypto';
import { cpSync, mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { type BrowserContext, chromium, type Page } from 'playwright-core';
import { afterEach, beforeEach, expect, inject, onTestFinished } from 'vitest';
import { grantDevices, type SerialDevice, startAdapter } from '../../peers/bluetooth/adapter';
import { selfSigned } from '../../peers/certificate';
import { createServer } from '../../peers/server';
import { DEMO_PASSWORD } from '../../src/base/settings';
import { findChromium } from '../../tools/chromium.mjs';
import { takeListEditor } from './steps';

/** Another build than the usual one can be named, to try several at once. */
export const root = process.env.TERMINAL_BUILD ?? join(import.meta.dirname, '../../dist/terminal');

/**
 * Halves what a short-lived terminal costs: no graphics card is emulated, and the database engine is
 * not compiled a second time. Not for measurements.
 */
export const LIGHT = [
  '--disable-gpu',
  '--disable-software-rasterizer',
  '--js-flags=--liftoff-only',
];

/** A profile's data belongs to one origin, so this name leads each copy to the port of its own server. */
const PROFILE_HOST = 'terminal.localhost:8080';

declare global {
  /** Makes the operations of scripts globals. */
  var loadOperations: () => Promise<void>;
  var setlocalstorage: typeof import('../../src/scripts/base').setlocalstorage;
  var dbShell: typeof import('../../src/scripts/store').dbShell;
  var flushStorage: typeof import('../../src/scripts/base').flushStorage;
  var backupsWritten: typeof import('../../src/scripts/flow').backupsWritten;
  var glbPelmorUser: typeof import('../../src/scripts/domain').glbPelmorUser;
  var hariciStokEkle: typeof import('../../src/scripts/entry').hariciStokEkle;
  var online_veri_indir: typeof import('../../src/scripts/sync').online_veri_indir;
}

type TerminalServer = Awaited<ReturnType<typeof createServer>>;

/** A phone with the terminal open, and the demo back office it talks to. */
export interface Terminal {
  page: Page;
  context: BrowserContext;
  server: TerminalServer;
  /** The terminal's address in this browser; the test itself reaches the server by its port. */
  url: string;
  /** Errors that the page reported; a test that causes some on purpose empties it. */
  errors: string[];
}

export interface TerminalOptions {
  /** What Chromium is started with besides. */
  args?: readonly string[];
  /** Serves the terminal in place of the usual demo server. */
  server?: TerminalServer;
  /** The folder of another build. */
  build?: string;
  /** The folder of the browser's profile, which is kept; else a new one. */
  profile?: string;
  /** Paired with this phone, and granted to the terminal. Only for the files `bluetooth*.test.ts`. */
  bluetooth?: readonly SerialDevice[];
  timezoneId?: string;
}

export async function openTerminal({
  args = [],
  server: given,
  build = root,
  profile: kept,
  bluetooth,
  timezoneId = 'Europe/Istanbul',
}: TerminalOptions = {}): Promise<Terminal & { close(): Promise<void> }> {
  const server = given ?? (await createServer({ root: build, port: 0 }));
  const url = kept ? `http://${PROFILE_HOST}/` : server.url;
  // A private window would send every write of the database to another process.
  const profile = kept ?? mkdtempSync(join(tmpdir(), 'terminal-'));
  const closed = new AbortController();
  const adapter = bluetooth && (await startAdapter(bluetooth, closed.signal));
  if (bluetooth) grantDevices(profile, new URL(url).origin, bluetooth);
  const context = await chromium.launchPersistentContext(profile, {
    executablePath: findChromium({ full: bluetooth !== undefined }),
    env: { ...process.env, ...adapter },
    args: [
      '--disable-background-networking',
      '--disable-quic',
      `--host-resolver-rules=MAP ${PROFILE_HOST} 127.0.0.1:${server.port}`,
      ...args,
    ],
    viewport: { width: 360, height: 640 },
    hasTouch: true,
    isMobile: true,
    locale: 'tr-TR',
    timezoneId,
  });
  context.setDefaultTimeout(60_000);
  await context.addInitScript(takeListEditor);
  const errors: string[] = [];
  const page = context.pages()[0] ?? (await context.newPage());
  page.on('pageerror', (error) => errors.push(error.message));
  await promiseStorage(context, true);
  await page.goto(url);
  return {
    page,
    context,
    server,
    url,
    errors,
    async close() {
      await context.close();
      closed.abort();
      if (!kept) rmSync(profile, { recursive: true, force: true, maxRetries: 5 });
      server.server.closeAllConnections();
      server.server.close();
    },
  };
}

/** Whether the browser promises to keep the terminal's data, as it does for an installed application. */
export const promiseStorage = (context: BrowserContext, isKept: boolean): Promise<unknown> =>
  context.addInitScript((isKept) => {
    // An insecure page has none.
    if (globalThis.StorageManager) StorageManager.prototype.persist = async () => isKept;
  }, isKept);

/** A phone that trusts the certificate of its server, which relays to these origins. */
export async function openPhone(...origins: string[]): Promise<Terminal> {
  const tls = await selfSigned('localhost');
  const key = new X509Certificate(tls.cert).publicKey.export({ type: 'spki', format: 'der' });
  const trusted = createHash('sha256').update(key).digest('base64');
  const terminal = await openTerminal({
    server: await createServer({
      root,
      port: 0,
      tls,
      relay: origins.map((origin) => ({ origin })),
    }),
    args: [...LIGHT, `--ignore-certificate-errors-spki-list=${trusted}`],
  });
  onTestFinished(terminal.close);
  return terminal;
}

/** A new terminal at its welcome screen for each test of a file; it must have reported no errors. */
export function useTerminal(options?: TerminalOptions): Terminal {
  const terminal = {} as Awaited<ReturnType<typeof openTerminal>>;
  beforeEach(async () => {
    Object.assign(
      terminal,
      await openTerminal({ ...options, args: [...LIGHT, ...(options?.args ?? [])] }),
    );
  });
  afterEach(async () => {
    await terminal.close();
    expect(terminal.errors).toEqual([]);
  });
  return terminal;
}

/** A copy of the profile in which `setUp.ts` has signed in. */
export function copyProfile() {
  const profile = mkdtempSync(join(tmpdir(), 'terminal-'));
  cpSync(inject('signedInProfile'), profile, { recursive: true });
  return {
    profile,
    remove: () => rmSync(profile, { recursive: true, force: true, maxRetries: 5 }),
  };
}

/**
 * As `useTerminal`, but at the main menu, with the demo's data and ready to go offline: each test has
 * a copy of that profile and a back office of its own.
 */
export function useSignedInTerminal(
  given: Pick<TerminalOptions, 'args' | 'bluetooth'> = {},
): Terminal {
  const options = { ...given, profile: '' };
  beforeEach(() => {
    const { profile, remove } = copyProfile();
    options.profile = profile;
    return remove;
  });
  const terminal = useTerminal(options);
  beforeEach(() => mainMenu(terminal.page));
  return terminal;
}

/** Waits until a start has led to the main menu. */
export const mainMenu = (page: Page): Promise<void> =>
  page.locator('.page-current #ekran_satis').waitFor({ timeout: 60_000 });

/** What a dialog says, once it is there. */
export const dialogText = (page: Page): Promise<string> =>
  page.locator('.dialog.modal-in .dialog-text').innerText();

export async function confirmDialog(page: Page, button = 'Tamam'): Promise<void> {
  const dialog = page.locator('.dialog.modal-in').last();
  const element = await dialog.elementHandle();
  await dialog.getByRole('button', { name: button }).click();
  // Another dialog may follow at once, so this very one has to go, if need be with its page.
  await element?.waitForElementState('hidden').catch(() => undefined);
}

/** Waits for the first download. It names what the company has to mend in its data. */
export async function endFirstDownload(page: Page, patience = 60_000): Promise<void> {
  const told = page.locator('.dialog.modal-in', { hasText: 'okunamadı' });
  await told.getByRole('button', { name: 'Tamam' }).click({ timeout: patience });
  await page.locator('.dialog').waitFor({ state: 'detached' });
}

/** From the welcome screen to the main menu, with the demo account and everything downloaded. */
export async function signInAsDemo(
  { page }: Pick<Terminal, 'page'>,
  patience = 60_000,
): Promise<void> {
  await page.getByRole('button', { name: 'Demo Kullanıcı' }).click();
  await page.locator('#login-form').getByRole('button', { name: 'Oturum Aç' }).click();
  await confirmDialog(page);
  await mainMenu(page);
  await endFirstDownload(page, patience);
}

export const currentPage = (page: Page): Promise<string | null> =>
  page.locator('.page-current').getAttribute('data-name');

/** From the welcome screen to the main menu, with another account of the demo. */
export async function signInAs(
  terminal: Pick<Terminal, 'page' | 'url'>,
  user: string,
): Promise<void> {
  await startToSignIn(terminal, user);
  await endFirstDownload(terminal.page);
}

/** Likewise, while the first download still runs. */
export async function startToSignIn(
  { page, url }: Pick<Terminal, 'page' | 'url'>,
  user: string,
  address = new URL(url).host,
): Promise<void> {
  await page.getByRole('button', { name: 'Oturum Aç' }).click();
  await page.locator('input[name=uzak_sunucu_adresi]').fill(address);
  await page.locator('input[name=kullanici_adi]').fill(user);
  await page.locator('input[name=parola]').fill(DEMO_PASSWORD);
  await page.locator('#login-form').getByRole('button', { name: 'Oturum Aç' }).click();
  await confirmDialog(page);
  await mainMenu(page);
}

/** The office gives an item this price in all of its lists, and the terminal gets it. */
export async function downloadPrice(
  { page, server }: Pick<Terminal, 'page' | 'server'>,
  stok_kodu: string,
  fiyat: number,
): Promise<void> {
  for (const sira_no of [1, 2, 3]) {
    server.backOffice.change({ change: 'price', stok_kodu, fiyat, sira_no });
  }
  await page.evaluate(async () => {
    await loadOperations();
    await online_veri_indir();
  });
}

/** Answers a dialog that must say this. */
export async function told(page: Page, text: string | RegExp, button?: string): Promise<void> {
  await expect.poll(() => dialogText(page)).toMatch(text);
  await confirmDialog(page, button);
}

/** Answers dialogs that must say these texts, in whichever order they come. */
export async function toldAll(page: Page, ...texts: readonly string[]): Promise<void> {
  const left = new Set(texts);
  const top = page.locator('.dialog.modal-in').last().locator('.dialog-text');
  while (left.size > 0) {
    const said = async () => {
      const text = await top.innerText();
      return [...left].find((one) => text.includes(one));
    };
    await expect.poll(said, { timeout: 60_000 }).toBeDefined();
    left.delete((await said()) ?? '');
    await confirmDialog(page);
  }
}

/** Waits until what an editor shows is on the disk: an ended page leaves only that. */
export const backedUp = (page: Page): Promise<void> =>
  page.evaluate(async () => {
    await loadOperations();
    await backupsWritten();
  });

/** A new start at the main menu, once all settings are on the disk: a person takes longer than that. */
export async function restart(page: Page): Promise<void> {
  await page.evaluate(async () => {
    await loadOperations();
    await flushStorage();
  });
  await page.reload();
  await mainMenu(page);
}

/** Ends the page's process, and its database worker with it. */
export async function kill(page: Page): Promise<void> {
  const session = await page.context().newCDPSession(page);
  const crashed = page.waitForEvent('crash');
  // The page is gone before it can answer.
  session.send('Page.crash').catch(() => undefined);
  await crashed;
}

/** After a kill: answers with a new page at the main menu. */
export async function startAgain({ page, url }: Pick<Terminal, 'page' | 'url'>): Promise<Page> {
  const next = await page.context().newPage();
  await page.close();
  await next.goto(url);
  await mainMenu(next);
  return next;
}
