/*
 * Plays a company that alters the app with its own scripts, first typed into the console and then
 * evaluated in the page. The scripts wrap prototype methods, query templates and events, keep the
 * former function and call it, so the order of running them decides which wrapper acts first.
 * Sales are then made by hand or by script, and the results are read from the back office, the
 * print server, the local database and local storage. Scripts report back through local storage,
 * which the tests poll to know when asynchronous work is done.
 */
import { expect, test } from 'vitest';
import { CONSOLE_PASSWORD } from '../../peers/backOffice/subjects/accounts';
import {
  bindPrinter,
  complete,
  goBack,
  MERCIMEK,
  onScreen,
  openMenu,
  openSettings,
  scanLines,
  startSale,
  tap,
} from './steps';
import { restart, told, useSignedInTerminal } from './terminal';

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
  menu: `function anamenuyetkileri() {
    var teklif = document.getElementById('ekran_teklif');
    if (teklif) teklif.style.display = 'none';
  }`,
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
  // Goes through the console's own field and button, so errors are reported in its history as they
  // would be to a user.
  const run = async (script: string) => {
    await page.getByLabel('Komut').fill(script);
    await tap(page, 'Gönder');
  };
  const outputs = () => page.locator('.console-history .output').allInnerTexts();
  // The message is run by itself because its alert has to be answered before the console can be
  // used again.
  const { message, ...others } = SCRIPTS;
  await run(message);
  await told(page, 'Kampanya başladı');
  // The order of the entries counts: field wraps evrakTamamla after check, so completing a sale
  // first sets the note, then tests the quantity, and only then reaches the standard method.
  for (const script of Object.values(others)) await run(script);
  await run(`showAlert = nnalert`);
  await run(`db_templates._execute('SELECT yok')`);
  // Three outputs in all, so the other scripts must run without printing anything. A refused
  // replacement and a failed query appear as text and do not stop the console.
  await expect
    .poll(outputs)
    .toEqual([
      'Stok true',
      "Error: showAlert can't be replaced",
      expect.stringMatching('^Error: .*no such column'),
    ]);
  // splice both checks that there was a single error and takes it off the shared list.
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
  // Checked after leaving the sales menu and coming back, so the script's hiding must survive the
  // menu being drawn again.
  expect(await page.locator('#ekran_teklif').getAttribute('style')).toContain('none');

  await startSale(page, 'Ahmet Bakkaliyesi');
  await page.locator('.page-current .scan-mode').first().click();
  // Publishes a scan as a device would, with an X in front that the barcode script strips before
  // the lookup. The argument is the quantity expected after the scan, not an amount to add.
  const scanTo = async (miktar: number) => {
    await page.evaluate(
      `onBarcodeScanEvent.publish(null, { barcode_reader_source: 'PDA', barcode: 'X${MERCIMEK}' })`,
    );
    await expect.poll(() => page.evaluate('glb_document.stok_listesi[0]?.miktar')).toBe(miktar);
  };
  // One piece fails the company's minimum of two. The second scan raises the same line to 2, and
  // the sale can be completed.
  await scanTo(1);
  await tap(page, 'Tamamla');
  await told(page, 'En az 2 adet satılır');
  await scanTo(2);
  await complete(page);
  await expect.poll(() => server.backOffice.received()).toHaveLength(1);
  // The note comes from the field script and the price of 10 from the price script, so both
  // reached the document that was sent.
  expect(server.backOffice.received()[0]?.evrak).toMatchObject({
    teslim_notu: 'Kapıya bırakınız',
    stok_listesi: [{ miktar: 2, fiyat: 10 }],
  });

  await page.evaluate(`setlocalstorage('yazici_fatura_yazici_tipi', '1');
    setlocalstorage('yazici_fatura_yazici_adresi', '0');`);
  // Needs the sale completed above, whose record it loads, renames and prints. The callbacks store
  // the outcome for the poll that follows.
  await page.evaluate(PRINT);
  await expect.poll(() => page.evaluate(`getlocalstorage('baski')`)).toBe('tamam');
  expect(server.printServer.papers()[0]?.text).toMatch(/YENI UNVAN/i);
  // Subscribers get the code as scanned, still with its X, because the stripping happens only in
  // the stock lookup.
  expect(await page.evaluate(`getlocalstorage('son_barkod')`)).toBe(`X${MERCIMEK}`);
});

/**
 * Lines of 10 pieces or more get 50 % off, and a sale is refused if all its lines are below 10.
 * The standard completion is awaited, so isClosed is read after it has finished and not while it
 * is still running.
 */
const OWN_RULES = `
  const standartToplam = SaleDocument.prototype.satirToplamHesapla;
  SaleDocument.prototype.satirToplamHesapla = function (satir) {
    satir.iskonto_oran1 = satir.miktar >= 10 ? 50 : 0;
    standartToplam.call(this, satir);
  };
  const standartTamamla = SaleDocument.prototype.evrakTamamla;
  SaleDocument.prototype.evrakTamamla = async function (doc_index) {
    if (this.stok_listesi.every(({ miktar }) => miktar < 10)) return alertDialog('Koli bozulmaz');
    glb_mevcut_evrak_seri = EVRAK_SERI_TIP.SERI_SATIS;
    await standartTamamla.call(this, doc_index);
    setlocalstorage('saklandi', this.isClosed);
  };`;

