/*
 * Takes documents through their successors: branch order to shipment to acceptance, quotation to
 * order to sale, purchase order to goods receipt. A typical test enters a document on the phone,
 * waits with booked until the back office has it, and finds it again on the next page by the
 * number that booked returns. Stock, paper and screen are then compared with what was entered. The
 * remaining tests change what the office holds or answers and check that the order pages follow.
 */
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { NO_RIGHTS } from '../../peers/backOffice/data/users';
import {
  bindPrinter,
  complete,
  findAndTick,
  goBack,
  MERCIMEK,
  MERCIMEK_KOLI,
  onPage,
  onScreen,
  openDepot,
  scan,
  scanLines,
  select,
  startDocument,
  sync,
  takeOrdered,
  tap,
} from './steps';
import { confirmDialog, dialogText, told, useSignedInTerminal } from './terminal';

const terminal = useSignedInTerminal();

/** Waits until the back office has booked so many documents, and answers with the last. */
async function booked(count: number) {
  // The documents received so far pile up, so the count is a running total within a test and not
  // the number of new ones: 1, 2, 3 for order, shipment and approval.
  await expect.poll(() => terminal.server.backOffice.received()).toHaveLength(count);
  const evrak = terminal.server.backOffice.received().at(-1)?.evrak;
  return { evrak, number: `${evrak?.seri_no}-${evrak?.sira_no}` };
}

/**
 * Looks once, without polling, so the printing has to be over before this is called.
 */
const lastPaper = () => terminal.server.printServer.papers().at(-1)?.text ?? '';

async function backToMenu(page: Page): Promise<void> {
  await goBack(page);
  await onPage(page, 'workgroup');
}

