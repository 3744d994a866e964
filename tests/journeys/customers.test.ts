/*
 * Plays three journeys of customers on a signed-in terminal: one made and sold to offline, one
 * visited from the route, and one whose code is already taken. The helpers share that terminal and
 * build on one another: `fillSale` writes the lines of a sale and `sell` completes it as well. The
 * tests then hold what reached the back office or the printer against what was typed on the phone.
 */
import { expect, test } from 'vitest';
import { actOn, complete, goBack, MERCIMEK, scanLines, sync, tap } from './steps';
import { confirmDialog, currentPage, told, useSignedInTerminal } from './terminal';

const terminal = useSignedInTerminal();

/**
 * Polls, as a page change takes a moment; without the `await` of its caller the next tap could hit
 * the old page.
 */
const at = (name: string) => expect.poll(() => currentPage(terminal.page)).toBe(name);

/**
 * Stops short of completing, so that the route's test can complete the sale itself and meet the
 * question about a collection.
 */
async function fillSale(): Promise<void> {
  const { page } = terminal;
  await tap(page, 'Başla');
  await at('document-body');
  await scanLines(page, MERCIMEK);
}

async function sell(): Promise<void> {
  await fillSale();
  await complete(terminal.page);
}

/**
 * The results must be open before a caller looks at what the back office received.
 */
async function upload(): Promise<void> {
  const { page } = terminal;
  await at('workgroup');
  await sync(page, 'Veri Gönder');
  await page.locator('.upload-results.modal-in').waitFor();
}

test('a customer is made and sold to offline, and all of it reaches the back office', async () => {
  const { page, context, server } = terminal;
  await context.grantPermissions(['geolocation']);
  await context.setGeolocation({ latitude: 40.99, longitude: 29.03 });
  await context.setOffline(true);
  await page.locator('#ekran_cari').click();
  await tap(page, 'Yeni Cari');
  await page.locator('#cari_kodu').fill('ab1');
  await tap(page, 'Kaydet');
  await told(page, 'Cari Adı Boş Geçilemez');
  await page.locator('#cari_adi').fill('Zümrüt Büfe');
  // Saving was refused while the name was empty. Now leaving the page asks, and the dialog saves
  // the card.
  await goBack(page);
  await confirmDialog(page, 'Kaydet');
  await told(page, 'Cari Başarıyla Eklendi');
  await at('cari_duzenle');
  await tap(page, 'Yeni Adres Ekle');
  await page.locator('#adres').fill('Moda Cad. 5');
  await tap(page, 'Cihaz Konumunu Kullan');
  await expect.poll(() => page.locator('#konumx').inputValue()).toBe('40.99');
  await tap(page, 'Kaydet');
  await told(page, 'Adres Başarıyla Eklendi');
  await page.locator('.page-current').getByText('MODA CAD. 5').waitFor();
  await goBack(page);

  // Search and list do without Turkish letters: zumrut finds Zümrüt Büfe, shown as ZUMRUT BUFE.
  // The typed code ab1 has become D1_AB1.
  await page.getByPlaceholder('Cari Ara').fill('zumrut');
  await page.keyboard.press('Enter');
  await actOn(page, '(D1_AB1) ZUMRUT BUFE', 'Satış İşlemleri');
  await sell();
  await context.setOffline(false);
  await at('satissecim');
  await goBack(page);
  await at('cari');
  expect(await page.getByPlaceholder('Cari Ara').inputValue()).toBe('zumrut');
  await goBack(page);
  await upload();
  expect(server.backOffice.received().map(({ evrak }) => evrak)).toMatchObject([
    { cari_kodu: 'D1_AB1', cari_adres_no: 1, cari_adres: 'MODA CAD. 5' },
  ]);
});

test('a visit of the route leads back to it, also from the collection that its sale offers; the statement has its sale and is printed', async () => {
  const { page, server } = terminal;
  // Runs inside the page, where these globals live. The flag on the user brings up the question
  // about a collection after the sale.
  await page.evaluate(async () => {
    await loadOperations();
    setlocalstorage('yazici_ekstre_yazici_tipi', '1');
    setlocalstorage('yazici_ekstre_yazici_adresi', '0');
    Object.assign(glbPelmorUser, { satistan_sonra_tahsilat_sorulsun: 1 });
  });
  await page.locator('#ekran_rota').click();
  await actOn(page, '1- (120.01.00001)', 'Satış İşlemleri');
  await expect.poll(() => page.locator('#carisecim').isDisabled()).toBe(true);
  await fillSale();
  await tap(page, 'Tamamla');
  await told(page, 'Tahsilat makbuzu girmek ister misiniz?');
  await at('tahsilatsecim');
  // Going back from the collection has to end at the route, not at the sale that led there.
  await goBack(page);
  await at('rota');
  await expect.poll(() => server.backOffice.received()).toHaveLength(1);

  await actOn(page, '1- (120.01.00001)', 'Cari Hesap Ekstresi');
  await tap(page, 'Tamam');
  await told(page, 'Lütfen bir tarih aralığı seçiniz');
  await actOn(page, '1- (120.01.00001)', 'Cari Hesap Ekstresi');
  await page.locator('.calendar-month-current .calendar-day').first().click();
  await page.locator('.calendar-month-current .calendar-day-today').click();
  await tap(page, 'Tamam');
  await told(page, 'Açılış Fişi Borç 1.2O5,00');
  await page.locator('.ledger').getByText('SATIŞ', { exact: true }).waitFor();
  await tap(page, 'Yazdır');
  await told(page, 'Evrak Yazıcıya Gönderildi');
  // The `s` flag lets the pattern run across the lines of the paper, from its heading to the sale.
  expect(server.printServer.papers()[0]?.text).toMatch(/CARI HESAP EKSTRESI.*SATIS +B/s);
});

test('a customer whose code is taken goes up under another, with his sale, and his rep is told', async () => {
  const { page, context, server } = terminal;
  // Takes the code before the phone gives it out, so the two clash at the upload.
  server.backOffice.change({ change: 'newCustomer', cari_kodu: 'D1_AB1', cari_adi: 'BASKASI' });
  await context.setOffline(true);
  await page.locator('#ekran_cari').click();
  await tap(page, 'Yeni Cari');
  await page.locator('#cari_kodu').fill('ab1');
  await page.locator('#cari_adi').fill('Aa Büfe');
  await tap(page, 'Kaydet');
  await told(page, 'Cari Başarıyla Eklendi');
  await tap(page, 'Yeni Adres Ekle');
  await page.locator('#adres').fill('Moda Cad. 5');
  await tap(page, 'Kaydet');
  await told(page, 'Adres Başarıyla Eklendi');
  await at('cari_duzenle');
  await goBack(page);
  await actOn(page, '(D1_AB1)', 'Satış İşlemleri');
  await sell();
  for (const name of ['satissecim', 'cari']) {
    await at(name);
    await goBack(page);
  }

  await at('workgroup');
  await context.setOffline(false);
  await sync(page, 'Veri Gönder');
  await told(page, 'AA BÜFE\nD1_AB1 → D1_AB1-2');
  await page.locator('.upload-results.modal-in').waitFor();
  // The sale was written under D1_AB1 and must arrive under the code that his card was given.
  expect(server.backOffice.received()).toMatchObject([{ evrak: { cari_kodu: 'D1_AB1-2' } }]);
});
