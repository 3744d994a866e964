/*
 * Plays sales and collections against a simulated payment terminal, whose side is acted out either
 * through its demo page or by tender. A payment starts when a document is completed; its result
 * then lets the document be saved, sends the user back, or stays unknown. While it is unknown the
 * basket must not change, and later actions ask the terminal again. Several tests cut the
 * connection or reload the page in the middle of a payment and compare the terminal's ledger with
 * the phone or the back office, so that a payment is neither lost nor booked twice.
 */
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { PAYMENT_APP } from '../../peers/paymentTerminal/identity';
import { createHandheld } from '../../peers/shell/handheld';
import { DB_TABLES } from '../../src/store/import/dataSets';
import {
  answer,
  expectAccessible,
  goBack,
  IRI_MERCIMEK,
  MERCIMEK,
  onScreen,
  pickCustomer,
  scan,
  scanLines,
  startDocument,
  startSale,
  sync,
  takeOrdered,
  tap,
  touch,
} from './steps';
import {
  confirmDialog,
  mainMenu,
  signInAs,
  startToSignIn,
  told,
  toldAll,
  useTerminal,
} from './terminal';

const terminal = useTerminal();
const PERSON = 'Ahmet Bakkaliyesi';

/** Presses a button of the demo's page, once the terminal waits for its customer. */
async function atTerminal(button: string): Promise<void> {
  // A press before the sale has arrived would find nothing to answer. The wait for false
  // afterwards shows that the terminal has taken the press before the demo page is closed.
  await expect.poll(terminal.server.paymentTerminal.isWaiting).toBe(true);
  const demo = await terminal.context.newPage();
  await demo.goto(`${terminal.url}_demo/`);
  await demo.getByRole('button', { name: button, exact: true }).click();
  await expect.poll(terminal.server.paymentTerminal.isWaiting).toBe(false);
  await demo.close();
}

async function completeSale(page: Page, customer = PERSON): Promise<void> {
  await startSale(page, customer);
  await scanLines(page, MERCIMEK);
  await tap(page, 'Tamamla');
}

/**
 * Reads the ledger once, in its own order. Voiding changes the state of an entry and adds none, as
 * the test with the part of an order shows: one entry before, one after.
 */
const states = () => terminal.server.paymentTerminal.ledger().map(({ StatusId }) => StatusId);

test('an invoice is completed on the terminal, collected in part, and the collection voided', async () => {
  const { page, server } = terminal;
  await signInAs(terminal, 'pos');
  const company = String(
    server.wholesaler
      .rows('CARI_HESAPLAR')
      .find((it) => it.is_efatura && it.is_acikhesap && !it.risklimiti && !it.cari_baglanti_tipi)
      ?.cari_adi,
  );
  await completeSale(page, company);
  await page.locator('#TaxNumber').fill('12');
  await tap(page, 'Tamam');
  await told(page, 'Vergi Dairesi boş');
  await page.locator('#TaxOfficeName').selectOption({ index: 1 });
  await tap(page, 'Tamam');
  await told(page, '10 haneli');
  await page.locator('#TaxNumber').click();
  // Added to the 12 already in the field, these eight make the ten digits 1234567890.
  for (const name of '34567890')
    await page.locator('.keypad').getByRole('button', { name }).click();
  await page.keyboard.press('Enter');
  await page.locator('.keypad').waitFor({ state: 'detached' });
  await atTerminal('Owe it');
  await told(page, 'Evrak kaydedildi');
  await page.locator('.page-current[data-name=satissecim]').waitFor();
  await goBack(page);

  await page.locator('.page-current #ekran_tahsilat').click();
  await pickCustomer(page, company);
  await tap(page, 'Başla');
  await page.getByRole('button', { name: 'PavoPay ile Ödeme Al' }).click();
  await tap(page, 'Tümünü Seç/Kaldır');
  await tap(page, 'Tahsil Et');
  await tap(page, 'Tutar Düzenle');
  // The keypad reads the last two digits as decimals: 5009 less the 9 is 500, so 5,00 is
  // collected, which is the TotalPrice of 5 checked below.
  for (const key of ['5', '0', '0', '9', 'Sil']) {
    await page.locator('.keypad').getByRole('button', { name: key }).click();
  }
  await page.locator('.keypad .enter').click();
  // Tax details are asked for on both attempts, so the whole round, including the complaint about
  // the empty office, is repeated after the decline.
  const pay = async (button: string) => {
    await tap(page, 'Tamamla');
    await page.locator('#TaxNumber').press('Enter');
    await told(page, 'Vergi Dairesi boş');
    await page.locator('#TaxOfficeName').selectOption({ index: 1 });
    await tap(page, 'Tamam');
    await atTerminal(button);
  };
  await pay('Decline');
  await told(page, 'Satıştan vazgeçildi');
  await pay('Pay cash');
  await told(page, 'Evrak kaydedildi');
  expect(server.paymentTerminal.ledger().at(-1)).toMatchObject({ TotalPrice: 5, StatusId: 6 });
  await page.locator('.page-current[data-name=tahsilatsecim]').waitFor();
  expect(await page.locator('.page-current #carisecim').innerText()).toContain(company);

  await tap(page, 'Evrak Listesi');
  await page.locator('.page-current .stored-document', { hasText: company }).click();
  await tap(page, 'Sil');
  await confirmDialog(page);
  await page.getByText('Sunucuya gönderilmemiş evrak bulunamadı').waitFor();
  // The first invoice and the declined attempt keep their states; deleting the collection has
  // turned its own entry from 6 to 11.
  expect(states()).toEqual([6, 7, 11]);
  await goBack(page);
  await page.locator('.page-current[data-name=tahsilatsecim]').waitFor();
  await goBack(page);
  await mainMenu(page);
});

