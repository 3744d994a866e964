/*
 * Runs scripts in the page as a customer's programmer would, above all the examples taken straight
 * from the manual, and checks their effect on selling. The examples are loaded anew in each test
 * that needs them, before a sale is opened. Their two visible rules are a price 10 % lower and a
 * refusal of small sales, which are then followed through the different ways to sell, through
 * editing and through printing. The last test calls the page's functions directly for choosing a
 * customer, searching and showing a design.
 */
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import type { StokItem } from '../../src/document/types';
import { card, openCatalogue, stepUp } from './catalogueSteps';
import { addEntry, typeEntry } from './paymentSteps';
import {
  bindPrinter,
  complete,
  findAndTick,
  goBack,
  MERCIMEK,
  onPage,
  onScreen,
  scan,
  scanLines,
  select,
  startDocument,
  startSale,
  takeOrdered,
  tap,
} from './steps';
import { confirmDialog, told, useSignedInTerminal } from './terminal';

const terminal = useSignedInTerminal();

const manual = readFileSync(join(import.meta.dirname, '../../docs/scripts.md'), 'utf8');
/**
 * Takes the body of each js code block. The flags let ^ match at line starts and the dot cross
 * line breaks, and the lazy quantifier ends a block at its nearest closing fence.
 */
const examples = [...manual.matchAll(/^```js\n(.+?)^```/gms)].map(([, code = '']) => code);

/**
 * A string is evaluated in the page's global scope, where the scripts find the app's functions,
 * and a returned promise is awaited.
 */
const run = (script: string): Promise<unknown> => terminal.page.evaluate(script);

/** The page's examples, as a programmer would copy them. */
async function runExamples(): Promise<void> {
  await run('loadOperations()');
  // A changed fence or a new example fails here, where otherwise fewer or untested examples would
  // run unnoticed.
  expect(examples).toHaveLength(3);
  for (const example of examples) await run(example);
}

/**
 * The message expected when a sale comes to less than 100 TL, as one or two of the lentils do:
 * 47,43 and 94,86.
 */
const TOO_SMALL = 'En az 100 TL';
/** One, two and three of the same, each 10 % cheaper. */
const TOTALS = ['47,43 TL', '94,86 TL', '142,29 TL'];
/** Water that is sold in a returnable container. */
const DAMACANA = '8697969526973';

test('the examples for who writes scripts do what is said of them wherever something is sold', async () => {
  const { page, server } = terminal;
  // A sale with payment carries its sale nested under satis, the other kinds are the sale
  // themselves. The fallback lets both be read alike.
  const sold = () =>
    server.backOffice
      .received()
      .map(({ evrak }) => (evrak.satis ?? evrak) as { stok_listesi: [StokItem] });
  const showsTotal = (total: string) => expect.poll(() => onScreen(page)).toMatchObject({ total });
  await runExamples();

  await startSale(page, 'Ahmet Bakkaliyesi');
  await page.locator('.page-current .scan-mode', { hasText: 'D.İade' }).click();
  await scan(page, DAMACANA);
  // A returned container gives a negative total, and the sale is still completed, so the minimum
  // does not hold it back.
  await showsTotal('-120,00 TL');
  await complete(page);
  await goBack(page);

  await page.locator('.page-current #ekran_tahsilatlisatis').click();
  await startDocument(page, 'Ahmet Bakkaliyesi');
  await scanLines(page, MERCIMEK);
  await tap(page, 'Tahsilat');
  await told(page, TOO_SMALL);
  // The first total is skipped because one piece is already scanned. The third piece brings
  // 142,29, which is over the minimum.
  for (const total of TOTALS.slice(1)) {
    await scan(page, MERCIMEK);
    await showsTotal(total);
  }
  await tap(page, 'Tahsilat');
  await typeEntry(page, 'Nakit', '142.29');
  await addEntry(page);
  await tap(page, 'Tahsilat Tamamla');
  await onPage(page, 'tahsilatlisatissecim');
  await goBack(page);

  await page.locator('.page-current #ekran_satisplanli').click();
  await select(page, 'depoid', '1');
  await findAndTick(page, 'SIP-40');
  await tap(page, 'Devam');
  await tap(page, 'Başla');
  // One piece is refused, then five are enough, since three already pass 100 TL.
  await takeOrdered(page, MERCIMEK, 1);
  await tap(page, 'Tamamla');
  await told(page, TOO_SMALL);
  await takeOrdered(page, MERCIMEK, 5);
  await complete(page);
  await goBack(page);

  await openCatalogue(page);
  const lentils = card(page, 'Mercimek Kırmızı');
  await stepUp(lentils);
  await tap(page, 'Sepet (1 Ürün)');
  await tap(page, 'Satış Tamamla');
  await told(page, TOO_SMALL);
  for (const total of TOTALS.slice(1)) {
    await stepUp(lentils);
    await page.locator('.page-current .editor-foot', { hasText: total }).waitFor();
  }
  await tap(page, 'Satış Tamamla');
  await expect.poll(sold).toHaveLength(4);
  // Divides the line price by list price times quantity: 3 pieces at 50 with a line price of 135
  // give 0.90. The first document is the container return, which keeps its full price.
  const paid = sold().map(({ stok_listesi: [{ fiyat, miktar, satir_fiyati = 0 }] }) =>
    (satir_fiyati / (fiyat * miktar)).toFixed(2),
  );
  expect(paid).toEqual(['1.00', '0.90', '0.90', '0.90']);
});