/** Sells the same again, as of yesterday. */
const OWN_SALE = `
  var dun = formatYYYYMMDD(new Date(Date.now() - 24 * 60 * 60 * 1000));
  dbShell.executeSql('SELECT evrakDetay FROM doc2 WHERE evrakTipi = ?', [O_EVRAK_TIPI.SATIS], async (sonuc) => {
    const { stok_listesi, ...baslik } = JSON.parse(sonuc.rows.item(0).evrakDetay);
    const satis = new SaleDocument({ ...baslik, uuid: '', evrak_tarihi: dun + ' 10:00:00' });
    for (const satir of stok_listesi) {
      satis.stok_listesi.push({ ...satir, miktar: 0 });
      await satis.satirMiktarDegistir(satis.stok_listesi.length - 1, satir.miktar);
    }
    const { seri, sira } = await ss_kod_getir2(satis.evrak.seri_kaynak);
    Object.assign(satis.evrak, { seri_no: seri, sira_no: sira });
    await db_templates.satis_evrak_kaydet(satis.evrak);
    await dbShell.sqlBatch(satis.getirBakiyeGuncellemeBatch());
    setlocalstorage('son_satis', seri + ' ' + sira);
  })`;

/**
 * Uses dun, which OWN_SALE declares with var and so leaves in the page's global scope. It
 * therefore has to run after OWN_SALE in the same page.
 */
const YESTERDAYS_PAPER = `
  dbShell.executeSql('SELECT id FROM doc2 WHERE evrakTarih LIKE ?', [dun + '%'], (sonuc) =>
    getTmpTax(O_EVRAK_TIPI.SATIS, sonuc.rows.item(0).id, (kayit) => evrak_print(kayit, 0)))`;

/**
 * An entry for the daily summary that belongs to no sale. Its amount of 1234.5 is expected there
 * with two decimals.
 */
const FUEL = `gunlukOzetEkle({
  tarih: formatYYYYMMDD(new Date()), veriTipi: 4, seri: 'YAKIT', sira: 1, tutar: 1234.5, cari_adi: 'Akaryakıt'
})`;

test("a company's scripts sell by rules and by themselves, print, and count in the day", async () => {
  const { page, server } = terminal;
  await page.evaluate('loadOperations()');
  // The sum over all stock rows, so a sale shows as a difference without naming a stock. SQLite's
  // total gives 0 for an empty table where SUM would give null.
  const stocks = () =>
    page.evaluate(`dbShell.executeSql('SELECT total(miktar) AS miktar FROM stok_miktar')
      .then(({ rows }) => rows[0].miktar)`) as Promise<number>;
  const before = await stocks();
  // Installed before the sale starts, so that its first line is already calculated by the
  // company's rule.
  await page.evaluate(OWN_RULES);

  await startSale(page, 'Ahmet Bakkaliyesi');
  await scanLines(page, MERCIMEK);
  const discount = page.locator('.page-current .discount button');
  await discount.waitFor();
  // A plain assignment to the global document must redraw the page: the discount button goes
  // without any tap.
  await page.evaluate('glb_document.alt_iskonto_uygulanabilsin = false');
  await discount.waitFor({ state: 'detached' });
  await page.evaluate(`glb_mevcut_evrak_seri = 'seri_efatura'`);
  await page.locator('.page-current .navbar .mark', { hasText: 'E-Fatura' }).waitFor();
  const image = 'String(PazaryeriDocument.generateQR(glb_document.stok_listesi))';
  expect(await page.evaluate(image)).toMatch(/^data:image/);
  await tap(page, 'Tamamla');
  await told(page, 'Koli bozulmaz');
  const { total: each } = await onScreen(page);
  await page.evaluate('glb_document.satirMiktarDegistir(0, 20)');
  // Turns a shown amount into a number: "1.054,00 TL" loses everything but digits and comma, then
  // becomes 1054.00. A minus sign would be dropped too.
  const amount = (text: string) => Number(text.replace(/[^\d,]/g, '').replace(',', '.'));
  // Twenty pieces at half price cost ten times one piece at full price. The comparison is loose
  // because shown amounts are rounded to two decimals.
  await expect
    .poll(async () => amount((await onScreen(page)).total) / amount(each))
    .toBeCloseTo(10, 1);
  await complete(page);
  await expect.poll(() => server.backOffice.received()).toHaveLength(1);
  // The demo's are electronic, unless a script has them on paper.
  expect(server.backOffice.received()[0]?.evrak).toMatchObject({ seri_no: 'FAT', belge_no: '' });
  expect(before - (await stocks())).toBeCloseTo(20);
  // Local storage holds text, so the stored isClosed is compared with 'true'.
  await expect.poll(() => page.evaluate(`getlocalstorage('saklandi')`)).toBe('true');

  await page.evaluate(OWN_SALE);
  // This entry is the last thing OWN_SALE writes, so once it is there the stock has been booked
  // and can be read. The second sale takes another 20 pieces, which makes 40.
  await expect.poll(() => page.evaluate(`getlocalstorage('son_satis')`)).toMatch(/^FAT/);
  expect(before - (await stocks())).toBeCloseTo(40);
  await bindPrinter(page, 'yazici_fatura');
  await page.evaluate(YESTERDAYS_PAPER);
  await told(page, 'Evrak Yazıcıya Gönderildi');
  expect(server.printServer.papers()).toHaveLength(1);

  await page.evaluate(FUEL);
  // Starting again shows that the added entry was stored and is not just held by the open page.
  await restart(page);
  await page.getByText('Günlük Özet', { exact: true }).click();
  await page.locator('.popup dd', { hasText: '1234.50 TL' }).waitFor();
});