test('a part of an order is invoiced on the terminal under the number of a sale, and voided', async () => {
  const { page, server } = terminal;
  await signInAs(terminal, 'pos');
  await page.locator('#ekran_satisplanli').click();
  await page.locator('.page-current #depoid').selectOption('1');
  await tap(page, 'Sorgula');
  await page.locator('.page-current .order-row', { hasText: 'SIP-40' }).click();
  await tap(page, 'Devam');
  await tap(page, 'Başla');
  await takeOrdered(page, MERCIMEK);
  await tap(page, 'Tamamla');
  await atTerminal('Owe it');
  await told(page, 'Evrak kaydedildi');
  expect(server.paymentTerminal.ledger()).toHaveLength(1);

  await page.locator('.page-current[data-name=satisplanlionline]').waitFor();
  await tap(page, 'Evrak Listesi');
  await tap(page, 'Seri:FAT');
  // A document that the terminal has invoiced can be deleted, which voids it there, but neither
  // edited nor given another header.
  expect(await page.locator('.document-actions').innerText()).not.toMatch(/Düzenle|ÜstBilgi/);
  await tap(page, 'Sil');
  await confirmDialog(page);
  await page.getByText('Sunucuya gönderilmemiş evrak bulunamadı').waitFor();
  expect(states()).toEqual([11]);
});

test('a sale is collected on the device, edited, and another paid in cash on the terminal', async () => {
  const { page, server } = terminal;
  await signInAs(terminal, 'pos');
  await page.locator('#ekran_tahsilatlisatis').click();
  async function sell(means: string): Promise<void> {
    await startDocument(page, PERSON);
    await scanLines(page, MERCIMEK);
    await tap(page, 'Tahsilat');
    await page.getByRole('button', { name: means }).click();
  }
  async function collect(...payments: [kind: string, amount?: string][]): Promise<void> {
    for (const [kind, amount] of payments) {
      await tap(page, 'Hareket Ekle');
      await page.getByRole('button', { name: kind, exact: true }).click();
      // Without an amount the entry keeps what the form proposes. After 5 in cash, the card must
      // therefore be offered the rest, as the due is expected to be 0,00 once both are entered.
      if (amount) await page.locator('#odhrk_meblag').fill(amount);
      await page.locator('.payment-entry').getByRole('button', { name: 'Ekle' }).click();
      await page.locator('.payment-entry').waitFor({ state: 'detached' });
    }
    expect(await page.locator('.sale-collection .due').textContent()).toBe('0,00 TL');
    await tap(page, 'Tahsilat Tamamla');
    await told(page, 'Evrak kaydedildi');
    await page.locator('.page-current[data-name=tahsilatlisatissecim]').waitFor();
  }

  await sell('Korvend ile Ödeme Al');
  await scan(page, MERCIMEK);
  await answer(page, 'Tahsilat alınıyor');
  await collect(['Nakit', '5'], ['Kredi Kartı']);
  await tap(page, 'Evrak Listesi');
  await page.locator('.page-current .stored-document', { hasText: PERSON }).click();
  await tap(page, 'Düzenle');
  await page.locator('.page-current[data-name=document-body]').waitFor();
  await tap(page, 'Tahsilat');
  await collect(['Çek']);

  await sell('PavoPay ile Ödeme Al');
  await atTerminal('Pay cash');
  await told(page, 'Evrak kaydedildi');
  await page.evaluate(() => loadOperations());
  await page.evaluate(() => Reflect.get(globalThis, 'veri_gonder_tt')('TAHSİLATLI SATIŞ'));
  // Edited and completed a second time, the first sale still counts once. Only the other went
  // through the terminal, hence the single state below.
  expect(server.backOffice.received()).toHaveLength(2);
  expect(states()).toEqual([6]);
});

