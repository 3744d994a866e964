/*
 * Drives the vehicle desk of the demo build in a browser: vehicles are handed out for a fee, taken
 * back and locked, while the messages on screen, the papers and the documents at the back office
 * are compared. The demo is built once into a temporary folder, and each test starts signed in
 * with a printer bound. handOut leads the page up to the fee but doesn't save, so that a test can
 * first pick a currency, set a fault or cut the connection.
 */
import { execFileSync } from 'node:child_process';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest';
import {
  answer,
  bindPrinter,
  expectAccessible,
  fill,
  goBack,
  onPage,
  openMenu,
  scan,
  sync,
  tap,
} from './steps';
import { kill, mainMenu, signInAsDemo, startAgain, useTerminal } from './terminal';

/** The demo's: only that build has a desk. */
const build = mkdtempSync(join(tmpdir(), 'demo-build-'));
beforeAll(() => {
  const args = `build --mode demo --emptyOutDir --logLevel error --outDir ${build}`.split(' ');
  // Vitest sets NODE_ENV to 'test' and a child process would inherit that; Vite keeps a value it
  // finds, so production has to be given here.
  const env = { ...process.env, NODE_ENV: 'production' };
  execFileSync(process.execPath, ['node_modules/vite/bin/vite.js', ...args], { env });
});
afterAll(() => rmSync(build, { recursive: true, force: true }));

const terminal = useTerminal({ build });

beforeEach(async () => {
  terminal.server.backOffice.change({ change: 'airport-set-up' });
  await signInAsDemo(terminal);
  await bindPrinter(terminal.page, 'yazici_irsaliye');
});

const openDesk = (page: Page) => openMenu(page, 'Satış', 'ekran_hava_alani');
const tab = (page: Page, name: string) => page.getByRole('tab', { name }).click();

async function enter(page: Page, id: string, code: string): Promise<void> {
  // scan is told no field, so waiting for the focus is what ties the code to this one.
  await page.locator(`#${id}:focus`).waitFor();
  await scan(page, code);
}

/** From the desk to the fee of a hire whose buyer gives no name, or else his tax number. */
async function handOut(page: Page, number?: string): Promise<void> {
  // Entered in lower case, while hires looks for APRON1: the hire is found only if the desk brings
  // the two together.
  await enter(page, 'arac_barkod', 'apron1');
  await page.locator('#personel_barkod:focus').fill('PRS1001');
  await tap(page, 'Devam Et');
  await onPage(page, 'havaalani_musteri_bilgileri');
  if (number) {
    // Giving no name is how the page starts. The click takes that back, and only then are the tax
    // fields filled.
    await page.getByText('Bilgilerini Vermek İstemiyor').click();
    await fill(page, 'vergi_numarasi', number);
    await fill(page, 'vergi_dairesi', 'Ümraniye');
    await fill(page, 'cari_adres', 'Liman Cad. 1');
  }
  await tap(page, 'Kaydet');
  await page.locator('#meblag_arac').fill('120');
}

const hires = () =>
  terminal.server.backOffice.received().filter(({ evrak }) => evrak.cari_kodu === 'APRON1');

