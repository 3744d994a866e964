import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import {
  bindPrinter,
  complete,
  MERCIMEK,
  onScreen,
  scan,
  scanLines,
  startSale,
  tap,
} from './steps';
import { told, useSignedInTerminal } from './terminal';

const terminal = useSignedInTerminal();

const manual = readFileSync(join(import.meta.dirname, '../../docs/scripts.md'), 'utf8');
const examples = [...manual.matchAll(/^```js\n(.+?)^```/gms)].map(([, code = '']) => code);

test('the examples for who writes scripts do what is said of them, and a sale becomes a PDF', async () => {
  const { page, server } = terminal;
  const run = (script: string): Promise<unknown> => page.evaluate(script);
  await run('loadOperations()');
  expect(examples).toHaveLength(3);
  for (const example of examples) await run(example);

  await startSale(page, 'Ahmet Bakkaliyesi');
  await scanLines(page, MERCIMEK);
  expect((await onScreen(page)).total).toBe('47,43 TL');
  await tap(page, 'Tamamla');
  await told(page, 'En az 100 TL');
  for (const total of ['94,86 TL', '142,29 TL']) {
    await scan(page, MERCIMEK);
    await expect.poll(() => onScreen(page)).toMatchObject({ total });
  }
  await complete(page);
  await expect.poll(() => server.backOffice.received()).toHaveLength(1);

  await bindPrinter(page, 'yazici_fatura');
  await run(
    `dbShell.executeSql("UPDATE doc2 SET evrakTarih = date('now', 'localtime', '-1 day')")`,
  );
  await run(`onBarcodeScanEvent.publish(null, { barcode: 'DUN' })`);
  await told(page, 'Evrak Yazıcıya Gönderildi');
  expect(server.printServer.papers()[0]?.text).toContain('Ahmet Bakkaliyesi');
  const pdf = page.waitForEvent('download');
  await run('exportIt(1)');
  expect((await pdf).suggestedFilename()).toMatch(/\.pdf$/);
});

test('a script chooses a customer, hears what is searched, and shows a design', async () => {
  const { page } = terminal;
  const run = (script: string): Promise<unknown> => page.evaluate(script);
  await run('loadOperations()');
  await page.locator('#ekran_satis').click();
  await page.locator('.page-current #carisecim').waitFor();
  await run(`mainView.router.navigate(app_routes.find(({ page }) => page === 'carisec').path)`);
  await page.locator('.page-current[data-name=carisec] .pick-row').first().waitFor();
  await run(`carisec(0, '120.01.00003')`);
  await page.locator('.page-current #carisecim', { hasText: '120.01.00003' }).waitFor();

  expect(await run(`JSON.parse(ss_local_getir('seri_earsiv')).seri`)).toBe('EAR');
  await tap(page, 'Başla');
  await page.getByRole('button', { name: 'Stok Ekle' }).click();
  await page.locator('.page-current .search-field input').fill('mer');
  await run(`void setupSearchPrefs((text) => setlocalstorage('aranan', text))`);
  const sheet = page.locator('.filter-sheet-stokekle');
  await sheet.getByText('Stok Kodu').click();
  expect(await run(`getlocalstorage('aranan')`)).toBe('mer');
  await sheet.getByText('Kapat').click();
  await sheet.waitFor({ state: 'detached' });

  await run(
    `void openModal({ depoadi: 'Merkez' }, { alanlar: [{ type: 'depoadi', row: 1, col: 0 }] })`,
  );
  await page.locator('.picking-list', { hasText: 'Merkez' }).waitFor();
});