test('while a payment has no outcome a tap or a scan asks the terminal, and a paid sale is followed by the next', async () => {
  const { page, context, server } = terminal;
  await signInAs(terminal, 'pos');
  const { paymentTerminal } = server;
  await context.route(/CompleteSale$/, async (route) => {
    // It arrives, and its answer is lost.
    route.fetch({ headers: { origin: new URL(terminal.url).origin } }).catch(() => {});
    // The forwarded request is not awaited, since it stays open until a customer acts. Aborting
    // once the terminal is waiting leaves it with a sale of which the page has heard nothing.
    await expect.poll(paymentTerminal.isWaiting).toBe(true);
    await route.abort();
  });
  await completeSale(page);
  await told(page, 'sonucu henüz belli değil');
  const paidFor = await onScreen(page);
  await tap(page, 'Stok Ekle');
  await told(page, 'sonucu henüz belli değil');
  await scan(page, IRI_MERCIMEK);
  await told(page, 'sonucu henüz belli değil');
  expect(await onScreen(page)).toEqual(paidFor);

  await goBack(page);
  await answer(page, 'Ne Yapmak İstersiniz?', 'Çık');
  await page.locator('.page-current[data-name=satissecim]').waitFor();
  await goBack(page);
  await mainMenu(page);
  await page.locator('#ekran_gunluk_ozet').click();
  await page.getByRole('button', { name: PERSON }).waitFor();
  await expectAccessible(page);
  await page.getByRole('button', { name: PERSON }).click();
  await told(page, 'sonucu henüz belli değil');
  await tap(page, 'Kapat');
  // The decline does not reach the phone by itself, as the connection was cut; the phone learns of
  // it when it next asks.
  paymentTerminal.tender('decline');
  await page.getByRole('button', { name: 'Gönder / Al' }).click();
  await page.getByRole('button', { name: /Açık Ödeme/ }).click();
  await told(page, 'ödeme alınmamış');

  await completeSale(page);
  await told(page, 'sonucu henüz belli değil');
  paymentTerminal.tender('card');
  // This time the scan finds the payment made. The old sale is saved as it was paid, and the
  // scanned item becomes the first line of a new one.
  await scan(page, IRI_MERCIMEK);
  await told(page, 'ödendiği haliyle kaydedildi');
  await told(page, 'Evrak kaydedildi');
  await expect
    .poll(async () => (await onScreen(page)).lines)
    .toEqual([expect.stringMatching(/2,5 kg.*: 1,00 ADET/)]);
  expect(states()).toEqual([7, 6]);
});

