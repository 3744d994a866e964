import { expect, test } from 'vitest';
import { CONSOLE_PASSWORD } from '../../peers/backOffice/subjects/accounts';
import { complete, goBack, MERCIMEK, openMenu, openSettings, startSale, tap } from './steps';
import { told, useSignedInTerminal } from './terminal';

const terminal = useSignedInTerminal();

/** As a company writes them: some by callbacks, some by what an operation returns. */
const SCRIPTS = {
  message: `nnalert('Kampanya başladı', 'Tamam');`,
  setting: `setlocalstorage('teslim_notu', 'Kapıya bırakınız');`,
  stock: `dbShell.executeSql('SELECT SUM(miktar) AS toplam FROM stok_miktar', [], function (sonuc) {
    DebugWrite('Stok ' + (sonuc.rows.item(0).toplam > 0));
  });`,
  price: `var standartFiyat = db_templates.satis_fiyati_getir;
  db_templates.satis_fiyati_getir = function (sorgu, tamam, hata) {
    standartFiyat(sorgu, function (satirlar) {
      for (var i = 0; i < satirlar.length; i++) Object.assign(satirlar.item(i), { fiyat: 10, kdv_dahil: 'false' });
      tamam(satirlar);
    }, hata);
  };`,
  barcode: `const standartBarkod = db_templates.barkoddan_stok_getir;
  db_templates.barkoddan_stok_getir = ({ barkod, ...sorgu }, tamam, hata) =>
    standartBarkod({ ...sorgu, barkod: barkod.replace(/^X/, '') }, tamam, hata);`,
  menu: `const standartMenu = anamenuyetkileri;
  anamenuyetkileri = function () {
    standartMenu();
    const teklif = document.getElementById('ekran_teklif');
    if (teklif) teklif.style.display = 'none';
  };`,
  check: `const tamamla = BaseDocument.prototype.evrakTamamla;
  BaseDocument.prototype.evrakTamamla = function (doc_index) {
    if (this.stok_listesi[0].miktar < 2) return alertDialog('En az 2 adet satılır');
    return tamamla.call(this, doc_index);
  };`,
  field: `const kontrol = SaleDocument.prototype.evrakTamamla;
  SaleDocument.prototype.evrakTamamla = function (doc_index) {
    this.evrak.teslim_notu = getlocalstorage('teslim_notu');
    return kontrol.call(this, doc_index);
  };`,
  channel: `onBarcodeScanEvent.subscribe((gonderen, { barcode }) => setlocalstorage('son_barkod', barcode));`,
};

/** Run once there is a sale to print. */
const PRINT = `getTmpTax(O_EVRAK_TIPI.SATIS).then((kayit) => {
  kayit.customername = 'YENI UNVAN ' + new Date().formatYYYYMMDD();
  evrak_print(kayit, 0, () => setlocalstorage('baski', 'tamam'), () => setlocalstorage('baski', 'hata'));
})`;

test("a company's scripts change prices, barcodes, checks, fields, paper and the menu", async () => {
  const { page, server } = terminal;
  await openSettings(page);
  await tap(page, 'Konsol');
  await page.locator('.dialog input').fill(CONSOLE_PASSWORD);
  await page.keyboard.press('Enter');
  const run = async (script: string) => {
    await page.getByLabel('Komut').fill(script);
    await tap(page, 'Gönder');
  };
  const outputs = () => page.locator('.console-history .output').allInnerTexts();
  const { message, ...others } = SCRIPTS;
  await run(message);
  await told(page, 'Kampanya başladı');
  for (const script of Object.values(others)) await run(script);
  await run(`db_templates._execute('SELECT yok')`);
  await expect
    .poll(outputs)
    .toEqual(['Stok true', expect.stringMatching('^Error: .*no such column')]);
  expect(terminal.errors.splice(0)).toHaveLength(1);

  await tap(page, 'Geri Dön');
  await page.locator('.page-current').getByRole('button', { name: 'Konsol' }).waitFor();
  await tap(page, 'Geri Dön');
  await openMenu(page, 'Depo', 'ekran_etiket');
  await page.locator('.page-current .barcode-field:focus').waitFor();
  await goBack(page);
  await page.locator('.page-current #ekran_etiket').waitFor();
  await page.locator('.bottom-bar').getByRole('button', { name: 'Satış', exact: true }).click();
  await page.locator('.page-current #ekran_satis').waitFor();
  expect(await page.locator('#ekran_teklif').getAttribute('style')).toContain('none');

  await startSale(page, 'Ahmet Bakkaliyesi');
  await page.locator('.page-current .scan-mode').first().click();
  const scanTo = async (miktar: number) => {
    await page.evaluate(
      `onBarcodeScanEvent.publish(null, { barcode_reader_source: 'PDA', barcode: 'X${MERCIMEK}' })`,
    );
    await expect.poll(() => page.evaluate('glb_document.stok_listesi[0]?.miktar')).toBe(miktar);
  };
  await scanTo(1);
  await tap(page, 'Tamamla');
  await told(page, 'En az 2 adet satılır');
  await scanTo(2);
  await complete(page);
  await expect.poll(() => server.backOffice.received()).toHaveLength(1);
  expect(server.backOffice.received()[0]?.evrak).toMatchObject({
    teslim_notu: 'Kapıya bırakınız',
    stok_listesi: [{ miktar: 2, fiyat: 10 }],
  });

  await page.evaluate(`setlocalstorage('yazici_fatura_yazici_tipi', '1');
    setlocalstorage('yazici_fatura_yazici_adresi', '0');`);
  await page.evaluate(PRINT);
  await expect.poll(() => page.evaluate(`getlocalstorage('baski')`)).toBe('tamam');
  expect(server.printServer.papers()[0]?.text).toMatch(/YENI UNVAN/i);
  expect(await page.evaluate(`getlocalstorage('son_barkod')`)).toBe(`X${MERCIMEK}`);
});
