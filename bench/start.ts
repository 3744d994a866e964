import { readdirSync } from 'node:fs';
import type { IncomingMessage, ServerResponse } from 'node:http';
import { chromium, type Page } from 'playwright-core';
import { createWholesaler } from '../peers/data/wholesaler';
import { createServer } from '../peers/server';
import type { Figure } from './all.bench.test';

export const name = 'First load and start';

const root = 'dist/terminal';
const FIRST_LOAD = 900;
const ROUNDS = 9;

async function signIn(page: Page, url: string): Promise<void> {
  await page.goto(url);
  await page.getByRole('button', { name: 'Demo Kullanıcı' }).click();
  await page.locator('#login-form button.button-fill').click();
  await page.locator('.dialog.modal-in button').click();
}

/** Milliseconds from the start of the page to the main menu; the middle of several starts. */
async function startTime(page: Page): Promise<number> {
  const times: number[] = [];
  for (let round = 0; round < ROUNDS; round++) {
    await page.reload();
    await page.locator('#ekran_satis').waitFor({ timeout: 60_000 });
    times.push(await page.evaluate(() => performance.now()));
  }
  return times.sort((a, b) => a - b)[Math.floor(ROUNDS / 2)] ?? 0;
}

export async function run(): Promise<Figure[]> {
  const browser = await chromium.launch({
    executablePath: process.env.CHROMIUM ?? '/usr/bin/chromium',
    args: ['--disable-background-networking'],
  });
  const open = async (items: number) => {
    const server = await createServer({ root, port: 0, wholesaler: createWholesaler({ items }) });
    const context = await browser.newContext({ viewport: { width: 360, height: 640 } });
    const page = await context.newPage();
    return { page, url: `http://localhost:${server.port}/`, server: server.server };
  };

  const small = await open(100);
  let transferred = 0;
  let counting = true;
  // At the server: the worker that loads the database reports to nobody else.
  small.server.on('request', ({ url }: IncomingMessage, response: ServerResponse) => {
    if (url?.startsWith('/pelmorapi')) return;
    response.on('finish', () => {
      if (counting) transferred += Number(response.getHeader('content-length') ?? 0);
    });
  });
  await signIn(small.page, small.url);
  await small.page.locator('#ekran_satis').waitFor({ timeout: 60_000 });
  counting = false;

  const large = await open(100_000);
  await signIn(large.page, large.url);
  await large.page.locator('#ekran_satis').waitFor({ timeout: 600_000 });
  // Both in turns: what else the machine does then meets both alike.
  const ratio = (await startTime(large.page)) / (await startTime(small.page));
  await browser.close();
  small.server.close();
  large.server.close();

  const kilobytes = transferred / 1024;
  const screens = readdirSync(`${root}/assets`).filter((file) => file.endsWith('.js')).length;
  return [
    {
      figure: `First load to the main menu, compressed (${screens} script files in all)`,
      measured: `${kilobytes.toFixed(0)} KB`,
      limit: `${FIRST_LOAD} KB`,
      ok: kilobytes <= FIRST_LOAD,
    },
    {
      figure: 'Start to the main menu, 100,000 items against 100',
      measured: `${ratio.toFixed(2)} times`,
      limit: '1.2 times',
      ok: ratio <= 1.2,
    },
  ];
}