test('what is typed into a basket whose payment has no outcome does not change it', async () => {
  const { page, server } = terminal;
  await signInAs(terminal, 'pos');
  await page.evaluate(async () => {
    await loadOperations();
    glbPelmorUser.yetki_satis = 2;
  });
  await page.locator('#ekran_satis').click();
  await pickCustomer(page, PERSON);
  await tap(page, 'Başla');
  await page.locator('.page-current .count-stepper').first().getByRole('button').last().click();
  await tap(page, 'Sepet');
  await page.context().route(/CompleteSale$/, (route) => route.abort());
  // With both calls cut off the sale never reaches the terminal and its result cannot be asked for
  // either, so the outcome stays open through the whole test. That is why the ledger is empty at
  // the end.
  await page.context().route(/GetSaleResult$/, (route) => route.abort());
  await tap(page, 'Satış Tamamla');
  await told(page, 'sonucu henüz belli değil');
  const total = page.locator('.page-current .sum .number');
  const paidFor = await total.innerText();
  await page.locator('.page-current .count-stepper label span').click();
  await told(page, 'sonucu henüz belli değil');
  await page.keyboard.type('7');
  await page.keyboard.press('Enter');
  await scan(page, MERCIMEK);
  await told(page, 'sonucu henüz belli değil');
  expect(await total.innerText()).toBe(paidFor);
  expect(server.paymentTerminal.ledger()).toEqual([]);
});

test('scripts open the on-screen keyboard, and the dialog for cash and card', async () => {
  const { page } = terminal;
  await signInAs(terminal, 'pos');
  await page.locator('#ekran_satis').click();
  await page.evaluate(() => loadOperations());
  async function press(...keys: string[]): Promise<void> {
    for (const name of keys)
      await page.locator('.keypad').getByRole('button', { name, exact: true }).click();
  }
  /** The second tap on the keypad's Enter is none on the button that lies below. */
  async function enterTwice(): Promise<void> {
    // The position is taken while the keypad is there, for it is gone by the time of the second
    // tap. The listener notes the moment of the first.
    const { x, y } = await page.locator('.keypad .enter').evaluate((enter) => {
      enter.addEventListener('click', () => Reflect.set(globalThis, 'tapped', Date.now()));
      const { x, y, width, height } = enter.getBoundingClientRect();
      return { x: x + width / 2, y: y + height / 2 };
    });
    await press('Tamam');
    await page.locator('.keypad').waitFor({ state: 'detached' });
    // The button can only be found once the keypad no longer covers the spot. A handle keeps hold
    // of the element itself; with no button there, the final check would see undefined and fail.
    const below = await page.evaluateHandle(
      ([x, y]) => {
        const button = document.elementFromPoint(x, y)?.closest('button');
        button?.addEventListener('click', () => button.classList.add('pressed'));
        return button;
      },
      [x, y] as const,
    );
    const time = await page.evaluate(() => Number(Reflect.get(globalThis, 'tapped')));
    // The second tap is dated 0.2 seconds after the first, however long the steps between took.
    // Date.now counts milliseconds and touch is given seconds, hence the division.
    await touch(page, x, y, time / 1000 + 0.2);
    expect(await below.evaluate((it) => it?.classList.contains('pressed'))).toBe(false);
  }
  await page.locator('.page-current').getByText('Diğer Bilgiler').click();
  const field = page.locator('.page-current #aciklama');
  await field.evaluate((input) => Reflect.get(globalThis, 'initKeypad')(input));
  await field.click();
  // The letters ı, İ and Ş, less the Ş, leave ıİ. Then 7 and ₺ come from the two symbol layers,
  // and ABC returns to small letters for the ğ: ıİ7₺ğ.
  await press('ı', 'Büyük harf', 'İ', 'Ş', 'Sil');
  await press('123', '7', '#+=', '₺', 'ABC', 'ğ');
  await enterTwice();
  expect([await field.inputValue(), await page.locator('.keypad').count()]).toEqual(['ıİ7₺ğ', 0]);

  // Not awaited here, because the promise settles only when the dialog is completed below.
  const split = page.evaluate(() => Reflect.get(globalThis, 'showPavoTahsilat3')(100));
  await tap(page, 'Tutar Düzenle');
  // 8000 is 80,00 and replaces the 100 passed in; the 1250 typed next is 12,50 in cash, which
  // leaves 80 - 12.5 = 67.5 for the card.
  await press('8', '0', '0', '0', 'Tamam');
  await page.locator('.means .amount').first().click();
  await press('1', '2', '5', '0');
  await enterTwice();
  await tap(page, 'Tamamla');
  expect(await split).toEqual({ cashInputValue: 12.5, creditCardInputValue: 67.5 });
});

