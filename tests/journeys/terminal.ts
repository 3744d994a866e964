import { spawnSync } from 'node:child_process';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { type BrowserContext, chromium, type Page } from 'playwright-core';
import { afterEach, beforeEach, expect } from 'vitest';
import { createServer } from '../../peers/server';

/** Another build than the usual one can be named, to try several at once. */
export const root = process.env.TERMINAL_BUILD ?? join(import.meta.dirname, '../../dist/terminal');

export const chromiumPath = (): string =>
  process.env.CHROMIUM ?? spawnSync('which', ['chromium'], { encoding: 'utf8' }).stdout.trim();

type TerminalServer = Awaited<ReturnType<typeof createServer>>;

/** A phone with the terminal open, and the demo back office it talks to. */
export interface Terminal {
  page: Page;
  context: BrowserContext;
  server: TerminalServer;
  url: string;
  /** Errors that the page reported; a test that causes some on purpose empties it. */
  errors: string[];
}

export interface TerminalOptions {
  /** What Chromium is started with besides. */
  args?: readonly string[];
  /** Serves the terminal in place of the usual demo server. */
  server?: TerminalServer;
}

export async function openTerminal({
  args = [],
  server: given,
}: TerminalOptions = {}): Promise<Terminal & { close(): Promise<void> }> {
  const server = given ?? (await createServer({ root, port: 0 }));
  const { url } = server;
  // A private window would send every write of the database to another process.
  const profile = mkdtempSync(join(tmpdir(), 'terminal-'));
  const context = await chromium.launchPersistentContext(profile, {
    executablePath: chromiumPath(),
    args: ['--disable-background-networking', '--disable-quic', ...args],
    viewport: { width: 360, height: 640 },
    hasTouch: true,
    isMobile: true,
    locale: 'tr-TR',
    timezoneId: 'Europe/Istanbul',
  });
  context.setDefaultTimeout(15_000);
  const errors: string[] = [];
  const page = context.pages()[0] ?? (await context.newPage());
  page.on('pageerror', (error) => errors.push(error.message));
  await page.goto(url);
  return {
    page,
    context,
    server,
    url,
    errors,
    async close() {
      await context.close();
      rmSync(profile, { recursive: true, force: true, maxRetries: 5 });
      server.server.closeAllConnections();
      server.server.close();
    },
  };
}

/** A new terminal for each test of a file; it must have reported no errors. */
export function useTerminal(options?: TerminalOptions): Terminal {
  const terminal = {} as Awaited<ReturnType<typeof openTerminal>>;
  beforeEach(async () => {
    Object.assign(terminal, await openTerminal(options));
  });
  afterEach(async () => {
    await terminal.close();
    expect(terminal.errors).toEqual([]);
  });
  return terminal;
}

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

/** From the welcome screen to the main menu, with the demo account and everything downloaded. */
export async function signInAsDemo(
  { page }: Pick<Terminal, 'page'>,
  patience = 60_000,
): Promise<void> {
  await page.getByRole('button', { name: 'Demo Kullanıcı' }).click();
  await page.locator('#login-form').getByRole('button', { name: 'Oturum Aç' }).click();
  await confirmDialog(page);
  await page.locator('#ekran_satis').waitFor({ timeout: 60_000 });
  await page.locator('.dialog').waitFor({ state: 'detached', timeout: patience });
}

export const currentPage = (page: Page): Promise<string | null> =>
  page.locator('.page-current').getAttribute('data-name');