test('a branch order is shipped through transit, accepted and confirmed, and the stock adds up', async () => {
  const { page, server } = terminal;
  const { wholesaler } = server;
  const stok_kodu = wholesaler
    .rows('BARKOD_TANIMLARI')
    .find((it) => it.bar_kodu === MERCIMEK)?.stok_kodu;
  // The factor is stored with a minus sign; turned round, it is the number of pieces in one case.
  // A stored -12 would give 12, and the stock checks below expect exactly one such case to move.
  const koli = -Number(
    wholesaler.rows('STOKLAR').find((it) => it.stok_kodu === stok_kodu)?.birim2_katsayi,
  );
  // A warehouse without a stock row for the item counts as 0, so the first delivery into it can
  // still be measured.
  const held = (depo: string) =>
    Number(
      wholesaler
        .rows('stok_miktar')
        .find((it) => it.stokkodu === stok_kodu && it.depo_kodu === depo)?.miktar ?? 0,
    );
  // Taken before anything is entered. The order of the keys fixes the order of the results in
  // moved: source, transit, receiving branch.
  const before = new Map(['1', '9', '2'].map((depo) => [depo, held(depo)]));
  const moved = () => [...before].map(([depo, miktar]) => held(depo) - miktar);

  await openDepot(page, 'ekran_sube_siparis');
  await select(page, 'depoid_kaynak', '1');
  await tap(page, 'Başla');
  await scanLines(page, MERCIMEK_KOLI, MERCIMEK);
  await complete(page);
  const { number } = await booked(1);
  await bindPrinter(page, 'yazici_subesiparis');
  await tap(page, 'Evrak Listesi');
  await page.locator('.page-current .stored-document.sent').click();
  await confirmDialog(page);
  expect(lastPaper()).toMatch(/SUSP.*MERCIMEK/is);
  await goBack(page);
  await onPage(page, 'subesiparissecim');
  await backToMenu(page);

  await openDepot(page, 'ekran_deposevkplanli');
  await select(page, 'depoid_kaynak', '1');
  await findAndTick(page, number);
  await tap(page, 'Ön İzleme');
  expect(await page.locator('.design-preview').innerText()).toMatch(
    /1\.00\sKOLI.*1\.00\sADET.*SUSP/s,
  );
  // The font is loaded before the width is measured, as the properties are evaluated in order;
  // measured earlier, the fit could be that of a fallback font.
  const paper = () =>
    page.locator('.design-preview').evaluate(async (it) => ({
      fonts: (await document.fonts.load("12px 'Anonymous Pro'")).length,
      fits: it.scrollWidth <= it.clientWidth,
      size: getComputedStyle(it).fontSize,
    }));
  expect(await paper()).toMatchObject({ fonts: 1, fits: true });
  await tap(page, 'Yazıyı büyüt');
  expect((await paper()).size).toBe('12px');
  await bindPrinter(page, 'yazici_depo_sevk_onizleme');
  await tap(page, 'Yazdır');
  await page.locator('.popup').waitFor({ state: 'detached' });
  expect(lastPaper()).toMatch(/Kaynak Depo.*1\.00 KOLI.*1\.00 ADET.*SUSP/s);
  await tap(page, 'Devam');
  await onPage(page, 'deposevkplanlisecim');
  // The ticks are still there after a step back.
  await goBack(page);
  await tap(page, 'Devam');
  await select(page, 'depoid_nakliye', '9');
  await tap(page, 'Başla');
  // Of the case and the single piece ordered only the case is taken, so the shipment falls short
  // and the dialog asks what becomes of the order. It stays open, which lets the delivery approval
  // below find it by the same number.
  await takeOrdered(page, MERCIMEK_KOLI);
  await tap(page, 'Tamamla');
  await confirmDialog(page, 'Sipariş Açık Kalsın');
  await booked(2);
  // One case has left warehouse 1 and lies in transit at 9; warehouse 2 has nothing yet.
  expect(moved()).toEqual([-koli, koli, 0]);
  await onPage(page, 'deposevkplanlionline');
  await backToMenu(page);

  // The wait for the response is set up before the tap, so a quick answer is not missed.
  await Promise.all([page.waitForResponse(/pelmor_veri_indir/), sync(page, 'Veri İndir')]);
  await page.locator('.dialog').waitFor({ state: 'detached' });
  await openDepot(page, 'ekran_deposevkteslim');
  await tap(page, 'Şube Sevk Kabul');
  await select(page, 'nakliye_depo_id', '9');
  await tap(page, 'Başla');
  await tap(page, String(stok_kodu));
  await tap(page, 'Teslim Onayla');
  await confirmDialog(page);
  expect(await page.locator('.page-current').innerText()).not.toContain(stok_kodu);
  await tap(page, 'Geri Dön');

  await tap(page, 'Şube Sipariş Teslim Onay');
  await select(page, 'depoid_kaynak', '1');
  await findAndTick(page, number);
  await tap(page, 'Devam');
  await takeOrdered(page, MERCIMEK_KOLI);
  await tap(page, 'Tamamla');
  expect(await dialogText(page)).toBe('Sipariş Edilen Miktardan Az Gönderim Yapılmış');
  await confirmDialog(page, 'Siparişi Onayla');
  expect((await booked(3)).evrak).toMatchObject({
    seri_no: 'XXXXXXSUSP',
    dsevk_siparis_kontrol_flg: 3,
  });
  await onPage(page, 'subesiparisteslimonayonline');
  await goBack(page);
  await onPage(page, 'deposevkteslim');
  await backToMenu(page);

  await sync(page, 'Veri Gönder');
  // The goods have moved on from the transit warehouse to the receiving one, and the source is not
  // charged again. Polled, as the office may book after the tap has returned.
  await expect.poll(moved).toEqual([-koli, 0, koli]);
});