test.each(['https', 'intents'])(
  'over %s, a page that is killed before, during and after a payment books it once',
  async (transport) => {
    const { page, context, server } = terminal;
    if (transport === 'intents') {
      const settings = JSON.stringify({ app: PAYMENT_APP });
      // The function's source is placed in the page as text and must run before the page's own
      // scripts, which takes a reload.
      await context.addInitScript(`window.terminalBridge = (${createHandheld})(${settings})`);
      await page.reload();
    }
    page.on('dialog', (leaving) => void leaving.accept());
    await signInAs(terminal, 'pos');

    /** Holds the next request for a payment, which the terminal gets or does not, and ends the page. */
    async function killedWhilePaying(arrives: boolean): Promise<void> {
      let isHeld = false;
      await context.route(/CompleteSale$|payment-app$/, async (route) => {
        const request = route.request();
        // Only the first request that carries sale items is held; other traffic on these addresses
        // goes through. On a later call the newest route is asked first, with its own isHeld.
        if (isHeld || !request.postData()?.includes('AddedSaleItems')) return route.continue();
        if (arrives) await route.fetch({ headers: { origin: new URL(terminal.url).origin } });
        // Set only after the terminal has answered, where it gets the request at all. The route is
        // then left without a reply, so the page is reloaded while it is still waiting.
        isHeld = true;
      });
      await completeSale(page);
      await expect.poll(() => isHeld).toBe(true);
      await page.reload();
    }

    await killedWhilePaying(false);
    // Two taps out of habit tell nothing, be the second where "Tamam" lies after a payment or on what looks like it.
    await page.getByRole('button', { name: 'Satış Yapıldı' }).click();
    await page.locator('.dialog.modal-in').waitFor();
    await touch(page, 180, 385);
    await page.locator('.dialog.modal-in .dialog-button').last().click();
    await told(page, 'sonucu henüz belli değil');
    await page.reload();
    // Nothing shows yet whether the terminal has forgotten it.
    await page.getByRole('button', { name: 'Satış Yapılmadı' }).click();
    await told(page, 'fiş çıkmadığına emin misiniz', 'Fiş Çıkmadı');
    await told(page, 'ödeme alınmamış');
    await answer(page, 'Tamamlanmamış bir evrakınız var', 'Evrakı Sil');
    await answer(page, 'Silmek istediğinize emin misiniz');

    await completeSale(page);
    await expect.poll(server.paymentTerminal.isWaiting).toBe(true);
    await page.reload();
    await told(page, 'sonucu henüz belli değil');
    await tap(page, 'Menü');
    await page.locator('.panel').getByRole('button', { name: 'Oturum Kapat' }).click();
    await told(page, 'Oturum Kapatmak');
    server.backOffice.misbehave([
      { kind: 'fail', veri_tipi: DB_TABLES.STOK_SATIS_FIYAT_LISTELERI },
    ]);
    await startToSignIn(terminal, 'pos');
    await told(page, 'Sunucuyla bağlantı kurulamıyor');
    await sync(page, 'Veri İndir');
    await toldAll(page, 'henüz belli değil', 'okunamadı');
    server.paymentTerminal.tender('card');
    // The user enters the same sale again.
    await completeSale(page);
    // The repeated sale is not charged again: completing it brings up the card payment of the
    // first, which is saved. What was entered anew is left over as an unfinished document and is
    // deleted.
    await told(page, 'ödendiği haliyle kaydedildi');
    await page.reload();
    await answer(page, 'Tamamlanmamış bir evrakınız var', 'Evrakı Sil');
    await answer(page, 'Silmek istediğinize emin misiniz');

    // Tendered beforehand, since the route waits for the terminal's answer before the page is
    // reloaded.
    server.paymentTerminal.tender('card');
    await killedWhilePaying(true);
    await told(page, 'ödendiği haliyle kaydedildi');

    await page.evaluate(() => loadOperations());
    await page.evaluate(() => Reflect.get(globalThis, 'veri_gonder_tt')('SATIŞ'));
    // Document and payment share one identifier, compared in order. The sale that never arrived is
    // in neither list, and the repeated one adds nothing, so four entries on the phone come down
    // to two.
    expect(server.backOffice.received().map(({ uuid }) => uuid)).toEqual(
      server.paymentTerminal.ledger().map(({ OrderNo }) => OrderNo),
    );
    expect(states()).toEqual([6, 6]);
  },
);
