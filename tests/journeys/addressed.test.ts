import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { card, stepUp } from './catalogueSteps';
import {
  answer,
  expectAccessible,
  goBack,
  IRI_MERCIMEK,
  MERCIMEK,
  MERCIMEK_KOLI,
  pickCustomer,
  scan,
  takeOrdered,
  tap,
} from './steps';
import { currentPage, mainMenu, useSignedInTerminal } from './terminal';

declare global {
  var deskRecords: typeof import('../../src/scripts/airport').deskRecords;
}

const terminal = useSignedInTerminal();

const on = (name: string) => expect.poll(() => currentPage(terminal.page)).toBe(name);
const received = () => expect.poll(() => terminal.server.backOffice.received().at(-1)?.evrak);
const tab = (page: Page, name: string) => page.getByRole('tab', { name }).click();

async function open(name: string, first = 'older_start'): Promise<Page> {
  await terminal.page.goto(`${terminal.url}?ekran=${name}`);
  await terminal.page.locator(`.page-current[data-name=${first}]`).waitFor();
  return terminal.page;
}

async function chooseCash(page: Page): Promise<void> {
  await tap(page, 'Hareket Ekle');
  await page.locator('.choices.modal-in').getByRole('button', { name: 'Nakit' }).click();
  await page.locator('.popup.modal-in #odhrk_meblag').waitFor();
}

async function payCash(page: Page): Promise<void> {
  await chooseCash(page);
  await tap(page, 'Ekle');
  await page.locator('.folding-row').waitFor();
}

test('on the two tabs, prices follow the payment kind and go back, and the sale is completed', async () => {
  const page = await open('sekmeli-satis');
  const total = () => page.locator('.page-current .total').innerText();
  await pickCustomer(page, 'Işık Şarküteri');
  await tap(page, 'Başla');
  await tab(page, 'Tahsilat');
  await answer(page, 'Hiçbir ürün eklemediniz!');
  await takeOrdered(page, IRI_MERCIMEK);
  await expectAccessible(page);
  await goBack(page);
  await answer(page, 'Ne Yapmak İstersiniz?', 'İptal');

  await tab(page, 'Tahsilat');
  const listed = await total();
  await chooseCash(page);
  const inCash = await total();
  expect(inCash).not.toBe(listed);
  await goBack(page);
  await expect.poll(total).toBe(listed);

  await payCash(page);
  await expectAccessible(page);
  await tab(page, 'Satış');
  await answer(page, 'ödemeler silinecektir');
  await tab(page, 'Tahsilat');
  await expect.poll(total).toBe(listed);
  await payCash(page);
  await tap(page, 'Tamamla');
  await on('older_start');
  await received().toMatchObject({
    satis: { stok_listesi: [{ miktar: 1, fiyat_liste_no: 3 }] },
    tahsilat: { islem_listesi: [{ cinsi: 0, meblag: inCash.replace(' TL', '') }] },
  });
});

test('the stock list of the two tabs keeps to the agreed range, and matches anywhere in a name', async () => {
  const page = await open('sekmeli-satis');
  const codes = () => page.locator('.stock-row .quiet').allTextContents();
  await pickCustomer(page, '120.01.00008');
  await tap(page, 'Başla');
  await tap(page, 'Stok Ekle');
  await page.locator('.page-current .search-field input').fill('rcimek');
  await page.keyboard.press('Enter');
  await expect.poll(codes).toEqual(['010100001', '010100097', '010100193']);
  await expectAccessible(page);
  await tap(page, 'Gruba Göre Ara');
  await page.locator('.dialog.modal-in').getByRole('button', { name: 'Vazgeç' }).click();
  await expect.poll(async () => (await codes()).length).toBeGreaterThanOrEqual(20);
});

test.each([
  ['kartli-satis', 'Satış Tamamla'],
  ['kartli-tahsilatli-satis', 'Tahsilata Geç'],
  ['kartli-sube-siparis', 'Sipariş Tamamla'],
])('%s is filled from cards and completed from the basket', async (name, leadsOn) => {
  const page = await open(name);
  if (name !== 'kartli-sube-siparis') await pickCustomer(page, 'Ahmet Bakkaliyesi');
  await tap(page, 'Başla');
  await stepUp(card(page, 'Mercimek Kırmızı'));
  await expectAccessible(page);
  await tap(page, 'Sepet (1 Ürün)');
  await stepUp(page.locator('.basket-card'));
  await expectAccessible(page);
  await tap(page, leadsOn);
  const lines = { stok_listesi: [{ birimadi: 'ADET', miktar: 2 }] };
  const isCollected = name === 'kartli-tahsilatli-satis';
  if (isCollected) {
    await payCash(page);
    await tap(page, 'Tahsilat Tamamla');
  }
  await on('older_start');
  await received().toMatchObject(isCollected ? { satis: lines } : lines);
});