test('a quotation becomes an order, and the order a sale', async () => {
  const { page } = terminal;
  await page.locator('#ekran_teklif').click();
  await startDocument(page);
  await scanLines(page, MERCIMEK);
  // Kept for the end of the chain: two documents later the sale must come to the same total.
  const { total } = await onScreen(page);
  await complete(page);
  const quotation = await booked(1);
  await backToMenu(page);

  await page.locator('#ekran_siparis').click();
  await tap(page, 'Teklif Çağır');
  await findAndTick(page, quotation.number);
  await tap(page, 'Devam');
  await page.getByRole('button', { name: 'Teklif Çağrıldı!' }).waitFor();
  await tap(page, 'Başla');
  await takeOrdered(page, MERCIMEK);
  await complete(page);
  const order = await booked(2);
  await page.getByRole('button', { name: 'Teklif Çağır' }).waitFor();
  await backToMenu(page);

  await bindPrinter(page, 'yazici_fatura');
  await page.locator('#ekran_satisplanli').click();
  await findAndTick(page, order.number);
  await tap(page, 'Devam');
  await tap(page, 'Başla');
  await takeOrdered(page, MERCIMEK);
  expect((await onScreen(page)).total).toBe(total);
  await complete(page);
  const { evrak: sold } = await booked(3);
  expect(sold).toMatchObject({ modul_tip: 3, cari_kodu: quotation.evrak?.cari_kodu });
  await told(page, 'Evrakı yazdırmak ister misiniz?');
  await told(page, 'Evrak Yazıcıya Gönderildi');
  expect(lastPaper()).toMatch(/FATURA.*MERCIMEK/is);
  const [code = ''] = terminal.server.printServer.papers().at(-1)?.qrCodes ?? [];
  expect(JSON.parse(code)).toMatchObject({ ettn: sold?.ettn, no: sold?.belge_no });

  await tap(page, 'Sorgula');
  await page.locator('.page-current .order-table').waitFor();
  expect(await page.locator('.page-current .order-table').innerText()).not.toContain(order.number);
});

test('a quick scan of an ordered item without a price leads to the price', async () => {
  const { page } = terminal;
  await page.locator('#ekran_siparis').click();
  await startDocument(page);
  await page.locator('.barcode-field:focus').waitFor();
  await scan(page, MERCIMEK);
  await page.locator('.line-price input').fill('0');
  await tap(page, 'Ekle');
  await page.locator('.popup').waitFor({ state: 'detached' });
  await complete(page);
  const { number } = await booked(1);
  await backToMenu(page);

  await page.locator('#ekran_satisplanli').click();
  await findAndTick(page, number);
  await tap(page, 'Devam');
  await tap(page, 'Başla');
  await page.locator('.page-current .scan-mode').first().click();
  await scan(page, MERCIMEK);
  await page.locator('#line-quantity').waitFor();
  // Keys go to whatever has the focus, so typing waits until the price has it.
  await expect.poll(() => page.locator('.line-price input:focus').count()).toBe(1);
  await page.keyboard.type('50', { delay: 100 });
  await page.keyboard.press('Enter');
  await expect.poll(async () => (await onScreen(page)).total).toBe('50,50 TL');
});

test('an order page follows the office: its warehouses, and orders that are gone', async () => {
  const { page, server } = terminal;
  await page.locator('#ekran_satisplanli').click();
  await tap(page, 'Sorgula');
  await page.locator('.page-current .order-row').first().click();
  // Cancelled after the phone has listed it: the row is already ticked, and the user hears of the
  // change on starting the document.
  server.backOffice.change({ change: 'listed', become: 'cancelled' });
  await tap(page, 'Devam');
  await tap(page, 'Başla');
  await told(page, 'artık açık değil');
  await goBack(page);

  const depo = () => page.locator('.page-current #depoid').inputValue();
  await page.getByRole('tab', { name: 'Arama Paneli' }).click();
  const lost = await depo();
  await page.getByRole('tab', { name: 'Sipariş Listesi' }).click();
  const own = server.wholesaler.rows('KULLANICI_DEPO');
  // Removes just the warehouse that the search panel has selected. The code is compared as text
  // because inputValue returns a string.
  server.wholesaler.replace(
    'KULLANICI_DEPO',
    own.filter(({ depo_kodu }) => String(depo_kodu) !== lost),
  );
  await page.evaluate('loadOperations().then(() => btn_veri_indir_nwo([2], false))');
  await expect.poll(depo).not.toBe(lost);
});