test('they hold after every change of a sale, also of a stored one, and one prints it again', async () => {
  const { page, server, context } = terminal;
  const showsTotal = (total: string) => expect.poll(() => onScreen(page)).toMatchObject({ total });
  await runExamples();
  await startSale(page, 'Ahmet Bakkaliyesi');
  await scanLines(page, MERCIMEK);
  await showsTotal(TOTALS[0] as string);
  await page.locator('.page-current .price-list select').selectOption('2');
  await showsTotal('58,92 TL');
  await page.locator('.page-current .line-face').click();
  await tap(page, 'İskonto');
  await page.locator('.dialog input').first().fill('50');
  await confirmDialog(page);
  // The discount of 50 % comes on top of the 10 %: half of 58,92 is 29,46. Each further scan adds
  // the same amount again.
  await showsTotal('29,46 TL');
  for (const total of ['58,92 TL', '88,38 TL', '117,84 TL']) {
    await scan(page, MERCIMEK);
    await showsTotal(total);
  }
  await context.setOffline(true);
  await complete(page);

  await tap(page, 'Evrak Listesi');
  await page.locator('.page-current .stored-document').click();
  await tap(page, 'Düzenle');
  await page.locator('.page-current .line-face').click();
  await tap(page, 'Miktar');
  await page.locator('.dialog input').fill('3');
  await confirmDialog(page);
  // Three times 29,46, which is below 100 again, so the stored sale is refused just like a new one
  // until a fourth piece is scanned.
  await showsTotal('88,38 TL');
  await tap(page, 'Tamamla');
  await told(page, TOO_SMALL);
  await scanLines(page, MERCIMEK);
  await context.setOffline(false);
  await complete(page);

  await bindPrinter(page, 'yazici_fatura');
  // Dates the stored sale to yesterday, so that the scan published next has a sale of the day
  // before to print.
  await run(
    `dbShell.executeSql("UPDATE doc2 SET evrakTarih = date('now', 'localtime', '-1 day')")`,
  );
  await run(`onBarcodeScanEvent.publish(null, { barcode: 'DUN' })`);
  await told(page, 'Evrak Yazıcıya Gönderildi');
  expect(server.printServer.papers()[0]?.text).toContain('Ahmet Bakkaliyesi');
  // Registered before the export starts, as the download event could otherwise be missed.
  const pdf = page.waitForEvent('download');
  await run('exportIt(1)');
  expect((await pdf).suggestedFilename()).toMatch(/\.pdf$/);
});

test('a script chooses a customer, hears what is searched, and shows a design', async () => {
  const { page } = terminal;
  await run('loadOperations()');
  await page.locator('#ekran_satis').click();
  await page.locator('.page-current #carisecim').waitFor();
  await run(`mainView.router.navigate(app_routes.find(({ page }) => page === 'carisec').path)`);
  await page.locator('.page-current[data-name=carisec] .pick-row').first().waitFor();
  expect(await run(`carisec(0, '120.01.00003').then(() => glb_cari_adi)`)).toMatch('Öz Işık');
  await page.locator('.page-current #carisecim', { hasText: '120.01.00003' }).waitFor();

  expect(await run(`JSON.parse(ss_local_getir('seri_earsiv')).seri`)).toBe('EAR');
  await tap(page, 'Başla');
  await page.getByRole('button', { name: 'Stok Ekle' }).click();
  await page.locator('.page-current .search-field input').fill('mer');
  // void discards the result, so evaluate returns at once and does not wait for what the call
  // gives back.
  await run(`void setupSearchPrefs((text) => setlocalstorage('aranan', text))`);
  const sheet = page.locator('.filter-sheet-stokekle');
  await sheet.getByText('Stok Kodu').click();
  // Changing a search option must call the script back with the text already in the field.
  expect(await run(`getlocalstorage('aranan')`)).toBe('mer');
  await sheet.getByText('Kapat').click();
  await sheet.waitFor({ state: 'detached' });

  await run(
    `void openModal({ depoadi: 'Merkez' }, { alanlar: [{ type: 'depoadi', row: 1, col: 0 }] })`,
  );
  await page.locator('.picking-list', { hasText: 'Merkez' }).waitFor();
});
