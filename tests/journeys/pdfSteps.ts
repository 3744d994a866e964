import { execFile } from 'node:child_process';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { promisify } from 'node:util';
import type { Download, Page } from 'playwright-core';
import { expect, onTestFinished } from 'vitest';
import type { StorableEvrak } from '../../src/store/documents/row';
import { complete, MERCIMEK, scanLines, startSale } from './steps';
import type { Terminal } from './terminal';

/** From the main menu: an e-archive invoice of one line, as the back office has got it. */
export async function sellAndSend({ page, server }: Terminal): Promise<StorableEvrak> {
  await startSale(page, 'Ahmet Bakkaliyesi');
  await scanLines(page, MERCIMEK);
  await complete(page);
  await expect.poll(() => server.backOffice.received()).toHaveLength(1);
  return { ...server.backOffice.received()[0]?.evrak };
}

/** Stores a copy of a sale with so many lines, under the series PDF and that number. */
export async function storeCopy(page: Page, sale: StorableEvrak, lines: number): Promise<void> {
  const stok_listesi = Array.from({ length: lines }, () => sale.stok_listesi?.[0]);
  const copy = { ...sale, uuid: undefined, seri_no: 'PDF', sira_no: lines, stok_listesi };
  await page.evaluate(async (evrak) => {
    await loadOperations();
    const queries = Reflect.get(globalThis, 'db_templates');
    // Saving stamps the present time on it; the copy is to keep its own.
    await queries.evrak_guncelle(evrak, await queries.satis_evrak_kaydet({ ...evrak }));
  }, copy);
}

/** In the list of sales. */
export async function pdfOfCopy(page: Page, lines: number): Promise<Download> {
  const row = page.locator('.page-current li', {
    hasText: RegExp(`PDF\\s+Sira:\\s*${lines}(?!\\d)`),
  });
  await row.locator('.document-face').click();
  const download = page.waitForEvent('download', { timeout: 120_000 });
  await row.getByRole('button', { name: 'PDF HAZIRLA' }).click();
  return download;
}

/** A folder for this test's files, and what runs a program there and answers with its output. */
export function pdfReader() {
  const cwd = mkdtempSync(join(tmpdir(), 'pdf-'));
  onTestFinished(() => rmSync(cwd, { recursive: true }));
  const env = { ...process.env, OMP_THREAD_LIMIT: '1' };
  const run = async (command: string) => {
    const [program = '', ...args] = command.split(' ');
    return (await promisify(execFile)(program, args, { cwd, env })).stdout;
  };
  return { cwd, run };
}