test('who works in the warehouse alone finds his entries at once', async () => {
  const { page, server } = terminal;
  // NO_RIGHTS with a single right switched on. The entry must then show at once, without the step
  // through openDepot that the tests above take.
  const set = { ...NO_RIGHTS, yetki_sube_siparis: 1 };
  server.backOffice.change({ change: 'user', kullanici_adi: 'demo', set });
  await page.evaluate('loadOperations().then(() => btn_veri_indir_nwo([0], false))');
  await page.locator('#ekran_sube_siparis').waitFor();
});

test('a purchase order is received without a connection, and not twice', async () => {
  const { page, context } = terminal;
  await openDepot(page, 'ekran_satinalma_siparis');
  await startDocument(page);
  await scanLines(page, MERCIMEK_KOLI);
  await complete(page);
  const { number } = await booked(1);
  await backToMenu(page);

  await openDepot(page, 'ekran_malkabulplanli');
  await findAndTick(page, number);
  await tap(page, 'Devam');
  await tap(page, 'Başla');
  await takeOrdered(page, MERCIMEK_KOLI);
  const entered = await onScreen(page);
  // From here on the receipt exists on the phone alone, so the office still holds one document
  // until the connection returns.
  await context.setOffline(true);
  await complete(page);
  await tap(page, 'Sorgula');
  expect(await dialogText(page)).toContain('Internet bağlantınız yok');
  await confirmDialog(page);
  await tap(page, 'Evrak Listesi');
  await tap(page, number);
  await tap(page, 'Evrak Kontrol Etiketi Yazdır');
  await expect.poll(() => dialogText(page)).toContain('Etiket için yazıcı ayarı yapılmamış');
  await confirmDialog(page);
  await tap(page, 'ÜstBilgi');
  await page.locator('.popup.modal-in #belge_no').fill('irs-7');
  await tap(page, 'Düzelt');
  await page.locator('.popup').waitFor({ state: 'detached' });
  await goBack(page);

  await context.setOffline(false);
  await findAndTick(page, number);
  await tap(page, 'Devam');
  expect(await dialogText(page)).toContain('Düzenleme Yapmak İstiyor Musunuz?');
  await confirmDialog(page);
  // The order leads back to the receipt already entered instead of starting a second one, hence
  // the same lines and total. A second receipt would also break the count of two below.
  await expect.poll(() => onScreen(page)).toEqual(entered);
  await complete(page);
  // The document number typed as irs-7 in the header arrives in capitals.
  expect((await booked(2)).evrak).toMatchObject({ modul_tip: 5, belge_no: 'IRS-7' });
});

test('of many open orders only those near the view are drawn, and all that are ticked go along', async () => {
  const { page, context } = terminal;
  const data = Array.from({ length: 300 }, (_, n) => [
    'SIP',
    n + 1,
    '2026-01-05',
    'C1',
    'Gıda',
    1,
    '',
    1,
    1,
  ]);
  await context.route(/online_siparisler$/, (route) =>
    route.fulfill({ json: { d: JSON.stringify({ status: 1, data }) } }),
  );
  await openDepot(page, 'ekran_malkabulplanli');
  await findAndTick(page, 'SIP-5');
  const rows = page.locator('.page-current label.order-row');
  const last = rows.filter({ hasText: 'SIP-300' });
  // Rows are drawn only near the view, so SIP-300 is not in the page at first. Scrolling to the
  // last drawn row brings the next ones, until it is.
  while (!(await last.count())) await rows.last().scrollIntoViewIfNeeded();
  await last.click();
  expect(await rows.count()).toBeLessThan(100);
  await tap(page, 'Devam');
  await onPage(page, 'malkabulplanlisecim');
  // SIP-5 was ticked before the list was scrolled to its end, so the choice has to be kept apart
  // from the rows that happen to be drawn.
  expect(await page.locator('.page-current').innerText()).toContain('SIP-5, SIP-300');
  await goBack(page);
  await expect.poll(() => last.locator(':checked').count()).toBe(1);
});