test('a count is entered on the older list, filtered, corrected and saved', async () => {
  const page = await open('sayim-listesi');
  const rows = page.locator('.page-current .line-face');
  await page.locator('#sayim_evrak_no').fill('7');
  await tap(page, 'Başla');
  await takeOrdered(page, MERCIMEK_KOLI);
  await tap(page, 'Stok Ekle');
  await on('deposayimstokekle');
  await scan(page, MERCIMEK);
  await expect.poll(() => page.locator('.stock-row').count()).toBe(1);
  await page.locator('.stock-row').click();
  await page.locator('#sayim_miktar:focus').fill('5');
  await expectAccessible(page);
  await page.keyboard.press('Enter');
  await page.locator('.popup').waitFor({ state: 'detached' });
  await goBack(page);

  await tap(page, 'Filtre Uygula');
  await page.locator('#filter_text').fill('yok');
  await page.keyboard.press('Enter');
  await expect.poll(() => rows.count()).toBe(0);
  await tap(page, 'Filtre Temizle');
  await rows.first().click();
  await page.getByRole('button', { name: 'Miktar', exact: true }).click();
  await page.locator('.dialog input').fill('6');
  await page.keyboard.press('Enter');
  await rows.getByText('6 ADET').waitFor();
  await expectAccessible(page);
  await goBack(page);
  await answer(page, 'Evrakı Kaydetmek', 'Evet');
  await received().toMatchObject({
    stok_listesi: [
      { birimadi: 'KOLİ', miktar: 1 },
      { birimadi: 'ADET', miktar: 6 },
    ],
  });
});

test('a vehicle is handed out with a receipt, taken back, locked and unlocked', async () => {
  const { page, server } = terminal;
  const enter = async (id: string, code: string) => {
    await page.locator(`#${id}:focus`).waitFor();
    await scan(page, code);
  };
  const stored = (queue: Parameters<typeof deskRecords>[0]) =>
    page.evaluate((name) => loadOperations().then(() => deskRecords(name)), queue);
  server.backOffice.change({ change: 'airport-set-up' });
  await tap(page, 'Gönder / Al');
  await Promise.all([
    page.waitForResponse(/pelmor_veri_indir/),
    page.getByRole('button', { name: 'Veri İndir' }).click(),
  ]);
  await page.locator('.quiet-work').waitFor({ state: 'detached' });
  await page.evaluate(async () => {
    await loadOperations();
    setlocalstorage('yazici_irsaliye_yazici_tipi', '1');
    setlocalstorage('yazici_irsaliye_yazici_adresi', '0');
    await flushStorage();
  });

  await open('hava-alani', 'havaalani_arac');
  await enter('arac_barkod', 'APRON9');
  await answer(page, 'Araç sisteme kayıtlı değil!');
  await enter('arac_barkod', 'APRON1');
  await enter('personel_barkod', 'PRS1001');
  await page.getByText('Selin Aydın').waitFor();
  await expectAccessible(page);
  await tap(page, 'Devam Et');
  await on('havaalani_musteri_bilgileri');
  await expectAccessible(page);
  await tap(page, 'Kaydet');
  await page.locator('#meblag_arac').fill('120');
  await page.getByText('USD').click();
  await expectAccessible(page);
  await tap(page, 'Kaydet');
  await answer(page, 'Ödeme işlemi tamamlandı.');
  await answer(page, 'Evrak Yazıcıya Gönderildi');
  await mainMenu(page);
  expect(server.printServer.papers()[0]?.text).toMatch(/PESIN MUSTERI.*Selin Aydin/is);
  expect(await stored('hires')).toMatchObject([
    { cari_kodu: 'APRON1', seri_no: 'EAR', stok_listesi: [{ fiyat: 120, doviz_kuru: '41.85' }] },
  ]);

  server.backOffice.change({ change: 'airport-hire', vehicle: 'APRON1', badge: 'PRS1001' });
  await open('hava-alani', 'havaalani_arac');
  await tab(page, 'Araç Giriş');
  await enter('arac_barkod_giris', 'APRON1');
  await enter('personel_barkod_giris', 'PRS1001');
  await page.getByText('Selin Aydın').waitFor();
  await tap(page, 'Teslim Al');
  await answer(page, 'Apron Aracı 1 aracını teslim alıyorsunuz.');
  await page.locator('#arac_barkod_giris:focus').waitFor();
  expect(await stored('returns')).toMatchObject([
    { stok_listesi: [{ stok_kodu: 'PRS1001', miktar: 1 }] },
  ]);

  await tab(page, 'Bakım');
  for (const [button, said] of [
    ['Bakıma Ayır', 'bakıma ayrıldı'],
    ['İşleme Al', 'işleme alındı'],
  ] as const) {
    await enter('arac_barkod_bakim', 'APRON1');
    await tap(page, button);
    await answer(page, said);
  }
  expect(await stored('locks')).toEqual(
    [1, 0].map((cari_kilitli_flag) => ({ cari_kodu: 'APRON1', cari_kilitli_flag })),
  );
});