test('a vehicle is handed out with a receipt, refused, taken back, handed out again, and locked', async () => {
  const { page, server } = terminal;
  await openDesk(page);
  await enter(page, 'arac_barkod', 'APRON9');
  await answer(page, 'Araç sisteme kayıtlı değil!');
  await handOut(page);
  await page.getByText('USD').click();
  await expectAccessible(page);
  await tap(page, 'Kaydet');
  await answer(page, 'Ödeme işlemi tamamlandı.');
  await answer(page, 'Evrak Yazıcıya Gönderildi');
  // The screen writes Aydın, the paper Aydin. The s flag lets the match run over several lines of
  // the receipt.
  expect(server.printServer.papers()[0]?.text).toMatch(/PESIN MUSTERI.*Selin Aydin/is);

  await openDesk(page);
  await enter(page, 'arac_barkod', 'APRON1');
  await answer(page, 'Araç kullanımda olduğundan işleme devam edilemiyor.');
  // APRON2 itself is free, so the desk gets as far as the person, who still has APRON1.
  await enter(page, 'arac_barkod', 'APRON2');
  await enter(page, 'personel_barkod', 'PRS1001');
  await answer(page, 'Bu personel başka bir araçla eşleştirilmiş.');

  await tab(page, 'Araç Giriş');
  await enter(page, 'arac_barkod_giris', 'APRON1');
  await enter(page, 'personel_barkod_giris', 'PRS1001');
  await page.getByText('Selin Aydın').waitFor();
  await expectAccessible(page);
  await tap(page, 'Teslim Al');
  await answer(page, 'Apron Aracı 1 aracını teslim alıyorsunuz.');

  // handOut enters this number but no title. The Title expected below can therefore only come from
  // a look-up, and the series changes from EAR to EFA with it.
  const [taxpayer] = server.wholesaler.rows('EFATURA_EMUKELLEFCARI');
  await tab(page, 'Araç Çıkış');
  await handOut(page, String(taxpayer?.VergiKimlikNo));
  await tap(page, 'Kaydet');
  await answer(page, 'Ödeme işlemi tamamlandı.');
  await answer(page, 'Evrak Yazıcıya Gönderildi');
  const paid = { doviz_sembol: 'USD', doviz_kuru: 41.85, satir_fiyati: 120 };
  // Polled, as an upload may arrive after the last message. toMatchObject also compares the length
  // of a list: exactly these three, in this order, the return with the currency, rate and price of
  // its hire.
  await expect.poll(hires).toMatchObject([
    { tip: 'FİRMA SİPARİŞ', evrak: { seri_no: 'EAR', stok_listesi: [paid] } },
    { tip: 'PLANLI SATIŞ', evrak: { stok_listesi: [{ ...paid, stok_kodu: 'PRS1001' }] } },
    { tip: 'FİRMA SİPARİŞ', evrak: { Title: taxpayer?.Title, seri_no: 'EFA' } },
  ]);

  await openDesk(page);
  await tab(page, 'Bakım');
  await enter(page, 'arac_barkod_bakim', 'APRON2');
  await tap(page, 'Bakıma Ayır');
  await answer(page, 'bakıma ayrıldı');
  await goBack(page);
  await mainMenu(page);
  // The wait for the response begins before the tap; begun after it, a quick response could be
  // missed.
  await Promise.all([page.waitForResponse(/pelmor_veri_indir/), sync(page, 'Veri İndir')]);
  await page.locator('.quiet-work').waitFor({ state: 'detached' });
  await openDesk(page);
  await enter(page, 'arac_barkod', 'APRON2');
  await answer(page, 'Araç bakımda gözüküyor.');

  // Whoever is refused as the hire goes up still hands over its receipt.
  await tab(page, 'Araç Giriş');
  await enter(page, 'arac_barkod_giris', 'APRON1');
  await enter(page, 'personel_barkod_giris', 'PRS1001');
  await page.getByText('Selin Aydın').waitFor();
  await tap(page, 'Teslim Al');
  await answer(page, 'Apron Aracı 1 aracını teslim alıyorsunuz.');
  await tab(page, 'Araç Çıkış');
  await handOut(page);
  server.backOffice.misbehave([{ kind: 'status', status: 0, veri_tipi: 18 }]);
  await tap(page, 'Kaydet');
  await answer(page, 'Ödeme işlemi tamamlandı.');
  await answer(page, 'Evrak Yazıcıya Gönderildi');
  await answer(page, 'pasife alındı');
});

test('paid offline with two taps, then killed, a hire goes up once when the desk opens', async () => {
  const { page, context, server } = terminal;
  // Without a connection the terminal starts from there.
  await page.evaluate(() => navigator.serviceWorker.ready);
  await openDesk(page);
  await handOut(page);
  await context.setOffline(true);
  await page.locator('.page-current').getByRole('button', { name: 'Kaydet' }).dblclick();
  // Only waited for, not answered: the terminal is killed with this message open, after the hire
  // was stored and before its receipt was printed.
  await page.locator('.dialog', { hasText: 'Ödeme işlemi tamamlandı.' }).waitFor();
  await kill(page);

  const again = await startAgain(terminal);
  await context.setOffline(false);
  const meets = (kind: 'refuse' | 'drop-after') =>
    server.backOffice.change({
      ...{ change: 'fault', method: 'pelmor_veri_gonder_v2', veri_tipi: 18, kind },
    });
  meets('refuse');
  await sync(again, 'Veri Gönder');
  const results = again.locator('.upload-results.modal-in');
  await results.getByText('Evrakların Tamamı Gönderilemedi').waitFor();
  await goBack(again);
  await results.waitFor({ state: 'detached' });
  // Set again because opening the desk sends the waiting hire by itself, and that attempt is to
  // fail too.
  meets('refuse');
  await openDesk(again);
  await again.getByText('gönderilemeyen araç kayıtları: APRON1').waitFor();
  // The receipt that was not printed any more.
  await again.getByRole('button', { name: 'Yazdırılan Son Evrakı Tekrar Yazdır' }).waitFor();
  await expectAccessible(again);
  meets('drop-after');
  await tap(again, 'Tekrar Gönder');
  await enter(again, 'arac_barkod', 'APRON1');
  await answer(again, 'Araç kullanımda olduğundan işleme devam edilemiyor.');
  await again.getByText('gönderilemeyen').waitFor({ state: 'detached' });
  // One hire that arrived twice: the reply to the first arrival was dropped, so the terminal sent
  // it again, unaltered. A second tap that counted would show here as a second entry.
  expect(hires()).toMatchObject([{ arrivals: 2, altered: false }]);
});
